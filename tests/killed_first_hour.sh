#!/bin/bash
# Plays the first hour of the card game, kills it right after the Nth tap (1 to 15) and continues in a new run. Two
# matches later both guided matches must be over, and the first truck must be upgraded. Usage:
# tests/killed_first_hour.sh 7
set -uo pipefail
cd "$(dirname "$0")/.."
game=${GAME-build/release/rovanta}
data=$(mktemp -d)
trap 'rm -rf "$data"' EXIT
export XDG_DATA_HOME=$data SDL_VIDEODRIVER=offscreen
begin='pictures only\nwait "DRIVE" 40s\nclick "FEAST LANE"\nwait 3s\n'
match='follow Main 90s\nwait 3s\nfollow StandardMenu 90s\nwait 3s\n'
printf "$begin"'follow StandardMenu 90s\nwait 1s\nfollow Main 90s\n' > "$data/way.play"
printf "$begin$match$match"'guides GuideFirstChest\n' > "$data/way.2.play"

touch "$data/log"
"$game" --data "$data" --script "$data/way.play" > "$data/log" 2>&1 &
while kill -0 $! 2> /dev/null && ! grep -aq "\[Play\] tap $1 on" "$data/log"; do sleep 0.02; done
kill -9 $! 2> /dev/null
wait $! 2> /dev/null
grep -aq "\[Play\] tap $1 on" "$data/log" || { echo "ended before tap $1: $(tail -n 1 "$data/log")"; exit 1; }
"$game" --data "$data" --script "$data/way.2.play" --shots "$data" > "$data/log" 2>&1 || { tail -n 5 "$data/log"; exit 1; }
reached=$(grep -a "\[Play\] guides .*Lemon Drop" "$data/log")
echo "$reached"
grep -q "tut1complete:.*tut2complete:.*level [2-9]" <<< "$reached"
