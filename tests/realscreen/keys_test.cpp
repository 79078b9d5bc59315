// Keys as the host sends them, in every kind of control that takes them.
#include <gtest/gtest.h>

#include <QApplication>
#include <QInputMethodEvent>
#include <QWidget>

#include "platform/windows/manager/state.h"
#include "tests/platform/html/browser_host.h"
#include "tests/realscreen/person.h"

using platform::windowText;
using platform::test::pumpUntil;

namespace {

// Presses editing keys in a field and compares the text that results. A Field pairs a name for
// messages with a function that reads the text, so the same table of presses serves edits, rich
// edits and web pages. For each row writes puts a known text in place, sends the keys and then a
// "|", which marks where the caret has ended up. The other tests send letters of foreign layouts,
// text from input methods, choices in lists, and keys to a page that never stops asking. The field
// must have the focus before writes is called.
struct Field {
  std::string kind;
  std::function<std::string()> text;
};

// For "ctrl+Left Delete" the caret goes from the end to before "three", Delete takes the "t", and
// the "|" gives "one two |hree": one string tells both text and caret.
struct Press {
  const char* keys;
  const char* result;
  const char* inPage = nullptr;  // where pages have other habits
};

// The person has written "one two three", presses the keys and goes on with a "|".
constexpr Press presses[] = {
    {"Home Right Delete", "o|e two three"},
    {"Home KP_Delete", "|ne two three"},
    {"ctrl+Left Delete", "one two |hree"},
    {"shift+Left Delete", "one two thre|"},
    {"ctrl+shift+Left Delete", "one two |"},
    {"ctrl+shift+Left shift+Delete", "one two |"},
    {"ctrl+Left ctrl+Left ctrl+Delete", "one |three", "one | three"},
    {"BackSpace", "one two thre|"},
    {"shift+BackSpace", "one two thre|"},
    {"ctrl+BackSpace", "one two |"},
    {"ctrl+Left ctrl+Left ctrl+Right", "one two |three", "one two| three"},
    {"ctrl+shift+Left ctrl+c End ctrl+v", "one two threethree|"},
    {"ctrl+shift+Left ctrl+x Home ctrl+v", "three|one two "},
    {"ctrl+shift+Left ctrl+Insert End shift+Insert", "one two threethree|"},
    {"ctrl+shift+Left shift+Delete Home shift+Insert", "three|one two "},
    {"BackSpace ctrl+z", "one two three|"},
    {"Home Delete ctrl+z", "|one two three"},
    {"ctrl+0 ctrl+1 ctrl+2 ctrl+3 ctrl+4 ctrl+5 ctrl+6 ctrl+7 ctrl+8 ctrl+9", "one two three|"},
    {"ctrl+minus ctrl+equal ctrl+comma ctrl+period ctrl+slash ctrl+semicolon", "one two three|"},
    {"F2 F9 Insert Insert Pause Scroll_Lock Scroll_Lock", "one two three|"},
};

// Selecting everything first makes each row independent of what the last one left.
void writes(const Field& field, const std::string& keys, const std::string& result) {
  person::does("key ctrl+a type --delay 2 'one two three'");
  // A failed ASSERT leaves this function alone; the caller goes on with its next row.
  ASSERT_TRUE(pumpUntil([&] { return field.text() == "one two three"; })) << field.text();
  // The "|" goes out last, so once it shows, the keys before it have been dealt with and the text
  // can be compared at once.
  person::does("key --delay 2 " + keys + " type '|'");
  EXPECT_TRUE(pumpUntil([&] { return field.text().find('|') != std::string::npos; }))
      << keys << " in " << field.kind << ": " << field.text();
  EXPECT_EQ(field.text(), result) << keys << " in " << field.kind;
}

// Rows without a text for pages use the common one. After two ctrl+Left, ctrl+Delete takes "two "
// with its space in a control but leaves the space in a page.
void writesAll(const Field& field, bool inPage = false) {
  for (const Press& press : presses)
    writes(field, press.keys, inPage && press.inPage ? press.inPage : press.result);
}

}  // namespace

