// Windows of other programs: who owns a handle, what the desktop program lists, and messages
// that cross. Texts travel as bytes, everything else as numbers.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/channel.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

namespace platform {

// Every program numbers its windows within blocks that the desktop gives out once.
inline constexpr DWORD handleBlockSize = 4096;
DWORD newHandleBlock();

struct ForeignWindow {
  WindowFacts facts;
  std::string className;
  std::string text;
};
std::optional<ForeignWindow> askAboutWindow(HWND window);

struct ListedWindow {
  HWND handle;
  ProgramNumber program = 0;
  std::string className;
  std::string text;
};
// The top-level windows of all programs, topmost first as far as programs tell.
std::vector<ListedWindow> listWindows();
// The desktop's list follows the top-level windows of this program. Whoever asks for the list
// after publishWindow has returned finds the new window there.
void publishWindow(const Window& window, bool isNew);
void publishOrder(const Window& window);
void withdrawWindow(const Window& window);
// Threads that take messages are known too.
void publishThread(DWORD thread, bool begins);

void sendToProgram(const SentMessage& message, std::function<void(const MessageResult&)> answered);
bool postToProgram(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// Whoever posts to all doesn't wait for each of them.
void postNotice(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
bool postToForeignThread(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam);
bool isForeignHung(HWND window);

// What one program may do to another's window, run on the thread that owns it.
enum class WindowCommand : std::uint8_t { show, place, enable, activate };
struct CommandData {
  WindowCommand command{};
  HWND after;
  int x = 0;
  int y = 0;
  int width = 0;
  int height = 0;
  DWORD number = 0;  // flags, SW_* or on and off
};
// The command's own result; nothing when the window is gone.
std::optional<LONG> commandWindow(HWND window, const CommandData& data);

}  // namespace platform
