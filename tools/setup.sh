#!/bin/bash
# Installs everything that is needed to build, test and play on Debian 12 or 13. Does nothing if it is all there.
set -euo pipefail
packages="git cmake ninja-build pkgconf ccache python3 clang-19 lld-19 llvm-19 libclang-rt-19-dev clang-format-19
  libfmt-dev libglm-dev nlohmann-json3-dev libpugixml-dev libtsl-ordered-map-dev
  libssl-dev zlib1g-dev libzstd-dev libcurl4-openssl-dev libgtest-dev libbenchmark-dev
  libsdl2-dev libepoxy-dev libgl1-mesa-dri libegl1 libbullet-dev librecast-dev libfreetype-dev libharfbuzz-dev
  libopenal-dev libflac-dev libwebp-dev libenet-dev libstb-dev libimgui-dev libre2-dev libsqlite3-dev libsqlitecpp-dev
  xdg-utils fonts-open-sans fonts-lato fonts-bebas-neue fonts-lobster fonts-league-spartan
  fonts-material-design-icons-iconfont fonts-lohit-deva fonts-symbola dpkg-dev"
installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $packages 2>/dev/null |
  sort -u | grep -c ^installed || true)  # a package that 32-bit programs also use is listed twice
if [ "$installed" != "$(wc -w <<<"$packages")" ]; then
  # A broken package source of somebody else doesn't matter if Debian's own have everything.
  install="apt-get update -q; DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $(echo $packages)"
  if [ "$(id -u)" = 0 ]; then
    sh -c "$install"
  elif command -v sudo > /dev/null && sudo true; then
    sudo sh -c "$install"
  else  # a Debian whose root user has a password
    echo "Please enter the password of root:" >&2
    su - -c "$install"
  fi
fi
