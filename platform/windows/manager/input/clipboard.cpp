#include "platform/windows/manager/input/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include "platform/kernel/files/files.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/threads.h"
#include "platform/kernel/system.h"
#include "platform/windows/manager/host/clipboard_owner.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/host_text.h"

using namespace platform;

namespace {

// The program's own side of the clipboard. What it holds is offered to the host when it is
// closed; what others hold is read when it is opened.
struct Clipboard {
  std::mutex lock;
  bool open = false;
  HWND openWindow;
  HWND owner;
  DWORD openThread = 0;
  bool changed = false;
  std::vector<std::pair<UINT, HGLOBAL>> data;  // in the order of their coming
  QByteArray stamp;                            // tells our own offer from another program's
  HWND viewer;
  DWORD sequence = 1;
  ClipboardOwner hostsOwner;
  bool isSilent = false;  // nobody knows what the host's clipboard holds
};
Clipboard& clipboard() {
  static Clipboard& all = *new Clipboard;
  return all;
}

constexpr char ownType[] = "application/x-quorvanta-clipboard";
constexpr char formatType[] = "application/x-quorvanta-format;name=";

struct FormatNames {
  std::mutex lock;
  std::map<UINT, std::string> names;
};
FormatNames& formats() {
  static FormatNames& all = *new FormatNames;
  return all;
}

HGLOBAL memoryFrom(const std::string& bytes) {
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
  std::copy(bytes.begin(), bytes.end(), static_cast<char*>(GlobalLock(memory)));
  GlobalUnlock(memory);
  return memory;
}
std::string bytesOf(HGLOBAL memory) {
  const char* data = static_cast<const char*>(GlobalLock(memory));
  std::string bytes(data ? data : "", data ? GlobalSize(memory) : 0);
  GlobalUnlock(memory);
  return bytes;
}

void release(UINT format, HGLOBAL data) {
  if (data && format != CF_BITMAP && format != CF_PALETTE) GlobalFree(data);
}
void clear(Clipboard& board) {
  for (const auto& [format, memory] : board.data) release(format, memory);
  board.data.clear();
}

// Since it was last read. Programs look at the clipboard whenever they have nothing else to do.
bool hasHostChanged() {
  static std::atomic<bool> changed = true;
  static const bool isWatched = [] {
    callScreen([] {
      QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged,
                       [] { changed = true; });
    });
    return hasDesktop();
  }();
  return changed.exchange(false) || !isWatched;
}

// With the lock held, on the calling thread: the host is asked on the screen thread.
void readHost(Clipboard& board) {
  if (hasHostChanged())
    board.hostsOwner = {};
  else if (!board.isSilent)
    return;
  board.isSilent = hasDesktop() && !board.hostsOwner.answers();
  if (board.isSilent) return;
  QByteArray stamp;
  std::vector<std::pair<QString, std::string>> others;
  std::string text;
  bool hasText = false;
  callScreen([&] {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    if (!data) return;
    stamp = data->data(ownType);
    hasText = data->hasText();
    if (hasText) text = data->text().toStdString();
    for (const QString& type : data->formats())
      if (type.startsWith(formatType))
        others.emplace_back(type.mid(static_cast<qsizetype>(sizeof formatType) - 1),
                            data->data(type).toStdString());
  });
  if (!stamp.isEmpty() && stamp == board.stamp) return;
  if (!hasText && others.empty() && board.stamp.isEmpty()) return;
  clear(board);
  board.owner = nullptr;
  board.stamp = stamp;
  ++board.sequence;
  if (hasText) {
    std::string lines;
    for (const char letter : text) {
      if (letter == '\n' && (lines.empty() || lines.back() != '\r')) lines += '\r';
      lines += letter;
    }
    board.data.emplace_back(CF_TEXT, memoryFrom(lines + '\0'));
  }
  for (const auto& [name, bytes] : others)
    board.data.emplace_back(RegisterClipboardFormat(name.toStdString().c_str()), memoryFrom(bytes));
}

