#!/usr/bin/env bash
# tools/prepare in a copied folder, after a power cut, and after the system has updated its compiler.
set -euo pipefail
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
mkdir -p "$folder/first/tools"
cp tools/prepare tools/packages.txt "$folder/first/tools"
cp CMakePresets.json "$folder/first"
cat >"$folder/first/CMakeLists.txt" <<'END'
cmake_minimum_required(VERSION 3.25)
project(Trial NONE)
add_custom_command(OUTPUT name COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/name . DEPENDS ${PROJECT_SOURCE_DIR}/name)
add_custom_target(trial ALL DEPENDS name)
END
echo first >"$folder/first/name"
"$folder/first/tools/prepare" dev

cp -a "$folder/first" "$folder/second"
cd "$folder/second"
echo second >name
tools/prepare dev
grep second build/dev/name

: >build/dev/name  # as a power cut leaves it
tools/prepare dev
grep second build/dev/name

echo old >build/dev/old.o
sed -i 's/g++.*/g++ of last year/' build/dev/set-up-for
tools/prepare dev
[ ! -e build/dev/old.o ]
