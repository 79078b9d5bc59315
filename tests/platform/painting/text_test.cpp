/*
 * Text is measured and drawn with the default GUI font unless a test selects another. The Text
 * fixture keeps one page and the helpers: width and measured ask for sizes without painting, and
 * inked finds the box of what was painted. Expected widths come from measuring other strings, so
 * they hold for whatever font the host supplies. Heights are fixed numbers, as a line of the
 * default font is 13 pixels high: 26 means two lines, 39 three.
 */
#include <cstring>

#include "tests/platform/painting/picture.h"

namespace {

class Text : public testing::Test {
 protected:
  Text() { SelectObject(page.context, GetStockObject(DEFAULT_GUI_FONT)); }
  int width(const std::string& text) const {
    SIZE size{};
    GetTextExtentPoint32(page.context, text.data(), static_cast<int>(text.size()), &size);
    return size.cx;
  }
  RECT measured(const std::string& text, UINT format, int room = 0) const {
    RECT rect{0, 0, room, 0};
    // DT_CALCRECT paints nothing and writes the size needed into rect. The room matters when lines
    // may be broken.
    DrawText(page.context, text.c_str(), -1, &rect, format | DT_CALCRECT);
    return rect;
  }
  RECT inked() const {  // the box of all black pixels
    // Starts inside out, which counts as empty, so the first union simply takes over the first
    // black pixel. A page without black gives this box back unchanged.
    RECT box{page.width, page.height, 0, 0};
    for (int y = 0; y < page.height; ++y) {
      for (int x = 0; x < page.width; ++x) {
        if (GetPixel(page.context, x, y) != 0) continue;
        // One past the pixel on the right and below, so the box's right and bottom are also one
        // beyond the last ink.
        const RECT pixel{x, y, x + 1, y + 1};
        UnionRect(&box, &box, &pixel);
      }
    }
    return box;
  }

