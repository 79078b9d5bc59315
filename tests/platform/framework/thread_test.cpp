// Threads with windows, and the program as an object.
#include "platform/windows/framework/framework.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Tests threads that own windows, and the application object with its exit code and settings. A
// thread under test is created suspended, made to outlive its run, resumed and then watched from
// the test's thread through its handle, an atomic or the list of opened windows. What it did comes
// back as its exit code, which ExitInstance supplies. The program tests start a small executable
// next to this one and read its exit code in the same way.
constexpr UINT printMessage = WM_APP + 5;

class CPrintThread : public CWinThread {
  DECLARE_DYNCREATE(CPrintThread)
 public:
  BOOL InitInstance() override {
    window_.CreateEx(0, nullptr, "Print queue", WS_POPUP, CRect(0, 0, 10, 10), nullptr, 0);
    // Ties the thread's life to this window: when OnPrint destroys it, the message loop ends and
    // ExitInstance gives the exit code.
    m_pMainWnd = &window_;
    return TRUE;
  }
  int ExitInstance() override { return pages; }
  BOOL OnIdle(LONG count) override {
    CWinThread::OnIdle(count);
    ++turns;
    // TRUE asks for another idle turn at once. The test relies on the loop pausing between turns
    // all the same, with fewer than 20 in about 50 ms.
    return TRUE;
  }
  afx_msg void OnPrint(WPARAM wParam, LPARAM) {
    pages += static_cast<int>(wParam);
    if (pages >= 3) window_.DestroyWindow();
  }
  // Static and atomic because the test's thread reads it while the print thread counts.
  static inline std::atomic<int> turns = 0;
  int pages = 0;
  DECLARE_MESSAGE_MAP()

 private:
  CWnd window_;
};
IMPLEMENT_DYNCREATE(CPrintThread, CWinThread)
BEGIN_MESSAGE_MAP(CPrintThread, CWinThread)
ON_THREAD_MESSAGE(printMessage, &CPrintThread::OnPrint)
END_MESSAGE_MAP()

TEST(Thread, WorksOffItsMessagesAndEndsWithItsWindow) {
  CWinThread* const thread =
      AfxBeginThread(RUNTIME_CLASS(CPrintThread), THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED);
  ASSERT_TRUE(thread);
  // Must be set while the thread is still suspended. Otherwise the object could delete itself at
  // the end, and both the handle used for waiting and the unique_ptr would refer to a dead object.
  thread->m_bAutoDelete = FALSE;
  const std::unique_ptr<CWinThread> owner(thread);
  thread->ResumeThread();
  ASSERT_TRUE(pumpUntil([] { return CPrintThread::turns > 10; }));
  // Though it always wants another turn, it waits between them.
  const int before = CPrintThread::turns;
  Sleep(50);
  EXPECT_LT(CPrintThread::turns - before, 20);
  thread->PostThreadMessage(printMessage, 1, 0);
  // The two messages add up to 1 + 2 = 3 pages, which reaches the limit in OnPrint, destroys the
  // window and becomes the exit code.
  thread->PostThreadMessage(printMessage, 2, 0);
  ASSERT_EQ(WaitForSingleObject(thread->m_hThread, 10000), WAIT_OBJECT_0);
  DWORD exitCode = 0;
  GetExitCodeThread(thread->m_hThread, &exitCode);
  EXPECT_EQ(exitCode, 3u);
}

UINT askAndReport(LPVOID result) {
  CDialog dialog(129u);
  *static_cast<std::atomic<INT_PTR>*>(result) = dialog.DoModal();
  return 0;
}

TEST(Thread, TwoThreadsShowDialogsThatEndInAnyOrder) {
  std::atomic<INT_PTR> first = 0, second = 0;
  const auto openAfter = [](std::size_t count) {
    // Waits until more than count windows have opened, so 0 waits for the first dialog and 1 for
    // the second; the newest stands at the back.
    pumpUntil([count] { return opened().size() > count; });
    return opened().back().window;
  };
  AfxBeginThread(askAndReport, &first);
  const HWND one = openAfter(0);
  AfxBeginThread(askAndReport, &second);
  const HWND two = openAfter(1);
  // The one that came first ends first; the other lives on.
  PostMessage(one, WM_COMMAND, IDOK, 0);
  ASSERT_TRUE(pumpUntil([&] { return first == IDOK; }));
  EXPECT_TRUE(IsWindow(two));
  PostMessage(two, WM_COMMAND, IDCANCEL, 0);
  EXPECT_TRUE(pumpUntil([&] { return second == IDCANCEL; }));
}

