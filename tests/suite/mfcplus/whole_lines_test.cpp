/*
 * Checks that showWholeLines gives a list box a horizontal bar just when a line needs it, and that
 * its range reaches the end of the longest line.
 */
#include "suite/mfcplus/whole_lines.h"

#include "tests/suite/mfcplus/folder_window.h"

namespace {

TEST(WholeLines, TheEndOfALongLineIsReachedByScrolling) {
  FolderWindow window;
  CListBox list;
  const CRect place(0, 0, 200, 100);
  list.Create(WS_CHILD | WS_VISIBLE | WS_HSCROLL | LBS_USETABSTOPS, place, &window, 1);
  list.AddString("Your name:\tAnn Ho");
  showWholeLines(list, 50);
  EXPECT_FALSE(list.GetStyle() & WS_HSCROLL) << "a short line needs no bar";

  const CString name = "Käthe-Annemarie Wilhelmine von und zu Großschönfeld-Müllerhausen";
  list.AddString("Your name:\t" + name);
  showWholeLines(list, 50);
  SCROLLINFO bar{};
  bar.cbSize = sizeof bar;
  bar.fMask = SIF_ALL;
  ASSERT_TRUE(list.GetScrollInfo(SB_HORZ, &bar));
  // The name starts after the tab, at 50, so the range must exceed 50 plus the name's own width.
  EXPECT_GT(bar.nMax, CClientDC(&list).GetTextExtent(name).cx + 50);
}

}  // namespace
