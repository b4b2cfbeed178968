#!/bin/bash
# Builds targets of a preset: tools/build.sh release rovanta. Prints only errors, and a note if it takes longer.
set -euo pipefail
preset=$1
shift
mkdir -p "build/$preset"
log="build/$preset/build.log"
exec 9> "build/$preset/lock"  # other presets also build the content here
flock 9
# Use large memory pages: the compiler spends a sixth of its time on page faults.
export GLIBC_TUNABLES=${GLIBC_TUNABLES-glibc.malloc.hugetlb=1:glibc.malloc.top_pad=67108864}
configure() { cmake "$@" --preset "$preset" > "$log" 2>&1; }
# CMake refuses a build folder that was moved or copied together with the project.
if ! configure && ! { grep -q "used to generate cache" "$log" && configure --fresh; }; then
  cat "$log" >&2
  exit 1
fi
if ! cmake --build --preset "$preset" --target "$@" 2>&1 | tee "$log" |
  sed -un '/Building\|content: /{s/.*/Building (takes a few minutes the first time) …/p;:a;n;ba}' >&2; then
  grep -aE -A5 "error|FAILED" "$log" | head -60 >&2 || tail -40 "$log" >&2
  exit 1
fi
