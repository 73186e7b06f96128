#!/usr/bin/env bash
# configure.sh [CMAKE OPTION]...: installs what the build needs and is missing, and prepares the folder that BUILD names.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/install-packages.sh g++ cmake ninja-build pkgconf libgtest-dev
cmake -G Ninja -B "${BUILD:-build}" "$@" >/dev/null
