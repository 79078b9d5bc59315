// The frames of a page: their numbers for the program, and which of them leaves for another page.
#pragma once

#include <QJsonObject>
#include <QWebEnginePage>
#include <map>
#include <optional>
#include <vector>

#include "platform/html/control/page.h"

namespace platform::html {

class PageFrames {
 public:
  void clear();  // another page is there
  std::optional<QString> pathOf(int frame) const;
  int numberAt(const QString& path) const;
  std::vector<PageLink> linksAt(const QString& path) const;

  // The person has clicked in a frame, so it may leave.
  void leaves(const QString& path, const QJsonObject& about);
  // Where the click leads, if nobody has asked since.
  QString takeTarget();
  int frameFor(const QUrl& address, QWebEnginePage::NavigationType type);

  // The number, if the program waits for news of it.
  std::optional<int> begins(const QString& path, const QString& address);
  std::optional<int> completes(const QString& path);

 private:
  struct Frame {
    int number = 0;
    std::vector<PageLink> links;
    bool isLoading = false;
  };
  struct Leaving {
    bool isFresh = false;
    std::optional<QString> to;
    QString target;
  };

  std::map<QString, Frame> frames_;  // by their place; "" is the page itself
  // Numbers that were given to loads whose frame hasn't spoken yet, and their addresses.
  std::map<int, QString> newFrames_;
  int lastFrame_ = 0;
  Leaving leaving_;
};

}  // namespace platform::html
