// Files and links that the person drags from another program.
#pragma once

#include <QDrag>
#include <QMimeData>
#include <QUrl>
#include <QWidget>

#include "tests/realscreen/person.h"

namespace person {

// A window of a program that knows nothing of the suite. What it shows can be dragged.
class Source : public QWidget {
 public:
  explicit Source(const std::string& address) : address_(QString::fromStdString(address)) {
    setGeometry(200, 400, 100, 50);
    show();
  }

 protected:
  void mousePressEvent(QMouseEvent*) override {
    auto* const drag = new QDrag(this);
    auto* const dragged = new QMimeData;
    dragged->setUrls({address_});
    drag->setMimeData(dragged);
    drag->exec(Qt::CopyAction | Qt::LinkAction);
  }

 private:
  const QUrl address_;
};

// By way of all these places; it is dropped at the last one.
inline void dragsFrom(const std::string& address, const std::vector<POINT>& way) {
  std::unique_ptr<Source> source;
  platform::callScreen([&] { source = std::make_unique<Source>(address); });
  std::string steps = at({250, 425}) + "mousedown 1 sleep 0.3 " + at({300, 300}) + "sleep 0.2 ";
  for (const POINT place : way)
    steps += at({place.x - 20, place.y + 5}) + "sleep 0.2 " + at(place) + "sleep 0.3 ";
  run("sleep 0.5; xdotool " + steps + "mouseup 1 sleep 0.5");
  platform::callScreen([&] { source.reset(); });
}

}  // namespace person
