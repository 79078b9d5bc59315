# GNOME on Wayland. Mouse, keyboard and pictures go by its shell's scripting call.
packages="gnome-shell mutter xwayland nautilus gnome-session-bin"
files=nautilus
panel=32  # pixels at the top
session="exec gnome-shell --headless --wayland --unsafe-mode --virtual-monitor 1280x960 --virtual-monitor 1024x768"

shell() {
  gdbus call --session --dest org.gnome.Shell --object-path /org/gnome/Shell --method org.gnome.Shell.Eval "$1"
}
start_screen() { unset DISPLAY XAUTHORITY; }
start_session() {
  DISPLAY=$(sed -n 's/.*public X11 display \(:[0-9]*\).*/\1/p' "$own/log" | tail -n 1)
  XAUTHORITY=$(ls "$XDG_RUNTIME_DIR"/.mutter-Xwaylandauth*); export DISPLAY XAUTHORITY
  use_screen usual
  shell 'const Clutter = imports.gi.Clutter; const seat = Clutter.get_default_backend().get_default_seat();
    global.now = imports.gi.GLib.get_monotonic_time;
    global.mouse = seat.create_virtual_device(Clutter.InputDeviceType.POINTER_DEVICE);
    global.keys = seat.create_virtual_device(Clutter.InputDeviceType.KEYBOARD_DEVICE);
    imports.ui.main.overview.hide()' >/dev/null
  local sessions=$HOME/.config/gnome-session/sessions
  mkdir -p "$sessions"
  printf '[GNOME Session]\nName=day\nRequiredComponents=\n' >"$sessions/day.session"
  keep /usr/libexec/gnome-session-binary --builtin --session=day  # starts the suite's programs, too
  manager=$(waits pgrep -n -f 'gnome-session-binary --builtin --session=day' &&
    pgrep -n -f 'gnome-session-binary --builtin --session=day')
}
log_out() {
  gdbus call --session --dest org.gnome.SessionManager --object-path /org/gnome/SessionManager \
    --method org.gnome.SessionManager.Logout 0 >/dev/null
}
agree() { click 749 550; sleep 2; press y; }  # to its own question first

look() {
  gdbus call --session --dest org.gnome.Shell.Screenshot --object-path /org/gnome/Shell/Screenshot \
    --method org.gnome.Shell.Screenshot.Screenshot true false "$own/$1.png" >/dev/null
}
point() { shell "global.mouse.notify_absolute_motion(global.now(), $1, $2)" >/dev/null; sleep .05; }
button() { shell "global.mouse.notify_button(global.now(), $1, $2)" >/dev/null; sleep .05; }
click() { point $(($1 - 1)) "$2"; point "$1" "$2"; button "${3:-1}" 1; button "${3:-1}" 0; }
drag() {
  point "$1" "$2"; button 1 1
  local step
  for step in $(seq 15); do point $(($1 + ($3 - $1) * step / 15)) $(($2 + ($4 - $2) * step / 15)); done
  button 1 0
}
write() {
  local letter
  while read -r -N 1 letter; do press "$letter"; done < <(printf %s "$1")
}
key() {
  shell "const name = '$1'; const value = name.length == 1 ? name.charCodeAt(0) : imports.gi.Clutter['KEY_' + name];
    for (const down of [$2]) global.keys.notify_keyval(global.now(), value, down)" >/dev/null
}
press() { key "$1" "1, 0"; }
press_alt() { key Alt_L 1; press "$1"; key Alt_L 0; }

# Which monitors are on: "x, connector, mode" of each.
use_monitors() {
  local to=(--session --dest org.gnome.Mutter.DisplayConfig --object-path /org/gnome/Mutter/DisplayConfig)
  local all="" first=true serial place
  serial=$(gdbus call "${to[@]}" --method org.gnome.Mutter.DisplayConfig.GetCurrentState | sed 's/(uint32 \([0-9]*\).*/\1/')
  for place; do
    IFS=, read -r x connector mode <<<"$place"
    all+="${all:+, }($x, 0, 1.0, uint32 0, $first, [('$connector', '$mode', @a{sv} {})])"
    first=false
  done
  gdbus call "${to[@]}" --method org.gnome.Mutter.DisplayConfig.ApplyMonitorsConfig "$serial" 1 "[$all]" "{}" >/dev/null
}
use_screen() {
  local large=Meta-0,1280x960@60.000 small=Meta-1,1024x768@60.000
  case $1 in
    small) use_monitors "0,$small" ;;
    two) use_monitors "0,$large" "1280,$small" ;;
    usual | one) use_monitors "0,$large" ;;
  esac
}
