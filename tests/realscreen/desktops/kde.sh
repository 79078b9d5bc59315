packages="kwin-x11 plasma-desktop plasma-workspace dolphin breeze"
. "$source/tests/realscreen/desktops/x11.sh"
files=dolphin
panel=0  # pixels at the top
session="kwin_x11 & kactivitymanagerd & ksmserver & sleep 2; kded5 & sleep 1; exec plasmashell"
export KDE_FULL_SESSION=true KDE_SESSION_VERSION=5
start_session() {
  manager=$(tail -n 1 "$XDG_RUNTIME_DIR"/KSMserver*)
  # Here only a full start of the computer would start the suite's programs.
  local entry=$HOME/.config/autostart/quorvanta.desktop
  [ ! -e "$entry" ] || begins=$(sed -n 's/^Exec=//p' "$entry")
}
log_out() {
  gdbus call --session --dest org.kde.ksmserver --object-path /KSMServer \
    --method org.kde.KSMServerInterface.logout 0 0 0 >/dev/null
}
