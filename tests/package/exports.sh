#!/usr/bin/env bash
# exports.sh LIBRARY HEADER: the library exports the 15 functions of its header and nothing else.
set -euo pipefail

exported=$(nm -D --defined-only "$1" | awk '{ print $NF }' | sort)
declared=$(grep -oE '\bKRO_[A-Za-z]+\(' "$2" | tr -d '(' | sort -u)
diff <(echo "$declared") <(echo "$exported")
(($(wc -l <<<"$declared") == 15))
