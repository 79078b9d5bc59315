// The controls with texts in ten scripts. With QUORVANTA_PICTURES set, a picture of them all is
// left in that folder.
#include "tests/support/languages.h"

#include "platform/kernel/characters.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/edit/rich_edit.h"
#include "platform/windows/controls/lists/list_box.h"
#include "tests/platform/controls/form.h"

namespace {

// Gives the byte offset of each character and, last, the end of the text, so n characters give n +
// 1 entries: "Жук" gives 0, 2, 4, 6. An empty text gives a single 0.
std::vector<int> charactersOf(const std::string& text) {
  std::vector<int> starts{0};
  while (starts.back() < static_cast<int>(text.size()))
    starts.push_back(
        static_cast<int>(platform::nextCharacter(text, static_cast<std::size_t>(starts.back()))));
  return starts;
}

TEST(Languages, ArrowsBackspaceAndTheMouseGoByCharacters) {
  for (const char* kind : {"Edit", "RichEdit20A"}) {
    for (const Greeting& greeting : greetings) {
      Form form(kind, ES_AUTOHSCROLL, 300, 24);
      form.type(greeting.text);
      ASSERT_EQ(windowText(form.control), greeting.text);
      const std::vector<int> starts = charactersOf(greeting.text);
      // The last entry is the end and no character, hence the 1 taken off.
      ASSERT_EQ(static_cast<int>(starts.size()) - 1, greeting.characters) << greeting.text;
      // Typing leaves the caret at the end, so the offsets are walked backwards, one press of Left
      // for each character.
      for (auto start = starts.rbegin(); start != starts.rend(); ++start) {
        EXPECT_EQ(form.selection(), std::pair(*start, *start)) << greeting.text;
        form.press(VK_LEFT);
      }
      // Steps of three pixels try different parts of the letters and the room behind the text.
      // Wherever a click falls, the caret must not stand inside a character.
      for (int x = 0; x < 200; x += 3) {
        form.click({x, 8});
        EXPECT_THAT(starts, testing::Contains(form.selection().first)) << greeting.text;
      }
      form.press(VK_END);
      // Text must be left before each press and none after the last, so the number of presses is
      // exactly the number of characters, not of bytes.
      for (int i = 0; i < greeting.characters; ++i) {
        EXPECT_FALSE(windowText(form.control).empty());
        form.press(VK_BACK);
      }
      EXPECT_EQ(windowText(form.control), "") << greeting.text;
    }
  }
}

TEST(Languages, TheCaretStandsWhereTheNextLetterComes) {
  Form form("RichEdit20A", ES_AUTOHSCROLL, 300, 24);
  const auto caretAt = [&](int position) {
    POINT place{};
    // A rich edit writes the place into a POINT given first and takes the position second, unlike
    // the plain edit, which returns the place.
    form.send(EM_POSFROMCHAR, reinterpret_cast<WPARAM>(&place), position);
    return place.x;
  };
  // Measured while the text is empty, so it is the left end of the line.
  const auto start = caretAt(0);
  SetWindowText(form.control, "Привет");
  // Each of these letters has two bytes: 12 is the end of the word and 6 the middle.
  EXPECT_GT(caretAt(12), caretAt(6));
  EXPECT_GT(caretAt(6), start);
  SetWindowText(form.control, "שלום");
  // Hebrew runs to the left, so position 0 has the greatest x, and 8, after four letters of two
  // bytes, is back at the left end.
  EXPECT_GT(caretAt(0), start + 15) << "the text begins at its right";
  EXPECT_EQ(caretAt(8), start);
}

TEST(Languages, LimitsNeverCutALetter) {
  Form form("Edit", ES_AUTOHSCROLL, 300, 24);
  // The limit counts bytes. Two letters use four, and the third would need six, so it is refused
  // whole and one byte stays free.
  form.send(EM_LIMITTEXT, 5);
  form.type("Жук");
  EXPECT_EQ(windowText(form.control), "Жу");
  EXPECT_THAT(form.takeCodes(), testing::Contains(static_cast<int>(EN_MAXTEXT)));
  // Room for three bytes and the closing zero. The second letter would end at byte four, so just
  // the first is copied and the result is 2.
  char buffer[4];
  EXPECT_EQ(GetWindowText(form.control, buffer, sizeof buffer), 2);
  EXPECT_STREQ(buffer, "Ж");
}

TEST(Languages, ListsFindWhatIsTyped) {
  Form form("ListBox", LBS_NOTIFY | LBS_SORT, 200, 150);
  for (const char* name : {"Жанна", "Анна", "Яна", "Петр", "Павел", "Émile", "Zoé", "Dana"})
    form.send(LB_ADDSTRING, 0, name);
  const auto chosen = [&] {
    char text[40] = "";
    form.send(LB_GETTEXT, static_cast<WPARAM>(form.send(LB_GETCURSEL)), text);
    return std::string(text);
  };
  // "Павел" comes earlier and shares the first letter, so the second letter must be joined to the
  // first to reach "Петр".
  form.type("пе");
  EXPECT_EQ(chosen(), "Петр");
  // The search ignores case here as well. Яна is the last of eight, after the Latin names and the
  // other Cyrillic ones.
  EXPECT_EQ(form.send(LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), "ЯНА"), 7);
  char text[40];
  form.send(LB_GETTEXT, 1, text);
  EXPECT_STREQ(text, "Émile") << "beside the other letters E";
}

