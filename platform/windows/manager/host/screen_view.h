// The host's window for one of our top-level windows. It shows the window's image and turns what
// the person does into input events. Lives on the screen thread and belongs to the Screen.
#pragma once

#include <QElapsedTimer>
#include <QWidget>
#include <optional>

#include "platform/messages/window.h"
#include "platform/windows/manager/host/composition.h"
#include "platform/windows/manager/host/host_drops.h"
#include "platform/windows/manager/host/host_place.h"
#include "platform/windows/painting/surface.h"

class QSinglePointEvent;

namespace platform {

class ScreenView : public QWidget {
 public:
  ScreenView(HWND window, std::shared_ptr<Surface> surface);
  HWND window() const { return window_; }
  // Hides the view and frees it once no input can come for it any more.
  static void leave(std::unique_ptr<ScreenView> view);
  void place(const ViewPlace& place);
  HostPlace& hostPlace() { return hostPlace_; }
  // A part of the image has changed. It is shown when the window's painting is done, so that nobody
  // sees a half of it; a program that takes long shows what it has.
  void showChange(const QRegion& part);
  void shape(const QRegion& shape);  // in the image; empty: all of it
  // The caret is drawn over the image, so the program's painting never meets it.
  // Without `takesWords` it is as before.
  void setCaret(const QRect& area, std::optional<bool> takesWords);
  static void finishComposition();  // in the window that has the keyboard
  static void followField();        // its input method is on where words are written
  const Composition& composition() const { return composition_; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void enterEvent(QEnterEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
  bool focusNextPrevChild(bool next) override;
  void closeEvent(QCloseEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override;
  void dragLeaveEvent(QDragLeaveEvent* event) override;
  void dropEvent(QDropEvent* event) override;
  bool event(QEvent* event) override;
  bool eventFilter(QObject* hostWindow, QEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  void mouse(UINT message, const QSinglePointEvent& event, int wheel = 0);
  void mouse(UINT message, POINT place, Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers,
             int wheel = 0);
  bool takeOrphan(QMouseEvent* event);
  void key(QKeyEvent* event, bool down);
  QRect unfinishedArea() const;
  void refresh(const QRegion& part);  // of the widget
  QRect typingPlace() const;
  bool takesWords() const;
  POINT toScreen(QPointF local, QPointF global);

  void showFinished();
  void takePicture();

  HWND window_;
  std::shared_ptr<Surface> surface_;
  QImage shown_;  // of the surface's image
  int dots_ = 1;  // of it for each pixel, across and down
  QRegion changed_;
  QElapsedTimer waiting_;  // since the first change that isn't shown
  int finishTimer_ = 0;
  std::optional<QPoint> pointerAtStart_;  // until it comes into the window
  QPoint origin_;  // the window's own idea of its place; the host may have moved the widget
  QPoint shift_;   // from the host's place to ours, where the host has put the widget elsewhere
  HostPlace hostPlace_;
  HostDrops drops_;
  QPoint corner_;  // of the image's visible part: a maximised window's borders aren't seen
  Composition composition_;  // what is unfinished is shown over the text at the caret
  bool leaving_ = false;
  bool holdsMouse_ = false;  // until the buttons are up
  QRect caret_;
  bool takesWords_ = false;  // where the caret is
  bool caretLit_ = true;
  int caretTimer_ = 0;
};

}  // namespace platform
