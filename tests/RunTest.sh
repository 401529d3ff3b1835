#!/usr/bin/env bash
# ./run beside other games, servers and users of the machine. Its programs are stand-ins that note how they are
# started, and the website's port is a file, which one of them can hold.
set -euo pipefail
PLACE=$(mktemp -d)
export PLACE DISPLAY=:0 XDG_DATA_HOME=$PLACE/home
trap 'kill $(jobs -p) 2>/dev/null || true; wait; rm -r "$PLACE"' EXIT
mkdir -p "$PLACE"/{tools,build/release,second}
cp "$(dirname "$0")/../run" "$PLACE"
printf '#!/bin/sh\n' >"$PLACE/tools/prepare"
cat >"$PLACE/build/release/corvane" <<'END'
#!/usr/bin/env bash
exec {runs}<"$PLACE"
flock -s "$runs"
if [[ $0 == */website ]]; then
  exec {port}>"$PLACE/port"
  flock -n "$port" || exit 1
  echo $$ >"$PLACE/website"
  echo "It listens."
fi
echo "${0##*/} $*" >>"$PLACE/started"
if [ "${1:-}" = server ] && [ -e "$PLACE/end" ]; then
  code=$(<"$PLACE/end")
  rm "$PLACE/end"
  exit "$code"
fi
exec sleep 100
END
cp "$PLACE"/build/release/{corvane,website}
chmod +x "$PLACE"/{tools/prepare,build/release/*}

fail() { printf '%s\n' "$@" "Started:" "$(cat "$PLACE/started")"; exit 1; }
# Waits for so many programs that were started like this.
expect() {
  for _ in {1..300}; do
    if [ "$(grep -cE -- "$2" "$PLACE/started")" = "$1" ]; then return; fi
    sleep 0.1
  done
  fail "Not $1 times: $2"
}
run() { exec "$PLACE/run" "$@" >/dev/null 2>&1; }
end() { kill "$1"; wait "$1" || true; }
nothing_runs() { flock -n "$PLACE" true || fail "Something still runs."; }

# Somebody else's website has the port.
: >"$PLACE/started"
"$PLACE/build/release/website" >/dev/null & stranger=$!
expect 1 website
for words in '' server '-connect 192.0.2.1'; do
  said=$(timeout 30 "$PLACE/run" $words 2>&1 || true)
  if [[ $said != *-website* ]] || grep -q corvane "$PLACE/started"; then fail "./run $words: $said"; fi
done
run -website http://127.0.0.1:8090 & trusting=$!
expect 1 'corvane -website'
end $trusting
end $stranger

# A server that ends by itself starts again. Another game joins it, and takes over when the first one is closed.
: >"$PLACE/started"
echo 0 >"$PLACE/end"
run & first=$!
expect 2 'corvane server'
run & second=$!
run & third=$!
expect 3 'corvane -connect 127.0.0.1:7777'
end $third
end $first
expect 3 'corvane server'
end $second
nothing_runs

# A game whose server fails, or is asked to end, does not stay open beside a port that anybody may take.
for code in 1 143; do
  echo $code >"$PLACE/end"
  if timeout 30 "$PLACE/run" >/dev/null 2>&1 || [ $? != $code ]; then fail "The game goes on without its server."; fi
  nothing_runs
done
: >"$PLACE/started"
timeout 30 "$PLACE/run" >/dev/null 2>&1 & game=$!
expect 1 'corvane -connect'
# A website that was killed starts again, unless somebody else has taken its port.
kill -KILL "$(<"$PLACE/website")"
expect 2 website.-data
flock -F "$PLACE/port" sleep 100 & stranger=$!
kill -KILL "$(<"$PLACE/website")"
wait $game || [ $? != 124 ] || fail "The game goes on beside somebody else's website."
end $stranger
nothing_runs

# A server that is started again while it still saves.
: >"$PLACE/started"
exec 5>"$PLACE/second/.lock"
flock 5
run server -data "$PLACE/second" -website http://192.0.2.1 5>&- & again=$!
sleep 1
echo "Saved." >>"$PLACE/started"
exec 5>&-
expect 1 'corvane server'
[ "$(head -1 "$PLACE/started")" = "Saved." ] || fail "The server does not wait."
end $again
nothing_runs

# Of two servers the second one waits, unless it shares the accounts. A game finds the one that runs.
: >"$PLACE/started"
echo 'port = 7787  # a comment' >"$PLACE/second/settings.cfg"
run server -data "$PLACE/second" & second=$!
expect 1 "corvane server -data $PLACE/second"
run server & first=$!
run server -website http://127.0.0.1:8090 & sharing=$!
run & game=$!
expect 1 'corvane server -website'
expect 1 'corvane -connect 127.0.0.1:7787'
expect 1 website.-data
end $second
expect 1 'corvane server$'
end $first
end $sharing
end $game
nothing_runs
