#!/bin/bash
# Builds the package, installs it in a folder with an awkward name, and plays the installed game.
set -euo pipefail
cd "$(dirname "$0")/.."
TMPDIR=$(mktemp -d)
trap 'rm -rf "$TMPDIR"' EXIT
place="$TMPDIR/my games #1 (50%)"
./package
dpkg-deb -x build/rovanta_*.deb "$place"
dpkg-deb -e build/rovanta_*.deb "$TMPDIR/control"
DPKG_ROOT="$place" "$TMPDIR/control/postinst" configure
GAME="$place/usr/bin/rovanta" TMPDIR="$place" tests/play.sh release tests/play/installed/first_day.play
