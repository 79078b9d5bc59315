/*
 * Checks the helpers that work on windows, device contexts and combo boxes. The tests share a
 * fixture whose visible popup frame is the parent of the child controls and the source of the
 * device context. The frame is made anew for each test and destroyed after it, so no test sees the
 * controls of another.
 */
#include "suite/basekit/display.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/telephony.h"
#include "tests/suite/basekit/support.h"

namespace {

class Display : public testing::Test {
 protected:
  Display() {
    frame.CreateEx(0, "#32770", "Frame", WS_POPUP | WS_VISIBLE, CRect(20, 30, 420, 330), nullptr,
                   0);
  }
  ~Display() override { frame.DestroyWindow(); }
  CWnd frame;
};

RECT placeOf(const CWnd& window) {
  RECT place{};
  GetWindowRect(window.m_hWnd, &place);
  return place;
}

TEST_F(Display, HidesWindowsByTheirSize) {
  CStatic child;
  child.Create("text", WS_CHILD | WS_VISIBLE, CRect(10, 20, 110, 40), &frame, 5);
  // A child is placed relative to its parent and the frame relative to the screen. Running both
  // shows that the way back to the old place works in either coordinate system.
  for (CWnd* window : {static_cast<CWnd*>(&child), &frame}) {
    const RECT before = placeOf(*window);
    EXPECT_FALSE(OHShowWindow(window, TRUE));
    EXPECT_TRUE(OHShowWindow(window, FALSE));
    // Hiding leaves the visible style set, so IsWindowVisible cannot tell whether a window was
    // hidden this way. The result of OHShowWindow tells whether the call changed anything.
    EXPECT_TRUE(window->IsWindowVisible());
    EXPECT_FALSE(OHShowWindow(window, FALSE));
    EXPECT_TRUE(OHShowWindow(window, TRUE));
    const RECT after = placeOf(*window);
    EXPECT_TRUE(EqualRect(&before, &after));
    EXPECT_FALSE(OHShowWindow(window, TRUE));
  }
}

TEST_F(Display, ShortensPathsToTheirPlace) {
  CClientDC context(&frame);
  CString path = "C:\\Program Files\\Quorvanta\\Profiles\\Ann\\Mailbox\\letters.dat";
  CRect narrow(0, 0, 180, 20), wide(0, 0, 2000, 20);
  const CString whole = path;
  EXPECT_STREQ(PathShortenFileNameRect(path, context, wide), whole);
  // The path is shortened in place, which is why the whole text was copied before.
  PathShortenFileNameRect(path, context, narrow);
  EXPECT_LT(path.GetLength(), whole.GetLength());
  EXPECT_THAT(textOf(path), testing::EndsWith("\\letters.dat"));
  EXPECT_GE(path.Find("..."), 0);
}

TEST_F(Display, CountsColours) { EXPECT_EQ(DisplayableColors(), 0xFFFFFFFFu); }

TEST_F(Display, OffersCountriesAndStates) {
  CComboBox combo;
  combo.Create(WS_CHILD | CBS_DROPDOWNLIST, CRect(0, 0, 200, 200), &frame, 6);
  EXPECT_EQ(GetCountries(combo, 107, nullptr), 0);
  EXPECT_GT(combo.GetCount(), 100);
  EXPECT_EQ(GetCountryID(combo), 107u);
  EXPECT_EQ(GetCountryCode(combo), 1u);
  CDWordArray filter;
  filter.Add(44);
  filter.Add(1);
  EXPECT_EQ(GetCountries(combo, 44, &filter), 0);
  EXPECT_EQ(combo.GetCount(), 2);
  EXPECT_EQ(GetCountryCode(combo), 44u);
  // A country that is not in the list gives -1 and leaves the selection at 44.
  EXPECT_EQ(SetCurCountry(combo, 49), -1);
  EXPECT_EQ(GetCountryID(combo), 44u);
  EXPECT_EQ(GetStates(combo, 107), 0);
  EXPECT_EQ(combo.GetCount(), 12);
  // A country without states gives 1 and still empties the box of the 12 entries before.
  EXPECT_EQ(GetStates(combo, 2), 1);
  EXPECT_EQ(combo.GetCount(), 0);
}

}  // namespace
