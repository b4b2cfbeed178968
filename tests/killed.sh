#!/bin/bash
# Pays, claims and opens things in the release build, and kills it at 50 moments up to two seconds after the click. Then
# counts what the next start finds. Only two results are allowed: the state before the click, and the state after it.
# tests/killed.sh NAME… plays only these scripts of tests/play/killed.
set -euo pipefail
cd "$(dirname "$0")/.."
times=${TIMES-50}
export GAME=${GAME-build/release/rovanta}
at_once=$((($(nproc) + 1) / 2))
TMPDIR=$(mktemp -d)
export TMPDIR
trap 'rm -rf "$TMPDIR"' EXIT

killed() {  # NAME SECONDS: prints what is left
  local data game
  data=$(mktemp -d)
  game=(env "XDG_DATA_HOME=$data" SDL_VIDEODRIVER=offscreen "$GAME" --data "$data")
  sed "s/^killed$/killed $2s/" "tests/play/killed/$1.play" > "$data/script.play"
  "${game[@]}" --script "$data/script.play" > "$data/log" 2>&1 || true
  if grep -aq "\[Play\] killed" "$data/log"; then
    sed '1,/\[Play\] killed/d' "$data/log" | grep -aq "\[Play\]" && touch "$TMPDIR/$1.clicked"
    "${game[@]}" --script tests/play/killed/after.play 2>&1 | grep -aE "^\[(Owns|Left)\]" | paste -s -d " " | grep . ||
      echo "no longer starts"
  else
    echo "never reached the click: $(tail -n 1 "$data/log")"
  fi
  rm -rf "$data"
}
export -f killed

failed=0
for name in ${*:-$(ls tests/play/killed | sed "s/.play$//" | grep -v after)}; do
  echo "$name:"
  seq 0 $((times - 1)) | awk -v n="$times" '{ printf "%.3f\n", 2 * ($1 / n) ^ 2 }' |
    xargs -P "$at_once" -I SECONDS bash -c "killed $name SECONDS" 2> /dev/null | sort | uniq -c | tee "$TMPDIR/found"
  [ -e "$TMPDIR/$name.clicked" ] || echo "always killed before the click" | tee -a "$TMPDIR/found"
  if [ "$(wc -l < "$TMPDIR/found")" -gt 2 ] || grep -qv "\[Owns\]" "$TMPDIR/found"; then failed=1; fi
done
exit $failed
