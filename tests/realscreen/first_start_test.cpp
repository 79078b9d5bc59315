// A new member's first start: from setup's first window to the first mail, by keyboard.
#include <gtest/gtest.h>

#include <QGuiApplication>
#include <QPixmap>
#include <QScreen>

#include "suite/basekit/programs/other_programs.h"
#include "suite/browser/commands.h"
#include "tests/journeys/suite.h"
#include "tests/realscreen/person.h"
#include "tests/support/patience.h"
#include "tests/support/poor_home.h"

namespace {

constexpr char setupTitle[] = "Quorvanta 5.0 Setup";

// Asks every 100 ms. The clock is looked at only after the condition has failed, so it is asked at
// least once, and an answer that comes true late still counts.
bool waitFor(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(patience);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  return true;
}

// A disabled window counts as absent too, as one is while a modal dialog stands before it.
HWND visible(LPCSTR windowClass, LPCSTR title) {
  const HWND window = FindWindow(windowClass, title);
  return window && IsWindowVisible(window) && IsWindowEnabled(window) ? window : HWND();
}

// Of a window of another program; empty while there is none in sight.
QImage pictureOf(LPCSTR title) {
  // Stays null when the window can't be used, has no place or begins outside the primary screen.
  // Callers have to ask isNull.
  QImage picture;
  RECT place{};
  const HWND window = visible("#32770", title);
  if (!window || !GetWindowRect(window, &place)) return picture;
  platform::callScreen([&] {
    QScreen* const screen = QGuiApplication::primaryScreen();
    if (!screen->geometry().contains(place.left, place.top)) return;
    // Window 0 is the whole screen, cut to the window's place, so whatever covers the window is in
    // the picture as well.
    picture = screen
                  ->grabWindow(0, place.left, place.top, place.right - place.left,
                               place.bottom - place.top)
                  .toImage();
  });
  return picture;
}

// But for a caret, which blinks.
bool looksLike(const QImage& one, const QImage& other) {
  constexpr int mostOfCaret = 60;
  // Comes first because the loop reads both pictures at the same points. Two null pictures have
  // equal sizes and so look alike, which is why isStill asks for null itself.
  if (one.size() != other.size()) return false;
  int different = 0;
  for (int y = 0; y < one.height(); ++y)
    for (int x = 0; x < one.width(); ++x) different += one.pixel(x, y) != other.pixel(x, y);
  // 60 different pixels still pass as the same page, 61 make another one.
  return different <= mostOfCaret;
}

// Types, sees that Enter turns the page, and waits until the next one is there.
class Reader {
 public:
  // Only the pointer is kept, so the title has to outlive the reader's use of it, as literals do.
  // The empty picture given to isStill resembles no real one, which leaves only the question
  // whether the window has stopped changing.
  void opens(LPCSTR title) {
    title_ = title;
    // The window manager gives a new window the keyboard a moment after it is seen.
    EXPECT_TRUE(waitFor([&] { return person::activeTitle() == title && isStill({}); })) << title;
  }
  // The keys go first, so that the text lands in the field they lead to. Either part may be empty.
  void answers(const std::string& keys, const std::string& text = "") {
    if (!keys.empty()) person::presses(keys);
    if (!text.empty()) person::types(text);
  }
  void turns(const std::string& page) {
    std::this_thread::sleep_for(std::chrono::milliseconds(600));  // pages can't be turned faster
    person::looks("first-" + page);
    // Taken just before Return, as the page to be left. The wait then ends when something else
    // stands still in the window.
    const QImage before = pictureOf(title_);
    person::presses("Return");
    EXPECT_TRUE(waitFor([&] { return isStill(before); })) << "nothing comes after " << page;
  }

 private:
  // Each call takes a new picture and compares it with the one of the call before, so it needs two
  // calls to see rest. If Return leads from A over a half-drawn page to B, the pictures A, half,
  // B, B give false, false, false, true.
  bool isStill(const QImage& before) {
    const QImage last = std::exchange(seen_, pictureOf(title_));
    return !seen_.isNull() && looksLike(last, seen_) && !looksLike(before, seen_);
  }

