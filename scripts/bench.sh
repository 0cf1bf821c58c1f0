#!/usr/bin/env bash
# Builds and runs the benchmarks and prints one table: the time of a call, and the same in copies of its source.
#
#     scripts/bench.sh [filter]       a regular expression for the names, such as 'FilterBox_8u'
#     BENCH_SIZE=3840x2160 scripts/bench.sh Resize
#     BENCH_GAP=2048 scripts/bench.sh Resize
#
# Images have 1280x720 pixels unless BENCH_SIZE says otherwise, from 320x240 on. kroiMalloc pads their rows, which shows
# at widths that are no multiple of 64, such as 1270x720. BENCH_GAP puts so many bytes between their rows, as if they
# were parts of wider images.
set -euo pipefail
cd "$(dirname "$0")/.."
. scripts/common.sh
if [[ ! ${BENCH_SIZE:-1280x720} =~ ^[0-9]+x[0-9]+$ ]]; then
    echo "BENCH_SIZE is a width and a height, such as 3840x2160" >&2
    exit 2
fi
if [[ ! ${BENCH_GAP:-0} =~ ^[0-9]+$ ]]; then
    echo "BENCH_GAP is a number of bytes, such as 2048" >&2
    exit 2
fi
install_packages g++ cmake ninja-build libbenchmark-dev
cmake -G Ninja -S . -B build-bench -DKRO_TESTS=OFF >/dev/null
build 20 build-bench benchmarks

sed -n 's/^model name\s*: //p;T;q' /proc/cpuinfo
printf '%-56s %14s %8s\n' benchmark microseconds copies
for program in build-bench/bench/*_bench; do
    [ -n "$("$program" --benchmark_filter="${1:-.}" --benchmark_list_tests 2>/dev/null)" ] || continue
    "$program" --benchmark_filter="${1:-.}" --benchmark_min_time=0.02 --benchmark_format=json 2>/dev/null | awk '
        { value = $0; sub(/^[^:]*: "?/, "", value); sub(/"?,?$/, "", value) }
        /"name":/ { name = value; copies = "" }
        /"real_time":/ { time = value }
        /"time_unit":/ { time *= value == "ns" ? 1e-3 : value == "ms" ? 1e3 : 1 }
        /"copies":/ { copies = sprintf("%.1f", value) }
        /^    }/ && name != "" { printf "%-56s %14.2f %8s\n", name, time, copies; name = "" }'
done
