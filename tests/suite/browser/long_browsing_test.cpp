// Many pages in the shell, for long. QUORVANTA_BROWSING_MINUTES sets how long, and then a line each
// minute tells what the shell holds.
#include <dirent.h>

#include <filesystem>
#include <fstream>

#include "tests/servers/web_server/web_server.h"
#include "tests/suite/browser/shell_program.h"

namespace {

constexpr std::size_t openPages = 20;
constexpr DWORD minute = 60'000;

DWORD minutesToBrowse() {
  const char* const minutes = getenv("QUORVANTA_BROWSING_MINUTES");
  // Unset, or no number at all, gives 0: the test then makes a single round and reports nothing.
  return minutes ? static_cast<DWORD>(std::atoi(minutes)) : 0;
}

// Real pages with their pictures, none of them huge.
std::vector<std::string> servePages(const WebServer& server) {
  namespace fs = std::filesystem;
  constexpr std::uintmax_t largest = 400'000;
  const fs::path root = "/usr/share/doc/sqlite3";  // of the package sqlite3-doc
  std::vector<std::string> pages;
  for (const auto& entry : fs::recursive_directory_iterator(root)) {
    if (!entry.is_regular_file() || entry.file_size() > largest) continue;
    const std::string name = entry.path().lexically_relative(root);
    std::ifstream file(entry.path());
    const std::string content(std::istreambuf_iterator<char>(file), {});
    // Every file that passes the size limit is served, so that pages find their pictures and
    // styles; only some of the HTML files become pages to visit.
    server.write(name, content);
    // Such a page takes the browser on to another address, and a wait for its own address in the
    // status bar could fail.
    const bool leadsOn = content.find("http-equiv=\"refresh\"") != std::string::npos ||
                         content.find("http-equiv=\"Refresh\"") != std::string::npos ||
                         content.find("window.location") != std::string::npos;
    if (entry.path().extension() == ".html" && !leadsOn)
      pages.push_back(server.address("/" + name));
  }
  // The order of a directory listing is not defined; sorted, each run visits the pages in the same
  // order.
  std::ranges::sort(pages);
  return pages;
}

struct Holdings {
  long megabytes = 0;        // of the shell itself
  long engineMegabytes = 0;  // of the processes that it has started
  long engines = 0;
  long files = 0;
  long threads = 0;
};

// Reads a number from a process's status file. In "RssAnon:  2048 kB" atol skips the blanks after
// the colon and stops at the unit, giving 2048. A process that has ended, or a field that isn't
// there, gives 0.
long fieldOf(const std::filesystem::path& process, const std::string& name) {
  std::ifstream status(process / "status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with(name + ":")) return std::atol(line.c_str() + name.size() + 1);
  return 0;
}

Holdings holdings() {
  namespace fs = std::filesystem;
  constexpr long kilo = 1024;
  Holdings all;
  std::vector<long> family{getpid()};
  // Finds children, then their children: family grows inside the loop, so it is walked by index,
  // as iterators would become invalid. One pass over /proc is made for each member.
  for (std::size_t i = 0; i < family.size(); ++i) {
    for (const auto& entry : fs::directory_iterator("/proc")) {
      const long number = std::atol(entry.path().filename().c_str());
      // Entries that aren't processes have no number at the start, so atol gives 0 for them. A
      // process that ended meanwhile has parent 0 and belongs to nobody here.
      if (number <= 0 || fieldOf(entry.path(), "PPid") != family[i]) continue;
      // Added before its name is checked, so that engines started by a helper process are found as
      // well.
      family.push_back(number);
      std::ifstream name(entry.path() / "comm");
      std::string text;
      if (!std::getline(name, text) || !text.starts_with("QtWebEngine")) continue;
      all.engineMegabytes += fieldOf(entry.path(), "RssAnon") / kilo;
      ++all.engines;
    }
  }
  const fs::path self = "/proc/self";
  all.megabytes = fieldOf(self, "RssAnon") / kilo;
  all.threads = fieldOf(self, "Threads");
  // The listing's own handle is counted too, the same in every report, so comparisons aren't
  // affected.
  all.files = std::distance(fs::directory_iterator(self / "fd"), fs::directory_iterator());
  return all;
}

std::string statusOf(const Shell& shell) {
  // frame() isn't const, hence the cast; nothing is changed here.
  CFrameWnd* const window = const_cast<Shell&>(shell).frame().GetActiveFrame();
  const auto* const bar = dynamic_cast<const CStatusBar*>(window->GetMessageBar());
  return bar ? bar->GetPaneText(0).GetString() : "";
}

// Acts as the person at the shell: opens, turns and closes pages through the functions that
// webpane.dll exports. It keeps a reference, so the Shell must outlive it.
class Browsing {
 public:
  explicit Browsing(Shell& shell) : shell_(shell) {}

  bool open(const std::string& address) {
    return entry<BOOL(IDispatch**, const char*, BOOL)>("CreateNewBrowser")(nullptr, address.c_str(),
                                                                           TRUE) &&
           shows(address);
  }
  bool goTo(const std::string& address) {
    return entry<BOOL(const char*)>("NavigateTo")(address.c_str()) && shows(address);
  }
  void nextWindow() {
    shell_.frame().MDINext();
    Shell::idle();
  }
  void closeWindow() {
    shell_.frame().GetActiveFrame()->SendMessage(WM_CLOSE);
    Shell::idle();
  }

 private:
  template <class Function>
  Function* entry(const char* name) const {
    // The name is looked up at run time and nothing checks the type, so Function must match the
    // exported function exactly.
    return reinterpret_cast<Function*>(GetProcAddress(GetModuleHandle("webpane.dll"), name));
  }
  bool shows(const std::string& address) {
    // A page counts as shown when the status bar's first pane holds exactly its address. The shell
    // has to run in between, or the page would never get there.
    const bool shown = waitFor([&] {
      Shell::idle();
      return statusOf(shell_) == address;
    });
    if (!shown) ADD_FAILURE() << address << ": " << statusOf(shell_);
    return shown;
  }

  Shell& shell_;
};

}  // namespace

TEST(WebInTheShell, TwentyPagesStayOpenForLongAndLeaveNothingBehind) {
  constexpr int defaultBrowserQuestion = 3518;
  const WebServer server;
  const std::vector<std::string> pages = servePages(server);
  // With more pages than windows, the first twenty windows show twenty different pages.
  ASSERT_GT(pages.size(), openPages);
  Shell::prepare();
  // Loaded only to enter itself in the registry, which has to happen before the shell starts and
  // looks for its components.
  const HMODULE web = LoadLibrary("webpane.dll");
  ASSERT_TRUE(web);
  reinterpret_cast<BOOL (*)()>(GetProcAddress(web, "RegisterDocComponent"))();
  FreeLibrary(web);
  platform::test::answer(defaultBrowserQuestion, IDCANCEL);
  Shell shell;
  ASSERT_TRUE(shell.started);
  shell.send("QuorvantaConnectionManager", noticeState, stateConnected);

  Browsing person(shell);
  std::size_t seen = 0;
  // Starts over at the end of the list; seen goes on counting and so tells the total of pages
  // asked for.
  const auto next = [&] { return pages[seen++ % pages.size()]; };
  while (seen < openPages) ASSERT_TRUE(person.open(next()));

  const DWORD start = GetTickCount(), duration = minutesToBrowse() * minute;
  DWORD nextReport = 0;
  std::vector<Holdings> reports;
  // One round at least: 20 pages to begin with, 20 visited in turn and one in a new window make
  // 41. Closing one window and opening another keeps the number of windows at 20 and shows whether
  // closed ones are given back.
  do {
    for (std::size_t i = 0; i < openPages; ++i) {
      person.nextWindow();
      ASSERT_TRUE(person.goTo(next()));
    }
    person.closeWindow();
    ASSERT_TRUE(person.open(next()));
    // The first report comes after the first round, as nextReport starts at 0. At most one is made
    // a round, so when rounds last over a minute the reports fall behind the clock.
    if (duration && GetTickCount() - start >= nextReport) {
      const Holdings& now = reports.emplace_back(holdings());
      std::printf("%u min %zu pages: shell %ld MB, %ld engines %ld MB, %ld files, %ld threads\n",
                  nextReport / minute, seen, now.megabytes, now.engines, now.engineMegabytes,
                  now.files, now.threads);
      std::fflush(stdout);
      nextReport += minute;
    }
  } while (GetTickCount() - start < duration);

  if (reports.size() > 4) {  // by a third of the time all caches are full
    // With 30 reports this is the eleventh, index 10. The last one is measured against it, not
    // against the start, when memory still has to grow.
    const Holdings& early = reports[reports.size() / 3];
    const Holdings& late = reports.back();
    // An example: 200 MB early on allow just under 230 MB at the end. Files and threads get a
    // fixed margin, since they shouldn't grow with the number of pages.
    EXPECT_LT(late.megabytes, early.megabytes * 1.15);
    EXPECT_LT(late.engineMegabytes, early.engineMegabytes * 1.25);
    EXPECT_LT(late.files, early.files + 10);
    EXPECT_LT(late.threads, early.threads + 10);
  }
}
