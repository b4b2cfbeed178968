#!/bin/bash
# Plays a script and its continuations as one player: tests/play.sh PRESET SCRIPT [OPTION…]
# NAME.2.play continues with the data of NAME.play, and the same player plays NAME.3b.play on another device, b. Logs
# and screenshots are in build/PRESET/played/.
set -euo pipefail
cd "$(dirname "$0")/.."
played=build/$1/played game=${GAME-build/$1/rovanta} first=$2
shift 2
data=$(mktemp -d)
trap 'rm -rf "$data"' EXIT
for script in "$first" "${first%.play}".[2-9]*.play; do
  [ -e "$script" ] || continue
  device=$data/$(sed -nE 's/.*\.[2-9]([a-z])\.play$/\1/p; t; s/.*/a/p' <<< "$script")
  mkdir -p "$device"
  log=$played/$(basename "$script" .play).log
  if ! XDG_DATA_HOME=$data SDL_VIDEODRIVER=offscreen "$game" --data "$device" --script "$script" --shots "$played" \
    "$@" > "$log" 2>&1; then
    echo "FAILED $script"
    grep '^error: \[Play\]' "$log" || true  # the failed step, which the game's last messages may push out of sight
    tail -n 12 "$log"
    exit 1
  fi
done
