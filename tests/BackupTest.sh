#!/usr/bin/env bash
# What tools/backup makes is whole, and however long it makes none, the newest seven stay.
set -euo pipefail
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
data=$folder/corvane
mkdir -p "$folder/backups" "$data"/{audit,players}
head -c 200000 /dev/urandom >"$data/players/player_5.dat"
for day in {01..10}; do gzip </dev/null >"$folder/backups/corvane-2026-11-$day-0625.tar.gz"; done
: >"$folder/backups/corvane-2026-11-10-0625.tar.gz"  # a half one, which does not count
touch -d '10 days ago' "$folder"/backups/*
touch -d '40 days ago' "$folder/backups/corvane-2026-11-01-0625.tar.gz"
export left=9999999  # however little this machine's disk has
df() { echo $left; }
export -f df

# Only those from this day on stay. What ls leaves out may be there, too.
makes_none() {
  if tools/backup "$data" "$folder/backups"; then exit 1; fi
  [ "$(ls ${2:-} "$folder/backups")" = "$(seq -f corvane-2026-11-%02.0f-0625.tar.gz $1 10)" ]
}
(ulimit -c 0 -f 100; makes_none 2)  # the disk has no room
(left=0; makes_none 3)              # it has some for root alone
(tar() { command tar "$@"; kill -9 $$; }; export -f tar; makes_none 3 -I*-unfinished)  # the machine goes down
# When tar alone is killed, what it has written can look whole.
(tar() { command tar "$@" && { [ $1 = -tzf ] || return 137; }; }; export -f tar; makes_none 3)
# Without an audit log that the disk cannot read, tools/restore would refuse it.
(tar() { command tar --exclude ./audit "$@"; }; export -f tar; makes_none 3)
(sync() { return 1; }; export -f sync; makes_none 3)  # it fails only when all is really written
mv "$data/players" "$folder" && mkdir "$data/players"  # the captains' own disk is missing
makes_none 3
rmdir "$data/players" && mv "$folder/players" "$data"

# When the disk cannot read one captain, the others are in it.
(tar() { command tar "$@" && { [ $1 = -tzf ] || return 2; }; }; export -f tar; tools/backup "$data" "$folder/backups")
made=$(ls -t "$folder"/backups/* | head -n 1)
tar -xzOf "$made" players/player_5.dat | cmp - "$data/players/player_5.dat"
[ "$(stat -c %a "$made")" = 600 ]  # it holds keys and passwords' hashes