  const Picture page{200, 60};
};

TEST_F(Text, MeasuresAgree) {
  TEXTMETRIC metrics;
  GetTextMetrics(page.context, &metrics);
  EXPECT_EQ(metrics.tmHeight, 13);
  EXPECT_EQ(metrics.tmHeight, metrics.tmAscent + metrics.tmDescent);
  int sum = 0;
  for (const char letter : std::string("Send Mail")) sum += width(std::string(1, letter));
  // The width of a text is the sum of its letters' widths; no pair moves closer together.
  EXPECT_EQ(width("Send Mail"), sum);
  EXPECT_EQ(measured("Send Mail", DT_SINGLELINE).right, sum);

  int fit = 0;
  int extents[9];
  SIZE size;
  // One pixel more than "Send" needs is too little for the space, so 4 letters fit. The size
  // returned is still that of the whole text.
  GetTextExtentExPoint(page.context, "Send Mail", 9, width("Send") + 1, &fit, extents, &size);
  EXPECT_EQ(fit, 4);
  EXPECT_EQ(extents[3], width("Send"));
  EXPECT_EQ(size.cx, sum);
}

TEST_F(Text, AHeightBelowZeroIsThatOfTheLetters) {
  // The last name doesn't exist, so the font that stands in for it has to keep the same heights.
  for (const char* face : {"Arial", "Courier New", "Times New Roman", "No Such Face"}) {
    for (const int height : {-11, -19, 13, 24}) {
      const HFONT font = CreateFont(height, 0, 0, 0, FW_NORMAL, 0, 0, 0, 0, 0, 0, 0, 0, face);
      const HGDIOBJ old = SelectObject(page.context, font);
      TEXTMETRIC metrics;
      GetTextMetrics(page.context, &metrics);
      // Below zero the height is that of the letters without the internal leading: -11 asks for
      // 11. Above zero it is the whole cell, which may come out one pixel smaller but never
      // larger.
      if (height < 0) {
        EXPECT_EQ(metrics.tmHeight - metrics.tmInternalLeading, -height) << face;
      } else {
        EXPECT_LE(metrics.tmHeight, height) << face;
        EXPECT_GE(metrics.tmHeight, height - 1) << face;
      }
      // A font can't be deleted while it is selected, so the old one goes back first.
      SelectObject(page.context, old);
      DeleteObject(font);
    }
  }
}

TEST_F(Text, LettersStayInsideTheirCellAndAreCrisp) {
  page.fill(RGB(255, 255, 255));
  // The ring above and the tails below reach the limits of the cell, which spans rows 20 to 32.
  const std::string text = "Ågjpqy Mail";
  TextOut(page.context, 10, 20, text.data(), static_cast<int>(text.size()));
  const RECT box = inked();
  EXPECT_GE(box.left, 10);
  EXPECT_GE(box.top, 20);
  EXPECT_LE(box.right, 10 + width(text));
  EXPECT_LE(box.bottom, 33);
  // Black and white together make up the page, so there is no grey edge.
  EXPECT_EQ(page.count(RGB(0, 0, 0)) + page.count(RGB(255, 255, 255)), page.width * page.height);
}

TEST_F(Text, AWordWithoutEndIsWrittenSoon) {
  std::string word;
  // Each letter is two bytes, so this is one word of 200000 bytes without a place to break. Work
  // that grew with the square of its length would be felt here.
  for (int i = 0; i < 100000; ++i) word += "ب";
  EXPECT_GT(width(word), 100000);
  EXPECT_TRUE(TextOut(page.context, 0, 0, word.data(), static_cast<int>(word.size())));
}

TEST_F(Text, MarksStandOnTheirLetters) {
  const HFONT font = CreateFont(-13, 0, 0, 0, FW_NORMAL, 0, 0, 0, 0, 0, 0, 0, 0, "Courier New");
  const HGDIOBJ old = SelectObject(page.context, font);
  std::vector<COLORREF> pictures[2];
  // The same word with ready-made letters and with plain ones followed by a combining accent. Both
  // must give the same pixels on the whole page.
  for (const std::string text : {"été", "e\u0301te\u0301"}) {
    page.fill(RGB(255, 255, 255));
    TextOut(page.context, 10, 20, text.data(), static_cast<int>(text.size()));
    // The comparison serves as the index: 0 for the first spelling, 1 for the second.
    std::vector<COLORREF>& picture = pictures[text != "été"];
    for (int y = 0; y < page.height; ++y)
      for (int x = 0; x < page.width; ++x) picture.push_back(GetPixel(page.context, x, y));
  }
  EXPECT_TRUE(pictures[0] == pictures[1]);
  SelectObject(page.context, old);
  DeleteObject(font);
}

// Newsletters put them into their subjects.
TEST_F(Text, PlacesWhereAWordMayBreakTakeNoRoom) {
  // A soft hyphen, a zero width space, a word joiner and a zero width no-break space.
  for (const std::string place : {"\u00AD", "\u200B", "\u2060", "\uFEFF"})
    EXPECT_EQ(width("Summer" + place + "sale"), width("Summersale")) << place;
}

TEST_F(Text, AlignmentAndBackgroundHold) {
  // The point given to TextOut is now the right bottom corner. With (100, 30) and a height of 13
  // the cell ends at column 99 and covers rows 17 to 29, and its corners show the blue background.
  SetTextAlign(page.context, TA_RIGHT | TA_BOTTOM);
  SetBkColor(page.context, RGB(0, 0, 255));
  page.fill(RGB(255, 255, 255));
  TextOut(page.context, 100, 30, "OK", 2);
  EXPECT_EQ(GetPixel(page.context, 99, 29), RGB(0, 0, 255));
  EXPECT_EQ(GetPixel(page.context, 100, 29), RGB(255, 255, 255));
  EXPECT_EQ(GetPixel(page.context, 100 - width("OK"), 17), RGB(0, 0, 255));

  // From here on TextOut ignores its coordinates, writes at the current position and moves it on
  // by the width of the text.
  SetTextAlign(page.context, TA_UPDATECP);
  MoveToEx(page.context, 5, 5, nullptr);
  TextOut(page.context, 0, 0, "OK", 2);
  POINT position;
  // Moving away is the means of reading: MoveToEx hands back the position it leaves.
  MoveToEx(page.context, 0, 0, &position);
  EXPECT_EQ(position.x, 5 + width("OK"));
}

TEST_F(Text, LinesBreakBetweenWords) {
  const int room = width("one two") + 2;
  EXPECT_EQ(measured("one two three", DT_WORDBREAK, room).bottom, 26);
  // The rectangle shrinks to the longest line, so the 2 spare pixels are gone.
  EXPECT_EQ(measured("one two three", DT_WORDBREAK, room).right, width("one two"));
  EXPECT_EQ(measured("one\r\ntwo\nthree", 0).bottom, 39);
  EXPECT_EQ(measured("one\r\ntwo", DT_SINGLELINE).bottom, 13);
  // A word wider than the room isn't cut; the rectangle grows to hold it. DT_EDITCONTROL below
  // does allow a break inside a word.
  EXPECT_EQ(measured("unbreakable x", DT_WORDBREAK, 5).right, width("unbreakable"));
  EXPECT_EQ(measured("aaaa", DT_WORDBREAK | DT_EDITCONTROL, width("aa")).bottom, 26);
  // Spaces at the end of a line may stick out and don't start a second one.
  EXPECT_EQ(measured("one  ", DT_WORDBREAK, width("one")).bottom, 13);
  EXPECT_EQ(measured("&one & two", DT_WORDBREAK | DT_NOPREFIX, width("&one &")).bottom, 26);
}

TEST_F(Text, ShortcutMarksAreNotText) {
  EXPECT_EQ(measured("&File", DT_SINGLELINE).right, width("File"));
  // A doubled mark stands for one that is shown.
  EXPECT_EQ(measured("Save && Exit", DT_SINGLELINE).right, width("Save & Exit"));
  EXPECT_EQ(measured("&File", DT_SINGLELINE | DT_NOPREFIX).right, width("&File"));
  RECT rect{0, 0, 100, 13};
  page.fill(RGB(255, 255, 255));
  DrawText(page.context, "&F", -1, &rect, DT_SINGLELINE);
  EXPECT_EQ(inked().bottom, 12);  // the line lies under the letter
}

TEST_F(Text, WhatDoesNotFitEndsInDots) {
  struct Case {
    const char* text;
    UINT format;
    const char* room;
    const char* expected;
  };
  const Case cases[] = {
      {"Letter from home", DT_END_ELLIPSIS, "Letter...", "Letter..."},
      {"Letter", DT_END_ELLIPSIS, "Letter", "Letter"},
      {"C:\\Mail\\Old\\inbox.dat", DT_PATH_ELLIPSIS, "C:\\M...\\inbox.dat", "C:\\M...\\inbox.dat"},
      {"Letter", DT_END_ELLIPSIS, "", "L..."},
  };
  for (const Case& one : cases) {
    char text[64] = {};
    std::strcpy(text, one.text);
    // The room is the width of another text, so each case names what would just fit. With no room
    // at all the first letter is kept in front of the dots.
    RECT rect{0, 0, width(one.room), 13};
    DrawTextEx(page.context, text, -1, &rect,
               DT_SINGLELINE | DT_NOPREFIX | DT_MODIFYSTRING | one.format, nullptr);
    EXPECT_STREQ(text, one.expected);
  }
}

TEST_F(Text, ASingleLineStandsWhereItWasAskedTo) {
  const auto topOf = [&](UINT format) {
    page.fill(RGB(255, 255, 255));
    // The line takes 13 of 53 rows and leaves 40, so centring moves it down by 20 and DT_BOTTOM by
    // 40.
    RECT rect{0, 0, 200, 53};
    DrawText(page.context, "H", -1, &rect, format);
    return inked();
  };
  const int top = topOf(DT_SINGLELINE).top;
  EXPECT_EQ(topOf(DT_SINGLELINE | DT_VCENTER).top, top + 20);
  EXPECT_EQ(topOf(DT_SINGLELINE | DT_BOTTOM).top, top + 40);
  EXPECT_EQ(topOf(DT_VCENTER).top, top);  // only single lines are centred
  EXPECT_GT(topOf(DT_SINGLELINE | DT_RIGHT).left, 190);
  EXPECT_NEAR(topOf(DT_SINGLELINE | DT_CENTER).left, 97, 2);
}

TEST_F(Text, TabsReachTheNextStop) {
  TEXTMETRIC metrics;
  GetTextMetrics(page.context, &metrics);
  const int stop = 8 * metrics.tmAveCharWidth;
  // The default stops are 8 average letters apart. "a" is narrower than that, so "b" starts
  // exactly at the first stop.
  EXPECT_EQ(measured("a\tb", DT_EXPANDTABS).right, stop + width("b"));
  const INT tabs[] = {50, 120};
  // With stops of its own at 50 and 120, "c" starts at 120. The low half of the result is the
  // width, the high half the height.
  EXPECT_EQ(LOWORD(static_cast<DWORD>(GetTabbedTextExtent(page.context, "a\tb\tc", 5, 2, tabs))),
            120 + width("c"));
}

TEST_F(Text, FamiliesCanBeListed) {
  std::vector<std::string> names;
  // Without captures the lambda can be passed as a plain callback, so the list travels through the
  // LPARAM. Returning 0 instead of 1 would end the listing after the first font.
  const auto add = [](const LOGFONT* font, const TEXTMETRIC*, DWORD, LPARAM data) {
    reinterpret_cast<std::vector<std::string>*>(data)->push_back(font->lfFaceName);
    return 1;
  };
  EnumFontFamilies(page.context, nullptr, add, reinterpret_cast<LPARAM>(&names));
  EXPECT_THAT(names, testing::IsSupersetOf({"Arial", "Courier New", "Times New Roman"}));
  names.clear();
  EnumFontFamilies(page.context, "No Such Face", add, reinterpret_cast<LPARAM>(&names));
  EXPECT_TRUE(names.empty());
}

}  // namespace
