// Edits as people and programs use them.
#include <ctime>

#include "tests/platform/controls/form.h"

namespace {

using Range = std::pair<int, int>;

TEST(Edit, TypingChangesTheTextAndTellsTheParent) {
  Form form("Edit", ES_AUTOHSCROLL);
  form.type("dial");
  EXPECT_EQ(windowText(form.control), "dial");
  // Four letters with two codes each, EN_UPDATE before EN_CHANGE. What the creation and the focus
  // caused was already cleared by the Form.
  EXPECT_EQ(form.codes.size(), 8u);
  EXPECT_EQ(form.codes[0], static_cast<int>(EN_UPDATE));
  EXPECT_EQ(form.codes[1], static_cast<int>(EN_CHANGE));
  EXPECT_EQ(form.send(EM_GETMODIFY), 1);
  form.press(VK_HOME);
  // Selects the first letter, so the D replaces it and one undo must bring the small letter back.
  form.press(VK_RIGHT, test::shift);
  form.type("D");
  EXPECT_EQ(windowText(form.control), "Dial");
  form.send(WM_UNDO);
  EXPECT_EQ(windowText(form.control), "dial");
}

// Lone line feeds, pairs, a missing last break and bytes that are not valid UTF-8 must come back
// unchanged. The length counts bytes, as strlen does.
TEST(Edit, GivesBackExactlyTheBytesPutIn) {
  Form form("Edit", ES_MULTILINE | ES_AUTOVSCROLL | WS_VSCROLL, 200, 100);
  for (const char* text : {"a\nb\r\nc", "\r\n\r\n", "no end", "end\n", "\x80\xFF\ttab", ""}) {
    SetWindowText(form.control, text);
    EXPECT_EQ(windowText(form.control), text);
    EXPECT_EQ(form.send(WM_GETTEXTLENGTH), static_cast<LRESULT>(strlen(text)));
  }
}

TEST(Edit, KeysMoveAndSelect) {
  // Positions count the break as two. The first line has 13 letters, its break lies at 13 and 14,
  // the second line starts at 15, its break at 27, and the empty third line starts at 29.
  Form form("Edit", ES_MULTILINE | ES_AUTOVSCROLL | ES_AUTOHSCROLL, 300, 100,
            "To the office\r\nSee you soon\r\n");
  struct Step {
    int key;
    int modifiers;
    Range expected;
  };
  // Each step starts from the selection that the step before left, so their order matters. A plain
  // arrow on a selection drops it at that side: {3, 7} becomes 7. Right at 13 passes the whole
  // break to 15. Down from 13 lands on 26 and not at the line's end, 27, because it goes by the
  // place on the screen and not by the count of letters.
  const Step steps[] = {
      {VK_RIGHT, test::control, {3, 3}},
      {VK_RIGHT, test::control | test::shift, {3, 7}},
      {VK_RIGHT, 0, {7, 7}},
      {VK_END, 0, {13, 13}},
      {VK_RIGHT, 0, {15, 15}},
      {VK_LEFT, test::shift, {13, 15}},
      {VK_LEFT, 0, {13, 13}},
      {VK_DOWN, 0, {26, 26}},
      {VK_LEFT, test::control, {23, 23}},
      {VK_HOME, test::shift, {15, 23}},
      {VK_HOME, test::control, {0, 0}},
      {VK_END, test::control | test::shift, {0, 29}},
      {'A', test::control, {0, 29}},
  };
  for (const Step& step : steps) {
    form.press(step.key, step.modifiers);
    EXPECT_EQ(form.selection(), step.expected) << "key " << step.key << " with " << step.modifiers;
  }
  EXPECT_EQ(form.send(EM_GETLINECOUNT), 3);
  EXPECT_EQ(form.send(EM_LINEINDEX, 1), 15);
  // This message takes a position in the text, not the number of a line. 16 lies in the second
  // line, which has 12 letters without its break.
  EXPECT_EQ(form.send(EM_LINELENGTH, 16), 12);
  EXPECT_EQ(form.send(EM_LINEFROMCHAR, 14), 0);
  char line[20] = {};
  // EM_GETLINE reads the room in the buffer from its first word. The high byte is already zero, so
  // the word is 6. The control adds no end to the text; the zeros from the initializer give it
  // one.
  line[0] = 6;
  EXPECT_EQ(form.send(EM_GETLINE, 1, reinterpret_cast<LPARAM>(line)), 6);
  EXPECT_STREQ(line, "See yo");
}

TEST(Edit, TakingAChangeBackMovesTheSelectionForTheEyeToo) {
  Form form("Edit", ES_MULTILINE | ES_NOHIDESEL, 200, 60, "Anna\r\nBen\r\nClara");
  // Three letters go in at the start, so "Ben" with its break then lies at 9 to 14, which the next
  // line selects.
  form.send(EM_REPLACESEL, TRUE, "To ");
  form.send(EM_SETSEL, 9, 14);
  SetFocus(form.window);
  // Undo takes the three letters out and the selection moves. ES_NOHIDESEL keeps it painted
  // although the focus is elsewhere, so its old place must be painted anew.
  form.send(EM_UNDO);
  EXPECT_TRUE(isUpToDate(form.window));
}

TEST(Edit, TheMouseSelectsLettersAndWords) {
  Form form("Edit", ES_AUTOHSCROLL, 300, 22, "mail.quorvanta.example and more");
  // Gives the screen point of a letter. The message packs client coordinates into two words; the
  // casts to SHORT keep a negative place negative, and the 5 moves down from the top of the line
  // into the letters.
  const auto at = [&](int position) {
    const auto place = static_cast<DWORD>(form.send(EM_POSFROMCHAR, static_cast<WPARAM>(position)));
    POINT point{static_cast<SHORT>(LOWORD(place)), static_cast<SHORT>(HIWORD(place) + 5)};
    ClientToScreen(form.control, &point);
    return point;
  };
  test::moveMouse(at(5));
  test::pressMouse();
  test::moveMouse(at(14));
  test::releaseMouse();
  test::pump();
  EXPECT_EQ(form.selection(), Range(5, 14));
  test::doubleClick(at(24));
  test::pump();
  // A double click takes the word with the blank after it: "and" starts at 23, and "more" at 27.
  EXPECT_EQ(form.selection(), Range(23, 27));
  // Follows the double click at the same place without a wait, so it counts as the third press.
  test::click(at(24));
  test::pump();
  EXPECT_EQ(form.selection(), Range(0, 31)) << "a third press takes all";
  // Enter may have led elsewhere meanwhile.
  test::doubleClick(at(2));
  test::pump();
  // With the focus gone in between, the next click must not count as a third press. It brings the
  // focus back and sets the caret at 2.
  SetFocus(form.window);
  test::click(at(2));
  test::pump();
  EXPECT_EQ(GetFocus(), form.control);
  EXPECT_EQ(form.selection(), Range(2, 2));
}

TEST(Edit, CopiesCutsAndPastes) {
  Form form("Edit", ES_AUTOHSCROLL, 200, 22, "Paris London");
  // Six letters, so the blank after "Paris" is cut too and comes back at the end with the paste.
  form.send(EM_SETSEL, 0, 6);
  form.press('X', test::control);
  EXPECT_EQ(windowText(form.control), "London");
  form.press(VK_END);
  form.press('V', test::control);
  EXPECT_EQ(windowText(form.control), "LondonParis ");
  // Of several lines a field of one line takes the first.
  Form lines("Edit", ES_MULTILINE | ES_AUTOVSCROLL, 200, 80, "one\r\ntwo");
  // An end of -1 stands for the end of the text.
  lines.send(EM_SETSEL, 0, -1);
  lines.send(WM_COPY);
  SetWindowText(form.control, "");
  form.send(WM_PASTE);
  EXPECT_EQ(windowText(form.control), "one");
}

TEST(Edit, LimitsAndKindsOfLettersHoldAtOnce) {
  Form form("Edit", ES_AUTOHSCROLL);
  // The limit stays in force to the end of the test: "12" and "abc" together just fill the five
  // places.
  form.send(EM_LIMITTEXT, 5);
  form.type("1234567");
  EXPECT_EQ(windowText(form.control), "12345");
  EXPECT_THAT(form.codes, testing::Contains(static_cast<int>(EN_MAXTEXT)));
  // The limit holds for typing, not for the program, whose longer text is taken whole.
  SetWindowText(form.control, "set by the program");
  EXPECT_EQ(windowText(form.control), "set by the program");
  SetWindowText(form.control, "");
  // The style changes on a living control, which must look at it for each letter and not just at
  // its creation.
  SetWindowLong(form.control, GWL_STYLE, GetWindowLong(form.control, GWL_STYLE) | ES_NUMBER);
  form.type("a1b2");
  EXPECT_EQ(windowText(form.control), "12");
  SetWindowLong(form.control, GWL_STYLE,
                (GetWindowLong(form.control, GWL_STYLE) & ~ES_NUMBER) | ES_LOWERCASE);
  form.type("ABC");
  EXPECT_EQ(windowText(form.control), "12abc");
  form.send(EM_SETREADONLY, TRUE);
  form.type("x\b");
  EXPECT_EQ(windowText(form.control), "12abc");
}

TEST(Edit, APasswordCanBeReadByTheProgramOnly) {
  Form form("Edit", ES_AUTOHSCROLL | ES_PASSWORD);
  form.type("secret");
  EXPECT_EQ(windowText(form.control), "secret");
  ASSERT_TRUE(OpenClipboard(form.window));
  // Emptied first, or text left by an earlier test would look like a copied password.
  EmptyClipboard();
  CloseClipboard();
  form.send(EM_SETSEL, 0, -1);
  form.send(WM_COPY);
  EXPECT_FALSE(IsClipboardFormatAvailable(CF_TEXT));
  EXPECT_EQ(form.send(EM_GETPASSWORDCHAR), '*');
}

// A program that completes what is typed must not make it look unwritten.
TEST(Edit, ACompletedTextStaysModified) {
  // The handler needs the handle, which exists only after the Form is made. It therefore captures
  // this variable by reference, and the variable is set before the typing starts.
  HWND control;
  Form form(
      "Edit", ES_AUTOHSCROLL, 200, 22, "",
      [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        // The comparison also ends the recursion: the text set below is no longer "ww", so a
        // notification about it does nothing more.
        if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE && windowText(control) == "ww") {
          SetWindowText(control, "www.quorvanta.example");
          SendMessage(control, EM_SETSEL, 2, -1);
        }
        return {};
      });
  control = form.control;
  form.type("ww");
  // The two typed letters stay outside the selection and the 19 added ones are inside, so the next
  // letter replaces the completion.
  EXPECT_EQ(form.selection(), Range(2, 21));
  EXPECT_TRUE(form.send(EM_GETMODIFY));
  form.type("x");
  EXPECT_EQ(windowText(control), "wwx");
  // The same call outside a notification makes the text count as unmodified again.
  SetWindowText(control, "");
  EXPECT_FALSE(form.send(EM_GETMODIFY));
}

