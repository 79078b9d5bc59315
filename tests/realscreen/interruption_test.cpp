// Windows that appear by themselves while a person writes.
#include <gtest/gtest.h>

#include "platform/windows/manager/state.h"
#include "tests/platform/html/browser_host.h"
#include "tests/platform/windows/dialog_item.h"
#include "tests/realscreen/person.h"

using platform::windowText;
using platform::test::pumpUntil;

namespace {

constexpr char news[] = "News", letter[] = "Quorvanta Mail";
constexpr UINT_PTR newsTimer = 1;

INT_PTR CALLBACK password(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
  if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) EndDialog(dialog, LOWORD(wParam));
  return message == WM_INITDIALOG;
}

int askPassword(HWND owner) {
  static const platform::DialogTemplate layout = [] {
    platform::DialogTemplate made;
    made.style = WS_POPUP | WS_CAPTION | DS_CENTER;
    made.caption = news;
    made.width = 120;
    made.height = 50;
    made.items = {item("Edit", "", 101, WS_TABSTOP | WS_BORDER, 7, 7, 100, 12),
                  item("Button", "&No", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 7, 25, 50, 14)};
    return made;
  }();
  return static_cast<int>(DialogBoxIndirectParam(nullptr, &layout, owner, password, 0));
}
int askUpdate(HWND owner) {
  return MessageBox(owner, "Install the update now?", news, MB_YESNO | MB_SETFOREGROUND);
}

// A letter; what comes by itself does so when a few words are written.
class Letter {
 public:
  Letter()
      : window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 500, 300}, nullptr,
               [this](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                 if (message == WM_SETFOCUS && text) SetFocus(text);
                 if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE && comes &&
                     written().size() == 5)
                   SetTimer(window, newsTimer, 10, nullptr);
                 if (message == WM_TIMER && wParam == newsTimer) {
                   KillTimer(window, newsTimer);
                   std::exchange(comes, nullptr)();
                 }
                 return {};
               }) {
    text = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | ES_MULTILINE, 10, 10, 350, 150, window,
                        nullptr, nullptr, nullptr);
    SetFocus(text);
    EXPECT_TRUE(pumpUntil([] { return person::activeTitle() == letter; }));
  }
  std::string written() const { return windowText(text); }

  HWND text;
  std::function<void()> comes;
  TestWindow window;
};

bool isActive(const char* title) {
  return person::waits([&] { return person::activeTitle() == title; });
}
// At a good pace, "|" for Enter.
void writes(std::string text) {
  constexpr char enter[] = "' key Return type --args 1 --delay 70 '";
  for (auto at = text.find('|'); at != text.npos; at = text.find('|', at))
    text.replace(at, 1, enter);
  person::run("xdotool type --args 1 --delay 70 '" + text + "'");
}

}  // namespace

TEST(Interruption, TakesNoKeyFromWhoWrites) {
  Letter paper;
  struct Case {
    const char* what;
    std::function<int(HWND)> ask;
    bool onOtherThread;
  };
  const Case cases[] = {{"a message box", askUpdate, false},
                        {"a dialog", askPassword, false},
                        {"a box of another thread", askUpdate, true}};
  constexpr char sentence[] = "Not yet, my dear! Yes, no|and yours";
  for (const Case& each : cases) {
    SetWindowText(paper.text, "");
    std::atomic<int> answer = 0;
    std::thread other;
    paper.comes = [&] {
      const auto ask = [&] { answer = each.ask(paper.window); };
      if (each.onOtherThread)
        other = std::thread(ask);
      else
        ask();
    };
    person::meanwhile([&] {
      writes(sentence);
      EXPECT_TRUE(isActive(news)) << each.what << " comes once he pauses";
      EXPECT_EQ(paper.written(), "Not yet, my dear! Yes, no\r\nand yours") << each.what;
      EXPECT_EQ(answer, 0) << each.what;
      // He goes on before he has seen it.
      writes(" truly|");
      EXPECT_EQ(answer, 0) << each.what;
      const HWND dialog = FindWindow(nullptr, news);
      person::clicks(GetNextDlgTabItem(dialog, GetDlgItem(dialog, 101), FALSE));
      EXPECT_TRUE(isActive(letter)) << each.what;
      writes("Ben");
      EXPECT_TRUE(person::waits([&] { return paper.written().ends_with("Ben"); }));
    });
    if (other.joinable()) other.join();
    EXPECT_EQ(paper.written(), "Not yet, my dear! Yes, no\r\nand yours truly\r\nBen") << each.what;
    EXPECT_NE(answer, 0) << each.what;
  }
}

TEST(Interruption, ByAPageAnswersNothingAndLosesNothing) {
  constexpr char asking[] = "Web Page";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.browserWindow.SetFocus();
  host.go(
      "data:text/html,<textarea autofocus oninput=\""
      "document.title = value.replaceAll('\\n', '/') + '.' + said;"
      "if (value.length == 5) setTimeout(() => said += confirm('Delete all 12 orders?'), 10)\">"
      "</textarea><script>var said = '';document.title = 'ready'</script>");
  ASSERT_TRUE(pumpUntil([&] { return host.title() == "ready" && !person::activeTitle().empty(); }));
  person::meanwhile([&] {
    writes("Not yet, my dear! Yes, no|and yours");
    EXPECT_TRUE(isActive(asking));
    writes(" truly|");
    EXPECT_TRUE(isActive(asking));
    person::clicks(GetDlgItem(FindWindow(nullptr, asking), IDCANCEL));
    EXPECT_TRUE(person::waits([&] { return person::activeTitle() != asking; }));
    writes("Ben");
  });
  constexpr char all[] = "Not yet, my dear! Yes, no/and yours truly/Ben.false";
  EXPECT_TRUE(pumpUntil([&] { return host.title() == all; })) << host.title();
}
