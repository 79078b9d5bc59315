// Korean and Japanese, typed by the input method that most desktops bring. Its program and its bus
// are the test's own.
#include <gtest/gtest.h>

#include <QApplication>
#include <QInputMethodEvent>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/windows/manager/host/screen_view.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/state.h"
#include "tests/platform/html/browser_host.h"
#include "tests/realscreen/host_program.h"
#include "tests/realscreen/person.h"
#include "tests/support/other_program.h"

using platform::windowText;
using platform::test::pumpUntil;

namespace {

// For the programs that the test starts from now on.
class HostsMethod {
 public:
  // The order counts: settings and variables have to be there before the programs that read them
  // start, and the bus before the input method that connects to it.
  HostsMethod() {
    const std::string home = getenv("HOME");
    std::filesystem::create_directories(home + "/.config/glib-2.0/settings");
    platform::replaceHostFile(home + "/.config/glib-2.0/settings/keyfile",
                              "[org/freedesktop/ibus/engine/hangul]\n"
                              "initial-input-mode='hangul'\n"
                              "[org/freedesktop/ibus/engine/anthy/common]\n"
                              "input-mode=0\n",
                              0600);
    const std::pair<const char*, std::string> variables[] = {
        {"QT_IM_MODULE", "ibus"},
        {"IBUS_ADDRESS_FILE", home + "/ibus"},
        {"GSETTINGS_BACKEND", "keyfile"},
        {"PATH", "/usr/bin:/bin"}};  // Japanese needs the host's own Python
    for (const auto& [name, value] : variables) platform::setHostVariable(name, value);
    bus_.emplace(sessionBus());
    method_.emplace(std::vector<std::string>{"ibus-daemon", "--panel=disable", "--cache=none",
                                             "--emoji-extension=disable",
                                             "--config=/usr/libexec/ibus-memconf"});
    // The daemon takes a while to come up, so the engine is set anew at each try until ibus names
    // it as the current one.
    EXPECT_TRUE(
        person::waits([] { return person::run("ibus engine hangul; ibus engine") == "hangul"; }));
  }

 private:
  // Destroyed in reverse, so the input method ends while its bus is still there.
  std::optional<HostProgram> bus_, method_;
};

// What the person sees of the word that isn't finished.
std::string unfinished() {
  QString text;
  platform::callScreen([&] {
    // The cast also gives null when nothing has the focus, or something other than a ScreenView.
    // The answer is then empty, just as when no word is begun.
    if (const auto* view = dynamic_cast<platform::ScreenView*>(QApplication::focusWidget()))
      text = view->composition().unfinished();
  });
  return text.toStdString();
}

// The program's answer to the input method.
bool mayHelp() {
  bool may = false;
  platform::callScreen([&] {
    QInputMethodQueryEvent question(Qt::ImHints);
    QApplication::sendEvent(QGuiApplication::focusObject(), &question);
    // A field without hints welcomes the input method. Any hint, as for passwords or digits,
    // counts as a no.
    may = question.value(Qt::ImHints).toInt() == Qt::ImhNone;
  });
  return may;
}

// A window with the fields that an input method has to tell apart: plain, rich, secret and for
// digits only, and a button that takes no text. The keyboard starts in the subject.
class Letter {
 public:
  Letter() {
    // Registers the class RichEdit20A, without which the body couldn't be created.
    LoadLibrary("RICHED20.DLL");
    subject = add("Edit", ES_AUTOHSCROLL, 10);
    body = add("RichEdit20A", ES_MULTILINE, 40);
    password = add("Edit", ES_PASSWORD, 110);
    number = add("Edit", ES_NUMBER, 140);
    send = add("Button", BS_PUSHBUTTON, 170);
    SetFocus(subject);
    EXPECT_TRUE(pumpUntil([] { return person::activeTitle() == "Quorvanta Mail"; }));
  }
  void chooses(const std::string& language) {
    // Setting and asking again go together in each try, since the engine may not follow at once. A
    // wrong name fails here and not later in a field.
    EXPECT_TRUE(person::waits(
        [&] { return person::run("ibus engine " + language + "; ibus engine") == language; }));
    SetFocus(subject);
  }

  HWND subject, body, password, number, send;
  std::string sent;  // the subject, when the letter went out

