// A view made from a dialog template, in a frame of its own.
#include "tests/platform/documents/desk.h"

using namespace platform;

namespace {

class SearchForm : public CFormView {
 public:
  SearchForm() : CFormView(200) {}
  CString wanted = "roses";

 protected:
  // Works both ways: it shows "roses" at first, and UpdateData() later reads the field back into
  // the same member.
  void DoDataExchange(CDataExchange* exchange) override { DDX_Text(exchange, 1001, wanted); }
};

}  // namespace

TEST(Form, ShowsItsValuesAndKeepsTheFocus) {
  Desk desk;
  auto* const frame = new CFrameWnd;
  desk.m_pMainWnd = frame;
  ASSERT_TRUE(frame->Create(nullptr, "Search", WS_OVERLAPPEDWINDOW, CRect(60, 60, 420, 200)));
  auto* const form = new SearchForm;
  // Made by hand, without a document template. The ID of the first pane lets RecalcLayout stretch
  // the empty rectangle over the frame.
  ASSERT_TRUE(form->Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE, CRect(0, 0, 0, 0), frame,
                           AFX_IDW_PANE_FIRST, nullptr));
  frame->RecalcLayout();
  // Starts the first update, which fills the fields, and makes the form the active view.
  frame->InitialUpdateFrame(nullptr, TRUE);
  desk.idle();
  savePicture(*frame, "form");
  EXPECT_EQ(frame->GetActiveView(), form);
  CString text;
  form->GetDlgItemText(1001, text);
  EXPECT_STREQ(text, "roses");

  form->GetDlgItem(1001)->SetFocus();
  // Moves the caret behind "roses" and drops any selection, so that the next keys are added and
  // don't replace the word.
  test::pressKey(VK_END);
  test::type(" red");
  desk.idle();
  EXPECT_TRUE(form->UpdateData());
  EXPECT_STREQ(form->wanted, "roses red");
  test::type("\t");
  desk.idle();
  EXPECT_EQ(GetFocus(), form->GetDlgItem(signCommand)->m_hWnd) << "Tab goes to the button";

  // Smaller than its template it scrolls.
  frame->SetWindowPos(nullptr, 0, 0, 200, 120, SWP_NOMOVE | SWP_NOZORDER);
  desk.idle();
  EXPECT_TRUE(form->GetStyle() & WS_HSCROLL);
  // For a horizontal bar SB_BOTTOM means the right end, so the position must leave 0.
  form->SendMessage(WM_HSCROLL, SB_BOTTOM);
  EXPECT_GT(form->GetDeviceScrollPosition().x, 0);
}
