#include "platform/windows/manager/host/composition.h"

#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon-keysyms.h>

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <atomic>
#include <memory>

#include "platform/windows/manager/host/hardware.h"
#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_view.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input_state.h"

namespace platform {

namespace {

std::atomic<bool> isAnyUnfinished = false;  // for the program's threads

// What finish() took. Some input methods hand it over once more when they are told.
QString& takenBefore() {
  static QString& text = *new QString;
  return text;
}

// The toolkit's own method, for accents, is ahead of the keys. Others answer in their order.
bool isAheadOfKeys() {
  static const QByteArray method = qgetenv("QT_IM_MODULE");
  return method.isEmpty() || method == "compose";
}

// Each language has its own rules for accents.
xkb_compose_table* accentsOfLanguage() {
  const std::unique_ptr<xkb_context, decltype(&xkb_context_unref)> context(
      xkb_context_new(XKB_CONTEXT_NO_FLAGS), &xkb_context_unref);
  for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"})
    if (const QByteArray language = qgetenv(name); context && !language.isEmpty())
      return xkb_compose_table_new_from_locale(context.get(), language,
                                               XKB_COMPOSE_COMPILE_NO_FLAGS);
  return nullptr;
}

xkb_compose_state* newAccents() {
  static xkb_compose_table* const table = accentsOfLanguage();
  return table ? xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS) : nullptr;
}

bool beginsLetter(std::uint32_t key) {
  return key == XKB_KEY_Multi_key || (key >= XKB_KEY_dead_grave && key <= XKB_KEY_dead_greek);
}

}  // namespace

Composition::~Composition() {
  if (!unfinished_.isEmpty()) isAnyUnfinished = false;
  xkb_compose_state_unref(accents_);
}

void Composition::take(const QInputMethodEvent& event) {
  if (accents_) xkb_compose_state_reset(accents_);  // the next key is no part of that letter
  const bool wasShown = !unfinished_.isEmpty();
  if (!wasShown) field_ = keyboardTarget();
  unfinished_ = event.preeditString();
  isAnyUnfinished = !unfinished_.isEmpty();
  const QString& text = event.commitString();
  const bool isTwice = !text.isEmpty() && text == takenBefore();
  if (!text.isEmpty() || !unfinished_.isEmpty()) takenBefore().clear();
  if (text.isEmpty() || isTwice) return;
  finished_.push_back({lastKeyTime(), text, field_});
  if (wasShown || !isAheadOfKeys()) return type();
  QMetaObject::invokeMethod(
      &view_, [this] { type(); }, Qt::QueuedConnection);
}

bool Composition::take(const QKeyEvent& press) {
  const std::uint32_t key = press.nativeVirtualKey();
  if (!accents_ && beginsLetter(key)) accents_ = newAccents();
  if (!accents_ || xkb_compose_state_feed(accents_, key) == XKB_COMPOSE_FEED_IGNORED) return false;
  const xkb_compose_status status = xkb_compose_state_get_status(accents_);
  if (status == XKB_COMPOSE_COMPOSED) {
    char letter[64];
    xkb_compose_state_get_utf8(accents_, letter, sizeof letter);
    textInput(keyboardTarget(), QString::fromUtf8(letter));
  }
  return status == XKB_COMPOSE_COMPOSING || status == XKB_COMPOSE_COMPOSED;
}

void Composition::finish() {
  if (accents_) xkb_compose_state_reset(accents_);
  if (unfinished_.isEmpty()) return;
  const QString text = unfinished_;
  QInputMethod* const method = QGuiApplication::inputMethod();
  method->commit();
  if (!unfinished_.isEmpty()) {
    QInputMethodEvent rest;
    rest.setCommitString(text);
    take(rest);
    method->reset();
  }
  takenBefore() = text;
}

void Composition::type(std::optional<std::uint32_t> before) {
  while (!finished_.empty() &&
         (!before || static_cast<std::int32_t>(*before - finished_.front().time) > 0)) {
    textInput(finished_.front().field, finished_.front().text);
    finished_.pop_front();
  }
}

void finishComposition() {
  if (isAnyUnfinished) callScreen([] { ScreenView::finishComposition(); });
}

}  // namespace platform