 private:
  // The top also tells the body from the rest: at 40 a field is 60 high, elsewhere 24.
  HWND add(const char* kind, int style, int top) {
    return CreateWindow(kind, "", WS_CHILD | WS_VISIBLE | WS_TABSTOP | static_cast<DWORD>(style),
                        10, top, 250, top == 40 ? 60 : 24, window_, nullptr, nullptr, nullptr);
  }
  // Declared last and so destroyed first, while the members that its handler uses still exist.
  TestWindow window_{WS_OVERLAPPEDWINDOW | WS_VISIBLE,
                     {100, 100, 400, 340},
                     nullptr,
                     [this](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
                       // Copies the subject at the moment of the click. A syllable that is still
                       // unfinished then would be missing from it.
                       if (message == WM_COMMAND && HWND(lParam) == send)
                         sent = windowText(subject);
                       // The list keeps a changed label only if its parent answers TRUE. Otherwise
                       // the old name would come back.
                       if (message == WM_NOTIFY &&
                           reinterpret_cast<const NMHDR*>(lParam)->code == LVN_ENDLABELEDIT)
                         return TRUE;
                       return std::nullopt;
                     }};
};

}  // namespace

TEST(InputMethod, DISABLED_WriteInEveryField) {
  Letter letter;
  letter.chooses("hangul");
  // Milliseconds between the keys. At 2 a key may come before the input method has answered the
  // one before, and the order must still hold.
  for (const char* const pace : {"2", "40"}) {
    for (const HWND field : {letter.subject, letter.body}) {
      SetFocus(field);
      SetWindowText(field, "");
      // On a Korean keyboard these keys are ㅎㅏㄴ and ㄱㅡㄹ, which join to 한글. The space and the full
      // stop have to follow the words they end.
      person::does("type --delay " + std::string(pace) + " 'gksrmf gksrmf.'");
      EXPECT_TRUE(pumpUntil([&] { return windowText(field) == "한글 한글."; }))
          << pace << ": " << windowText(field);
    }
  }
}

TEST(InputMethod, DISABLED_ChooseAmongReadings) {
  Letter letter;
  letter.chooses("anthy");
  for (const HWND field : {letter.subject, letter.body}) {
    SetFocus(field);
    person::types("nihon");
    // The last n stays a letter, because it could still begin a syllable such as な.
    EXPECT_TRUE(pumpUntil([] { return unfinished() == "にほn"; })) << unfinished();
    // Space turns the kana into a reading, which is still unfinished. Only Return puts it into the
    // field.
    person::presses("space");
    EXPECT_TRUE(pumpUntil([] { return unfinished() == "日本"; })) << unfinished();
    person::presses("Return");
    EXPECT_TRUE(pumpUntil([&] { return windowText(field) == "日本"; })) << windowText(field);
  }
}

// White in the middle shows that the window has been drawn. A click before that could go to
// whatever was on the screen there.
static void clicksOnceSeen(HWND window) {
  const POINT place = center(window);
  EXPECT_TRUE(pumpUntil([&] { return person::colorAt(place) == "#ffffff"; }));
  person::clicks(place);
}

