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
    CSingleLock lock(&section_, TRUE);
    ++users_;
    const DWORD thread = applicationThread();
    if (thread == 0 || line_) return thread;
    CString name;
    name.Format("_TraceSharedFile%d", thread);
    mapping_ = CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, lineSize, name);
    line_ = static_cast<char*>(MapViewOfFile(mapping_, FILE_MAP_ALL_ACCESS, 0, 0, lineSize));
    thread_ = thread;
    return thread;
  }

  void close() {
    CSingleLock lock(&section_, TRUE);
    if (users_ == 0 || --users_ > 0 || !line_) return;
    UnmapViewOfFile(std::exchange(line_, nullptr));
    CloseHandle(std::exchange(mapping_, HANDLE()));
  }

  void send(CString text) {
    CSingleLock lock(&section_, TRUE);
    if (!line_) return;
    const HWND reader = FindWindow(nullptr, "Connection Manager");
    if (!reader) return;
    text = "(" + programName() + ") " + text.TrimRight("\r\n");
    lstrcpyn(line_, text, lineSize);
    SendMessageTimeout(reader, traceMessage, 1, static_cast<LPARAM>(thread_), SMTO_ABORTIFHUNG,
                       patience, nullptr);
  }

 private:
  CCriticalSection section_;
  int users_ = 0;
  HANDLE mapping_;
  char* line_ = nullptr;
  DWORD thread_ = 0;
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