TEST(Edit, WrapsWordsAndFollowsTheSize) {
  Form form("Edit", ES_MULTILINE | ES_AUTOVSCROLL, 100, 100,
            "The connection to the provider was lost after five minutes.");
  const auto narrow = form.send(EM_GETLINECOUNT);
  EXPECT_GT(narrow, 3);
  // Starts at 1, since nothing comes before the first line. The blank at which a line breaks stays
  // at the end of the upper line, so it is the byte before each start.
  for (int i = 1; i < narrow; ++i) {
    const auto start = static_cast<std::size_t>(form.send(EM_LINEINDEX, static_cast<WPARAM>(i)));
    EXPECT_EQ(windowText(form.control)[start - 1], ' ') << "line " << i;
  }
  // The text is the same, but at 390 wide it fits on one line, so the breaks must be worked out
  // again.
  MoveWindow(form.control, 10, 10, 390, 100, TRUE);
  EXPECT_EQ(form.send(EM_GETLINECOUNT), 1);
}

TEST(Edit, WrapsThaiBetweenItsWords) {
  // Thai sets no blanks between words. This one has four characters of three bytes, so a start
  // that is no multiple of 12 would cut a word.
  const std::string word = "ภาษา";  // language
  std::string text;
  for (int i = 0; i < 20; ++i) text += word;
  Form form("Edit", ES_MULTILINE | ES_AUTOVSCROLL, 100, 100, text.c_str());
  const auto lines = form.send(EM_GETLINECOUNT);
  EXPECT_GT(lines, 3);
  for (int i = 1; i < lines; ++i) {
    const auto start = static_cast<std::size_t>(form.send(EM_LINEINDEX, static_cast<WPARAM>(i)));
    EXPECT_EQ(start % word.size(), 0u) << "line " << i;
  }
}

