// Controls in windows of several threads, many of them, and their end.
#include <fstream>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"

namespace {

// A pane on a thread of its own, as a child of the main thread's window.
struct Pane {
  // The main thread fills in this and the container before it starts the pane's thread, which then
  // only reads them.
  std::string start;
  HWND container;
  // Counts the links that the main thread has finished handling, as it grows only after
  // SendMessage returns.
  std::atomic<int> links = 0;
  std::atomic<DWORD> eventThread = 0;
  // `end` goes the other way: the main thread sets it to let the pane's thread finish.
  std::atomic<bool> ready = false, end = false;
};

// It is sent and not posted, so the text that its LPARAM points to lives until the handler
// returns.
constexpr UINT openLink = WM_APP + 1;

// Builds the host as a child window by hand, shows the start page, then keeps asking for links
// until told to end. The window is made, pumped and destroyed on this one thread, as windows
// belong to the thread that creates them.
DWORD runPane(LPVOID parameter) {
  auto& pane = *static_cast<Pane*>(parameter);
  BrowserHost host;
  host.CreateEx(0, nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 300, 200),
                CWnd::FromHandle(pane.container), 1);
  host.browserWindow.CreateControl(CLSID_WebBrowser, "", WS_VISIBLE, CRect(0, 0, 300, 200), &host,
                                   BrowserHost::browserId);
  host.browser = CComQIPtr<IWebBrowser2>(host.browserWindow.GetControlUnknown());
  // Shown before the refusing handler is set, which would otherwise turn this page away as well.
  host.show(pane.start);
  // Links leave the pane: the main thread takes them while this one waits.
  host.refuses = [&](IDispatch*, const std::string& to) {
    pane.eventThread = GetCurrentThreadId();
    ::SendMessage(pane.container, openLink, 0, reinterpret_cast<LPARAM>(to.c_str()));
    ++pane.links;
    // Refusing keeps the start page in place, so each further link begins from the same state.
    return true;
  };
  pane.ready = true;
  platform::test::pumpUntil([&] {
    // The condition is run again and again by the pump, so it also serves to ask for the next link
    // until 20 have been handled.
    if (pane.links < 20) host.go(pane.start + "?" + std::to_string(pane.links));
    return pane.end.load();
  });
  host.DestroyWindow();
  return 0;
}

TEST(PageThreads, TwoThreadsMayWaitForEachOtherAndTheirPages) {
  class Container : public BrowserHost {
   public:
    std::atomic<int> opened = 0;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
      if (message != openLink) return BrowserHost::WindowProc(message, wParam, lParam);
      // Counted before the sender goes on and raises `links`, so at 20 links this is at least 20
      // too.
      ++opened;
      // The page of this thread is read while the other one's waits for this call.
      EXPECT_EQ(textOf("p"), "Main");
      return 1;
    }
  };
  WebServer server;
  server.write("main.htm", "<p id=p>Main</p>");
  server.write("pane.htm", "Pane");
  Container host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/main.htm")));
  Pane pane;
  pane.start = server.address("/pane.htm");
  pane.container = host.m_hWnd;
  DWORD number;
  const HANDLE thread = CreateThread(nullptr, 0, runPane, &pane, 0, &number);
  // The main thread has to pump here: a plain wait would leave the pane's SendMessage unanswered,
  // and neither would go on.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return pane.links >= 20; }));
  EXPECT_EQ(pane.eventThread, number);
  EXPECT_GE(host.opened, 20);
  pane.end = true;
  // Polled with no timeout while pumping, as the pane's window may still send messages to its
  // parent while it is destroyed. The pane lives on this stack, so the thread has to be over
  // before the test returns.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return WaitForSingleObject(thread, 0) == 0; }));
  CloseHandle(thread);
}

