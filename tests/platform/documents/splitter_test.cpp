// Panes side by side, a bar between them that is dragged.
#include "tests/platform/documents/desk.h"

using namespace platform;

namespace {

// Puts one splitter inside another and drags the outer one's bar with a simulated mouse.
// OnCreateClient builds both while the frame is created, the inner one as the right pane of the
// outer one. The test reads the first column's width back through columnWidth, first after the
// drag and then after sizes that it sets itself, which count once RecalcLayout has run.
class MailFrame : public CFrameWnd {
 public:
  CSplitterWnd outer, inner;

 protected:
  // Folders on the left, the list above the preview on the right.
  BOOL OnCreateClient(LPCREATESTRUCT, CCreateContext*) override {
    EXPECT_TRUE(outer.CreateStatic(this, 1, 2));
    EXPECT_TRUE(outer.CreateView(0, 0, RUNTIME_CLASS(CTreeView), CSize(150, 0), nullptr));
    outer.SetColumnInfo(0, 150, 50);
    // A splitter finds its panes by their child ids, so the inner one must carry the id of the
    // cell in row 0, column 1.
    EXPECT_TRUE(inner.CreateStatic(&outer, 2, 1, WS_CHILD | WS_VISIBLE | WS_BORDER,
                                   static_cast<UINT>(outer.IdFromRowCol(0, 1))));
    EXPECT_TRUE(inner.CreateView(0, 0, RUNTIME_CLASS(CListView), CSize(0, 120), nullptr));
    EXPECT_TRUE(inner.CreateView(1, 0, RUNTIME_CLASS(SketchView), CSize(0, 0), nullptr));
    inner.SetRowInfo(0, 120, 40);
    return TRUE;
  }
};

int columnWidth(const CSplitterWnd& splitter) {
  int size = 0, minimum = 0;
  splitter.GetColumnInfo(0, size, minimum);
  return size;
}

}  // namespace

TEST(Splitter, ABarIsDragged) {
  Desk desk;
  auto* const frame = new MailFrame;
  desk.m_pMainWnd = frame;
  ASSERT_TRUE(frame->Create(nullptr, "Mail", WS_OVERLAPPEDWINDOW, CRect(50, 50, 650, 450)));
  frame->ActivateFrame();
  desk.idle();
  ASSERT_EQ(columnWidth(frame->outer), 150);

  CRect left;
  frame->outer.GetPane(0, 0)->GetWindowRect(left);
  // Three pixels past the pane's right edge is on the bar. The rectangle is in screen coordinates,
  // as the mouse is.
  const CPoint bar(left.right + 3, left.CenterPoint().y);
  test::moveMouse(bar);
  test::pressMouse();
  test::moveMouse(bar + CSize(40, 5));
  test::pump();
  savePicture(*frame, "splitter-dragged");
  // Both moves are counted from where the bar was seized, so the width becomes 150 + 80 = 230 and
  // the stop at 40 leaves no trace.
  test::moveMouse(bar + CSize(80, 5));
  test::releaseMouse();
  desk.idle();
  savePicture(*frame, "splitter");
  EXPECT_EQ(columnWidth(frame->outer), 230);
  frame->outer.GetPane(0, 0)->GetWindowRect(left);
  CRect right;
  frame->inner.GetWindowRect(right);
  EXPECT_GT(right.left, left.right);

  // Below its minimum a pane closes; the last column takes all that is left.
  frame->outer.SetColumnInfo(0, 30, 50);
  frame->outer.RecalcLayout();
  EXPECT_EQ(columnWidth(frame->outer), 0);
  frame->outer.SetColumnInfo(0, 570, 50);
  // The frame is 600 wide, so beside 570 less than the minimum of 50 is left for the last column.
  frame->outer.SetColumnInfo(1, 0, 50);
  frame->outer.RecalcLayout();
  frame->inner.GetWindowRect(right);
  EXPECT_EQ(right.Width(), 0) << "so does the last one, and its place goes to the first";
  EXPECT_GT(columnWidth(frame->outer), 570);
}
