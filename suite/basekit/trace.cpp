#include "suite/basekit/trace.h"

#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "platform/messages/messages.h"
#include "suite/basekit/framework_handles.h"
#include "suite/basekit/paths.h"
#include "suite/basekit/settings.h"

namespace {

constexpr DWORD lineSize = 260;
constexpr UINT traceMessage = 0x5400;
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
    static TraceChannel& channel = *new TraceChannel;
    return channel;
  }

  DWORD open() {
    CSingleLock lock(&m_section, TRUE);
    ++m_users;
    const DWORD thread = applicationThread();
    if (thread == 0 || m_line) return thread;
    CString name;
    name.Format("_TraceSharedFile%d", thread);
    m_mapping = CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, lineSize, name);
    m_line = static_cast<char*>(MapViewOfFile(m_mapping, FILE_MAP_ALL_ACCESS, 0, 0, lineSize));
    m_thread = thread;
    return thread;
  }

  void close() {
    CSingleLock lock(&m_section, TRUE);
    if (m_users == 0 || --m_users > 0 || !m_line) return;
    UnmapViewOfFile(std::exchange(m_line, nullptr));
    CloseHandle(std::exchange(m_mapping, HANDLE()));
  }

  void send(CString text) {
    CSingleLock lock(&m_section, TRUE);
    if (!m_line) return;
    const HWND reader = FindWindow(nullptr, "Connection Manager");
    if (!reader) return;
    text = "(" + programName() + ") " + text.TrimRight("\r\n");
    lstrcpyn(m_line, text, lineSize);
    SendMessageTimeout(reader, traceMessage, 1, static_cast<LPARAM>(m_thread), SMTO_ABORTIFHUNG,
                       patience, nullptr);
  }

 private:
  CCriticalSection m_section;
  int m_users = 0;
  HANDLE m_mapping;
  char* m_line = nullptr;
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
    log.SeekToEnd();
    log.WriteString(text);
    log.Close();
  } catch (CFileException* exception) {
    exception->Delete();  // a full disk doesn't stop what is being traced
  }
}
