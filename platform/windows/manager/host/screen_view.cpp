#include "platform/windows/manager/host/screen_view.h"

#include <QApplication>
#include <QDragEnterEvent>
#include <QDropEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QTimer>
#include <QWheelEvent>
#include <QWindow>

#include "platform/windows/manager/host/hardware.h"
#include "platform/windows/manager/host/host_activation.h"
#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/invalid.h"
#include "platform/windows/manager/menus/menu_session.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {
struct {
  HWND window;
  std::function<QVariant(Qt::InputMethodQuery)> tell;
} drawsOwnCaret;
}  // namespace

void setTypingPlace(HWND window, std::function<QVariant(Qt::InputMethodQuery)> tell) {
  postToScreen([window, tell = std::move(tell)] {
    if (tell || drawsOwnCaret.window == window) drawsOwnCaret = {window, tell};
  });
  typingPlaceChanged();
}

bool beginsLineInPage() {
  if (!drawsOwnCaret.tell) return true;
  return drawsOwnCaret.tell(Qt::ImEnabled).toBool() &&
         (drawsOwnCaret.tell(Qt::ImHints).toInt() & Qt::ImhMultiLine);
}

ScreenView::ScreenView(HWND window, std::shared_ptr<Surface> surface)
    : window_(window),
      surface_(std::move(surface)),
      pointerAtStart_(QCursor::pos()),
      hostPlace_(window, *this),
      drops_(window),
      composition_(*this) {
  setAttribute(Qt::WA_OpaquePaintEvent);
  setAttribute(Qt::WA_NoSystemBackground);
  setAttribute(Qt::WA_InputMethodEnabled);
  setMouseTracking(true);
  setFocusPolicy(Qt::StrongFocus);
  setAcceptDrops(true);
}

void ScreenView::leave(std::unique_ptr<ScreenView> view) {
  const QWindow* const shown = view->windowHandle();
  if (!hasDesktop() || !shown || !shown->isExposed()) return;
  ScreenView* const left = view.release();
  left->leaving_ = true;
  left->hide();
  constexpr int longest = 5000;  // milliseconds; the host says sooner that the window is gone
  QTimer::singleShot(longest, left, &QObject::deleteLater);
}

// A maximised window's borders lie around the work area. Hosts accept no such place, and the
// borders would be seen on the next monitor.
void ScreenView::place(const ViewPlace& place) {
  const QRect whole = toQRect(place.area);
  QRect seen(whole.topLeft(), whole.size().expandedTo({1, 1}));
  ViewPlace asked = place;
  if (place.byHost) {
    seen = hostPlace_.hostsArea();
  } else if (place.maximized) {
    const QRect work = toQRect(workAreaAt({whole.center().x(), whole.center().y()}));
    asked.maximized = seen.contains(work);
    if (asked.maximized) seen = work;
  }
  if (const QPoint corner = seen.topLeft() - whole.topLeft(); corner != corner_) {
    caret_.translate(corner_ - corner);
    corner_ = corner;
    update();
  }
  origin_ = seen.topLeft();
  hostPlace_.ask(seen, asked);
}

void ScreenView::showChange(const QRegion& part) {
  changed_ += part;
  if (!waiting_.isValid()) waiting_.start();
  if (!finishTimer_) showFinished();
}

void ScreenView::showFinished() {
  constexpr int longest = 100, step = 3;  // milliseconds
  {
    std::lock_guard guard(windowLock());  // no painting begins meanwhile
    if (waiting_.elapsed() < longest && isPictureUnfinished(window_)) {
      if (!finishTimer_) finishTimer_ = startTimer(step, Qt::PreciseTimer);
      return;
    }
    takePicture();
  }
  if (finishTimer_) killTimer(std::exchange(finishTimer_, 0));
  waiting_.invalidate();
  refresh(std::exchange(changed_, QRegion()).translated(-corner_));
}

// Where the host scales by one and a half, a pixel may end inside a dot. What is painted anew ends
// where both do, else a trace of the former picture stays at its edge.
void ScreenView::refresh(const QRegion& part) {
  constexpr int common = 4;  // pixels are a whole number of dots at each quarter of the scale
  const double scale = devicePixelRatio();
  if (scale == std::floor(scale)) return update(part);
  const auto before = [](int place) { return place - (place % common + common) % common; };
  QRegion whole;
  for (const QRect& each : part)
    whole += QRect(QPoint(before(each.left()), before(each.top())),
                   QPoint(before(each.right()) + common - 1, before(each.bottom()) + common - 1));
  update(whole);
}

