// What is put together from several keys, in one of the program's windows: letters with accents,
// and the words of an input method. It belongs where it was begun. On the screen thread.
#pragma once

#include <QString>
#include <cstdint>
#include <deque>
#include <optional>

#include "platform/kernel/types.h"

class QInputMethodEvent;
class QKeyEvent;
class QObject;
struct xkb_compose_state;

namespace platform {

class Composition {
 public:
  explicit Composition(QObject& view) : view_(view) {}
  ~Composition();
  Composition(const Composition&) = delete;
  Composition& operator=(const Composition&) = delete;

  const QString& unfinished() const { return unfinished_; }
  void take(const QInputMethodEvent& event);
  // A key that the host's input method left alone, as all do in passwords. True: it was a part.
  bool take(const QKeyEvent& press);
  // Before the person goes on elsewhere.
  void finish();
  // What was finished before a key that was pressed at this time; all without one.
  void type(std::optional<std::uint32_t> before = {});

 private:
  struct Finished {
    std::uint32_t time;
    QString text;
    HWND field;
    bool isHeld;
  };
  QObject& view_;
  QString unfinished_;
  HWND field_;           // that had the keyboard when it was begun
  bool isHeld_ = false;  // it was begun before the person saw that another window had taken that
  std::deque<Finished> finished_;
  xkb_compose_state* accents_ = nullptr;  // from the first key with an accent alone on
};

// The host's usual input method answers some time after a key was typed. When this returns, all
// that the person has typed is here.
void hearInputMethod();

}  // namespace platform
