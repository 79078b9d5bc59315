// Track bars: what they tell, and drawing by the program.
#include "tests/platform/controls/common.h"

using namespace platform::test;
using testing::ElementsAre;

TEST(Trackbar, TellsWhatMovedItAndLetsTheProgramDraw) {
  Board bar(TRACKBAR_CLASS, 0, {200, 40});
  bar.send(TBM_SETRANGE, FALSE, MAKELPARAM(0, 100));
  bar.send(TBM_SETPOS, FALSE, 50);
  RECT thumb;
  bar.send(TBM_GETTHUMBRECT, 0, &thumb);
  const POINT middle{(thumb.left + thumb.right) / 2, (thumb.top + thumb.bottom) / 2};
  // The drag ends at 400, far beyond the bar's 200 pixels, and the position stops at the end of
  // the range, 100.
  bar.drag(middle, {400, middle.y});
  EXPECT_EQ(100, bar.send(TBM_GETPOS));
  SetFocus(bar.control);
  bar.press(VK_LEFT);
  std::vector<int> codes;
  // A drag tells TB_THUMBTRACK any number of times, so a code that repeats the one before it is
  // left out.
  for (const MSG& message : bar.window.messages)
    if (message.message == WM_HSCROLL && (codes.empty() || codes.back() != LOWORD(message.wParam)))
      codes.push_back(LOWORD(message.wParam));
  EXPECT_THAT(codes,
              ElementsAre(TB_THUMBTRACK, TB_THUMBPOSITION, TB_ENDTRACK, TB_LINEUP, TB_ENDTRACK));

  std::set<DWORD_PTR> parts;
  // Items are announced only if the answer to CDDS_PREPAINT asks for them.
  bar.answers[NM_CUSTOMDRAW] = [&](NMHDR& notice) -> LRESULT {
    const auto& draw = reinterpret_cast<const NMCUSTOMDRAW&>(notice);
    if (draw.dwDrawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
    parts.insert(draw.dwItemSpec);
    return CDRF_SKIPDEFAULT;
  };
  InvalidateRect(bar.control, nullptr, FALSE);
  pump();
  // The set sorts the parts by value; it says nothing about the order of drawing.
  EXPECT_THAT(parts, ElementsAre(TBCD_TICS, TBCD_THUMB, TBCD_CHANNEL));
}