int run(const char* arguments) {
  char folder[MAX_PATH];
  GetModuleFileName(nullptr, folder, sizeof folder);
  CString program(folder);
  // Keeps the folder with its trailing backslash. Without a backslash ReverseFind gives -1, so
  // Left(0) leaves just the file name.
  program = program.Left(program.ReverseFind('\\') + 1) + "test-app.exe";
  STARTUPINFO start{};
  start.cb = sizeof start;
  PROCESS_INFORMATION process{};
  const CString commandLine = "\"" + program + "\" " + arguments;
  if (!CreateProcess(program, commandLine, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &start,
                     &process))
    return -1;
  WaitForSingleObject(process.hProcess, 30000);
  DWORD exitCode = 0;
  GetExitCodeProcess(process.hProcess, &exitCode);
  CloseHandle(process.hProcess);
  CloseHandle(process.hThread);
  return static_cast<int>(exitCode);
}

TEST(App, AProgramIsItsApplicationObject) {
  EXPECT_EQ(run("/quit"), 18);
  // A refused start posts no quit code, so the program's ExitInstance turns the 0 into 7, provided
  // that it finds itself as the current thread's object under the right name.
  EXPECT_EQ(run("/refuse"), 7);
}

TEST(App, KeepsItsSettings) {
  CWinApp app("Browser");
  app.m_pszProfileName = "browser.ini";
  // The same round runs first against the ini file and then against the registry. Each must start
  // from the default 100, and each ends by deleting its section.
  for (const bool registry : {false, true}) {
    if (registry) app.SetRegistryKey("Quorvanta");
    SCOPED_TRACE(registry);
    EXPECT_EQ(app.GetProfileInt("View", "Zoom", 100), 100u);
    EXPECT_TRUE(app.WriteProfileInt("View", "Zoom", 125));
    EXPECT_TRUE(app.WriteProfileString("View", "Font", "Arial"));
    // Zero and high bytes show that the data survives storage whole and isn't cut off like a
    // string.
    BYTE place[] = {0, 1, 0xFE, 0xFF};
    EXPECT_TRUE(app.WriteProfileBinary("View", "Place", place, sizeof place));
    EXPECT_EQ(app.GetProfileInt("View", "Zoom", 100), 125u);
    EXPECT_EQ(app.GetProfileString("View", "Font"), "Arial");
    LPBYTE data = nullptr;
    UINT size = 0;
    ASSERT_TRUE(app.GetProfileBinary("View", "Place", &data, &size));
    EXPECT_EQ(std::vector<BYTE>(data, data + size), std::vector<BYTE>(place, place + 4));
    // The buffer was allocated for the caller, who has to free it with delete[].
    delete[] data;
    // A null value deletes the one entry; further down, a null entry name deletes the whole
    // section, Zoom included.
    EXPECT_TRUE(app.WriteProfileString("View", "Font", nullptr));
    EXPECT_EQ(app.GetProfileString("View", "Font", "none"), "none");
    EXPECT_TRUE(app.WriteProfileString("View", nullptr, nullptr));
    EXPECT_EQ(app.GetProfileInt("View", "Zoom", 100), 100u);
  }
}

}  // namespace

// A thread that is nothing but a dialog and what it asks when it has closed.
class CGoodbyeThread : public CWinThread {
  DECLARE_DYNCREATE(CGoodbyeThread)
 public:
  BOOL InitInstance() override {
    CDialog dialog(129u);
    m_pMainWnd = &dialog;
    dialog.DoModal();
    // The main window is gone by now, which would normally end the thread. The box must still wait
    // for its answer, and that answer becomes the exit code.
    answer = AfxMessageBox("Keep the connection?", MB_YESNO);
    return TRUE;
  }
  int ExitInstance() override { return answer; }
  int answer = 0;
};
IMPLEMENT_DYNCREATE(CGoodbyeThread, CWinThread)

TEST(Thread, ABoxAfterTheMainDialogStaysAndTheThreadEndsAfterIt) {
  platform::test::answer(129, IDCANCEL);
  platform::test::answer("Keep the connection?", IDYES);
  CWinThread* const thread =
      AfxBeginThread(RUNTIME_CLASS(CGoodbyeThread), THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED);
  ASSERT_TRUE(thread);
  thread->m_bAutoDelete = FALSE;
  const std::unique_ptr<CWinThread> owner(thread);
  thread->ResumeThread();
  ASSERT_TRUE(
      pumpUntil([&] { return WaitForSingleObject(thread->m_hThread, 0) == WAIT_OBJECT_0; }));
  DWORD code = 0;
  GetExitCodeThread(thread->m_hThread, &code);
  EXPECT_EQ(static_cast<DWORD>(IDYES), code);
}
