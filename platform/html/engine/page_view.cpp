/*
 * Feeds input into an engine widget that never appears on the screen, and copies what it draws
 * into a picture shared with others. Mouse events go to the focus proxy, while keys, text and
 * focus go to the item inside it. On the way back, an event filter on the child widgets gathers
 * the painted regions; once the toolkit has handled an update request, those regions are copied
 * under the picture's lock and reported through a callback. Drags that the page starts are caught
 * as new children and lose their local files first.
 */
#include "platform/html/engine/page_view.h"

#include <QBackingStore>
#include <QChildEvent>
#include <QContextMenuEvent>
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDrag>
#include <QDragEnterEvent>
#include <QGuiApplication>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QQuickItem>
#include <QQuickWidget>
#include <QQuickWindow>
#include <QRegularExpression>
#include <QTimer>
#include <QUrl>
#include <QWindow>

namespace platform::html {

namespace {

// Several shapes share a number: both hands give 32646, as the four-way arrow does. A shape
// without a case of its own gets 32512.
int systemCursorFor(Qt::CursorShape shape) {
  switch (shape) {
    case Qt::IBeamCursor:
      return 32513;
    case Qt::WaitCursor:
      return 32514;
    case Qt::CrossCursor:
      return 32515;
    case Qt::SizeFDiagCursor:
      return 32642;
    case Qt::SizeBDiagCursor:
      return 32643;
    case Qt::SizeHorCursor:
    case Qt::SplitHCursor:
      return 32644;
    case Qt::SizeVerCursor:
    case Qt::SplitVCursor:
      return 32645;
    case Qt::SizeAllCursor:
    case Qt::OpenHandCursor:
    case Qt::ClosedHandCursor:
      return 32646;
    case Qt::ForbiddenCursor:
      return 32648;
    case Qt::PointingHandCursor:
      return 32649;
    case Qt::BusyCursor:
      return 32650;
    case Qt::WhatsThisCursor:
      return 32651;
    default:
      return 32512;
  }
}

// Whoever takes it for a file of the person's would read it, send it or put it into the web.
void withholdFiles(QMimeData& offered) {
  // With the multiline option, ^ matches at the start of each line, so an address in the third
  // line is found too, but not one in the middle of a sentence.
  static const QRegularExpression file("^\\s*file:", QRegularExpression::CaseInsensitiveOption |
                                                         QRegularExpression::MultilineOption);
  QList<QUrl> addresses = offered.urls();
  // The list is rewritten only if something was taken out. Of one web address and one local file
  // the web address stays; if all were local, the whole format goes.
  if (addresses.removeIf([](const QUrl& each) { return each.isLocalFile(); }) > 0) {
    offered.removeFormat("text/uri-list");
    if (!addresses.isEmpty()) offered.setUrls(addresses);
  }
  if (offered.text().contains(file)) offered.removeFormat("text/plain");
}

}  // namespace

PageView::PageView(std::shared_ptr<PagePicture> picture, std::function<void(const QRect&)> painted)
    : picture_(std::move(picture)), painted_(std::move(painted)) {
  // The toolkit treats the widget as shown, and so lays it out and paints it, but no window
  // appears.
  setAttribute(Qt::WA_DontShowOnScreen);
  setAttribute(Qt::WA_ShowWithoutActivating);
}

// Null while there is no proxy, no root item or no child in it; callers must expect that.
QObject* PageView::drawing() const {
  const auto* const widget = qobject_cast<QQuickWidget*>(receiver());
  return widget && widget->rootObject() ? widget->rootObject()->childItems().value(0) : nullptr;
}

void PageView::standAt(const QPoint& corner) {
  QWidget* const widget = receiver();
  if (!widget || widget->mapToGlobal(QPoint()) == corner) return;
  // Needed for the move event below, which must report the same shift: from (100,100) to
  // (300,150), a widget at (0,0) is told that it was at (-200,-50).
  const QPoint old = pos();
  move(corner);
  if (QWindow* const window = windowHandle()) window->setPosition(corner);
  // The drawing in it looks for its place only when it is moved itself.
  QMoveEvent moved(widget->pos(), widget->pos() - corner + old);
  QCoreApplication::sendEvent(widget, &moved);
}

void PageView::mouse(const PageMouse& mouse) {
  QWidget* const widget = receiver();
  if (!widget) return;
  // The difference is the view's corner on the screen: (500,400) less (20,30) gives (480,370).
  standAt(mouse.screen - mouse.place);
  if (mouse.kind == PageMouse::Kind::leave) {
    QEvent event(QEvent::Leave);
    QCoreApplication::sendEvent(widget, &event);
    return;
  }
  if (mouse.kind == PageMouse::Kind::wheel) {
    QWheelEvent event(mouse.place, mouse.screen, QPoint(), QPoint(0, mouse.wheel), mouse.held,
                      mouse.modifiers, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(widget, &event);
    return;
  }
  // The kind serves as index, so the order must match that of PageMouse::Kind. Leaving and the
  // wheel have returned before this.
  constexpr QEvent::Type types[] = {QEvent::MouseMove, QEvent::MouseButtonPress,
                                    QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick};
  QMouseEvent event(types[static_cast<int>(mouse.kind)], mouse.place, mouse.screen, mouse.button,
                    mouse.held, mouse.modifiers);
  // Else Qt 6.4 takes a later click at the same place for the second half of a double one, and what
  // is typed then replaces a word.
  event.setTimestamp(static_cast<quint64>(QDeadlineTimer::current().deadline()));
  QCoreApplication::sendEvent(widget, &event);
}

// Without a drawing the event is dropped silently and stays as the caller made it.
void PageView::sendToDrawing(QEvent& event) const {
  if (QObject* const receiving = drawing()) QCoreApplication::sendEvent(receiving, &event);
}

void PageView::key(const PageKey& key) {
  QKeyEvent event(key.down ? QEvent::KeyPress : QEvent::KeyRelease, key.key, key.modifiers,
                  key.text, key.repeated);
  sendToDrawing(event);
}

// The toolkit would take the view for the window that the host knows.
void PageView::drag(QEvent& event) {
  if (event.type() == QEvent::DragEnter) dragEnterEvent(static_cast<QDragEnterEvent*>(&event));
  if (event.type() == QEvent::DragMove) dragMoveEvent(static_cast<QDragMoveEvent*>(&event));
  if (event.type() == QEvent::DragLeave) dragLeaveEvent(static_cast<QDragLeaveEvent*>(&event));
  if (event.type() == QEvent::Drop) dropEvent(static_cast<QDropEvent*>(&event));
}

// A new child isn't yet what it will be. Windows of this program wait for this before they look at
// what is dragged over them.
void PageView::watchDrag(QObject* child) {
  // The call is bound to the view and doesn't come if the view goes first. The child may go before
  // it too; the QPointer is null then and the cast below fails.
  QMetaObject::invokeMethod(
      this,
      [this, child = QPointer(child)] {
        const auto* const drag = qobject_cast<QDrag*>(child.data());
        if (!drag) return;
        withholdFiles(*drag->mimeData());
        // The connection keeps a copy of dragEnded, so one that is set later isn't called for this
        // drag.
        connect(child, &QObject::destroyed, this, dragEnded);  // maybe with the view
        // The person has let go before: the host would wait for that until the next click.
        if (QGuiApplication::mouseButtons() == Qt::NoButton) QTimer::singleShot(0, QDrag::cancel);
      },
      Qt::QueuedConnection);
}

void PageView::type(const QString& text) {
  QInputMethodEvent event;
  event.setCommitString(text);
  sendToDrawing(event);
}

void PageView::focus(bool has) {
  QFocusEvent event(has ? QEvent::FocusIn : QEvent::FocusOut, Qt::OtherFocusReason);
  sendToDrawing(event);
}

// The drawing writes its answer into the event before sendEvent returns. Without a drawing the
// result is an invalid QVariant.
QVariant PageView::typing(Qt::InputMethodQuery question) const {
  QInputMethodQueryEvent query(question);
  sendToDrawing(query);
  return query.value(question);
}

bool PageView::event(QEvent* event) {
  if (event->type() == QEvent::ChildPolished)
    if (auto* const child = qobject_cast<QWidget*>(static_cast<QChildEvent*>(event)->child()))
      child->installEventFilter(this);
  if (event->type() == QEvent::ChildAdded) watchDrag(static_cast<QChildEvent*>(event)->child());
  if (event->type() == QEvent::ToolTipChange && tipChanged) tipChanged(toolTip());
  // The toolkit must handle the event first: only after its update request does the store hold
  // what takePicture copies.
  const bool handled = QWebEngineView::event(event);
  if (event->type() == QEvent::UpdateRequest) takePicture();
  return handled;
}

// Only listens: false lets each event go on to its widget. Regions come in the child's coordinates
// and are moved into the view's, then pile up in drawn_ until takePicture fetches them.
bool PageView::eventFilter(QObject* drawing, QEvent* event) {
  auto* const widget = static_cast<QWidget*>(drawing);
  if (event->type() == QEvent::Paint)
    drawn_ += static_cast<QPaintEvent*>(event)->region().translated(widget->mapTo(this, QPoint()));
  else if (event->type() == QEvent::CursorChange && pointerChanged)
    pointerChanged(systemCursorFor(widget->cursor().shape()));
  return false;
}

// The toolkit has just drawn into the store of a window that is shown nowhere.
void PageView::takePicture() {
  const QBackingStore* const store = backingStore();
  auto* const device = store ? const_cast<QBackingStore*>(store)->paintDevice() : nullptr;
  // Returning here leaves drawn_ as it is, so the next picture includes these parts. The type
  // check is what permits the cast to QImage below.
  if (drawn_.isEmpty() || size().isEmpty() || !device || device->devType() != QInternal::Image)
    return;
  const auto& image = *static_cast<QImage*>(device);
  const QRegion changed = std::exchange(drawn_, QRegion()) & rect();
  {
    const std::lock_guard guard(picture_->lock);
    picture_->scale = image.devicePixelRatio();
    const QSize dots = picture_->inDots(rect()).size();
    if (picture_->image.size() != dots) picture_->image = QImage(dots, QImage::Format_RGB32);
    QPainter painter(&picture_->image);
    // Replaces the old dots instead of blending with them; else the former picture would show
    // through transparent parts.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    for (const QRect& part : changed) {
      // The store may be smaller than the view, so the part is cut to what it really holds.
      const QRect area = picture_->inDots(part) & image.rect();
      painter.drawImage(area, image, area);
    }
  }
  // Called after the lock is released, so the callback may take it to read the picture.
  painted_(changed.boundingRect());
}

// The base class isn't called, so its own menu doesn't open. The event lives only during this
// call; menuWanted must copy what it needs later.
void PageView::contextMenuEvent(QContextMenuEvent* event) {
  event->accept();
  if (menuWanted) menuWanted(*event);
}

}  // namespace platform::html
