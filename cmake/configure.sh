#!/usr/bin/env bash
# configure.sh BUILD_FOLDER [CMAKE OPTION ...]
# Runs CMake in the project's root. A build folder that was moved or copied with its checkout is configured anew.
set -euo pipefail
cache=$1/CMakeCache.txt fresh=
if [ -f "$cache" ] && [ ! "$(sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "$cache")" -ef "$1" ]; then
    fresh=--fresh
fi
exec cmake $fresh -S . -B "$1" -G Ninja "${@:2}"