TEST(Keys, DoInFieldsWhatAPersonExpects) {
  // Loading the library registers the class RichEdit20A; without it the third control can't be
  // created.
  LoadLibrary("RICHED20.DLL");
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  for (const auto& [kind, style] :
       {std::pair("Edit", ES_AUTOHSCROLL), {"Edit", ES_MULTILINE}, {"RichEdit20A", ES_MULTILINE}}) {
    const HWND control = CreateWindow(kind, "", WS_CHILD | WS_VISIBLE | static_cast<DWORD>(style),
                                      10, 10, 250, 100, window, nullptr, nullptr, nullptr);
    ASSERT_TRUE(control) << kind;
    SetFocus(control);
    // Keys typed before the host has made the window active would go elsewhere.
    ASSERT_TRUE(pumpUntil([&] { return person::activeTitle() == "Quorvanta Mail"; }));
    // Two of the controls are of the kind Edit; the addition tells them apart in messages.
    writesAll({std::string(kind) + (style == ES_MULTILINE ? " of many lines" : ""),
               [&] { return windowText(control); }});
    DestroyWindow(control);
  }
}

// "United " fits two entries, and the "S" alone would lead to Samoa. So the list has to search for
// the whole word typed so far to reach number 3.
TEST(Keys, FindWhatIsTypedInLists) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  struct List {
    const char* kind;
    DWORD style;
    // List box and combo box have messages of their own for the same two things.
    UINT add, choice;
  };
  constexpr List lists[] = {{"ListBox", LBS_NOTIFY, LB_ADDSTRING, LB_GETCURSEL},
                            {"ComboBox", CBS_DROPDOWNLIST, CB_ADDSTRING, CB_GETCURSEL}};
  for (const List& list : lists) {
    const HWND control = CreateWindow(list.kind, "", WS_CHILD | WS_VISIBLE | list.style, 10, 10,
                                      250, 100, window, nullptr, nullptr, nullptr);
    for (const char* country : {"Estonia", "Samoa", "United Kingdom", "United States", "Uruguay"})
      SendMessage(control, list.add, 0, reinterpret_cast<LPARAM>(country));
    SetFocus(control);
    ASSERT_TRUE(pumpUntil([&] { return person::activeTitle() == "Quorvanta Mail"; }));
    person::types("United States");
    EXPECT_TRUE(pumpUntil([&] { return SendMessage(control, list.choice, 0, 0) == 3; }))
        << list.kind << " " << SendMessage(control, list.choice, 0, 0);
    DestroyWindow(control);
  }
}

TEST(Keys, OfOtherCountriesTypeTheirLetters) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  const HWND control = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, 10, 10, 250,
                                    20, window, nullptr, nullptr, nullptr);
  SetFocus(control);
  ASSERT_TRUE(pumpUntil([&] { return person::activeTitle() == "Quorvanta Mail"; }));
  struct Case {
    const char* layout;
    const char* keys;
    const char* result;
  };
  // Caps_Lock is pressed a second time to release it, or the cases after it would be in capitals.
  // Keys with ctrl or alt must write nothing, so their row ends with the plain text and the "|".
  constexpr Case cases[] = {
      {"de", "odiaeresis ssharp shift+7 minus", "one two threeöß/-|"},
      {"de", "Caps_Lock odiaeresis ssharp Caps_Lock", "one two threeÖẞ|"},
      {"de", "ISO_Level3_Shift+q", "one two three@|"},
      {"de", "ctrl+odiaeresis ctrl+ssharp alt+odiaeresis alt+ssharp alt+n", "one two three|"},
      {"fr", "eacute ctrl+eacute ctrl+ampersand", "one two threeé|"},
      {"fr", "ctrl+a Delete", "|"},
  };
  // The layout changes first, so the known text too is typed with the layout under test.
  for (const Case& each : cases) {
    person::run("setxkbmap " + std::string(each.layout));
    writes({each.layout, [&] { return windowText(control); }}, each.keys, each.result);
  }
}

