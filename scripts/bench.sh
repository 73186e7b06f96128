#!/usr/bin/env bash
# bench.sh [FOLDER]: frames per second by compression ID, number of threads, resolution and layout, and what a JPEG
# codec makes of the same pictures at the same sizes on one thread. Pictures: a generated one, or the first four PPM
# photographs of a folder.
set -euo pipefail
pictures=()
if (($#)); then
  PICTURES=$(realpath "$1")
  export PICTURES
  mapfile -t pictures < <(find "$PICTURES" -name '*.ppm' | LC_ALL=C sort | head -n 4)
fi
cd "$(dirname "$0")/.."

scripts/install-packages.sh libbenchmark-dev libturbojpeg0-dev
scripts/configure.sh -DKRO_BENCHMARKS=ON
cmake --build build --target codec_bench jpeg_yardstick >/dev/null

echo '                        compress, by threads       decompress, by threads          half    quarter'
echo '  ID    kB    dB       1     2     4     8        1     2     4     8'
# Cases take turns in short runs, so that a machine whose speed drifts doesn't bend their ratios. Their medians come in
# any order; the list before them gives that of the tables.
{
  build/bench/codec_bench --benchmark_list_tests
  build/bench/codec_bench --benchmark_enable_random_interleaving --benchmark_repetitions=9 --benchmark_min_time=0.05 |
    grep _median
} 2>/dev/null | awk '
  function counter(name,  text, unit) {
    if (!match($0, name "=[0-9.]+[kM]?")) return 0
    text = substr($0, RSTART + length(name) + 1, RLENGTH - length(name) - 1)
    unit = text ~ /M$/ ? 1000000 : text ~ /k$/ ? 1000 : 1
    return text * unit
  }
  /^reduced/ {
    split($1, part, "[/:]")
    reduced[part[3], part[5]] = counter("items_per_second")
  }
  /^(en|de)code/ {
    split($1, part, "[/:]")
    id = part[3]; threads = part[5]; layout = part[6]
    speed[part[1], id, threads, layout] = counter("items_per_second")
    if (!(id in usual)) { usual[id] = layout; ids[++count] = id }
    if (NF == 1 && part[1] == "encode" && threads == 1 && layout != usual[id]) {
      otherID[++others] = id; other[others] = layout
    }
    if (part[1] == "decode" && layout == usual[id]) { kilobytes[id] = counter("bytes") / 1000; dB[id] = counter("dB") }
  }
  END {
    for (i = 1; i <= count; ++i) {
      id = ids[i]
      printf "%s %5d %5.1f ", id, kilobytes[id], dB[id]
      for (way = 0; way < 2; ++way) {
        printf "  "
        for (threads = 1; threads <= 8; threads *= 2)
          printf " %5d", speed[way ? "decode" : "encode", id, threads, usual[id]]
      }
      printf " "
      for (by = 2; by <= 4; by *= 2)
        printf " %5d %4.2f", reduced[id, by], reduced[id, by] / speed["decode", id, 1, usual[id]]
      print ""
    }
    print "\nOther layouts on one thread, and their share of the 8-bit speed above"
    print "  ID  layout              compress    decompress    both on 8 threads"
    for (i = 1; i <= others; ++i) {
      id = otherID[i]; name = other[i]
      sub("_", " ", name)
      printf "%s  %-14s", id, name
      for (way = 0; way < 2; ++way) {
        key = way ? "decode" : "encode"
        printf "    %5d %4.2f", speed[key, id, 1, other[i]], speed[key, id, 1, other[i]] / speed[key, id, 1, usual[id]]
      }
      if (("encode", id, 8, other[i]) in speed)
        printf "    %5d %5d", speed["encode", id, 8, other[i]], speed["decode", id, 8, other[i]]
      print ""
    }
  }'
echo
echo 'The JPEG codec on one thread, at the frame sizes of 1238, 1237 and 1253'
for picture in "${pictures[@]:-clouds}"; do build/tests/reference/jpeg_yardstick "$picture" 917504 606208 188416; done
