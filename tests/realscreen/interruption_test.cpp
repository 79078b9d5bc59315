// Windows that appear by themselves while a person writes.
#include <gtest/gtest.h>

#include "platform/windows/manager/state.h"
#include "tests/platform/html/browser_host.h"
#include "tests/platform/windows/dialog_item.h"
#include "tests/realscreen/person.h"

using platform::windowText;
using platform::test::pumpUntil;

namespace {

// Lets news windows pop up in the middle of a person's typing and checks where the keys end up. A
// Letter holds the text, and its timer runs the function in comes once, either ten milliseconds
// after the fifth character or when a test starts that timer itself. The person's side runs inside
// person::meanwhile, so that keys go on while a modal box keeps the letter's procedure busy. Two
// tests turn the rule round: a question that the person has called up gets the next keys. The last
// two tests put the questions in a web page.
constexpr char news[] = "News", letter[] = "Quorvanta Mail";
constexpr UINT_PTR newsTimer = 1;
// A click has the notification code 0 in the high word, so the whole wParam equals 7 for this
// button; an EN_CHANGE never does.
constexpr int askButton = 7;

// A button's id becomes the dialog's result. TRUE for WM_INITDIALOG lets the system give the focus
// to the first tab stop, here the edit.
INT_PTR CALLBACK password(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
  if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) EndDialog(dialog, LOWORD(wParam));
  return message == WM_INITDIALOG;
}

// Built at the first call and kept. The edit takes the focus, so stray letters would land there,
// while a stray Enter would press the default button and return IDOK.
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
                 // When a box closes and the window gets the focus back, the person can write on
                 // without clicking into the text.
                 if (message == WM_SETFOCUS && text) SetFocus(text);
                 if (message == WM_COMMAND && wParam == askButton) pressed();
                 // A message, because SetFocus works for windows of the calling thread; the sender
                 // may be the person's side.
                 if (message == WM_NEXTDLGCTL) SetFocus(GetDlgItem(window, askButton));
                 // Exactly five, as with "Not y": the sixth key comes about 70 ms later, so the
                 // news arrives between two keys.
                 if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE && comes &&
                     written().size() == 5)
                   SetTimer(window, newsTimer, 10, nullptr);
                 // Stopped before comes runs: a modal loop in there would otherwise get the same
                 // timer again and again.
                 if (message == WM_TIMER && wParam == newsTimer) {
                   KillTimer(window, newsTimer);
                   // Emptied before the call, so news comes once. The function that runs is the
                   // one taken out, so it may put a new one into comes meanwhile.
                   std::exchange(comes, nullptr)();
                 }
                 return {};
               }) {
    // With many lines, so that Enter writes a line break into the letter.
    text = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | ES_MULTILINE, 10, 10, 350, 100, window,
                        nullptr, nullptr, nullptr);
    SetFocus(text);
    EXPECT_TRUE(pumpUntil([] { return person::activeTitle() == letter; }));
  }
  std::string written() const { return windowText(text); }

  HWND text;
  std::function<void()> comes, pressed;
  // Declared last, so built last and destroyed first: its procedure uses the members above for as
  // long as messages arrive.
  TestWindow window;
};

bool isActive(const char* title) {
  return person::waits([&] { return person::activeTitle() == title; });
}
// At a good pace, "|" for Enter.
void writes(std::string text) {
  // Ends the quoted text, presses Return and opens a new quote: "no|and" becomes 'no' key Return
  // type --args 1 --delay 70 'and'. With --args 1, type takes one word and leaves the rest to
  // xdotool as further commands. The text itself must hold no single quote.
  constexpr char enter[] = "' key Return type --args 1 --delay 70 '";
  for (auto at = text.find('|'); at != text.npos; at = text.find('|', at))
    text.replace(at, 1, enter);
  person::run("xdotool type --args 1 --delay 70 '" + text + "'");
}

}  // namespace

