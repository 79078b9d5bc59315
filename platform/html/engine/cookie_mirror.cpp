#include "platform/html/engine/cookie_mirror.h"

#include <QDateTime>
#include <QNetworkCookie>
#include <QTimer>
#include <QUrl>

namespace platform::html {

namespace {

constexpr int patience = 500;  // milliseconds; the engine says nothing of what it won't take

QNetworkCookie engineCookie(const Cookie& cookie) {
  QNetworkCookie made(QByteArray::fromStdString(cookie.name),
                      QByteArray::fromStdString(cookie.value));
  // Without a domain it is for its host alone.
  if (cookie.isForAll) made.setDomain("." + QString::fromStdString(cookie.domain));
  made.setPath(QString::fromStdString(cookie.path));
  if (cookie.expires) made.setExpirationDate(QDateTime::fromSecsSinceEpoch(cookie.expires));
  made.setSecure(cookie.isSecure);
  made.setHttpOnly(cookie.isHidden);
  return made;
}
QUrl originOf(const Cookie& cookie) {
  return QUrl((cookie.isSecure ? "https://" : "http://") +
              QString::fromStdString(cookie.domain + cookie.path));
}

Cookie userCookie(const QNetworkCookie& cookie) {
  Cookie made;
  made.name = cookie.name().toStdString();
  made.value = cookie.value().toStdString();
  const QString domain = cookie.domain();
  made.isForAll = domain.startsWith('.');
  made.domain = domain.mid(made.isForAll ? 1 : 0).toStdString();
  made.path = cookie.path().toStdString();
  made.expires = cookie.isSessionCookie() ? 0 : cookie.expirationDate().toSecsSinceEpoch();
  made.isSecure = cookie.isSecure();
  made.isHidden = cookie.isHttpOnly();
  return made;
}

}  // namespace

CookieMirror::CookieMirror(QWebEngineCookieStore& engine, std::shared_ptr<CookieStore> user,
                           QObject* parent)
    : QObject(parent), engine_(engine), user_(std::move(user)) {
  connect(&engine, &QWebEngineCookieStore::cookieAdded, this, [this](const QNetworkCookie& added) {
    const Cookie cookie = userCookie(added);
    known_[cookie.key()] = cookie;
    user_->put(cookie);
    settled(cookie.key());
  });
  connect(&engine, &QWebEngineCookieStore::cookieRemoved, this,
          [this](const QNetworkCookie& removed) {
            const Cookie cookie = userCookie(removed);
            // One that another takes the place of is reported too.
            if (known_.erase(cookie.key())) user_->remove(cookie);
            settled(cookie.key());
          });
}

void CookieMirror::settled(const Key& key) {
  if (!waitedFor_.erase(key) || !waitedFor_.empty()) return;
  for (const auto& ready : std::exchange(ready_, {})) ready();
}

void CookieMirror::bringNews(std::function<void()> ready) {
  std::map<Key, Cookie> wanted;
  for (const Cookie& cookie : user_->all()) wanted[cookie.key()] = cookie;
  const auto gone = known_;
  for (const auto& [key, cookie] : gone) {
    if (wanted.contains(key)) continue;
    known_.erase(key);
    waitedFor_.insert(key);
    engine_.deleteCookie(engineCookie(cookie), originOf(cookie));
  }
  for (const auto& [key, cookie] : wanted) {
    const auto known = known_.find(key);
    if (known != known_.end() && known->second == cookie) continue;
    known_[key] = cookie;
    waitedFor_.insert(key);
    engine_.setCookie(engineCookie(cookie), originOf(cookie));
  }
  if (waitedFor_.empty()) return ready();
  ready_.push_back(std::move(ready));
  QTimer::singleShot(patience, this, [this] {
    waitedFor_.clear();
    for (const auto& late : std::exchange(ready_, {})) late();
  });
}

}  // namespace platform::html
