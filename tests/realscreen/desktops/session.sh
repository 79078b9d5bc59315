# A person's session on one of Debian's desktops, without a monitor, in a home folder of its own below $own.
# XFCE, KDE and GNOME each say in their file how it begins and ends and how one works in it.

open_desktop() {
  name=$1 own=${TMPDIR:-/tmp}/day-$1
  . "$source/tests/realscreen/desktops/$name.sh"
  local common="x11-xserver-utils x11-utils xdotool imagemagick dbus python3-dbusmock"
  export DEBIAN_FRONTEND=noninteractive LIBGL_ALWAYS_SOFTWARE=1 QTWEBENGINE_DISABLE_SANDBOX=1 DISPLAY
  # shellcheck disable=SC2086
  dpkg -s $packages $common >/dev/null 2>&1 || apt-get install -y -q --no-install-recommends $packages $common
  export HOME=$own/home XDG_RUNTIME_DIR=$own/run DBUS_SYSTEM_BUS_ADDRESS=unix:path=$own/run/system-bus
  export XDG_CURRENT_DESKTOP=${name^^}
}

keep() { setsid -f "$@" >>"$own/log" 2>&1 </dev/null; }
waits() { for _ in $(seq 150); do "$@" >/dev/null 2>&1 && return; sleep .2; done; return 1; }

log_in() {
  rm -rf "$XDG_RUNTIME_DIR"; mkdir -m 700 "$XDG_RUNTIME_DIR"; : >"$own/log"
  keep dbus-daemon --session --nofork --address="$DBUS_SYSTEM_BUS_ADDRESS"
  waits test -S "$XDG_RUNTIME_DIR/system-bus"
  keep python3 -m dbusmock --system --template logind
  rm -f "$own/bus"
  unset SESSION_MANAGER WAYLAND_DISPLAY
  start_screen
  keep dbus-run-session -- bash -c "echo \"\$DBUS_SESSION_BUS_ADDRESS\" >$own/bus; $session"
  waits test -s "$own/bus"
  export DBUS_SESSION_BUS_ADDRESS; DBUS_SESSION_BUS_ADDRESS=$(<"$own/bus")
  sleep 10  # until nothing moves any more
  local manager begins=""
  start_session
  export SESSION_MANAGER="local/$(hostname):@/tmp/.ICE-unix/$manager,unix/$(hostname):/tmp/.ICE-unix/$manager"
  [ -z "$begins" ] || keep sh -c "$begins"
}
# Whatever runs for this person: the numbers of programs that have ended may be others' by now.
end_session() {
  local process
  for process in $(grep -lsz "^HOME=$HOME$" /proc/[0-9]*/environ | cut -d/ -f3); do
    kill "$process" 2>/dev/null || true
  done
  sleep 2
}

# --- The suite

programs() { echo "$HOME/.local/share/quorvanta/desktop/drives/c/Program Files/Quorvanta"; }
start() { keep "$(programs)/$1" "${@:2}"; }
suite_has_ended() { ! pgrep -f "^$HOME/.*\.exe"; }

install_suite() {
  local provider=$own/provider
  mkdir -p "$provider"
  # It belongs to nobody's session, and ends with the shell that has started it.
  HOME=/ setsid -f bash -c 'echo $$ >"$1/shell"; "$0" --folder "$1" --told "$1/services" --medium "$2"; true' \
    "$source/tools/provider/start" "$provider" "$bin/../medium/ACCESS" >/dev/null 2>&1 </dev/null
  waits test -s "$provider/services"
  # As tools/start does, or updates would end with error 1001.
  export QUORVANTA_HOSTS
  QUORVANTA_HOSTS=updates.quorvanta.example:443:$(sed -n 's/^UPDATES=//p' "$provider/services")
  "$bin/setting" 'SOFTWARE\Quorvanta Network\5.0\Dialer' AltUpdateAuthority \
    "$(<"$provider/update_keys/authority.pem")"
  (cd "$bin" && ./insert.exe install) >"$own/installed" 2>>"$own/log" </dev/null
  cp "$bin/subscribe.exe" "$(programs)"
  "$(programs)/subscribe.exe" "$provider/services" joe secret >>"$own/log" 2>&1 </dev/null
  rm "$(programs)/subscribe.exe"
}

close_provider() { kill "$(<"$own/provider/shell")"; }

# --- What the person sees

window() { xdotool search --onlyvisible --name "$1" 2>/dev/null | tail -n 1 | grep .; }
# Left, top, width and height.
place() { xdotool getwindowgeometry --shell "$(window "$1")" | awk -F= '/^(X|Y|WIDTH|HEIGHT)=/ {printf "%s ", $2}'; }
