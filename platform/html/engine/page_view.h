// The engine's widget. It is never shown by itself: what it draws becomes the picture that the
// control's window paints, so a page is covered, moved and photographed as any other window.
#pragma once

#include <QWebEngineView>

#include "platform/html/control/page.h"

namespace platform::html {

class PageView : public QWebEngineView {
 public:
  PageView(std::shared_ptr<PagePicture> picture, std::function<void(const QRect&)> painted);

  void mouse(const PageMouse& mouse);
  void key(const PageKey& key);
  void drag(QEvent& event);  // over it
  void type(const QString& text);
  void focus(bool has);
  QVariant typing(Qt::InputMethodQuery question) const;
  std::function<void(const QContextMenuEvent&)> menuWanted;
  std::function<void(int systemCursor)> pointerChanged;
  std::function<void(const QString&)> tipChanged;
  std::function<void()> dragEnded;

 protected:
  bool event(QEvent* event) override;
  bool eventFilter(QObject* drawing, QEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  // The widget that takes the mouse; another one after each change of the engine's process.
  QWidget* receiver() const { return focusProxy(); }
  // What takes the keys in it. The toolkit gives them only to windows that the host has made
  // active.
  QObject* drawing() const;
  void sendToDrawing(QEvent& event) const;
  // Where the page's window is on the screen: lists open there.
  void standAt(const QPoint& corner);
  void watchDrag(QObject* child);
  void takePicture();

  const std::shared_ptr<PagePicture> picture_;
  const std::function<void(const QRect&)> painted_;
  QRegion drawn_;
};

}  // namespace platform::html
