#!/usr/bin/env bash
# tools/install with an economy that breaks a law, and with tables that no server reads: InstallTest.sh <balance>
set -euo pipefail
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
mkdir -p "$folder"/{tools,build/release,build/art}
cp tools/install "$folder/tools"
printf '#!/bin/sh\n' >"$folder/tools/prepare"  # everything is built
chmod +x "$folder/tools/prepare"
touch "$folder"/build/release/{corvane,website} "$folder/build/art/picture"
ln -s "$(realpath "$1")" "$folder/build/release/balance"
cp -r content "$folder"

sed -i '0,/"price": [0-9]*/s//"price": 999999/' "$folder/content/economy/market.json"
told=$("$folder/tools/install" "$folder/versions" 2>&1)
grep -F 'hollow_shot must cost no more than 1 gold' <<<"$told"
version=$(readlink "$folder/versions/newest")
[ -e "$folder/versions/$version/resources/weapons/cannons.json" ]
[ -e "$folder/versions/$version/resources/picture" ]

sed -i '0,/"price"/s//"prise"/' "$folder/content/economy/market.json"
if told=$("$folder/tools/install" "$folder/versions" 2>&1); then exit 1; fi
grep -F 'economy/market.json: entry 1: unknown member "prise"' <<<"$told"
[ "$(readlink "$folder/versions/newest")" = "$version" ]

rm -r "$folder/build/art"
cp content/economy/market.json "$folder/content/economy"
if "$folder/tools/install" "$folder/versions"; then exit 1; fi
[ ! -e "$folder/versions/unfinished" ]