TEST(Languages, Appearance) {
  TestWindow window(WS_POPUP | WS_VISIBLE, {20, 20, 720, 480});
  const auto add = [&](LPCSTR kind, LPCSTR text, DWORD style, RECT place) {
    const HWND control = CreateWindowEx(
        WS_EX_CLIENTEDGE, kind, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top,
        place.right - place.left, place.bottom - place.top, window, nullptr, nullptr, nullptr);
    SendMessage(control, WM_SETFONT, GetStockObject(DEFAULT_GUI_FONT).number(), TRUE);
    return control;
  };
  std::string letter;
  const HWND list = add("ListBox", "", 0, {350, 10, 510, 200});
  int top = 10;
  for (const Greeting& greeting : greetings) {
    const HWND edit =
        add("Edit", greeting.text, ES_AUTOHSCROLL | ES_NOHIDESEL, {10, top, 170, top + 21});
    const std::vector<int> starts = charactersOf(greeting.text);
    // Selects the second to the fourth character, so each greeting needs at least four. In scripts
    // with joined or reversed letters the picture then shows where the highlight lies.
    SendMessage(edit, EM_SETSEL, static_cast<WPARAM>(starts[1]), starts[4]);
    add("Button", greeting.text, 0, {180, top, 340, top + 21});
    letter +=
        std::string(greeting.language) + ": " + greeting.text + " (" + greeting.text + ")\r\n";
    SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(greeting.text));
    top += 24;
  }
  add("Edit", letter.c_str(), ES_MULTILINE, {10, 260, 230, 450});
  const HWND rich = add("RichEdit20A", letter.c_str(), ES_MULTILINE, {240, 260, 690, 450});
  CHARFORMAT format{};
  format.cbSize = sizeof format;
  format.dwMask = CFM_SIZE;
  // The height is in twentieths of a point, so this is 15 points.
  format.yHeight = 300;
  SendMessage(rich, EM_SETCHARFORMAT, SCF_ALL, reinterpret_cast<LPARAM>(&format));
  // Japanese without blanks in a field 120 wide, so that the lines have to break between the
  // characters.
  add("Static", "請求書を送ります。請求書を送ります。請求書を送ります。", 0, {520, 10, 640, 80});
  test::pump();
  savePicture(window, "languages");
  EXPECT_EQ(SendMessage(list, LB_GETCOUNT, 0, 0), 10);
}

}  // namespace