// Every case goes through the same steps: news in mid-sentence, writing on, a click as the answer,
// and writing again.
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
  // After the fifth character come a "Y", an "n", spaces and an Enter, each of which could answer
  // a box that had the keyboard.
  constexpr char sentence[] = "Not yet, my dear! Yes, no|and yours";
  for (const Case& each : cases) {
    SetWindowText(paper.text, "");
    // Zero means not yet answered, for the buttons' ids aren't zero. Atomic, since the box may run
    // on another thread than the checks.
    std::atomic<int> answer = 0;
    std::thread other;
    paper.comes = [&] {
      const auto ask = [&] { answer = each.ask(paper.window); };
      // On another thread the letter's own loop goes on by itself; otherwise the box's modal loop
      // handles the letter's messages.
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
      // A space and an Enter were among these keys. Where they went shows in the text compared at
      // the end.
      EXPECT_EQ(answer, 0) << each.what;
      const HWND dialog = FindWindow(nullptr, news);
      // In the password dialog the tab stop after the edit 101 is its button.
      person::clicks(GetNextDlgTabItem(dialog, GetDlgItem(dialog, 101), FALSE));
      EXPECT_TRUE(isActive(letter)) << each.what;
      writes("Ben");
      // Waits for the last letters, so that the comparison below sees the whole text.
      EXPECT_TRUE(person::waits([&] { return paper.written().ends_with("Ben"); }));
    });
    // Joined before the answer is read and before the locals that the thread refers to are gone;
    // destroying a thread that is still joinable ends the program.
    if (other.joinable()) other.join();
    EXPECT_EQ(paper.written(), "Not yet, my dear! Yes, no\r\nand yours truly\r\nBen") << each.what;
    EXPECT_NE(answer, 0) << each.what;
  }
}

// First a window that merely shows itself and asks for the foreground, then two questions, the
// second of which opens while the first still waits.
TEST(Interruption, BySeveralWindowsAndThoseThatAskNothing) {
  Letter paper;
  constexpr char sentence[] = "Not yet, my dear! Yes, no and yours";
  TestWindow progress(WS_OVERLAPPEDWINDOW, {550, 100, 800, 300});
  SetWindowText(progress, "Progress");
  paper.comes = [&] {
    ShowWindow(progress, SW_SHOW);
    SetForegroundWindow(progress);
  };
  person::meanwhile([&] {
    writes(sentence);
    EXPECT_TRUE(person::waits([&] { return paper.written() == sentence; })) << paper.written();
    EXPECT_EQ(person::activeTitle(), letter);
  });
  EXPECT_TRUE(IsWindowVisible(progress));

  SetWindowText(paper.text, "");
  std::vector<int> answers;
  paper.comes = [&] {
    // Five characters are long past by then, so the timer is started by hand. It fires inside the
    // password's modal loop, which nests the message box in it.
    paper.comes = [&] { answers.push_back(askUpdate(paper.window)); };
    SetTimer(paper.window, newsTimer, 10, nullptr);
    answers.push_back(askPassword(paper.window));
  };
  person::meanwhile([&] {
    writes(sentence);
    for (int i = 0; i < 2; ++i) {
      EXPECT_TRUE(isActive(news));
      EXPECT_EQ(paper.written(), sentence);
      const HWND dialog = FindWindow(nullptr, news);
      person::clicks(GetNextDlgTabItem(dialog, GetDlgItem(dialog, 101), FALSE));
      // Both windows bear the same title; without this wait the next round could find the one just
      // answered.
      EXPECT_TRUE(person::waits([&] { return !IsWindow(dialog); }));
    }
    EXPECT_TRUE(isActive(letter));
    writes("!");
  });
  // The last key may still be on its way when the person's side has ended.
  EXPECT_TRUE(pumpUntil([&] { return paper.written() == sentence + std::string("!"); }))
      << paper.written();
  EXPECT_EQ(answers.size(), 2u);
}

// The click replaces the edit by a new, empty one and starts the timer itself, as no letters are
// there to count.
TEST(Interruption, TakesNoFirstLetterOfANewText) {
  Letter paper;
  const HWND button = CreateWindow("Button", "Write", WS_CHILD | WS_VISIBLE, 10, 120, 80, 25,
                                   paper.window, HMENU(askButton), nullptr, nullptr);
  int answer = 0;
  paper.pressed = [&] {
    DestroyWindow(paper.text);
    paper.text = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE, 10, 10, 350, 100, paper.window,
                              nullptr, nullptr, nullptr);
    SetFocus(paper.text);
    paper.comes = [&] { answer = askUpdate(paper.window); };
    SetTimer(paper.window, newsTimer, 10, nullptr);
  };
  person::meanwhile([&] {
    person::clicks(button);
    EXPECT_TRUE(person::waits([&] { return answer || !paper.comes; }));
    writes("No, not yet");
    EXPECT_TRUE(isActive(news));
    EXPECT_EQ(paper.written(), "No, not yet");
    const HWND box = FindWindow(nullptr, news);
    // Without a starting control the search gives the box's first tab stop.
    person::clicks(GetNextDlgTabItem(box, nullptr, FALSE));
    EXPECT_TRUE(isActive(letter));
  });
  EXPECT_NE(answer, 0);
}

