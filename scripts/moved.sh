#!/usr/bin/env bash
# Whose bits did a change move? Runs the tests of an earlier commit and of the working tree, and names the tests that no
# longer give every result that they gave before.
#
#     scripts/moved.sh [--only area] [commit] [tests]
#
# By default it compares with HEAD and runs all tests; `tests` is a regular expression for their names, such as
# filters_box. With an area, such as filters/box, it builds and tests only that, which takes a minute or two.
set -euo pipefail
cd "$(dirname "$0")/.."
. scripts/common.sh
install_packages g++ cmake ninja-build libgtest-dev
area=
if [ "${1:-}" = --only ]; then
    area=$2
    shift 2
fi
commit=$(git rev-parse "${1:-HEAD}")
tests=${2:-.}

trace() {   # leaves the sorted hashes of all results in build-moved/trace below the given folder
    local folder=$1/build-moved
    cmake -G Ninja -S "$1" -B "$folder" -DKRO_BUILD=0 -DKRO_BENCHMARKS=OFF -DKRO_EXAMPLES=OFF \
        -DKRO_ONLY="$area" >/dev/null
    build 25 "$folder"
    rm -rf "$folder/traces"
    mkdir "$folder/traces"
    KRO_TRACE=$folder/traces/of ctest --test-dir "$folder" -R "$tests" --parallel "$(nproc)" --quiet ||
        echo "Tests fail in $1"
    LC_ALL=C sort -o "$folder/trace" "$folder/traces"/*
    rm -r "$folder/traces"
}

earlier=$PWD/build-earlier
mkdir -p "$earlier"     # only the files change that differ, so that the next time is quick
GIT_INDEX_FILE=$earlier/index git --work-tree="$earlier" read-tree --reset -u "$commit"
trace "$earlier"
trace "$PWD"
LC_ALL=C comm -23 "$earlier/build-moved/trace" build-moved/trace | awk '
    { moved[$1]++ }
    END { for (test in moved) print test ": " moved[test] " results moved"; print length(moved) " tests moved" }' | sort
rm "$earlier/build-moved/trace" build-moved/trace     # those of all tests take gigabytes