// Whatever the person does next, or somebody else.
TEST(InputMethod, DISABLED_KeepAWordWhereItWasBegun) {
  Letter letter;
  letter.chooses("hangul");
  // Holds the window that appears by itself for one round only, and is emptied at the end of each.
  std::optional<TestWindow> question;
  // Each way leaves the word in the middle and then says whether the deed itself took effect,
  // because finishing the word must not swallow the click or the key.
  const struct {
    const char* way;
    std::function<void()> goes;
    std::function<bool()> isThere;  // what the person wanted, after the word
  } ways[] = {{"a click on another field", [&] { person::clicks(letter.body); },
               [&] { return GetFocus() == letter.body; }},
              {"Send", [&] { person::clicks(letter.send); }, [&] { return !letter.sent.empty(); }},
              {"a key", [] { person::presses("F5"); }, [] { return true; }},
              {"a click on a window that has appeared by itself",
               [&] {
                 question.emplace(WS_OVERLAPPEDWINDOW | WS_VISIBLE, RECT{500, 100, 700, 200});
                 SetWindowText(*question, "News");
                 clicksOnceSeen(*question);
               },
               [&] { return GetForegroundWindow() == *question; }},
              {"another program", [] {},
               [] {
                 // Part of the condition, not of the deed, so it is repeated until the window is
                 // active. That window belongs to the program that runs Help.
                 person::does("search --name '^Other$' windowactivate");
                 return person::activeTitle() == "Other";
               }}};
  for (const auto& [way, goes, isThere] : ways) {
    // The round before may have left the keyboard in another field or another program.
    SetForegroundWindow(GetParent(letter.subject));
    SetFocus(letter.subject);
    SetWindowText(letter.subject, "");
    ASSERT_TRUE(pumpUntil([&] { return person::activeTitle() == "Quorvanta Mail"; })) << way;
    person::types("gksrmf");
    // The first syllable is finished when the second begins, so only 글 is still open here. Leaving
    // has to add it exactly once, behind 한.
    ASSERT_TRUE(pumpUntil([] { return unfinished() == "글"; })) << way << " " << unfinished();
    person::looks("unfinished");
    goes();
    ASSERT_TRUE(pumpUntil(isThere)) << way;
    ASSERT_TRUE(pumpUntil([&] { return windowText(letter.subject) == "한글"; }))
        << way << ": " << windowText(letter.subject);
    ASSERT_TRUE(pumpUntil([&] { return unfinished().empty(); })) << way;
    question.reset();
  }
  // Send was clicked with 글 still open, so the whole word shows that it was written before the
  // click took effect.
  EXPECT_EQ(letter.sent, "한글");
  // Nor may the rest of the word follow the keyboard into the field that was clicked.
  for (const HWND other : {letter.body, letter.password}) EXPECT_EQ(windowText(other), "");
}

// Windows that come by themselves wait for a pause, also within a word that is long in the making.
TEST(InputMethod, DISABLED_CountAsWriting) {
  Letter letter;
  letter.chooses("anthy");
  // Noted before the typing, so that the answer below rests on the letters that come after it.
  platform::noteOtherDeed();
  person::types("ni");
  EXPECT_TRUE(pumpUntil([] { return unfinished() == "に"; })) << unfinished();
  EXPECT_TRUE(platform::hasWrittenLately());
  // Nothing has reached the field yet: the unfinished word alone counts as writing.
  EXPECT_EQ(windowText(letter.subject), "");
}

