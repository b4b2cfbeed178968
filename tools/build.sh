#!/bin/bash
# Builds targets of one preset: tools/build.sh release rovanta. Quiet unless there is something to report.
set -euo pipefail
preset=$1
shift
mkdir -p "build/$preset"
log="build/$preset/build.log"
exec 9> "build/$preset/lock"  # other presets build content here as well
flock 9
# The compiler spends a sixth of its time on fetching memory in small pages.
export GLIBC_TUNABLES=${GLIBC_TUNABLES-glibc.malloc.hugetlb=1:glibc.malloc.top_pad=67108864}
if ! cmake --preset "$preset" > "$log" 2>&1; then
  cat "$log" >&2
  exit 1
fi
if ! cmake --build --preset "$preset" --target "$@" 2>&1 | tee "$log" |
  sed -un '/Building\|content: /{s/.*/Building (the first time takes some minutes) …/p;:a;n;ba}' >&2; then
  grep -aE -A5 "error|FAILED" "$log" | head -60 >&2 || tail -40 "$log" >&2
  exit 1
fi