TEST(Keys, OfOtherScriptsAndInputMethodsWriteThemToo) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  const HWND control = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, 10, 10, 250,
                                    20, window, nullptr, nullptr, nullptr);
  SetFocus(control);
  ASSERT_TRUE(pumpUntil([&] { return person::activeTitle() == "Quorvanta Mail"; }));
  // Empties the control after the check, as the next text is compared as a whole.
  const auto wrote = [&](const char* text) {
    EXPECT_TRUE(pumpUntil([&] { return windowText(control) == text; })) << windowText(control);
    SetWindowText(control, "");
  };
  // Layout, keys, expected text. The dead accent and the alpha after it make one letter.
  constexpr const char* cases[][3] = {
      {"ru", "Cyrillic_ZHE Cyrillic_u Cyrillic_ka", "Жук"},
      {"gr", "dead_acute Greek_alpha Greek_nu", "άν"},
      {"il", "hebrew_shin hebrew_lamed hebrew_waw hebrew_finalmem", "שלום"},
      {"pl", "ISO_Level3_Shift+l shift+z", "łZ"}};
  for (const auto& [layout, keys, text] : cases) {
    person::run("setxkbmap " + std::string(layout));
    person::does("key --delay 2 " + std::string(keys));
    wrote(text);
  }
  person::run("setxkbmap us");
  // Plays an input method: the first text is still being composed, the second is final. Returns
  // the rectangle of the caret, beside which an input method opens its choices.
  const auto composes = [](const char* unfinished, const char* finished) {
    QRect place;
    platform::callScreen([&] {
      QWidget* const view = QApplication::activeWindow();
      QInputMethodEvent event(unfinished, {});
      event.setCommitString(finished);
      QApplication::sendEvent(view, &event);
      place = view->inputMethodQuery(Qt::ImCursorRectangle).toRect();
    });
    return place;
  };
  EXPECT_FALSE(composes("にほ", "").isEmpty()) << "there the choices open";
  platform::test::pump();
  person::looks("composing");
  // Text that is still being composed isn't part of the control's text yet.
  EXPECT_EQ(windowText(control), "");
  composes("", "日本");
  wrote("日本");
}

TEST(Keys, DoInPagesWhatAPersonExpects) {
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.browserWindow.SetFocus();
  for (const std::string kind : {"<input", "<textarea"}) {
    host.go("data:text/html," + kind +
            " autofocus onfocus=\"document.title='ready'\" oninput=\"document.title=value+'.'\">");
    // The page sets this title when its field gets the focus, so keys sent from here on arrive in
    // it.
    ASSERT_TRUE(pumpUntil([&] { return host.title() == "ready"; })) << host.title();
    // With a dot, for titles end with their last letter.
    const auto text = [&] { return host.title().substr(0, host.title().rfind('.')); };
    writesAll({"a page's " + kind, text}, true);
  }
  const auto placeOfChoices = [] {
    QRect place;
    platform::callScreen([&] {
      place = QApplication::activeWindow()->inputMethodQuery(Qt::ImCursorRectangle).toRect();
    });
    return place;
  };
  // Five wide letters must carry the caret more than 20 pixels to the right, or the choices would
  // open where the writing began.
  const int before = placeOfChoices().left();
  person::types("wwwww");
  EXPECT_TRUE(pumpUntil([&] { return placeOfChoices().left() > before + 20; })) << before;
}

TEST(Keys, GetAPersonOutOfMessagesWithoutEnd) {
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.browserWindow.SetFocus();
  ASSERT_TRUE(pumpUntil([&] { return GetFocus() && !person::activeTitle().empty(); }));
  // The loop has no end of its own, so the page never gets back to handling input.
  host.go("data:text/html,<title>A</title><script>for (let i = 0;;) alert(++i)</script>");
  const auto message = [] {
    const HWND box = FindWindow("#32770", "Web Page");
    // 0xFFFF is the id of a message box's text. Empty while no box is open, which the waits below
    // take as not yet.
    return box ? windowText(GetDlgItem(box, 0xFFFF)) : "";
  };
  person::meanwhile([&] {
    for (const char* text : {"1", "2", "3", "4", "5"}) {
      // Each number is awaited before its Return, so that no key is spent on a box that is just
      // closing.
      ASSERT_TRUE(person::waits([&] { return message() == text; })) << message();
      person::presses("Return");
    }
    EXPECT_TRUE(person::waits([&] { return message().starts_with("This page keeps"); }))
        << message();
    person::presses("Escape");
  });
  // The browser must still be able to show another page after the Escape.
  EXPECT_TRUE(host.show("about:blank"));
}
