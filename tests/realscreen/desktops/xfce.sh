packages="xfwm4 xfce4-panel xfdesktop4 xfce4-session xfce4-settings thunar"
. "$source/tests/realscreen/desktops/x11.sh"
files=thunar
panel=27  # pixels at the top
session="exec xfce4-session"
start_session() {
  manager=$(pgrep -f -n '^xfce4-session$')  # it has started the suite's programs itself
  xfconf-query -c displays -p /Notify -n -t int -s 0  # else it asks what a second monitor is for
}
log_out() { keep xfce4-session-logout --logout; }
