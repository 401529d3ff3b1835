#!/usr/bin/env bash
# The painter with a recipe that it cannot read. Once that is as before, all must be painted anew: PaintTest.sh <art>
set -euo pipefail
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
mkdir "$folder/.stamps"
echo "as it was before" >"$folder/.stamps/islands"
if "$1" "$folder" "$folder" islands; then exit 1; fi
[ ! -e "$folder/.stamps/islands" ]
