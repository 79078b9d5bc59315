// Files and links that the person drags from another program.
#pragma once

#include <gtest/gtest.h>

#include <QDrag>
#include <QMimeData>
#include <QTimer>
#include <QUrl>
#include <QWidget>
#include <atomic>
#include <memory>

#include "tests/realscreen/person.h"

namespace person {

// A window of a program that knows nothing of the suite. What it shows can be dragged.
class Source : public QWidget {
 public:
  explicit Source(const std::string& address) : address_(QString::fromStdString(address)) {
    setGeometry(200, 400, 100, 50);
    show();
  }
  // For the person's thread.
  std::atomic<bool> isUnderPointer = false;
  std::atomic<bool> isDragged = false;  // until the target has all that was dropped
  std::atomic<bool> isWelcome = false;  // where the pointer is, as its shape shows

 protected:
  void enterEvent(QEnterEvent*) override { isUnderPointer = true; }
  void mousePressEvent(QMouseEvent*) override {
    auto* const drag = new QDrag(this);
    auto* const dragged = new QMimeData;
    dragged->setUrls({address_});
    drag->setMimeData(dragged);
    connect(drag, &QDrag::actionChanged, this,
            [this](Qt::DropAction action) { isWelcome = action != Qt::IgnoreAction; });
    connect(drag, &QObject::destroyed, this, [this] { isDragged = false; });
    QTimer::singleShot(0, this, [this] { isDragged = true; });  // once the drag has the mouse
    drag->exec(Qt::CopyAction | Qt::LinkAction);
  }

 private:
  const QUrl address_;
};

// By way of all these places; it is dropped at the last one, which takes it or not.
inline void dragsFrom(const std::string& address, const std::vector<POINT>& way,
                      bool isWelcome = true) {
  std::unique_ptr<Source> source;
  platform::callScreen([&] { source = std::make_unique<Source>(address); });
  does(at({250, 425}));
  EXPECT_TRUE(waits([&] { return source->isUnderPointer.load(); }));
  does("mousedown 1");
  EXPECT_TRUE(waits([&] { return source->isDragged.load(); }));
  for (const POINT place : way)
    does(at({place.x - 20, place.y + 5}) + "sleep 0.2 " + at(place) + "sleep 0.3");
  EXPECT_TRUE(waits([&] { return source->isWelcome == isWelcome; }));
  does("mouseup 1");
  EXPECT_TRUE(waits([&] { return !source->isDragged; }));
  platform::callScreen([&] { source.reset(); });
}

}  // namespace person
