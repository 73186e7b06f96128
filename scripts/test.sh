#!/usr/bin/env bash
# test.sh [CMAKE OPTION]...: installs what is missing, builds, and runs the tests.
# BUILD names the build folder, TESTS picks tests by label (the folders of tests/).
set -euo pipefail
cd "$(dirname "$0")/.."
build=${BUILD:-build}

scripts/configure.sh "$@"
cmake --build "$build"
ctest --test-dir "$build" --output-on-failure --no-tests=error --no-label-summary -j "$(nproc)" -L "${TESTS:-.}"
