/*
 * Runs functions inside a page and hands their results to callbacks. make() files a callback under
 * a new number and sends the call as JavaScript; the answer takes the callback out again by that
 * number. forget() empties the same map, so whichever comes first ends the call, and a callback
 * runs at most once.
 */
#include "platform/html/engine/page_calls.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QWebEngineScript>

#include "platform/html/engine/addresses.h"
#include "platform/html/engine/web_page.h"

namespace platform::html {

// The answers of page_script.js name addresses as the engine does.
static QJsonValue withProgramAddresses(const QJsonValue& value) {
  if (value.isArray()) {
    QJsonArray list;
    for (const QJsonValue& each : value.toArray()) list.append(withProgramAddresses(each));
    return list;
  }
  if (!value.isObject()) return value;
  QJsonObject object = value.toObject();
  // A value under "address" is read as text and not searched further; other values are, however
  // deep.
  for (auto each = object.begin(); each != object.end(); ++each)
    each.value() = each.key() == "address" ? QJsonValue(programAddress(each.value().toString()))
                                           : withProgramAddresses(each.value());
  return object;
}

void PageCalls::make(WebPage& page, const QString& path, const QString& function,
                     const QJsonArray& arguments, Done done) {
  QJsonArray steps;
  for (const QString& step : path.split('.', Qt::SkipEmptyParts)) steps.append(step.toInt());
  const QJsonArray given{steps, function, arguments};
  const QString code = "quorvantaCall(..." +
                       QString::fromUtf8(QJsonDocument(given).toJson(QJsonDocument::Compact)) + ")";
  const int number = ++lastCall_;
  (*waiting_)[number] = std::move(done);
  page.runJavaScript(code, QWebEngineScript::ApplicationWorld,
                     [all = std::weak_ptr(waiting_), number](const QVariant& result) {
                       const auto waiting = all.lock();
                       // The map may have gone with its PageCalls, or forget() may have taken the
                       // entry: then there is nobody to call.
                       auto call = waiting ? waiting->extract(number) : Waiting::node_type();
                       if (!call) return;
                       const QJsonArray answer = QJsonValue::fromVariant(result).toArray();
                       // The result comes inside an array, so a result of null still differs from
                       // no answer.
                       if (answer.isEmpty()) return call.mapped()(std::nullopt);
                       call.mapped()(withProgramAddresses(answer[0]));
                     });
}

void PageCalls::forget() {
  // The map is emptied before the callbacks run, so calls that they make wait in the new one.
  for (const auto& [number, done] : std::exchange(*waiting_, {})) done(std::nullopt);
}

void PageCalls::makePostponed() {
  for (const auto& call : std::exchange(postponed_, {})) call();
}

}  // namespace platform::html
