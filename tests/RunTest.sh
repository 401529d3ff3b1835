#!/usr/bin/env bash
# ./run beside other games, servers and users of the machine. Its program is a stand-in that notes how it is
# started, and the website's port is a file, which somebody else can hold.
set -euo pipefail
PLACE=$(mktemp -d)
export PLACE DISPLAY=:0 XDG_DATA_HOME=$PLACE/home
trap 'kill $(jobs -p) 2>/dev/null || true; wait; rm -r "$PLACE"' EXIT
mkdir -p "$PLACE"/{tools,build/release}
cp "$(dirname "$0")/../run" "$PLACE"
printf '#!/bin/sh\n' >"$PLACE/tools/prepare"
cat >"$PLACE/build/release/corvane" <<'END'
#!/usr/bin/env bash
exec {runs}<"$PLACE"
flock -s "$runs"
if [[ $* == "server -home "* && $* != *-website* ]]; then
  exec {website}>"$PLACE/port"
  flock -n "$website" || { echo "Add -website …" >&2; exit 1; }
fi
echo $$ >"$PLACE/${1#-}"
echo "corvane $*" >>"$PLACE/started"
if [ "$1" = server ]; then
  if [ -e "$PLACE/end" ]; then
    code=$(<"$PLACE/end")
    rm "$PLACE/end"
    exit "$code"
  fi
  echo "-connect 127.0.0.1:${PORT:-7777} -website http://127.0.0.1:8090"
fi
exec sleep 100
END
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
flock -F "$PLACE/port" sleep 100 & stranger=$!
for words in '' server '-connect 192.0.2.1'; do
  said=$(timeout 30 "$PLACE/run" $words 2>&1 || true)
  if [[ $said != *-website* ]] || grep -q corvane "$PLACE/started"; then fail "./run $words: $said"; fi
done
run -website http://127.0.0.1:8090 & trusting=$!
expect 1 'corvane -website'
end $trusting
mkdir "$PLACE/a profile"
echo 'website = http://192.0.2.1' >"$PLACE/a profile/settings.cfg"
run -data "$PLACE/a profile" & elsewhere=$!
expect 1 'corvane -data'
end $elsewhere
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
timeout 30 "$PLACE/run" >/dev/null 2> >(true) & game=$!
expect 1 'corvane -connect'
# A server that has crashed starts again, though nobody reads the news, unless somebody else has its website's port.
kill -FPE "$(<"$PLACE/server")"
expect 2 'corvane server'
kill -KILL "$(<"$PLACE/server")"
flock -F "$PLACE/port" sleep 100 & stranger=$!
wait $game || [ $? != 124 ] || fail "The game goes on beside somebody else's website."
end $stranger
nothing_runs

# A server that was killed does not come back for a game that was killed with it.
: >"$PLACE/started"
timeout 30 "$PLACE/run" >/dev/null 2>&1 & game=$!
expect 1 'corvane -connect'
kill -KILL "$(<"$PLACE/server")" "$(<"$PLACE/connect")"
wait $game || [ $? != 124 ] || fail "The server goes on without its game."
nothing_runs

# A game that has waited for a server which could not start ends as well.
exec 5<>"$XDG_DATA_HOME/corvane/serving"
flock 5
echo server >"$XDG_DATA_HOME/corvane/serving"
timeout 30 "$PLACE/run" 5>&- >"$PLACE/said" 2>&1 & game=$!
until grep -q "You join" "$PLACE/said"; do sleep 0.1; done
exec 5>&-
wait $game || [ $? != 124 ] || fail "The game waits for nobody."
nothing_runs

# A server that is started again while it still saves, because nobody waited for it.
: >"$PLACE/started"
run server & first=$!
expect 1 'corvane server'
saving=$(<"$PLACE/server")
{ kill -KILL $first; wait $first; } 2>/dev/null || true
run server & again=$!
sleep 1
echo "Saved." >>"$PLACE/started"
kill "$saving"
expect 2 'corvane server'
[ "$(sed -n 2p "$PLACE/started")" = "Saved." ] || fail "The server does not wait."
end $again
nothing_runs

# Of two servers the second one waits, unless it shares the accounts. A game finds the one that runs.
: >"$PLACE/started"
PORT=7787 run server -data "$PLACE/second" & second=$!
expect 1 "corvane server -home 0.0.0.0 -data $PLACE/second"
run server & first=$!
run server -website http://127.0.0.1:8090 & sharing=$!
run & game=$!
expect 1 'corvane server .*-website'
expect 1 'corvane -connect 127.0.0.1:7787'
expect 2 'corvane server'
end $second
expect 1 'corvane server -home 0.0.0.0$'
end $first
end $sharing
end $game
nothing_runs
