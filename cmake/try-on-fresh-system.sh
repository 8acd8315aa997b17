#!/usr/bin/env bash
# Runs ./test on a Debian 12 that has nothing but git, with a clone of what is committed here. It shows
# what a machine in use hides: a package that packages.txt forgot. Needs root and debootstrap.
set -euo pipefail

if [ $# = 0 ]; then
    echo "usage: $0 FOLDER [OPTION OF ./test ...]   (FOLDER is made, and left for you to remove)" >&2
    exit 2
fi
project=$(realpath "$(dirname "$0")/..")
mkdir -p "$1"
system=$(realpath "$1")
shift

debootstrap --variant=minbase --include=git bookworm "$system"
rm -f "$system"/etc/apt/sources.list
cp -r /etc/apt/sources.list.d /etc/apt/apt.conf.d "$system"/etc/apt/
cp /etc/resolv.conf "$system"/etc/
git clone --no-hardlinks "$project" "$system"/root/project

# The mounts live in a namespace of their own and end with it.
unshare --mount bash -euc '
    mount -t proc proc "$0"/proc
    mount --rbind /dev "$0"/dev
    exec chroot "$0" /usr/bin/env -i HOME=/root PATH=/usr/sbin:/usr/bin:/sbin:/bin CI=true /root/project/test "$@" </dev/null
' "$system" "$@"
