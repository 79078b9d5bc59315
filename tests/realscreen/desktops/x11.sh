# Screen, mouse and keyboard of a desktop on X11.
packages+=" xserver-xorg-core xserver-xorg-video-dummy"
# Desktops believe only this server that it has a second monitor.
start_screen() {
  cat >"$own/xorg.conf" <<'END'
Section "ServerFlags"
  Option "AutoAddDevices" "false"
EndSection
Section "Device"
  Identifier "card"
  Driver "dummy"
  VideoRam 256000
EndSection
Section "Monitor"
  Identifier "monitor"
  HorizSync 5-1000
  VertRefresh 5-200
  Modeline "1280x960" 108 1280 1376 1488 1800 960 961 964 1000
EndSection
Section "Screen"
  Identifier "screen"
  Device "card"
  Monitor "monitor"
  DefaultDepth 24
  SubSection "Display"
    Modes "1280x960"
    Virtual 2304 960
  EndSubSection
EndSection
END
  keep Xorg -displayfd 3 -config "$own/xorg.conf" -logfile "$own/xorg.log" -noreset -nolisten tcp \
    -novtswitch -sharevts 3>"$own/display"
  waits test -s "$own/display"
  DISPLAY=:$(<"$own/display")
}
look() { import -window root "$own/$1.png"; }
click() { xdotool mousemove "$1" "$2" click "${3:-1}"; }
press() { xdotool key "$1"; }
press_alt() { xdotool keydown alt sleep .1 key "$1" sleep .1 keyup alt; }
agree() { press y; }  # to what the suite asks at log-out
write() { xdotool type "$1"; }
drag() {
  xdotool mousemove "$1" "$2" sleep .2 mousedown 1 sleep .2 mousemove 600 500 sleep .2 mousemove "$3" "$4" sleep .3 mouseup 1
}
use_screen() {
  case $1 in
    small) xrandr --output DUMMY0 --mode 1024x768 ;;
    usual) xrandr --output DUMMY0 --mode 1280x960 ;;
    two)
      xrandr --addmode DUMMY1 1024x768
      xrandr --output DUMMY1 --mode 1024x768 --pos 1280x0 ;;
    one) xrandr --output DUMMY1 --off ;;
  esac
}
