#!/bin/bash
# Builds targets of one preset: tools/build.sh release rovanta. Quiet unless something is to be told.
set -euo pipefail
preset=$1
shift
mkdir -p "build/$preset"
log="build/$preset/build.log"
# The compiler spends a sixth of its time on fetching memory in small pages.
export GLIBC_TUNABLES=${GLIBC_TUNABLES-glibc.malloc.hugetlb=1:glibc.malloc.top_pad=67108864}
if ! cmake --preset "$preset" > "$log" 2>&1; then
  cat "$log" >&2
  exit 1
fi
if ! cmake --build --preset "$preset" --target "$@" -- -n 2>/dev/null | grep -q "no work to do"; then
  echo "Building (the first time takes some minutes) …" >&2
  if ! cmake --build --preset "$preset" --target "$@" > "$log" 2>&1; then
    grep -aE -A5 "error|FAILED" "$log" | head -60 >&2 || tail -40 "$log" >&2
    exit 1
  fi
fi
