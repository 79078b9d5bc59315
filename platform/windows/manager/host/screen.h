// Starts a program that has windows. The main thread of the process becomes the screen; the
// program itself runs on a thread of its own.
#pragma once

#include <QVariant>
#include <functional>
#include <string>

#include "platform/kernel/types.h"

class QEvent;
class QRect;
class QWidget;

namespace platform {

// For the process's main thread. Starts the screen, runs `program` on a second thread and gives
// its result once it has returned.
int runWithScreen(int argc, char** argv, const std::function<int()>& program);

// By which the host's task bars know the windows of a program. `program` is its file on the host.
std::string hostClassOf(const std::string& program);

// Runs a job on the screen thread: in a moment, without waiting, or at once, until it is done. For
// widgets that live over a window (pages, films). A job must never wait for a program thread.
void postToScreen(std::function<void()> job);
void callScreen(const std::function<void()>& job);
// At once too, but without waiting, and each in a turn of its own: the next ones run even while a
// job waits in an event loop, as a page does for its window's answer.
void postToScreenAlone(std::function<void()> job);

// For a window that draws its caret itself (pages), while it has the keyboard: `tell` answers the
// screen thread what an input method asks, as where in the window its text goes. Null: no more.
void setTypingPlace(HWND window, std::function<QVariant(Qt::InputMethodQuery)> tell);

// For a window that takes what is dragged over it as the host's widgets do (pages): the screen
// thread hands it the events, with places in the window. Null: no more.
using DragTaker = std::function<void(QEvent&)>;
void setDragTaker(HWND window, DragTaker take);
// For the screen thread: something was dragged out of the window. The host had the mouse meanwhile
// and keeps it to itself that the button is up.
void endDragFrom(HWND window);

// For the screen thread: the host's widget of a top-level window, null while it was never shown.
QWidget* widgetOf(HWND topLevel);

}  // namespace platform