// With its dots, where the host scales the screen.
void ScreenView::takePicture() {
  std::lock_guard guard(surface_->lock);
  const QImage& picture = surface_->fine.isNull() ? surface_->image : surface_->fine;
  dots_ = surface_->image.isNull() ? 1 : picture.width() / surface_->image.width();
  if (shown_.size() != picture.size()) {
    shown_ = picture;  // whoever paints next on either gets a copy
    changed_ = surface_->image.rect();
    return;
  }
  if (shown_.isNull() || shown_.constBits() == picture.constBits()) return;
  QPainter painter(&shown_);
  for (const QRect& part : changed_)
    painter.drawImage(part.topLeft() * dots_, picture,
                      QRect(part.topLeft() * dots_, part.size() * dots_));
}

void ScreenView::shape(const QRegion& shape) {
  if (shape.isEmpty())
    clearMask();
  else
    setMask(shape.translated(-corner_));
}

void ScreenView::setCaret(const QRect& area, std::optional<bool> takesWords) {
  takesWords_ = takesWords.value_or(takesWords_);
  refresh(caret_ | unfinishedArea());
  caret_ = area.translated(-corner_);
  caretLit_ = true;
  refresh(caret_ | unfinishedArea());
  updateMicroFocus();
  followField();
  if (caretTimer_) killTimer(std::exchange(caretTimer_, 0));
  // Without a person to see it the caret stays lit.
  if (!caret_.isEmpty() && QGuiApplication::platformName() != QLatin1String("offscreen"))
    caretTimer_ = startTimer(static_cast<int>(systemSettings().caretBlinkTime));
}

void ScreenView::timerEvent(QTimerEvent* event) {
  if (event->timerId() == finishTimer_) return showFinished();
  caretLit_ = !caretLit_;
  refresh(caret_);
}

void ScreenView::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  const QRect part = event->rect().translated(corner_);
  // The host may have made the window larger than it wants to be.
  if (!QRect(QPoint(), shown_.size() / dots_).contains(part)) {
    const COLORREF face = GetSysColor(COLOR_3DFACE);
    painter.fillRect(event->rect(), QColor(GetRValue(face), GetGValue(face), GetBValue(face)));
  }
  painter.setRenderHint(QPainter::SmoothPixmapTransform, devicePixelRatio() != dots_);
  painter.drawImage(event->rect(), shown_, QRect(part.topLeft() * dots_, part.size() * dots_));
  if (const QString& unfinished = composition_.unfinished(); !unfinished.isEmpty()) {
    painter.fillRect(unfinishedArea(), palette().base());
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(unfinishedArea(), Qt::AlignCenter, unfinished);
    painter.drawLine(unfinishedArea().bottomLeft(), unfinishedArea().bottomRight());
  } else if (caretLit_ && !caret_.isEmpty()) {
    painter.setCompositionMode(QPainter::RasterOp_SourceXorDestination);
    painter.fillRect(caret_, Qt::white);
  }
}

// While the host still puts a frame around a new window, Qt 6.4 mishears where the widget is. The
// event knows.
POINT ScreenView::toScreen(QPointF local, QPointF global) {
  const bool isWhereWanted = (global - local).toPoint() == origin_;
  shift_ = isWhereWanted ? QPoint() : origin_ - pos();
  const QPoint point = QPoint(qFloor(global.x()), qFloor(global.y())) + shift_;
  return {point.x(), point.y()};
}

void ScreenView::mouse(UINT message, const QSinglePointEvent& event, int wheel) {
  mouse(message, toScreen(event.position(), event.globalPosition()), event.buttons(),
        event.modifiers(), wheel);
}

void ScreenView::mouse(UINT message, POINT place, Qt::MouseButtons buttons,
                       Qt::KeyboardModifiers modifiers, int wheel) {
  releaseLostModifiers(modifiers, 0);
  noteKey(VK_LBUTTON, buttons & Qt::LeftButton);
  noteKey(VK_RBUTTON, buttons & Qt::RightButton);
  noteKey(VK_MBUTTON, buttons & Qt::MiddleButton);
  noteKey(VK_SHIFT, modifiers & Qt::ShiftModifier);
  noteKey(VK_CONTROL, modifiers & Qt::ControlModifier);
  mouseInput(window_, message, place, wheel);
}

namespace {
struct ButtonMessages {
  Qt::MouseButton button;
  UINT down;
  UINT up;
};
constexpr ButtonMessages buttonMessages[] = {
    {Qt::LeftButton, WM_LBUTTONDOWN, WM_LBUTTONUP},
    {Qt::RightButton, WM_RBUTTONDOWN, WM_RBUTTONUP},
    {Qt::MiddleButton, WM_MBUTTONDOWN, WM_MBUTTONUP},
};
UINT messageFor(Qt::MouseButton button, bool down) {
  for (const auto& entry : buttonMessages)
    if (entry.button == button) return down ? entry.down : entry.up;
  return 0;
}
}  // namespace

