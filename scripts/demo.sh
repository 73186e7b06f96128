#!/usr/bin/env bash
# demo.sh [PICTURE.ppm] [COMPRESSION ID]: compresses and decompresses a picture (a drawn one, ID 1238), shows sizes,
# quality and speed, and leaves the picture before and after in out/. Installs and builds what is missing.
set -euo pipefail
arguments=()
for argument; do
  if [[ -f $argument ]]; then
    argument=$(realpath "$argument")
  elif [[ ! $argument =~ ^[0-9]+$ ]]; then
    echo "$argument is neither a file nor a compression ID." >&2
    echo "Usage: $0 [PICTURE.ppm] [COMPRESSION ID]   (a binary PPM of 8 or 16 bits; an ID such as 1238)" >&2
    exit 2
  fi
  arguments+=("$argument")
done
cd "$(dirname "$0")/.."

scripts/install-packages.sh netpbm
scripts/configure.sh
cmake --build build --target demo >/dev/null
mkdir -p out
cd out
../build/examples/demo "${arguments[@]}"

for picture in before after; do pnmtopng -quiet $picture.ppm >$picture.png; done
echo "Pictures: $PWD/before.png, $PWD/after.png"
