#!/usr/bin/env bash
# check-folders.sh: fails when folders of src/ include each other, directly or in a ring.
set -euo pipefail
cd "$(dirname "$0")/../src"

grep -r '^#include ".*/.*"' . | sed -E 's|^\./(.*)/[^/]*:#include "(.*)/[^/]*".*|\1 \2|' | tsort >/dev/null