void ScreenView::mousePressEvent(QMouseEvent* event) {
  finishComposition();
  if (const UINT message = messageFor(event->button(), true)) mouse(message, *event);
}
void ScreenView::mouseReleaseEvent(QMouseEvent* event) {
  if (const UINT message = messageFor(event->button(), false)) mouse(message, *event);
  if (holdsMouse_ && event->buttons() == Qt::NoButton) {
    holdsMouse_ = false;
    if (mouseGrabber() == this) releaseMouse();
  }
}
// Double clicks are told by the time and place of two presses, when their thread reads them.
void ScreenView::mouseDoubleClickEvent(QMouseEvent* event) { mousePressEvent(event); }
void ScreenView::mouseMoveEvent(QMouseEvent* event) { mouse(WM_MOUSEMOVE, *event); }
void ScreenView::wheelEvent(QWheelEvent* event) {
  if (const int distance = event->angleDelta().y()) mouse(WM_MOUSEWHEEL, *event, distance);
}

// Qt 6.4 keeps a move back that ends where the last one did, as each one into a corner of the
// screen does. Where the window has come to a resting pointer, nothing has moved.
void ScreenView::enterEvent(QEnterEvent* event) {
  if (!hasDesktop()) return;  // without a screen, the mouse moves only as a test says
  const POINT place = toScreen(event->position(), event->globalPosition());
  const POINT known = pointerPosition();
  const bool hasMoved = place.x != known.x || place.y != known.y;
  if (std::exchange(pointerAtStart_, {}) != event->globalPosition().toPoint() && hasMoved)
    mouse(WM_MOUSEMOVE, *event);
}

// A window that holds the capture learns that the pointer has left by a move outside.
void ScreenView::leaveEvent(QEvent*) {
  if (QGuiApplication::mouseButtons() != Qt::NoButton) return;
  const QPoint pointer = QCursor::pos() + shift_;
  if (QRect(origin_, size()).contains(pointer)) return;
  mouse(WM_MOUSEMOVE, POINT{pointer.x(), pointer.y()}, Qt::NoButton,
        QGuiApplication::keyboardModifiers());
}

// When a press closes a menu, or the window that it hits, the button is still down. What follows
// belongs to the window under the pointer, but the toolkit would keep it back.
bool ScreenView::takeOrphan(QMouseEvent* event) {
  static QPointer<QWidget> pressed;
  if (event->type() == QEvent::MouseButtonPress && event->button() == event->buttons())
    pressed = this;
  const bool held = event->type() == QEvent::MouseButtonRelease ||
                    (event->type() == QEvent::MouseMove && event->buttons());
  if (!held || mouseGrabber() || (pressed && pressed->isVisible())) return false;
  if (event->buttons() && isVisible()) {
    holdsMouse_ = true;
    grabMouse();
  }
  if (event->type() == QEvent::MouseMove)
    mouseMoveEvent(event);
  else
    mouseReleaseEvent(event);
  return true;
}
bool ScreenView::eventFilter(QObject*, QEvent* event) {
  const auto kind = event->type();
  if (kind == QEvent::FocusAboutToChange) finishComposition();
  if (kind == QEvent::Expose && leaving_ && !windowHandle()->isExposed()) deleteLater();
  if (kind == QEvent::Expose && windowHandle()->isExposed()) hostPlace_.exposed();
  if (kind == QEvent::Move || kind == QEvent::Resize || kind == QEvent::WindowStateChange)
    hostPlace_.heard(kind == QEvent::WindowStateChange);
  return (kind == QEvent::MouseButtonPress || kind == QEvent::MouseButtonRelease ||
          kind == QEvent::MouseMove) &&
         takeOrphan(static_cast<QMouseEvent*>(event));
}

