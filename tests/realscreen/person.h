// The person before the screen: real mouse and keyboard events, the window manager's requests and
// the eyes. Every call returns when the X server has taken the events.
#pragma once

#include <QGuiApplication>
#include <QImage>
#include <QPixmap>
#include <QScreen>
#include <cstdio>
#include <functional>
#include <string>
#include <thread>

#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/test.h"
#include "platform/windows/windows.h"
#include "tests/platform/windows/test_window.h"
#include "tests/support/patience.h"

namespace person {

inline std::string run(const std::string& command) {
  std::string told;
  FILE* pipe = ::popen(command.c_str(), "r");
  if (!pipe) return told;
  char buffer[256];
  while (std::fgets(buffer, sizeof buffer, pipe)) told += buffer;
  ::pclose(pipe);
  while (!told.empty() && told.back() == '\n') told.pop_back();
  return told;
}
inline std::string at(POINT place) {
  return "mousemove " + std::to_string(place.x) + " " + std::to_string(place.y) + " ";
}
// Several steps in one go, in xdotool's words. A person acts on what is on the screen.
inline void does(const std::string& steps) {
  platform::callScreen([] {});
  run("xdotool " + steps);
}
inline void clicks(POINT place) { does(at(place) + "click 1"); }
inline void clicks(HWND window) { clicks(center(window)); }
inline void drags(POINT from, POINT to) {
  does(at(from) + "mousedown 1 " + at({(from.x + to.x) / 2, (from.y + to.y) / 2}) + at(to) +
       "mouseup 1");
}
inline void types(const std::string& text) { does("type --delay 2 '" + text + "'"); }
inline void presses(const std::string& keys) { does("key --delay 2 " + keys); }

// With QUORVANTA_PICTURES set, the whole screen is left in that folder.
inline void looks(const std::string& name) {
  if (const char* folder = getenv("QUORVANTA_PICTURES"))
    run("sleep 0.3; import -window root " + std::string(folder) + "/screen-" + name + ".png");
}

// The colour that the person sees there.
inline std::string colorAt(POINT place) {
  QColor color;
  platform::callScreen([&] {
    const QPixmap screen = QGuiApplication::primaryScreen()->grabWindow(0, place.x, place.y, 1, 1);
    color = screen.toImage().pixelColor(0, 0);
  });
  return color.name().toStdString();
}
inline constexpr char menuColor[] = "#eeeeec";

// What the window manager knows.
inline std::string activeTitle() {
  return run("xdotool getactivewindow getwindowname 2>/dev/null");
}
// "x,y WIDTHxHEIGHT". A window that it has still to show is nowhere: clicks would miss it.
inline std::string placeOf(const std::string& title) {
  return run("xdotool search --onlyvisible --name '^" + title +
             "$' getwindowgeometry 2>/dev/null | awk '/Position/ {p = $2} /Geometry/ {g = $2}"
             " END {print p, g}'");
}
inline bool isAbove(const std::string& upper, const std::string& lower) {
  const std::string order =
      run("for w in $(xprop -root _NET_CLIENT_LIST_STACKING | sed 's/.*#//; s/,//g'); do"
          " xdotool getwindowname $((w)); done");
  const auto above = order.find(upper), below = order.find(lower);
  return above != order.npos && below != order.npos && above > below;
}

// While the program goes on with its messages, modal loops included, however long it takes: the
// person may be waiting for the program.
inline void meanwhile(const std::function<void()>& doings) {
  std::atomic<bool> done = false;
  std::thread hand([&] {
    doings();
    done = true;
  });
  while (!platform::test::pumpUntil([&] { return done.load(); })) {
  }
  hand.join();
}
// For the person's thread: until something is to be seen; false when it never is.
inline bool waits(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(patience);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  return true;
}

}  // namespace person
