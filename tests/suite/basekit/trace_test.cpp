/*
 * Checks what basekit's tracing and update objects do, by watching them from the receiving end. A
 * window titled "Connection Manager" takes message 0x5400, opens the shared mapping whose number
 * is in lParam and copies the text to lastLine. For updates, functions registered under the
 * library name mrbupd append their arguments to calls, and the test compares that list once the
 * objects are gone.
 */
#include "suite/basekit/trace.h"

#include "platform/desktop/objects.h"
#include "platform/windows/framework/framework.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/update_objects.h"
#include "tests/suite/basekit/support.h"

namespace {

std::string lastLine;

// The test compares lastLine straight after _TRACE without dispatching messages, so a line has to
// be delivered here before _TRACE returns.
LRESULT readLine(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message != 0x5400) return DefWindowProc(window, message, wParam, lParam);
  CString name;
  name.Format("_TraceSharedFile%d", static_cast<DWORD>(lParam));
  const HANDLE mapping = OpenFileMapping(FILE_MAP_READ, FALSE, name);
  const auto* line = static_cast<const char*>(MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 260));
  // The text has to be copied before the view is unmapped, since line points into it.
  lastLine = line ? line : "no line";
  UnmapViewOfFile(line);
  CloseHandle(mapping);
  return 0;
}

TEST(Trace, ReachesTheConnectionManager) {
  _TRACE("nobody listens\n");
  WNDCLASS kind{};
  kind.lpszClassName = "Reader";
  kind.lpfnWndProc = readLine;
  RegisterClass(&kind);
  CreateWindow("Reader", "Connection Manager", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
  EXPECT_EQ(InitTraceTodialhubWindow(), 0u);  // the application object comes later
  CWinApp application("Test");
  application.m_nThreadID = GetCurrentThreadId();
  EXPECT_EQ(InitTraceTodialhubWindow(), GetCurrentThreadId());
  DestroyTraceTodialhubWindow();
  _TRACE("%s dials %lu\n", "Ann", 5);
  EXPECT_EQ(lastLine, "(basekit-test) Ann dials 5");
  _TRACE("%s", std::string(500, 'x'));
  // The mapped block is 260 bytes: 259 characters and the ending zero, so the 500 are cut.
  EXPECT_EQ(lastLine.size(), 259u);
  DestroyTraceTodialhubWindow();
  _TRACE("closed");
  // "(basekit-test) closed" would have 21 characters; the old length shows that nothing arrived
  // after the destroy.
  EXPECT_EQ(lastLine.size(), 259u);
}

std::vector<std::string> calls;

void* open(const UpdateClientSession* session) {
  calls.push_back("open " + std::string(session->channelFolder));
  return &calls;
}
void close(void*) { calls.push_back("close"); }
int setLocation(void*, const char* file, const char* location) {
  calls.push_back(std::string(file) + " -> " + location);
  return 0;
}

class Update : public CUpdateContext {
 public:
  int GetUpdateMode() const override { return updateModeUndo; }
  UpdateClientHandle GetUpdateSession(const char* folder) const override {
    // The same address that open returns as its session. The list has one "open", so InitCD with
    // this context must not open a second session.
    return CString(folder) == "C:\\Q\\Update\\Mail" ? &calls : nullptr;
  }
};

TEST(UpdateObjects, TellWhereFilesLie) {
  using platform::systemExport;
  platform::registerSystemLibrary(
      "mrbupd", {systemExport("mrbInitUpdate", open), systemExport("mrbTermUpdate", close),
                 systemExport("mrbSetLocation", setLocation)});
  CUpdateObject* object = CreateUpdateObject();
  ASSERT_TRUE(object);
  InitCD(nullptr, object, "C:\\Q\\Update", "", "");
  AddFile("C:\\Q\\a.dll", "D:\\a.dll", nullptr, object, "");
  InitCD(nullptr, object, "C:\\Q\\Update", "Mail", "");
  AddFile("C:\\Q\\a.dll", "D:\\x\\a.dll", nullptr, object, "x");
  FinishUpdate(object);
  // The second call must not close the session again: the list below has a single "close".
  FinishUpdate(object);
  Update update;
  InitCD(&update, object, "C:\\Q\\Update", "Mail", "");
  DeleteUpdateObject(object);
  DeleteUpdateObject(nullptr);
  EXPECT_THAT(
      calls, testing::ElementsAre("open C:\\Q\\Update\\Mail", "x\\a.dll -> C:\\Q\\a.dll", "close"));
  EXPECT_TRUE(IsUndo(&update));
  EXPECT_FALSE(IsUndo(nullptr));
}

}  // namespace