void ScreenView::key(QKeyEvent* event, bool down) {
  composition_.type(static_cast<std::uint32_t>(event->timestamp()));
  if (down && composition_.take(*event)) return;
  const int code = virtualKeyOf(*event);
  const QString text = textOf(*event, code);
  if (code == 0 && text.isEmpty()) return;
  if (!down && event->isAutoRepeat()) return;
  if (down && code != VK_SHIFT && code != VK_CONTROL) composition_.finish();
  viewTyped(window_);
  releaseLostModifiers(event->modifiers(), code);
  keyInput(code, down, event->isAutoRepeat(), text);
}
void ScreenView::keyPressEvent(QKeyEvent* event) { key(event, true); }
void ScreenView::keyReleaseEvent(QKeyEvent* event) { key(event, false); }
void ScreenView::inputMethodEvent(QInputMethodEvent* event) {
  event->accept();
  if (drawsOwnCaret.tell) updateMicroFocus();
  refresh(unfinishedArea());
  composition_.take(*event);
  refresh(unfinishedArea());
}
void ScreenView::finishComposition() {
  hearInputMethod();
  if (auto* const view = dynamic_cast<ScreenView*>(QGuiApplication::focusObject()))
    view->composition_.finish();
}
// The toolkit turns it on with the focus alone, for all that it knows of the field: as if each were
// an object of its own.
void ScreenView::followField() {
  static const ScreenView* known = nullptr;
  static bool isOn = false;
  auto* const view = dynamic_cast<ScreenView*>(QGuiApplication::focusObject());
  const bool wasOn = std::exchange(isOn, view && view->takesWords());
  const bool isKnown = std::exchange(known, view) == view;
  if (view && view->windowHandle() && !(isKnown && wasOn == isOn))
    emit view->windowHandle()->focusObjectChanged(view);
}
// Where the input method may open its list of choices. In hidden text it stays away, but accents
// are still put together.
QVariant ScreenView::inputMethodQuery(Qt::InputMethodQuery query) const {
  if (query == Qt::ImHints) return static_cast<int>(takesWords() ? Qt::ImhNone : Qt::ImhHiddenText);
  return query == Qt::ImCursorRectangle ? typingPlace() : QWidget::inputMethodQuery(query);
}
bool ScreenView::takesWords() const {
  if (MenuSession::isAnyOpen()) return false;
  // What he types belongs elsewhere, as long as he doesn't see this window.
  if (const HWND place = heldWindow(); place && place != window_)
    if (const auto* const view = dynamic_cast<const ScreenView*>(widgetOf(place)))
      return view->takesWords_;
  if (!drawsOwnCaret.tell) return takesWords_;
  constexpr int others = Qt::ImhHiddenText | Qt::ImhDigitsOnly | Qt::ImhFormattedNumbersOnly;
  return drawsOwnCaret.tell(Qt::ImEnabled).toBool() &&
         !(drawsOwnCaret.tell(Qt::ImHints).toInt() & others);
}
QRect ScreenView::typingPlace() const {
  const QRect caret = drawsOwnCaret.tell
                          ? drawsOwnCaret.tell(Qt::ImCursorRectangle).toRectF().toAlignedRect()
                          : QRect();
  POINT corner{};
  if (caret.height() <= 0 || !ClientToScreen(drawsOwnCaret.window, &corner)) return caret_;
  return caret.translated(QPoint(corner.x, corner.y) - origin_);
}
QRect ScreenView::unfinishedArea() const {
  if (composition_.unfinished().isEmpty()) return {};
  const QSize size =
      fontMetrics().size(Qt::TextSingleLine, composition_.unfinished()) + QSize(4, 2);
  const QRect place = typingPlace();
  const int left = std::clamp(place.left(), 0, std::max(0, width() - size.width()));
  return QRect(QPoint(left, place.bottom() - size.height() + 1), size);
}
bool ScreenView::focusNextPrevChild(bool) { return false; }

// As the button in the caption; a window that waits for its dialog shows that dialog instead.
void ScreenView::closeEvent(QCloseEvent* event) {
  event->ignore();
  finishComposition();
  if (IsWindowEnabled(window_))
    PostMessage(window_, WM_SYSCOMMAND, SC_CLOSE, 0);
  else
    PostMessage(window_, WM_SETCURSOR, window_.number(), MAKELPARAM(HTERROR, WM_LBUTTONDOWN));
}

void ScreenView::dragEnterEvent(QDragEnterEvent* event) { drops_.enter(*event); }
void ScreenView::dragMoveEvent(QDragMoveEvent* event) {
  drops_.move(*event, toScreen(event->position(), mapToGlobal(event->position())));
}
void ScreenView::dragLeaveEvent(QDragLeaveEvent*) { drops_.leave(); }
void ScreenView::dropEvent(QDropEvent* event) {
  drops_.drop(*event, toScreen(event->position(), mapToGlobal(event->position())));
}

bool ScreenView::event(QEvent* event) {
  if (event->type() == QEvent::WindowActivate) viewActivated(window_);
  // The host hears of it only after this event.
  if (event->type() == QEvent::Show)
    QMetaObject::invokeMethod(
        this, [this] { viewShown(window_); }, Qt::QueuedConnection);
  if (event->type() == QEvent::WinIdChange && windowHandle())
    windowHandle()->installEventFilter(this);
  return QWidget::event(event);
}

}  // namespace platform
