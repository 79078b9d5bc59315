// Where a window stands and whether it is minimised or maximised: programs say it for their
// windows, and the person may change it by the means of the host, which may also refuse. Belongs to
// the window's view, on the screen thread.
#pragma once

#include <QRect>
#include <QTimer>
#include <deque>

#include "platform/windows/manager/host/screen_views.h"

class QWidget;

namespace platform {

class HostPlace {
 public:
  HostPlace(HWND window, QWidget& view);

  void ask(const QRect& area, const ViewPlace& place);
  void limit(SIZE smallest) { smallest_ = smallest; }
  void askMinimized();
  void heard(bool state);  // the host changed the window's state, else its place
  void exposed();          // the host shows the window
  void followed();         // the program has done as the host did, as far as it wants to
  void tellSizes();        // what the host may do with the window's size
  const QRect& hostsArea() const { return hostsArea_; }  // that the program has last followed

  // Program threads: true while the program follows the host to this place.
  static bool isFollowing(HWND window, const RECT& area);

 private:
  void changeState(Qt::WindowStates state);
  void look();
  void believe(const QRect& area);
  void follow(const QRect& area, Qt::WindowStates state);

  const HWND window_;
  QWidget& view_;
  ViewPlace place_;
  SIZE smallest_{};
  QRect wanted_;
  Qt::WindowStates wantedState_;
  std::deque<QRect> asked_;  // not answered yet, oldest first
  bool stateAsked_ = false;
  bool following_ = false;
  QRect hostsArea_;
  Qt::WindowStates hostsState_;  // that the program follows or has last followed
  QRect refused_;                // by the program, where the host had put the window
  Qt::WindowStates refusedState_;
  bool isExpected_ = false;  // the host has still to show the window
  bool insisted_ = false;    // the host has been asked to take its change back
  bool believing_ = false;
  QTimer timer_;
};

}  // namespace platform