// The lines after many small changes are those of the same text laid out at once.
TEST(Edit, ChangesLayOutTheSameLinesAsTheWholeText) {
  // The first edit is changed piece by piece, the second gets the whole text anew in each round.
  // Both need the same style and size, or their lines could differ for that reason alone.
  Form form("Edit", ES_MULTILINE | ES_AUTOVSCROLL, 120, 100);
  Form fresh("Edit", ES_MULTILINE | ES_AUTOVSCROLL, 120, 100);
  const char* pieces[] = {"word ", "\r\n",      "\n",       "averyveryverylongwordthatneedstobecut",
                          "a",     "-",         " ",        "\r",
                          "",      "two words", "\r\n\r\n", "ภาษาไทย",
                          "ฉันรัก",  "ษา"};
  // A fixed start gives the same changes in each run, so a failing round can be repeated.
  unsigned random = 7;
  const auto next = [&](std::size_t limit) {
    random = random * 1103515245 + 12345;
    // Uses the upper bits because the low ones of such a generator repeat after few steps. The
    // limit must be above zero.
    return static_cast<int>((random >> 16) % limit);
  };
  for (int round = 0; round < 400; ++round) {
    const int size = static_cast<int>(form.send(WM_GETTEXTLENGTH));
    // One more than the size, so that the end of the text can be chosen too, and an empty text
    // still gives a valid limit.
    const int from = next(static_cast<std::size_t>(size) + 1);
    // About one round in three replaces up to 39 bytes, the others just insert. The end is held to
    // the size of the text. A single "\r" or "\n" among the pieces can join a neighbour into one
    // break or split a pair.
    const int to = std::min(size, from + (next(3) == 0 ? next(40) : 0));
    form.send(EM_SETSEL, static_cast<WPARAM>(from), to);
    form.send(EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(pieces[next(std::size(pieces))]));
    const std::string text = windowText(form.control);
    SetWindowText(fresh.control, text.c_str());
    const LRESULT lines = fresh.send(EM_GETLINECOUNT);
    ASSERT_EQ(form.send(EM_GETLINECOUNT), lines) << "round " << round;
    for (WPARAM i = 0; i < static_cast<WPARAM>(lines); ++i)
      ASSERT_EQ(form.send(EM_LINEINDEX, i), fresh.send(EM_LINEINDEX, i)) << "round " << round;
  }
}

