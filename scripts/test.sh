#!/usr/bin/env bash
# Runs all tests on a fresh Debian or Ubuntu: with g++, with clang, and under the address and undefined-behaviour
# sanitizers. The last line has the totals.
set -euo pipefail
cd "$(dirname "$0")/.."
. scripts/install_packages.sh
install_packages g++ clang cmake ninja-build binutils libgtest-dev

log=$(mktemp)
trap 'rm -f "$log"' EXIT
status=0
run() {     # name, then options for cmake
    local name=$1
    shift
    echo "== $name"
    cmake -G Ninja -S . -B "build-test/$name" -DKRO_WERROR=ON -DKRO_BENCHMARKS=OFF "$@" >/dev/null
    ninja -C "build-test/$name" --quiet
    ctest --test-dir "build-test/$name" --parallel "$(nproc)" --verbose >"$log.$name" || status=1
    grep -E 'functions are served|^[0-9]+: \[  FAILED  \]|Failure$|tests passed' "$log.$name" || true
    [ "$status" -eq 0 ] || grep -A6 'Failure$' "$log.$name" | head -n 100 || true
    cat "$log.$name" >>"$log"
    rm -f "$log.$name"
}
run gcc -DCMAKE_CXX_COMPILER=g++ -DCMAKE_C_COMPILER=gcc
run clang -DCMAKE_CXX_COMPILER=clang++ -DCMAKE_C_COMPILER=clang
run sanitizers -DCMAKE_CXX_COMPILER=g++ -DCMAKE_C_COMPILER=gcc -DKRO_SANITIZE=ON

passed=$(sed -nE 's/^[0-9]+: \[  PASSED  \] ([0-9]+) tests?.*/\1/p' "$log" | awk '{ n += $1 } END { print n + 0 }')
failed=$(sed -nE 's/^[0-9]+: +([0-9]+) FAILED TESTS?$/\1/p' "$log" | awk '{ n += $1 } END { print n + 0 }')
echo "$passed passed, $failed failed"
[ "$passed" -gt 0 ] || status=1
exit "$status"
