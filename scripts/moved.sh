#!/usr/bin/env bash
# Whose bits did a change move? Runs the tests of an earlier commit and of the working tree, and names the tests that no
# longer give every result that they gave before.
#
#     scripts/moved.sh [commit] [tests]      by default HEAD and all; tests as for ctest -R, such as 'filters_box'
set -euo pipefail
cd "$(dirname "$0")/.."
. scripts/install_packages.sh
install_packages g++ cmake ninja-build libgtest-dev
commit=$(git rev-parse "${1:-HEAD}")
build=$PWD/build-moved

trace() {   # a source folder and a name: the sorted hashes of all test images
    cmake -G Ninja -S "$1" -B "$build/$2" -DKRO_BENCHMARKS=OFF -DKRO_EXAMPLES=OFF >/dev/null
    ninja -C "$build/$2" --quiet
    rm -f "$build/$2.trace"
    KRO_TRACE=$build/$2.trace ctest --test-dir "$build/$2" -R "$tests" --parallel "$(nproc)" --quiet || echo "Some tests fail $2"
    LC_ALL=C sort -o "$build/$2.trace" "$build/$2.trace"
}
tests=${2:-.}

mkdir -p "$build/source"     # where only the files change that differ, so that the next time is quick
GIT_INDEX_FILE=$build/index git --work-tree="$build/source" read-tree --reset -u "$commit"
trace "$build/source" before
trace . after
LC_ALL=C comm -23 "$build/before.trace" "$build/after.trace" | awk '
    { moved[$1]++ }
    END { for (test in moved) { print test ": " moved[test] " results moved"; n++ } print n + 0 " tests whose results moved" }' | sort
