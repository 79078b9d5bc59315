packages="xfwm4 xfce4-panel xfdesktop4 xfce4-session xfce4-settings thunar"
. "$source/tests/realscreen/desktops/x11.sh"
files=thunar
session="exec xfce4-session"
start_session() { manager=$(pgrep -f -n '^xfce4-session$'); }  # it has started the suite's programs itself
log_out() { keep xfce4-session-logout --logout; }