void offerToHost(Clipboard& board) {
  std::string text;
  std::vector<std::pair<std::string, std::string>> others;
  for (const auto& [format, memory] : board.data) {
    if (!memory) continue;
    if (format == CF_TEXT) {
      text = bytesOf(memory);
      text.resize(std::min(text.size(), text.find('\0')));
    } else if (format >= 0xC000) {
      char name[256];
      if (GetClipboardFormatName(format, name, sizeof name))
        others.emplace_back(name, bytesOf(memory));
    }
  }
  board.stamp =
      QByteArray::number(GetCurrentProcessId()) + ":" + QByteArray::number(board.sequence);
  callScreen([&] {
    auto data = std::make_unique<QMimeData>();
    data->setData(ownType, board.stamp);
    if (!text.empty()) data->setText(hostText(text).remove(QLatin1Char('\r')));
    for (const auto& [name, bytes] : others)
      data->setData(formatType + QString::fromStdString(name), QByteArray::fromStdString(bytes));
    QGuiApplication::clipboard()->setMimeData(data.release());
  });
}

HGLOBAL find(Clipboard& board, UINT format) {
  if (board.isSilent) return nullptr;
  for (const auto& [each, memory] : board.data)
    if (each == format) return memory;
  return nullptr;
}
bool offers(Clipboard& board, UINT format) {
  return !board.isSilent && std::any_of(board.data.begin(), board.data.end(),
                                        [=](const auto& entry) { return entry.first == format; });
}

bool isOpenHere(const Clipboard& board) {
  return board.open && board.openThread == GetCurrentThreadId();
}

}  // namespace

BOOL OpenClipboard(HWND owner) {
  Clipboard& board = clipboard();
  std::lock_guard guard(board.lock);
  if (board.open && (board.openThread != GetCurrentThreadId() || board.openWindow != owner)) {
    SetLastError(ERROR_ACCESS_DENIED);
    return FALSE;
  }
  board.open = true;
  board.openWindow = owner;
  board.openThread = GetCurrentThreadId();
  board.changed = false;
  readHost(board);
  return TRUE;
}

BOOL CloseClipboard() {
  Clipboard& board = clipboard();
  HWND viewer;
  {
    std::lock_guard guard(board.lock);
    if (!isOpenHere(board)) return FALSE;
    board.open = false;
    board.openWindow = nullptr;
    if (board.changed) {
      offerToHost(board);
      viewer = board.viewer;
    }
  }
  if (viewer) SendNotifyMessage(viewer, WM_DRAWCLIPBOARD, 0, 0);
  return TRUE;
}

BOOL EmptyClipboard() {
  Clipboard& board = clipboard();
  HWND old;
  {
    std::lock_guard guard(board.lock);
    if (!isOpenHere(board)) return FALSE;
    old = std::exchange(board.owner, board.openWindow);
  }
  if (old && IsWindow(old)) SendMessage(old, WM_DESTROYCLIPBOARD, 0, 0);
  std::lock_guard guard(board.lock);
  clear(board);
  board.isSilent = false;
  board.changed = true;
  ++board.sequence;
  return TRUE;
}

HANDLE SetClipboardData(UINT format, HANDLE data) {
  Clipboard& board = clipboard();
  std::lock_guard guard(board.lock);
  if (!isOpenHere(board)) return nullptr;
  for (auto entry = board.data.begin(); entry != board.data.end(); ++entry)
    if (entry->first == format) {
      if (entry->second != HGLOBAL(data)) release(format, entry->second);
      board.data.erase(entry);
      break;
    }
  board.data.emplace_back(format, HGLOBAL(data));
  board.changed = true;
  ++board.sequence;
  return data;
}

HANDLE GetClipboardData(UINT format) {
  Clipboard& board = clipboard();
  HWND owner;
  {
    std::lock_guard guard(board.lock);
    if (!isOpenHere(board)) return nullptr;
    if (const HGLOBAL found = find(board, format)) return found;
    if (!offers(board, format)) return nullptr;
    owner = board.owner;
  }
  // The owner only promised it and makes it now.
  SendMessage(owner, WM_RENDERFORMAT, format, 0);
  std::lock_guard guard(board.lock);
  return find(board, format);
}

BOOL IsClipboardFormatAvailable(UINT format) {
  Clipboard& board = clipboard();
  std::lock_guard guard(board.lock);
  if (!board.open) readHost(board);
  return offers(board, format);
}

UINT RegisterClipboardFormat(LPCSTR name) {
  const UINT format = RegisterWindowMessage(name);
  std::lock_guard guard(formats().lock);
  if (format) formats().names.emplace(format, name);
  return format;
}
int GetClipboardFormatName(UINT format, LPSTR name, int size) {
  std::lock_guard guard(formats().lock);
  const auto found = formats().names.find(format);
  if (found == formats().names.end() || size <= 0) return 0;
  lstrcpyn(name, found->second.c_str(), size);
  return lstrlen(name);
}
