#!/usr/bin/env bash
# consumer.sh BUILD SOURCE: builds and runs the smallest example, which is also the README's, against an installed and
# then moved library, found through CMake and through pkg-config.
set -euo pipefail
build=$1 example=$2/examples/minimal.c
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

sed -n '/^```c$/,/^```$/p' "$2/README.md" | sed '1d; $d' | diff - "$example"

cmake --install "$build" --prefix "$work/first" >/dev/null
mv "$work/first" "$work/prefix"

cat >"$work/CMakeLists.txt" <<TXT
cmake_minimum_required(VERSION 3.25)
project(consumer LANGUAGES C)
find_package(kro 2.1 REQUIRED)
add_executable(consumer "$example")
target_link_libraries(consumer PRIVATE kro::kro)
TXT
cmake -G Ninja -S "$work" -B "$work/build" -DCMAKE_PREFIX_PATH="$work/prefix" >/dev/null
cmake --build "$work/build" >/dev/null
"$work/build/consumer"

PKG_CONFIG_PATH=$(dirname "$(find "$work/prefix" -name kro.pc)")
export PKG_CONFIG_PATH
# shellcheck disable=SC2046 # the flags are words
cc "$example" -o "$work/consumer" $(pkg-config --cflags --libs kro)
LD_LIBRARY_PATH=$(pkg-config --variable=libdir kro) "$work/consumer"
