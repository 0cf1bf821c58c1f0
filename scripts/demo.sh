#!/usr/bin/env bash
# Builds the library on a fresh Debian or Ubuntu and shows it at work: a sheet of pictures, build-demo/sheet.bmp.
set -euo pipefail
cd "$(dirname "$0")/.."
. scripts/common.sh
install_packages g++ cmake ninja-build make     # projects that use the library want make, unless told otherwise
cmake -G Ninja -S . -B build-demo -DKRO_TESTS=OFF -DKRO_BENCHMARKS=OFF >/dev/null
build 12 build-demo
build-demo/examples/kro_picture build-demo
