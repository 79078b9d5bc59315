// Keeps the cookies of an engine's store and those of the user alike: what pages set is kept in the
// user's folder, and what programs set there is known to the pages.
#pragma once

#include <QWebEngineCookieStore>
#include <map>
#include <set>

#include "platform/internet/cookie_store.h"

namespace platform::html {

class CookieMirror : public QObject {
 public:
  CookieMirror(QWebEngineCookieStore& engine, std::shared_ptr<CookieStore> user, QObject* parent);
  // Qt 6.4 tells everything of a cookie but whether it goes with what other sites ask for, and
  // writes that into a file of its own. Before it starts.
  static void learnSameSites(const std::string& engineFile, CookieStore& user);
  // Brings what programs have changed; `ready` runs once the engine knows it, often at once.
  void bringNews(std::function<void()> ready);

 private:
  using Key = std::tuple<std::string, std::string, std::string>;
  void settled(const Key& key);

  QWebEngineCookieStore& engine_;
  const std::shared_ptr<CookieStore> user_;
  std::map<Key, Cookie> known_;
  std::set<Key> waitedFor_;
  std::vector<std::function<void()>> ready_;
};

}  // namespace platform::html
