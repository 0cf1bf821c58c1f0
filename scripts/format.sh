#!/usr/bin/env bash
# Formats the sources; with --check it changes nothing and fails where it would. Only clang-format 14 is asked, since
# other versions format differently.
set -euo pipefail
cd "$(dirname "$0")/.."
formatter=$(command -v clang-format-14 || command -v clang-format || true)
if [ -z "$formatter" ] || ! "$formatter" --version | grep -q 'version 14\.'; then
    echo "clang-format 14 is not here, so the format is left alone"
    exit 0
fi
options=(-i)
[ "${1:-}" != --check ] || options=(--dry-run --Werror)
find src tests bench examples \( -name '*.h' -o -name '*.c' -o -name '*.cpp' \) -print0 |
    xargs -0 -P "$(nproc)" -n 16 "$formatter" "${options[@]}"
