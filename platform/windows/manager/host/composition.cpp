/*
 * Turns what input methods and accent keys compose into text for the field that had the keyboard.
 * Both take() methods put finished text into a queue with the time of its key, and type() empties
 * it in order, on request only up to a given key. finish() ends a word midway and remembers it, so
 * that a repeated delivery is dropped. finishComposition() brings that to the screen thread from
 * other threads.
 */
#include "platform/windows/manager/host/composition.h"

#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon-keysyms.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusReply>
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
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/input/writing.h"

namespace platform {

namespace {

// Lets finishComposition() skip the call to the screen thread when nothing is being composed.
std::atomic<bool> isAnyUnfinished = false;  // for the program's threads

// What finish() took. Some input methods hand it over again when they are told, also twice.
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
  // The first variable that is set decides, in the order in which the locale itself is chosen.
  for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"})
    if (const QByteArray language = qgetenv(name); context && !language.isEmpty())
      return xkb_compose_table_new_from_locale(context.get(), language,
                                               XKB_COMPOSE_COMPILE_NO_FLAGS);
  return nullptr;
}

xkb_compose_state* newAccents() {
  // Loaded once for the program. A failure is remembered too, and then keys pass without being
  // composed.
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
  const bool isHeld =
      (!event.preeditString().isEmpty() || !event.commitString().isEmpty()) && isWordHeld();
  // Field and hold are fixed when composing begins, so the word still goes there if the keyboard
  // moves on before it is finished.
  if (!wasShown) {
    field_ = keyboardTarget();
    isHeld_ = isHeld;
  }
  unfinished_ = event.preeditString();
  if (!unfinished_.isEmpty()) noteWriting(0);
  isAnyUnfinished = !unfinished_.isEmpty();
  const QString& text = event.commitString();
  // After finish() took a word, the same commit is dropped however often it comes. Other text or a
  // new unfinished word clears the memory, so that the word can be written again on purpose.
  const bool isTwice = !text.isEmpty() && text == takenBefore();
  if ((!text.isEmpty() && !isTwice) || !unfinished_.isEmpty()) takenBefore().clear();
  if (text.isEmpty() || isTwice) return;
  finished_.push_back({lastKeyTime(), text, field_, isHeld_});
  // Text that comes ahead of its keys waits for the event loop, so that keys pressed earlier are
  // handled first.
  if (wasShown || !isAheadOfKeys()) return type();
  QMetaObject::invokeMethod(
      &view_, [this] { type(); }, Qt::QueuedConnection);
}

// True means that the key was used up by a letter. A dead acute gives true and waits; a following
// e gives true and types é. A key that breaks the sequence gives false and counts as an ordinary
// key.
bool Composition::take(const QKeyEvent& press) {
  const std::uint32_t key = press.nativeVirtualKey();
  // Created at the first key that can begin a letter; until then other keys are not fed to it.
  if (!accents_ && beginsLetter(key)) accents_ = newAccents();
  // Modifier keys are ignored and leave a begun letter as it is, so Shift may be pressed between
  // accent and letter.
  if (!accents_ || xkb_compose_state_feed(accents_, key) == XKB_COMPOSE_FEED_IGNORED) return false;
  const xkb_compose_status status = xkb_compose_state_get_status(accents_);
  if (status == XKB_COMPOSE_COMPOSED) {
    char letter[64];
    xkb_compose_state_get_utf8(accents_, letter, sizeof letter);
    finished_.push_back({lastKeyTime(), QString::fromUtf8(letter), keyboardTarget(), isWordHeld()});
    type();
  }
  return status == XKB_COMPOSE_COMPOSING || status == XKB_COMPOSE_COMPOSED;
}

void Composition::finish() {
  if (accents_) xkb_compose_state_reset(accents_);
  if (unfinished_.isEmpty()) return;
  // Copied, because commit() may call take() at once and empty unfinished_.
  const QString text = unfinished_;
  QInputMethod* const method = QGuiApplication::inputMethod();
  method->commit();
  // The method did not hand the word over, so it is committed here in its place, and reset() makes
  // the method forget it.
  if (!unfinished_.isEmpty()) {
    QInputMethodEvent rest;
    rest.setCommitString(text);
    take(rest);
    method->reset();
  }
  // Must come after take(), which clears this memory when it accepts text.
  takenBefore() = text;
}

// Without a time everything is typed, otherwise only text older than that key. The signed
// difference survives the wrap of the 32-bit clock: 5 against 0xFFFFFFFB gives 10, so the text
// counts as older.
void Composition::type(std::optional<std::uint32_t> before) {
  while (!finished_.empty() &&
         (!before || static_cast<std::int32_t>(*before - finished_.front().time) > 0)) {
    const Finished& next = finished_.front();
    // A held word that holdWord() does not accept is typed like any other.
    if (!next.isHeld || !holdWord(next.text)) textInput(next.field, next.text);
    finished_.pop_front();
  }
}

// It answers by a bus of its own, and last what it is asked last: a key that means nothing.
void hearInputMethod() {
  constexpr int longest = 200;  // milliseconds, for a method that hangs
  constexpr uint noKey = 0xFFFFFF, noCode = 0, released = 1 << 30;
  // Looks up the existing connection by name; if there is none, this bus is not in use and there
  // is nothing to wait for.
  const QDBusConnection bus("QIBusProxy");  // the toolkit's
  if (!bus.isConnected()) return;
  const QString service = "org.freedesktop.IBus";
  auto where = QDBusMessage::createMethodCall(service, "/org/freedesktop/IBus",
                                              "org.freedesktop.DBus.Properties", "Get");
  where << service << "CurrentInputContext";
  const QDBusReply<QDBusVariant> place = bus.call(where, QDBus::Block, longest);
  const auto path = place.value().variant().value<QDBusObjectPath>();
  // Also the way out when the first call failed or ran out of time, so a hanging method costs one
  // wait here, not two.
  if (path.path().isEmpty()) return;
  auto key = QDBusMessage::createMethodCall(service, path.path(), service + ".InputContext",
                                            "ProcessKeyEvent");
  key << noKey << noCode << released;
  bus.call(key, QDBus::Block, longest);
  // Calls queued between objects travel as MetaCall events. Sending them now delivers what has
  // arrived before the caller goes on, and leaves other kinds of events waiting.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::MetaCall);
}

void finishComposition() {
  if (isAnyUnfinished) callScreen([] { ScreenView::finishComposition(); });
}

}  // namespace platform
