/*
 * Keeps the engine's cookies and the user's store alike. Changes in the engine arrive as signals
 * and are written to the store at once; changes in the store are brought to the engine by
 * bringNews. Both directions share known_, the state both sides are taken to agree on, so that
 * only differences are sent. The keys of changes under way wait in waitedFor_ until the engine's
 * signals settle them or the patience runs out, and then the waiting callbacks run.
 */
#include "platform/html/engine/cookie_mirror.h"

#include <sqlite3.h>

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
  // 0 stands for a session cookie, which gets no date; userCookie writes it back the same way.
  if (cookie.expires) made.setExpirationDate(QDateTime::fromSecsSinceEpoch(cookie.expires));
  made.setSecure(cookie.isSecure);
  made.setHttpOnly(cookie.isHidden);
  // The engine sends those that don't say with other sites' forms while they are new. These aren't.
  using SameSite = QNetworkCookie::SameSite;
  // Whatever is neither "Strict" nor "None", an empty text included, becomes Lax.
  made.setSameSitePolicy(cookie.sameSite == "Strict" ? SameSite::Strict
                         : cookie.sameSite == "None" ? SameSite::None
                                                     : SameSite::Lax);
  return made;
}
// A cookie for one host carries no domain of its own, so the engine learns the host from this
// address. A secure cookie needs https here to be accepted.
QUrl originOf(const Cookie& cookie) {
  return QUrl((cookie.isSecure ? "https://" : "http://") +
              QString::fromStdString(cookie.domain + cookie.path));
}

Cookie userCookie(const QNetworkCookie& cookie) {
  Cookie made;
  made.name = cookie.name().toStdString();
  made.value = cookie.value().toStdString();
  const QString domain = cookie.domain();
  // The leading dot marks a cookie for all hosts of a domain. It is cut off here and put back by
  // engineCookie.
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
    Cookie cookie = userCookie(added);
    Cookie& known = known_[cookie.key()];
    // userCookie leaves sameSite unset, so the value known before is kept; without this line each
    // report from the engine would wipe it from the store. For a new cookie it stays empty.
    cookie.sameSite = known.sameSite;
    known = cookie;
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

void CookieMirror::learnSameSites(const std::string& engineFile, CookieStore& user) {
  using SameSites = std::map<Key, std::string>;
  SameSites learned;
  sqlite3* file = nullptr;
  // Without the flag for creating, a missing file makes the open fail. Nothing is learned then,
  // and the store stays as it is.
  if (sqlite3_open_v2(engineFile.c_str(), &file, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK) {
    const auto take = [](void* result, int, char** texts, char**) {
      (*static_cast<SameSites*>(result))[{texts[0], texts[1], texts[2]}] = texts[3];
      // Anything but 0 would end the query after this row.
      return 0;
    };
    sqlite3_exec(file,
                 "SELECT host_key, path, name, CASE samesite WHEN 0 THEN 'None' WHEN 1 THEN 'Lax'"
                 " WHEN 2 THEN 'Strict' ELSE '' END FROM cookies",
                 take, &learned, nullptr);
  }
  // Called after a failed open too, as SQLite may have made a handle even then; closing null does
  // nothing.
  sqlite3_close(file);
  for (Cookie& cookie : user.all()) {
    const auto known = learned.find(cookie.key());
    // Cookies that the engine doesn't have, or that already agree, aren't written again.
    if (known == learned.end() || known->second == cookie.sameSite) continue;
    cookie.sameSite = known->second;
    user.put(cookie);
  }
}

void CookieMirror::settled(const Key& key) {
  // Signals for keys that nobody waits for end here, as do those that leave others outstanding.
  if (!waitedFor_.erase(key) || !waitedFor_.empty()) return;
  // The list is emptied before the calls, so a callback that asks for news again adds to a fresh
  // one.
  for (const auto& ready : std::exchange(ready_, {})) ready();
}

void CookieMirror::bringNews(std::function<void()> ready) {
  std::map<Key, Cookie> wanted;
  for (const Cookie& cookie : user_->all()) wanted[cookie.key()] = cookie;
  // A copy, because the loop erases from known_ while it runs.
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
    // Noted before the engine is told, so that its signal finds the sameSite to keep and a
    // repeated call doesn't send the cookie twice.
    known_[key] = cookie;
    waitedFor_.insert(key);
    engine_.setCookie(engineCookie(cookie), originOf(cookie));
  }
  // With nothing under way the callback runs before this returns. If an earlier call's changes are
  // still open, this one waits for them too, even when it sent none itself.
  if (waitedFor_.empty()) return ready();
  ready_.push_back(std::move(ready));
  // A cookie that the engine refuses brings no signal, and without this the callbacks would wait
  // for good. As the timer is bound to this object, it doesn't fire after the object's end.
  QTimer::singleShot(patience, this, [this] {
    waitedFor_.clear();
    for (const auto& late : std::exchange(ready_, {})) late();
  });
}

}  // namespace platform::html
