# Screen, mouse and keyboard of a desktop on X11.
start_screen() {
  keep Xvfb -displayfd 3 -screen 0 1280x960x24 3>"$own/display"
  waits test -s "$own/display"
  DISPLAY=:$(<"$own/display")
}
look() { import -window root "$own/$1.png"; }
click() { xdotool mousemove "$1" "$2" click "${3:-1}"; }
press() { xdotool key "$1"; }
agree() { press y; }  # to what the suite asks at log-out
write() { xdotool type "$1"; }
drag() {
  xdotool mousemove "$1" "$2" sleep .2 mousedown 1 sleep .2 mousemove 600 500 sleep .2 mousemove "$3" "$4" sleep .3 mouseup 1
}
beside_second=592  # the toolbar's place when a second monitor takes half of the screen
use_screen() {
  case $1 in
    small)
      xrandr --newmode small 0 1024 0 0 1024 768 0 0 768
      xrandr --addmode screen small
      xrandr --output screen --mode small ;;
    usual) xrandr --output screen --mode 1280x960 ;;
    two)
      xrandr --setmonitor left 640/200x960/200+0+0 screen
      xrandr --setmonitor right 640/200x960/200+640+0 none ;;
    one) xrandr --delmonitor right; xrandr --delmonitor left ;;
  esac >/dev/null
}