// Four rounds: by mouse or key, and with the question at once or 10 ms later. In each the name
// must go into the dialog though nobody clicks there.
TEST(Interruption, IsNoneWhenThePersonHasAskedForIt) {
  Letter paper;
  std::string given;
  const auto ask = [&] {
    // A lambda without captures can serve as the dialog procedure, and such a one reaches static
    // variables but no locals. Set anew at each call.
    static std::string* text;
    text = &given;
    platform::DialogTemplate layout;
    layout.style = WS_POPUP | WS_CAPTION | DS_CENTER;
    layout.caption = news;
    layout.width = 120;
    layout.height = 50;
    layout.items = {item("Edit", "", 101, WS_TABSTOP | WS_BORDER, 7, 7, 100, 12),
                    item("Button", "OK", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 7, 25, 50, 14)};
    DialogBoxIndirectParam(
        nullptr, &layout, paper.window,
        [](HWND dialog, UINT message, WPARAM wParam, LPARAM) -> INT_PTR {
          // Enter in the edit arrives here as IDOK too, by way of the default button. The text is
          // read while the dialog still has its controls.
          if (message == WM_COMMAND && wParam == IDOK) {
            *text = windowText(GetDlgItem(dialog, 101));
            EndDialog(dialog, IDOK);
          }
          return message == WM_INITDIALOG;
        },
        0);
  };
  const HWND button = CreateWindow("Button", "Ask", WS_CHILD | WS_VISIBLE, 10, 120, 80, 25,
                                   paper.window, HMENU(askButton), nullptr, nullptr);
  bool isAskedLater = false;
  paper.pressed = [&] {
    if (!isAskedLater) return ask();
    paper.comes = ask;
    SetTimer(paper.window, newsTimer, 10, nullptr);
  };
  for (const bool isByKey : {false, true})
    for (const bool isLater : {false, true}) {
      isAskedLater = isLater;
      given.clear();
      SetFocus(paper.text);
      person::meanwhile([&] {
        // Passes five letters without any news, since comes is empty until the button is pressed.
        writes("Dear Ann");
        if (isByKey) {
          SendMessage(paper.window, WM_NEXTDLGCTL, 0, 0);
          person::presses("space");
        } else {
          person::clicks(button);
        }
        EXPECT_TRUE(isActive(news));
        person::presses("B e n Return");
        EXPECT_TRUE(isActive(letter));
      });
      EXPECT_EQ(given, "Ben") << isByKey << isLater;
    }
}

TEST(Interruption, ByAPageAnswersNothingAndLosesNothing) {
  constexpr char asking[] = "Web Page";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.browserWindow.SetFocus();
  // The title tells the test everything: the text with "/" for line breaks, a dot, and then what
  // confirm has returned. It is renewed at each input, so the answer shows with the next letter.
  host.go(
      "data:text/html,<textarea autofocus onfocus=\"document.title = 'ready'\" oninput=\""
      "document.title = value.replaceAll('\\n', '/') + '.' + said;"
      "if (value.length == 5) setTimeout(() => said += confirm('Delete all 12 orders?'), 10)\">"
      "</textarea><script>var said = ''</script>");
  ASSERT_TRUE(pumpUntil([&] { return host.title() == "ready" && !person::activeTitle().empty(); }));
  person::meanwhile([&] {
    writes("Not yet, my dear! Yes, no|and yours");
    EXPECT_TRUE(isActive(asking));
    writes(" truly|");
    EXPECT_TRUE(isActive(asking));
    // Cancel makes confirm return false, which ends up behind the dot.
    person::clicks(GetDlgItem(FindWindow(nullptr, asking), IDCANCEL));
    EXPECT_TRUE(person::waits([&] { return person::activeTitle() != asking; }));
    writes("Ben");
  });
  constexpr char all[] = "Not yet, my dear! Yes, no/and yours truly/Ben.false";
  EXPECT_TRUE(pumpUntil([&] { return host.title() == all; })) << host.title();
}

TEST(Interruption, IsNoneByAPageThatThePersonHasAnswered) {
  constexpr char asking[] = "Web Page";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.browserWindow.SetFocus();
  // Enter submits the form, so the question follows from the person's own key and the next Return
  // may answer it. Returning false keeps the page, and with it the title.
  host.go(
      "data:text/html,<form onsubmit='document.title = confirm(`Order?`); return false'>"
      "<input autofocus></form><script>document.title = 'ready'</script>");
  ASSERT_TRUE(pumpUntil([&] { return host.title() == "ready" && !person::activeTitle().empty(); }));
  person::meanwhile([&] {
    writes("12 cakes|");
    EXPECT_TRUE(isActive(asking));
    person::presses("Return");
    EXPECT_TRUE(person::waits([&] { return person::activeTitle() != asking; }));
  });
  EXPECT_TRUE(pumpUntil([&] { return host.title() == "true"; })) << host.title();
}
