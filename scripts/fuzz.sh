#!/usr/bin/env bash
# fuzz.sh [SECONDS]: feeds damaged frames to the decoder on all cores, under the address and undefined-behaviour
# sanitizers. Inputs that reach new code stay in build-fuzz/corpus; one that fails is named at the end.
set -euo pipefail
cd "$(dirname "$0")/.."
seconds=${1:-60}

scripts/install-packages.sh clang-19 libclang-rt-19-dev
CC=clang-19 CXX=clang++-19 BUILD=build-fuzz scripts/configure.sh -DKRO_FUZZ=ON \
  -DKRO_SANITIZE=fuzzer-no-link,address,undefined
cmake --build build-fuzz --target decode_fuzz

mkdir -p build-fuzz/corpus
cd build-fuzz
rm -f fuzz-*.log
cores=$(nproc)
tests/fuzz/decode_fuzz corpus -close_fd_mask=1 -jobs="$cores" -workers="$cores" -max_total_time="$seconds" -max_len=256 -len_control=0 \
  -timeout=60 -print_final_stats=1 >/dev/null 2>&1 || { tail -n 40 fuzz-*.log && exit 1; }
awk '/number_of_executed_units/ { sum += $2 } END { print sum " damaged frames, nothing found" }' fuzz-*.log
