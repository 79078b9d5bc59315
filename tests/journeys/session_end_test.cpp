// The host ends the session, the terminal that the suite was started in, or its programs, while a
// letter is written.
#include <sys/types.h>

#include "suite/basekit/registry/profile_settings.h"
#include "suite/postprefs/mail.h"
#include "suite/postview/resource.h"
#include "tests/journeys/desk.h"

using namespace journey;

namespace {

constexpr int writtenText = 7058, writtenPage = 7011;

// Also the web engine's. The desktop program has left the terminal.
void tellAllPrograms(int signal) {
  // Each entry of environ ends with a zero byte. With that byte in the mark, a desktop called 1
  // isn't taken for one called 12.
  const std::string mark = std::string("QUORVANTA_DESKTOP=") + getenv("QUORVANTA_DESKTOP") + '\0';
  for (const auto& process : std::filesystem::directory_iterator("/proc")) {
    // Entries of /proc that aren't processes have names without a leading number, give 0 and are
    // dropped by the check of id below.
    const pid_t id = std::atoi(process.path().filename().c_str());
    const std::string all = platform::readHostFile(process.path() / "environ").value_or("");
    std::error_code gone;
    // A process can end between the listing and this line. The error code then leaves the path
    // empty, and an empty path matches none of the names.
    const std::string program = std::filesystem::read_symlink(process.path() / "exe", gone);
    const bool isOfSuite = program.find(".exe") != program.npos ||
                           program.find("QtWebEngineProcess") != program.npos ||
                           (signal == SIGTERM && program.find("quorvanta-desktop") != program.npos);
    if (id > 0 && id != getpid() && isOfSuite && all.find(mark) != all.npos) ::kill(id, signal);
  }
}

// Once the page has taken every key that came before.
bool showsAsSelected(HWND text) {
  constexpr int indent = 20, firstLines = 80;
  RECT area{};
  GetWindowRect(text, &area);
  for (int y = 0; y < firstLines; ++y) {
    const QColor color(person::colorAt({area.left + indent, area.top + y}).c_str());
    if (color.blue() > color.red() + 40) return true;
  }
  return false;
}

// isPage chooses the editor: write format 0 and the control writtenPage, or format 1 and
// writtenText.
struct End {
  const char* name;
  int signal;
  bool isPage;
};
class SessionEnd : public Computer, public testing::WithParamInterface<End> {};

}  // namespace

TEST_P(SessionEnd, KeepsWhatIsBeingWritten) {
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  CMail settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  // Saved before signOn starts the shell, so that the new message opens with the control that is
  // looked for below.
  settings.SetWriteMessgeFormat(GetParam().isPage ? 0 : 1);
  settings.Save();
  const Window shell = signOn();
  shell.chooses(ID_NEW_MESSAGE);
  std::optional<Window::Control> field;
  ASSERT_TRUE(waitFor([&] {
    return (field = shell.control(GetParam().isPage ? writtenPage : writtenText)).has_value();
  })) << shell.describe();
  person::clicks(center(field->handle));
  // At a person's pace: what comes last may be missing.
  person::does("type --delay 100 'We shall come on Sunday and bring a cake'");
  person::presses("ctrl+a");
  EXPECT_TRUE(waitFor([&] { return showsAsSelected(field->handle); }));
  person::looks("session-end");
  // For the other signals nothing is awaited, so the letter may still be unsaved when they arrive
  // and the programs have to store it while they end.
  if (GetParam().signal == SIGKILL) {  // nobody can save then
    EXPECT_TRUE(waitFor([] { return isStored("We shall come"); })) << "the pause was long enough";
  }
  tellAllPrograms(GetParam().signal);
  // The programs must be gone first: one that still runs could be in the middle of saving.
  EXPECT_TRUE(waitFor([] { return runningPrograms().empty(); })) << openWindows();
  EXPECT_TRUE(isStored("We shall come"));
}

// The last argument names each case, so a failure reads as
// Signals/SessionEnd.KeepsWhatIsBeingWritten/LogOut and not by a number.
INSTANTIATE_TEST_SUITE_P(Signals, SessionEnd,
                         testing::Values(End{"LogOut", SIGTERM, true},
                                         End{"LogOutText", SIGTERM, false},
                                         End{"Terminal", SIGHUP, true}, End{"CtrlC", SIGINT, true},
                                         End{"Killed", SIGKILL, true}),
                         [](const auto& each) { return std::string(each.param.name); });
