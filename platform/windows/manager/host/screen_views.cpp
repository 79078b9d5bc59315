/*
 * Turns requests about windows into jobs for the screen thread, which keeps a ScreenView for each
 * window handle and looks it up when the job runs. A view is made by the first showView and goes
 * with dropView or dropAllViews; requests for a window without one do nothing to it. Changed parts
 * of pictures go another way: pictureChanged gathers them under a lock and posts one showChanges
 * for the batch, which hands each region to its view. The pointer's shape, the mouse's holder and
 * the drag picture have no lock, as they belong to the screen thread like the views.
 */
#include "platform/windows/manager/host/screen_views.h"

#include <QApplication>
#include <QBitmap>
#include <QLabel>
#include <QWindow>
#include <cstdio>
#include <cstdlib>
#include <unordered_map>

#include "platform/kernel/system.h"
#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/host_reservation.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_view.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/manager/window_manager.h"
#include "platform/windows/painting/host_text.h"

namespace platform {

namespace {

// Only the screen thread touches the views.
using Views = std::unordered_map<HWND, std::unique_ptr<ScreenView>>;
Views& views() {
  // Left allocated, so that no widget is destroyed among the statics after the QApplication has
  // gone. dropAllViews is what empties it.
  static Views& all = *new Views;
  return all;
}
ScreenView* find(HWND window) {
  const auto found = views().find(window);
  return found == views().end() ? nullptr : found->second.get();
}
// The view is looked up when the job runs, not when it is posted, so a view dropped meanwhile is
// passed over.
void withView(HWND window, std::function<void(ScreenView&)> job) {
  postToScreen([window, job = std::move(job)] {
    if (ScreenView* view = find(window)) job(*view);
  });
}

// Changed parts of images, collected until the screen thread comes to them.
struct Changes {
  std::mutex lock;
  std::unordered_map<HWND, QRegion> regions;
};
Changes& changes() {
  static Changes& all = *new Changes;
  return all;
}
void showChanges() {
  std::unordered_map<HWND, QRegion> regions;
  {
    std::lock_guard guard(changes().lock);
    // The swap leaves the map empty, which tells pictureChanged to post the next job. The views
    // then work outside the lock, and painting threads needn't wait for them.
    regions.swap(changes().regions);
  }
  for (const auto& [window, region] : regions)
    if (ScreenView* view = find(window)) view->showChange(region);
}

// Who is to hold the mouse: from the moment it is on the screen, as a press beside it would be lost
// before.
HWND& mouseHolder() {
  static HWND holder;
  return holder;
}
// Both grabMouse and showView come here: a holder that is still hidden gets the mouse once it is
// shown.
void grabMouseFor(HWND window, ScreenView& view) {
  if (mouseHolder() == window && view.isVisible()) view.grabMouse();
}

std::unique_ptr<QLabel>& dragPicture() {
  static std::unique_ptr<QLabel>& picture = *new std::unique_ptr<QLabel>;
  return picture;
}

Qt::WindowFlags flagsFor(const ViewLook& look) {
  Qt::WindowFlags flags = Qt::FramelessWindowHint;
  // A popup takes neither focus nor the window manager's care, so `dialog` and `tool` don't count
  // for it. Otherwise `dialog` goes before `tool`.
  if (look.place.popup)
    flags |= Qt::ToolTip | Qt::BypassWindowManagerHint | Qt::WindowDoesNotAcceptFocus;
  else
    flags |= look.dialog ? Qt::Dialog : look.tool ? Qt::Tool : Qt::Window;
  if (look.topmost) flags |= Qt::WindowStaysOnTopHint;
  return flags;
}

// Alt+Tab of some hosts leads from a dialog to the window that waits for it. That one hands back to
// the dialog, and nobody would ever get any further.
void offerToSwitcher(const QWidget& view, bool offer) {
  constexpr char leftOut[] = "_KDE_NET_WM_STATE_SKIP_SWITCHER";
  if (!hostSupports(leftOut)) return;
  // The state says "skip", so the sense is turned round: 0 takes it away and offers the window, 1
  // adds it. Such a request is meant for a mapped window, hence the callers see to it that the
  // view is visible.
  askHost(static_cast<std::uint32_t>(view.winId()), "_NET_WM_STATE", offer ? 0 : 1,
          hostAtom(leftOut));
}

// Asked only when a window is to be seen, so a program that shows none can run without a screen.
// _Exit runs no destructors, which could pull things away from under the program's thread.
void needScreen() {
  if (!isWithoutScreen()) return;
  std::fputs("quorvanta: no screen was found; start it from a desktop session\n", stderr);
  std::_Exit(1);
}

// The latest shape, kept for views that are made later.
QCursor& pointerShape() {
  static QCursor& shape = *new QCursor(Qt::ArrowCursor);
  return shape;
}
QCursor hostCursor(const PointerShape& shape) {
  static const auto& shapes = *new std::unordered_map<int, Qt::CursorShape>{
      {32512, Qt::ArrowCursor},     {32513, Qt::IBeamCursor},     {32514, Qt::WaitCursor},
      {32515, Qt::CrossCursor},     {32516, Qt::UpArrowCursor},   {32642, Qt::SizeFDiagCursor},
      {32643, Qt::SizeBDiagCursor}, {32644, Qt::SizeHorCursor},   {32645, Qt::SizeVerCursor},
      {32646, Qt::SizeAllCursor},   {32648, Qt::ForbiddenCursor}, {32649, Qt::PointingHandCursor},
      {32650, Qt::BusyCursor},      {32651, Qt::WhatsThisCursor}};
  // Hidden goes before a system number, and that before an image: 32514 gives the wait cursor even
  // if there is an image too. With none of them it is the arrow.
  if (shape.hidden) return QCursor(Qt::BlankCursor);
  const auto known = shapes.find(shape.system);
  if (known != shapes.end()) return QCursor(known->second);
  if (shape.image.isNull()) return QCursor(Qt::ArrowCursor);
  return QCursor(QPixmap::fromImage(shape.image), shape.hotspot.x(), shape.hotspot.y());
}

}  // namespace

bool hasDesktop() {
  // Kept from the first call, which must therefore come after the QApplication has chosen its
  // platform.
  static const bool real = QGuiApplication::platformName() != QLatin1String("offscreen");
  return real;
}

bool isWithoutScreen() {
  // One of the three is enough to count as a screen, so a platform named by hand, even
  // "offscreen", keeps needScreen from ending the process.
  static const bool isWithout = qEnvironmentVariableIsEmpty("DISPLAY") &&
                                qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") &&
                                qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM");
  return isWithout;
}

void showView(HWND window, std::shared_ptr<Surface> surface, const ViewLook& look) {
  // All of it is new, so its first painting needn't be noted piece by piece.
  const QRect whole(0, 0, widthOf(look.place.area), heightOf(look.place.area));
  pictureChanged(window, whole);
  postToScreen([window, surface = std::move(surface), look, whole] {
    auto& view = views()[window];
    if (!view) {
      view = std::make_unique<ScreenView>(window, surface);
      view->setCursor(pointerShape());
    }
    if (!view->isVisible()) {
      // Only while hidden: changing the flags hides a widget and may make its host window anew.
      view->setWindowFlags(flagsFor(look));
      view->setAttribute(Qt::WA_ShowWithoutActivating, !look.activate);
      view->setWindowTitle(hostText(look.title));
      if (ScreenView* owner = find(look.owner)) {
        // winId() makes the host window if there is none yet; before that, windowHandle() may be
        // null.
        view->winId();
        owner->winId();
        view->windowHandle()->setTransientParent(owner->windowHandle());
      }
      beginDocked(window, *view);
    }
    view->hostPlace().limit(look.smallest);
    view->place(look.place);
    // Needed besides pictureChanged above: showChanges may have run before there was a view, and
    // then that region is lost.
    view->showChange(whole);
    // Far outside means hidden for the person; hosts would pull such a window back.
    const bool isSeen = isOnScreen(look.place.area);
    if (isSeen) needScreen();
    view->setVisible(isSeen);
    if (isSeen && !look.enabled) offerToSwitcher(*view, false);
    // After setVisible, as only a visible view is given the mouse.
    grabMouseFor(window, *view);
    view->hostPlace().tellSizes();
  });
}
void hideView(HWND window) {
  withView(window, [](ScreenView& view) { view.hide(); });
}
void moveView(HWND window, ViewPlace place) {
  // Asked on the calling thread, before the job is posted. With `byHost` set, the view takes the
  // host's area instead of this one.
  place.byHost = HostPlace::isFollowing(window, place.area);
  withView(window, [place](ScreenView& view) {
    view.place(place);
    view.setVisible(isOnScreen(place.area));
  });
}
void raiseView(HWND window) {
  if (hasDesktop()) withView(window, [](ScreenView& view) { view.raise(); });
}
void lowerView(HWND window) {
  if (hasDesktop()) withView(window, [](ScreenView& view) { view.lower(); });
}
void enableView(HWND window, bool enabled) {
  if (!hasDesktop()) return;
  withView(window, [enabled](ScreenView& view) {
    // A view that is shown later gets this from showView, by `look.enabled`.
    if (view.isVisible()) offerToSwitcher(view, enabled);
  });
}
void titleView(HWND window, const std::string& title) {
  withView(window, [title](ScreenView& view) { view.setWindowTitle(hostText(title)); });
}
void iconView(HWND window, const QImage& icon) {
  withView(window,
           [icon](ScreenView& view) { view.setWindowIcon(QIcon(QPixmap::fromImage(icon))); });
}
void minimizeView(HWND window) {
  withView(window, [](ScreenView& view) { view.hostPlace().askMinimized(); });
}
void shapeView(HWND window, const QRegion& shape) {
  withView(window, [shape](ScreenView& view) { view.shape(shape); });
}
void caretView(HWND window, const QRect& caret, std::optional<bool> takesWords) {
  withView(window, [=](ScreenView& view) { view.setCaret(caret, takesWords); });
}

void typingPlaceChanged() { postToScreen(ScreenView::followField); }

void shapePointer(const PointerShape& shape) {
  postToScreen([shape] {
    pointerShape() = hostCursor(shape);
    for (const auto& [window, view] : views()) view->setCursor(pointerShape());
  });
}
void grabMouse(HWND window) {
  if (!hasDesktop()) return;
  postToScreen([window] {
    // Noted even if the view is missing or hidden; showView then does the grabbing.
    mouseHolder() = window;
    if (ScreenView* view = find(window)) grabMouseFor(window, *view);
  });
}
void releaseMouse() {
  postToScreen([] {
    mouseHolder() = HWND();
    // Whichever widget has the mouse gives it back, also a view that took it by itself in
    // takeOrphan.
    if (QWidget* grabber = QWidget::mouseGrabber()) grabber->releaseMouse();
  });
}
void dropView(HWND window) {
  postToScreen([window] {
    // Taken out of the map first, so that later jobs no longer find it, though leave() may keep
    // the hidden view alive for a while.
    const auto view = views().extract(window);
    if (!view.empty()) ScreenView::leave(std::move(view.mapped()));
  });
}
// Works at once instead of posting, so it is for the screen thread, while the QApplication still
// lives.
void dropAllViews() {
  dragPicture().reset();
  views().clear();
}

void followDragImages() {
  watchDragImage([](const DragImage& drag) {
    POINT corner = drag.position;
    RECT window{};
    // The position counts from the window's corner. With the window at (200, 100), position (30,
    // 40) and hotspot (10, 10), the picture goes to (220, 130).
    if (drag.window && GetWindowRect(drag.window, &window)) OffsetRect(&window, corner.x, corner.y);
    if (drag.window) corner = {window.left, window.top};
    const QPoint place(corner.x - drag.hotspot.x, corner.y - drag.hotspot.y);
    postToScreen([image = drag.image, place, shown = drag.shown] {
      auto& picture = dragPicture();
      if (image.isNull() || !shown) {
        picture.reset();
        return;
      }
      // One label serves the whole drag. It lets input through, else it would itself be what lies
      // under the pointer.
      if (!picture)
        picture = std::make_unique<QLabel>(
            nullptr, Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowTransparentForInput);
      const QPixmap pixels = QPixmap::fromImage(image);
      picture->setPixmap(pixels);
      picture->setMask(pixels.mask());  // not every screen has translucent windows
      picture->adjustSize();
      picture->move(place);
      picture->show();
    });
  });
}

void pictureChanged(HWND window, const QRect& area) {
  bool first;
  {
    std::lock_guard guard(changes().lock);
    // Read before the next line makes an entry. Only the call that finds the map empty posts a
    // job; later ones join its batch.
    first = changes().regions.empty();
    QRegion& region = changes().regions[window];
    // Only a single rectangle will do, since the bounds of several also cover the gaps between
    // them. After (0, 0, 400, 300), a part (10, 10, 50, 20) adds nothing, and the job for it is
    // already on its way.
    if (region.rectCount() == 1 && region.boundingRect().contains(area)) return;
    region += area;
  }
  if (first) postToScreen(showChanges);
}

QWidget* widgetOf(HWND topLevel) { return find(topLevel); }

}  // namespace platform