  LPCSTR title_ = "";
  QImage seen_;
};

bool isTitled(const std::string& part) {
  // Stays empty when there is no main window, and then no part of a title is found.
  char title[500] = "";
  GetWindowText(FindWindow("QuorvantaBrowserMainframe", nullptr), title, sizeof title);
  return std::string(title).find(part) != std::string::npos;
}
bool shows(const std::string& part) {
  return waitFor([&] { return isTitled(part); });
}
void chooses(int command) {
  // Posted, not sent, so that the test goes on while the command runs. Signing off, for one, opens
  // a dialog that the test itself has to answer.
  PostMessage(FindWindow("QuorvantaBrowserMainframe", nullptr), WM_COMMAND,
              static_cast<WPARAM>(command), 0);
}

}  // namespace

TEST(FirstStart, SaysAtOnceThatAHomeHasNoLocks) {
  const std::string setup = buildFolder() / "medium/Setup.exe";
  const pid_t program = ::fork();
  if (program == 0) {
    // The child becomes Setup in a home that refuses locks. If either step fails it leaves by
    // _exit, so that it doesn't go on as a second copy of the tests.
    if (enterHome(PoorHome::refusesLocks)) ::execl(setup.c_str(), setup.c_str(), nullptr);
    ::_exit(1);
  }
  EXPECT_TRUE(person::waits([] { return person::activeTitle() == "Quorvanta"; }));
  person::looks("no-locks");
  person::presses("Return");
  // Return must close the message. After that waitpid stays until Setup itself has ended.
  EXPECT_TRUE(person::waits([] { return person::activeTitle() != "Quorvanta"; }));
  ::waitpid(program, nullptr, 0);
}

TEST(FirstStart, MakesAMemberWhoReadsTheFirstMail) {
  constexpr int openMailbox = 602, readMessage = 6570;
  Suite suite;
  Reader reader;
  // This window has a title of its own, so the new title shows that Return has worked. The pages
  // after it share setupTitle and are told apart by their pictures.
  reader.opens("Quorvanta 5.0");
  person::presses("Return");
  reader.opens(setupTitle);
  // The names label the screenshots and the failure messages. Nothing compares them with the page,
  // so a page added to setup needs its turn here in the right place.
  reader.turns("license");
  reader.turns("options");
  reader.turns("menu");
  reader.turns("place");
  reader.turns("device");
  reader.answers("Tab", "4045550100");
  reader.turns("number");
  reader.turns("dialing");
  reader.answers("alt+a");
  reader.answers("alt+a");
  reader.turns("numbers");
  // No keys: the page comes with the keyboard already in its first field. Further down, two Tabs
  // pass over a control between two fields.
  reader.answers("", "Anna");
  reader.answers("Tab Tab", "Lee");
  reader.answers("Tab Tab", "12 Peach Street");
  reader.answers("Tab", "Atlanta");
  reader.answers("Tab Tab", "30303");
  reader.answers("Tab Tab", "4045550100");
  reader.turns("member");
  reader.answers("", "annalee");
  reader.answers("Tab Tab", "peach12");
  reader.turns("user");
  reader.turns("products");
  reader.answers("", "1111222233334444");
  reader.answers("Tab", "12/2037");
  reader.turns("payment");
  reader.turns("authorization");
  reader.turns("referral");
  reader.turns("summary");
  // From here Return leads to a window with another title, so opens takes over from turns.
  person::looks("first-default");
  person::presses("Return");
  reader.opens("Quorvanta 5.0");
  person::looks("first-end");
  person::presses("Return");
  reader.opens("Quorvanta 5.0 - Sign On");
  // The same password that was typed on the user page.
  reader.answers("", "peach12");
  person::looks("first-sign-on");
  person::presses("Return");
  ASSERT_TRUE(shows("Welcome to Quorvanta"));
  chooses(openMailbox);
  ASSERT_TRUE(shows("MailBox"));
  // The list fills while the person looks at it.
  EXPECT_TRUE(waitFor([] {
    // Chosen again in each round, because a command that comes before the mail is in the list may
    // have nothing to open. The two seconds give the title time to change.
    chooses(readMessage);
    std::this_thread::sleep_for(std::chrono::seconds(2));
    return isTitled("Welcome to Quorvanta MailBox!");
  }));
  person::looks("first-mail");
  chooses(ID_SHELL_SIGN_OFF);
  reader.opens("Exit");
  person::presses("Return");
  EXPECT_TRUE(waitFor([] { return !FindWindow("QuorvantaBrowserMainframe", nullptr); }));
  EXPECT_TRUE(basekit::askProgramsToEnd());  // the toolbar
  EXPECT_TRUE(suite.ends());
}
