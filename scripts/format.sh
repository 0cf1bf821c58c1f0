#!/usr/bin/env bash
# Formats the sources; with --check it changes nothing and fails where it would. Only clang-format 14 is asked, since
# other versions format differently: without it, this does nothing and exits with 77.
set -euo pipefail
cd "$(dirname "$0")/.."
formatter=$(command -v clang-format-14 || command -v clang-format || true)
if [ -z "$formatter" ] || ! "$formatter" --version | grep -q 'version 14\.'; then
    echo "clang-format 14 is not here, so nothing was formatted or checked" >&2
    exit 77
fi
options=(-i)
[ "${1:-}" != --check ] || options=(--dry-run --Werror)
find src tests bench examples \( -name '*.h' -o -name '*.c' -o -name '*.cpp' \) -print0 |
    xargs -0 -P "$(nproc)" -n 16 "$formatter" "${options[@]}"
