/*
 * Brings trace lines to the connection manager's window through shared memory, and writes others
 * to a log file. Opening and closing count the users of one channel, whose memory lasts from the
 * first to the last of them. A line is first queued; a thread that may wait then takes the whole
 * queue, copies line after line into the memory and tells the window about each by a message.
 */
#include "suite/basekit/trace.h"

#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/threads.h"
#include "platform/messages/messages.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/framework_handles.h"
#include "suite/basekit/lasting.h"
#include "suite/basekit/registry/settings.h"

namespace {

constexpr DWORD lineSize = 260;
constexpr UINT traceMessage = 0x5400;
// Milliseconds that one line may hold up its sender.
constexpr UINT patience = 1000;

CString programName() {
  char path[MAX_PATH] = "";
  GetModuleFileName(nullptr, path, sizeof path);
  CString name = path;
  PathCutPath(name);
  PathCutExtension(name);
  return name;
}

// The memory that this program writes its lines into and the connection manager reads. Several
// libraries of a program open it; it goes with the last of them.
class TraceChannel {
 public:
  static TraceChannel& instance() {
    static basekit::Lasting<TraceChannel> channel;
    return channel.object;
  }

  DWORD open() {
    CSingleLock lock(&m_section, TRUE);
    ++m_users;
    const DWORD thread = applicationThread();
    // The caller is counted even when there is no main thread yet, because its close counts down
    // all the same. A later open then sets up the memory.
    if (thread == 0 || m_line) return thread;
    CString name;
    // sendNow passes the same thread number with its message, so the reader can tell which memory
    // is meant.
    name.Format("_TraceSharedFile%d", thread);
    m_mapping = CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, lineSize, name);
    m_line = static_cast<char*>(MapViewOfFile(m_mapping, FILE_MAP_ALL_ACCESS, 0, 0, lineSize));
    m_thread = thread;
    return thread;
  }

  void close() {
    CSingleLock lock(&m_section, TRUE);
    if (m_users == 0 || --m_users > 0 || !m_line) return;
    UnmapViewOfFile(m_line.exchange(nullptr));
    CloseHandle(std::exchange(m_mapping, HANDLE()));
  }

  // Lines from within a registry transaction go with the next one from outside.
  void send(const CString& text) {
    if (!m_line) return;
    {
      CSingleLock lock(&m_waitingSection, TRUE);
      m_waiting.push_back(text);
    }
    // The line stays queued when this thread may not wait. The queue has a lock of its own, so
    // adding to it doesn't wait for a message that is being sent under m_section.
    if (!platform::mayWaitForOthers()) return;
    CSingleLock lock(&m_section, TRUE);
    for (const CString& line : takeWaiting()) sendNow(line);
  }

 private:
  std::vector<CString> takeWaiting() {
    CSingleLock lock(&m_waitingSection, TRUE);
    return std::exchange(m_waiting, {});
  }

  void sendNow(CString text) {
    // Asked again under the lock, since a close may have come after the look in send.
    const HWND reader = m_line ? FindWindow(nullptr, "Connection Manager") : HWND();
    if (!reader) return;
    text = "(" + programName() + ") " + text.TrimRight("\r\n");
    // Keeps at most 259 characters and the ending zero.
    lstrcpyn(m_line, text, lineSize);
    // Sent, not posted: the next line overwrites the same memory.
    SendMessageTimeout(reader, traceMessage, 1, static_cast<LPARAM>(m_thread), SMTO_ABORTIFHUNG,
                       patience, nullptr);
  }

  CCriticalSection m_waitingSection;
  std::vector<CString> m_waiting;
  CCriticalSection m_section;
  int m_users = 0;
  HANDLE m_mapping;
  std::atomic<char*> m_line = nullptr;
  DWORD m_thread = 0;
};

}  // namespace

UINT InitTraceTodialhubWindow() { return TraceChannel::instance().open(); }
void DestroyTraceTodialhubWindow() { TraceChannel::instance().close(); }

void basekit::traceLine(const CString& text) { TraceChannel::instance().send(text); }

void basekit::traceToFile(DWORD level, const CString& text) {
  if (GetDebugLevel() < level) return;
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, "OHTRACE.LOG");
  CStdioFile log;
  constexpr UINT flags = CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite |
                         CFile::shareDenyWrite | CFile::typeText;
  if (!log.Open(path, flags)) return;
  try {
    // The existing log is kept and opens at its beginning, so writing has to move to the end
    // first.
    log.SeekToEnd();
    log.WriteString(text);
    log.Close();
  } catch (CFileException* exception) {
    exception->Delete();  // a full disk doesn't stop what is being traced
  }
}
