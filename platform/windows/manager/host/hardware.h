// Mouse, keyboard and activation as the screen thread reports them, before any window has seen
// them. They become queued input events of the thread that they concern.
#pragma once

#include <QString>

#include "platform/messages/window.h"

class QKeyEvent;

namespace platform {

// `view` is the top-level window under whose image the pointer was.
void mouseInput(HWND view, UINT message, POINT screen, int wheel);
void keyInput(int virtualKey, bool down, bool repeated, const QString& text);
void textInput(HWND field, const QString& text);  // that no single key types
// The top-level window of this program at a place, or its child that belongs to another thread.
HWND windowUnder(POINT screen);
// A press that closed a menu does what it always does: the window under it gets it next.
void returnPress(const MSG& press);
// What an event says of the keys that are held, but for its own: a window that closed or lost
// the keyboard while one was down never heard of its release.
void releaseLostModifiers(Qt::KeyboardModifiers held, int ownKey);
int virtualKeyOf(const QKeyEvent& event);
QString textOf(const QKeyEvent& event, int virtualKey);  // what a press of the key types

// A key event carries the letter that it types, up to four bytes, above its key code.
constexpr WPARAM keyWithCharacter(int virtualKey, std::string_view letter) {
  WPARAM event = static_cast<WPARAM>(virtualKey);
  for (std::size_t i = 0; i < letter.size(); ++i)
    event |= static_cast<WPARAM>(static_cast<BYTE>(letter[i])) << (32 + 8 * i);
  return event;
}

}  // namespace platform