// Goes through /proc and counts the engine's processes that have this desktop's name in their
// environment, so those of tests on other desktops stay out. The system cuts process names to 15
// characters, hence the short name. A process that ends before its environment is read counts as
// none.
int engineProcesses() {
  int count = 0;
  for (const auto& each : std::filesystem::directory_iterator("/proc")) {
    std::ifstream status(each.path() / "stat");
    std::string text;
    std::getline(status, text);
    // NUMBER (NAME) STATE PARENT …: helpers of the engine are its zygotes' children.
    if (text.find("(QtWebEngineProc)") == std::string::npos) continue;
    const std::string all = platform::readHostFile(each.path() / "environ").value_or("");
    count += all.find(getenv("QUORVANTA_DESKTOP")) != std::string::npos;
  }
  return count;
}

TEST(PageThreads, NoEngineStartsBeforeThereIsAPageToShow) {
  BrowserHost host;
  ASSERT_TRUE(host.open());
  platform::test::pump();
  // This lists the files mapped into the process, so the engine's library would appear here once
  // loaded.
  std::ifstream maps("/proc/self/maps");
  const std::string all((std::istreambuf_iterator<char>(maps)), {});
  EXPECT_EQ(all.find("libQt6WebEngineCore"), std::string::npos);
  EXPECT_EQ(engineProcesses(), 0);
}

// What this program holds of its computer.
struct Held {
  // The initialisers do the measuring, so each new Held is a fresh reading of the moment at which
  // it is made.
  int processes = engineProcesses();
  std::ptrdiff_t threads = entriesIn("/proc/self/task"), files = entriesIn("/proc/self/fd");
  std::size_t megabytes = residentMegabytes();

  static std::ptrdiff_t entriesIn(const char* folder) {
    return std::distance(std::filesystem::directory_iterator(folder), {});
  }
  static std::size_t residentMegabytes() {
#if defined __SANITIZE_ADDRESS__ || defined __SANITIZE_THREAD__  // they keep what was given back
    // With zero on both sides, the comparison of memory holds in any case.
    return 0;
#else
    std::ifstream file("/proc/self/statm");
    std::size_t all = 0, resident = 0;
    // The second number counts resident pages: 51200 of them, at 4096 bytes, give 209 MB.
    file >> all >> resident;
    return resident * 4096 / 1'000'000;
#endif
  }
  // Beside what threads and caches need that come and go.
  bool isWithin(const Held& before) const {
    // Processes may not grow in number at all, since one engine process left over would be a leak.
    return processes <= before.processes && threads <= before.threads + 5 &&
           files <= before.files + 10 && megabytes < before.megabytes + 40;
  }
  friend void PrintTo(const Held& held, std::ostream* out) {
    *out << held.processes << " processes, " << held.threads << " threads, " << held.files
         << " files, " << held.megabytes << " MB";
  }
};

TEST(PageThreads, ManyControlsLeaveNothingBehind) {
  WebServer server;
  server.write("a.htm", "<p>Text</p>");
  // Stays open throughout, so that the engine it needs is part of both readings.
  BrowserHost first;
  ASSERT_TRUE(first.open());
  ASSERT_TRUE(first.show(server.address("/a.htm")));
  std::optional<Held> before;
  for (int round = 0; round < 20; ++round) {
    std::vector<BrowserHost> hosts(10);
    for (BrowserHost& host : hosts) {
      ASSERT_TRUE(host.open(200, 200));
      host.go(server.address("/a.htm"));
    }
    for (BrowserHost& host : hosts) ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE)) << round;
    for (BrowserHost& host : hosts) host.DestroyWindow();
    // The 17 rounds that follow open 170 more controls. A quarter of a megabyte lost by each would
    // add up to 42 MB, beyond the 40 allowed.
    if (round == 2) before.emplace();  // caches have grown by then
  }
  // Measured anew at each turn, as processes and threads take a while to end.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return Held().isWithin(*before); }))
      << testing::PrintToString(Held()) << "; before " << testing::PrintToString(*before);
}

}  // namespace