TEST(InputMethod, DISABLED_FinishANameThatIsChangedInPlace) {
  Letter letter;
  letter.chooses("hangul");
  // A child of the letter's window, whose handler therefore gets the list's question about the
  // changed label.
  const HWND list =
      CreateWindow("SysListView32", "", WS_CHILD | WS_VISIBLE | LVS_LIST | LVS_EDITLABELS, 10, 200,
                   250, 60, GetParent(letter.subject), nullptr, nullptr, nullptr);
  std::string name = "Anna";
  LVITEM item{};
  item.mask = LVIF_TEXT;
  item.pszText = name.data();
  SendMessage(list, LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
  SetFocus(list);
  // The edit field exists only while the name is being changed, which is why its end is awaited
  // below.
  const HWND edit(static_cast<std::uint32_t>(SendMessage(list, LVM_EDITLABEL, 0, 0)));
  ASSERT_TRUE(IsWindow(edit));
  person::types("gksrmf");
  ASSERT_TRUE(pumpUntil([] { return unfinished() == "글"; })) << unfinished();
  EXPECT_TRUE(pumpUntil([&] { return windowText(edit) == "한"; })) << windowText(edit);
  const TestWindow question(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {500, 100, 700, 200});
  // The click elsewhere ends the change while 글 is open. The list must get the whole word and not
  // just the 한 that the field held.
  clicksOnceSeen(question);
  EXPECT_TRUE(pumpUntil([&] { return !IsWindow(edit); }));
  char written[50] = "";
  item.pszText = written;
  item.cchTextMax = sizeof written;
  SendMessage(list, LVM_GETITEMTEXT, 0, reinterpret_cast<LPARAM>(&item));
  EXPECT_STREQ(written, "한글");
}

TEST(InputMethod, DISABLED_StayAwayWhereNoWordsAreWritten) {
  Letter letter;
  letter.chooses("hangul");
  SetFocus(letter.password);
  person::types("gks");
  // With the Korean engine at work these keys would make 한. In a password they have to stay as
  // typed.
  EXPECT_TRUE(pumpUntil([&] { return windowText(letter.password) == "gks"; }))
      << windowText(letter.password);
  SetFocus(letter.number);
  person::types("2027");
  EXPECT_TRUE(pumpUntil([&] { return windowText(letter.number) == "2027"; }))
      << windowText(letter.number);
  SetWindowText(letter.subject, "Hello");
  SetFocus(letter.send);
  // On a button the space bar is a press and not text, so the input method must not keep it.
  person::presses("space");
  EXPECT_TRUE(pumpUntil([&] { return letter.sent == "Hello"; }));
}

TEST(InputMethod, DISABLED_LeaveLettersOfOtherKeyboardsAlone) {
  Letter letter;
  // An engine that composes no words, so what arrives comes from the keyboard layout alone.
  person::run("ibus engine xkb:us::eng");
  // Layout, keys and the text they make. A dead key waits for the next letter, so dead_acute and e
  // give é, and Multi_key takes two more: e and = give €.
  constexpr const char* cases[][3] = {
      {"de", "odiaeresis ssharp shift+7 ISO_Level3_Shift+q", "öß/@"},
      {"de", "dead_acute e dead_circumflex o", "éô"},
      {"gr", "dead_acute Greek_alpha Greek_nu", "άν"},
      {"us -option compose:menu", "Multi_key e equal Multi_key a e", "€æ"}};
  for (const auto& [layout, keys, text] : cases) {
    person::run("setxkbmap " + std::string(layout));
    // The password has no help from the input method, yet accents must work there too.
    for (const HWND field : {letter.subject, letter.password}) {
      SetFocus(field);
      SetWindowText(field, "");
      person::presses(keys);
      EXPECT_TRUE(pumpUntil([&] { return windowText(field) == text; }))
          << keys << ": " << windowText(field);
    }
  }
}

TEST(InputMethod, DISABLED_WriteInPagesToo) {
  Letter letter;
  letter.chooses("hangul");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.browserWindow.SetFocus();
  // The tags are left open, and the page's address below adds the handlers and closes them.
  constexpr struct {
    const char* field;
    const char* keys;
    const char* text;
    bool takesWords;
  } cases[] = {{"<input", "gksrmf gksrmf ", "한글 한글 ", true},
               {"<textarea", "gksrmf gksrmf ", "한글 한글 ", true},
               {"<input type=password", "gksrmf", "gksrmf", false},
               {"<input type=number", "2027", "2027", false}};
  for (const auto& [field, keys, text, takesWords] : cases) {
    // The field reports its focus as "ready" and later its value with a full stop. That keeps the
    // last space of "한글 한글 ", which a title would lose at its end.
    host.go("data:text/html," + std::string(field) +
            " autofocus onfocus=\"document.title='ready'\" oninput=\"document.title=value+'.'\">");
    ASSERT_TRUE(pumpUntil([&] { return host.title() == "ready"; })) << host.title();
    // The page may have the focus before the program's answer has changed. Keys typed sooner would
    // be treated by the rules of the field before.
    ASSERT_TRUE(pumpUntil([&] { return mayHelp() == takesWords; })) << field;
    person::types(keys);
    EXPECT_TRUE(pumpUntil([&] { return host.title() == std::string(text) + "."; }))
        << field << ": " << host.title();
  }
}

class InputMethods : public testing::TestWithParam<const char*> {};

// Prepares the host and then runs one of the disabled tests above in a program of its own, which
// starts with the new variables. An exit code of 0 means that it passed.
TEST_P(InputMethods, Help) {
  const HostsMethod method;
  // The window that KeepAWordWhereItWasBegun switches to by its title.
  TestWindow other(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {600, 400, 800, 500});
  SetWindowText(other, "Other");
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == "Other"; }));
  EXPECT_EQ(OtherProgram("InputMethod.DISABLED_" + std::string(GetParam())).end(), 0);
}
// The names have to match the tests above without their DISABLED_. One that isn't listed here
// doesn't run in an ordinary run.
INSTANTIATE_TEST_SUITE_P(, InputMethods,
                         testing::Values("WriteInEveryField", "ChooseAmongReadings",
                                         "KeepAWordWhereItWasBegun", "CountAsWriting",
                                         "FinishANameThatIsChangedInPlace",
                                         "StayAwayWhereNoWordsAreWritten",
                                         "LeaveLettersOfOtherKeyboardsAlone", "WriteInPagesToo"),
                         [](const auto& each) { return std::string(each.param); });
