#!/usr/bin/env bash
# Installs what packages.txt names and this machine lacks. With nothing missing it needs neither network nor root.
set -euo pipefail
cd "$(dirname "$0")"

wanted=$(sort -u packages.txt)
installed=$(dpkg-query --show --showformat='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
            sed -n 's/^installed //p' | sort -u) || true
missing=$(comm -23 <(echo "$wanted") <(echo "$installed"))
[ -n "$missing" ] || exit 0

as_root=(env DEBIAN_FRONTEND=noninteractive)
if [ "$(id -u)" != 0 ]; then
    if ! command -v sudo >/dev/null; then
        echo "These packages are missing; install them as root:" $missing >&2
        exit 1
    fi
    as_root=(sudo "${as_root[@]}")
fi
echo "Installing" $missing
"${as_root[@]}" apt-get -q update
"${as_root[@]}" apt-get -qy -o DPkg::Lock::Timeout=600 install --no-install-recommends $missing
