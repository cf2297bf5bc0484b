#!/bin/sh
# Lets one user's Tandrivel Raradi hear the keyboards and type, as a Wayland session needs it.
# Run as root: sh tandrivel-input-setup.sh USER
#
# What it does, and nothing else:
#   - adds USER to the group "input", which may read keyboards and mice
#   - lets that group write to /dev/uinput, the device that the program types through
#   - gives USER the same access for this session, so that nobody has to sign in again
#
# To undo it: gpasswd -d USER input; rm /etc/udev/rules.d/70-tandrivel-input.rules /etc/modules-load.d/tandrivel-input.conf
set -u
PATH=$PATH:/usr/sbin:/usr/bin:/sbin:/bin

user=${1:-}
rule=/etc/udev/rules.d/70-tandrivel-input.rules
module=/etc/modules-load.d/tandrivel-input.conf

fail() {
  echo "$2" >&2
  exit "$1"
}
has() { command -v "$1" >/dev/null 2>&1; }

[ -n "$user" ] || fail 64 "usage: $0 USER"
case $user in -*) fail 64 "not a user name" ;; esac
id -u "$user" >/dev/null 2>&1 || fail 67 "there is no such user"
[ "$(id -u)" = 0 ] || fail 77 "this has to run as root"

if ! grep -q '^input:' /etc/group; then
  if has groupadd; then groupadd -r input; else addgroup -S input; fi || fail 70 "the group input could not be made"
fi
if has usermod; then usermod -a -G input "$user"; else addgroup "$user" input; fi ||
  fail 70 "the user could not join the group input"

# Some systems write these files themselves; there the access lasts until the next start.
{
  mkdir -p /etc/udev/rules.d /etc/modules-load.d &&
    echo 'KERNEL=="uinput", SUBSYSTEM=="misc", GROUP="input", MODE="0660", OPTIONS+="static_node=uinput"' >"$rule" &&
    echo uinput >"$module" && chmod 644 "$rule" "$module"
} 2>/dev/null || echo "the permission could not be kept for the next start" >&2

[ -e /dev/uinput ] || modprobe uinput || fail 69 "the kernel has no /dev/uinput"
if has udevadm; then
  udevadm control --reload-rules
  udevadm trigger --action=change --sysname-match=uinput
  udevadm settle --timeout=3
fi
chgrp input /dev/uinput && chmod 660 /dev/uinput || fail 73 "/dev/uinput could not be opened to the group input"

reads_keys_or_clicks() {
  has udevadm || return 0
  udevadm info --query=property --name="$1" | grep -Eq '^ID_INPUT_(KEYBOARD|MOUSE|TOUCHPAD)=1$'
}

if has setfacl; then
  setfacl -m "u:$user:rw" /dev/uinput
  for device in /dev/input/event*; do
    if [ -e "$device" ] && reads_keys_or_clicks "$device"; then setfacl -m "u:$user:r" "$device"; fi
  done
else
  echo "please sign out and in again: without setfacl the access begins then" >&2
fi
exit 0