TEST(Edit, TypingIntoAMegabyteStaysQuick) {
  Form form("Edit", ES_MULTILINE | ES_AUTOVSCROLL | WS_VSCROLL, 380, 280);
  std::string text;
  while (text.size() < 1000000) text += "A line of a long letter, as people write them.\r\n";
  SetWindowText(form.control, text.c_str());
  // The middle, so that half a megabyte lies behind each new letter and would show the cost of
  // moving or laying it out again.
  form.send(EM_SETSEL, 500000, 500000);
  // The changed line has to be in view, or the painting would not be part of what is measured.
  form.send(EM_SCROLLCARET);
  test::pump();
  const std::clock_t start = std::clock();  // the processor's, for other tests run beside this one
  constexpr int letters = 40;
  for (int i = 0; i < letters; ++i) {
    SendMessage(form.control, WM_CHAR, 'x', 1);
    // Paints at once instead of when the queue is empty, so each letter pays for its own picture.
    UpdateWindow(form.control);
  }
  const double time = static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
  EXPECT_LT(time / letters, 16) << "milliseconds for a letter";
  RecordProperty("MicrosecondsForALetter", static_cast<int>(time * 1000 / letters));
}

TEST(Edit, AReadOnlyOrDisabledFieldAsksForTheColoursOfAText) {
  Form form("Edit", ES_AUTOHSCROLL);
  // Forgets earlier messages, then has the control painted at once, which makes it ask its parent
  // for colours. The pair says whether it asked as an edit and whether as a static.
  const auto asked = [&] {
    form.window.messages.clear();
    InvalidateRect(form.control, nullptr, TRUE);
    UpdateWindow(form.control);
    return std::pair(form.window.count(WM_CTLCOLOREDIT) > 0,
                     form.window.count(WM_CTLCOLORSTATIC) > 0);
  };
  EXPECT_EQ(asked(), std::pair(true, false));
  form.send(EM_SETREADONLY, TRUE);
  EXPECT_EQ(asked(), std::pair(false, true));
  form.send(EM_SETREADONLY, FALSE);
  EnableWindow(form.control, FALSE);
  EXPECT_EQ(asked(), std::pair(false, true));
}

TEST(Edit, TheContextMenuEdits) {
  Form form("Edit", ES_AUTOHSCROLL, 200, 22, "phone number");
  // The choice is given before the click that opens the menu. The second one waits until all
  // twelve letters are selected, because Delete works on the selection.
  test::chooseFromMenu("Select All");
  test::click(form.control, test::MouseButton::right);
  ASSERT_TRUE(test::pumpUntil([&] { return form.selection() == Range(0, 12); }));
  test::chooseFromMenu("Delete");
  test::click(form.control, test::MouseButton::right);
  EXPECT_TRUE(test::pumpUntil([&] { return windowText(form.control).empty(); }));
}

}  // namespace
