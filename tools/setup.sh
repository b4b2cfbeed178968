#!/bin/bash
# Installs everything that is needed to build, test and play on Debian 12 or 13. Does nothing if it is all there.
set -euo pipefail
packages="git cmake ninja-build ccache python3 clang-19 lld-19 llvm-19 libclang-rt-19-dev clang-format-19
  libfmt-dev libglm-dev nlohmann-json3-dev libpugixml-dev libtsl-ordered-map-dev
  libssl-dev zlib1g-dev libzstd-dev libcurl4-openssl-dev libgtest-dev libbenchmark-dev
  libsdl2-dev libepoxy-dev libgl1-mesa-dri libegl1 libbullet-dev librecast-dev libfreetype-dev libharfbuzz-dev
  libopenal-dev libflac-dev libwebp-dev libenet-dev libstb-dev libimgui-dev libre2-dev libsqlite3-dev libsqlitecpp-dev
  xdg-utils fonts-open-sans fonts-lato fonts-bebas-neue fonts-lobster fonts-league-spartan
  fonts-material-design-icons-iconfont fonts-lohit-deva fonts-symbola dpkg-dev"
installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $packages 2>/dev/null |
  sort -u | grep -c ^installed || true)  # a package that 32-bit programs also use is listed twice
if [ "$installed" != "$(wc -w <<<"$packages")" ]; then
  as_root=$([ "$(id -u)" = 0 ] || echo sudo)
  $as_root apt-get update -q
  $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $packages
fi
