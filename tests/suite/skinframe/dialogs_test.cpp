// Dialogs in the theme's look: their frame, caption buttons, keys, help and tips.
#include "platform/shell/help.h"
#include "suite/profilestore/profilestore.h"
#include "tests/suite/skinframe/dialog_numbers.h"
#include "tests/suite/skinframe/program.h"
#include "tests/suite/skinframe/shown_tip.h"

using namespace platform::test;

namespace {

// Drives a modeless themed dialog with simulated mouse and keys and compares places, pixels, check
// states and recorded notices with what is expected. The derived dialog passes paints, tips and
// help requests on to its base class and records them on the way, and it turns controls and
// caption buttons into screen points that can be clicked. A test has to call open before anything
// else, since the window exists only from then on. After input the tests settle or pump messages
// before they read a result.
class AccountDialog : public CEDialog {
 public:
  explicit AccountDialog(CWnd* parent = nullptr) : CEDialog(IDD_ACCOUNT, parent) {
    m_strHelpFile = "QUORVANTA.HLP";
    m_nHelpID = 5;
  }
  void open(DWORD moreStyle = 0) {
    moreStyle_ = moreStyle;
    Create(IDD_ACCOUNT);
    ShowWindow(SW_SHOW);
    settle();
  }
  POINT middleOf(const CRect& clientPlace) const {
    CPoint point = clientPlace.CenterPoint();
    ClientToScreen(&point);
    return point;
  }
  // A kind that the caption lacks records a failure and gives the point 0, 0, so the test runs on.
  POINT captionButton(int kind) const {
    for (const CSysButton& button : m_sysBtn)
      if (button.m_nKind == kind) return middleOf(button.m_rect);
    ADD_FAILURE() << "no caption button " << kind;
    return {};
  }
  // In the dialog's client coordinates, which is what middleOf takes; screenPlace gives screen
  // coordinates instead.
  CRect placeOf(int id) const {
    CRect place;
    GetDlgItem(id)->GetWindowRect(&place);
    ScreenToClient(&place);
    return place;
  }
  CRect screenPlace() const {
    CRect place;
    GetWindowRect(&place);
    return place;
  }

  using CEDialog::m_rcIcon;
  std::vector<HELPINFO> helpRequests;
  std::vector<std::string> tips;
  int paints = 0;

 protected:
  void OnPaint() override {
    ++paints;
    CEDialog::OnPaint();
  }
  BOOL OnInitDialog() override {
    // The style bits go in before the base class initialises, so that it finds them there. open
    // has to store them beforehand, because this handler runs while Create is still at work.
    ModifyStyle(0, moreStyle_);
    return CEDialog::OnInitDialog();
  }
  BOOL OnToolTipNotify(UINT id, NMHDR* notice, LRESULT* result) override {
    const BOOL given = CEDialog::OnToolTipNotify(id, notice, result);
    // The text is read only if the base class says that it gave one. An empty entry still records
    // that a tip was asked for.
    tips.emplace_back(given ? reinterpret_cast<TOOLTIPTEXT*>(notice)->lpszText : "");
    return given;
  }
  BOOL OnHelpInfo(HELPINFO* info) override {
    // Copied, because the structure belongs to the caller and the tests look at it later.
    helpRequests.push_back(*info);
    return CEDialog::OnHelpInfo(info);
  }

 private:
  DWORD moreStyle_ = 0;
};

class Dialogs : public testing::Test {
 protected:
  // Declared before the dialog, so it is there when the dialog is constructed and still there when
  // the dialog is destroyed.
  SkinnedProgram program_;
  AccountDialog dialog_;
};

}  // namespace

TEST_F(Dialogs, WearTheThemeAroundTheirContents) {
  dialog_.open();
  savePicture(dialog_, "account");
  CRect inner;
  dialog_.GetClientRect(&inner);
  const CEDlgFrame& frame = *dialog_.GetEDlgFrame();
  EXPECT_EQ(inner.TopLeft(), CPoint(0, 0) + frame.GetClientOffset());
  // A horizontal dialog unit is a quarter of the base width, here 6 pixels: 260 * 6 / 4 = 390, and
  // 3 more are expected. The name field's 56 units make 84 pixels in the same way.
  EXPECT_EQ(inner.Width(), 260 * 6 / 4 + 3) << "the template's size";
  EXPECT_EQ(dialog_.placeOf(IDC_NAME).left, 56 * 6 / 4 + inner.left);

  // What lies inside a control stays where it is.
  const CWnd& combo = *dialog_.GetDlgItem(IDC_COUNTRY);
  CRect edit, whole;
  // The edit is a child of the combo box and not of the dialog. Moving the dialog's controls to
  // make room for the frame must not move it a second time.
  combo.GetWindow(GW_CHILD)->GetWindowRect(&edit);
  combo.GetWindowRect(&whole);
  EXPECT_LE(edit.top - whole.top, 4);

  const QImage picture = screenshot(dialog_);
  const COLORREF face = frame.GetFaceColor();
  // COLORREF has red in its lowest byte and QRgb has blue there, so the channels are put together
  // anew. The mask drops the alpha byte.
  EXPECT_EQ(picture.pixel(inner.right - 5, inner.bottom - 5) & 0xFFFFFF,
            QRgb(GetRValue(face) << 16 | GetGValue(face) << 8 | GetBValue(face)));
}

TEST_F(Dialogs, CloseByTheButtonInTheirCaption) {
  dialog_.open();
  const POINT close = dialog_.captionButton(CSysButton::close);
  moveMouse(close);
  pressMouse();
  settle();
  savePicture(dialog_, "pressed");
  // Moves 100 pixels down with the button still held, so that the release does not count as a
  // click.
  moveMouse({close.x, close.y + 100});
  releaseMouse();
  settle();
  EXPECT_TRUE(dialog_.IsWindowVisible()) << "let go beside the button";
  click(close);
  EXPECT_TRUE(pumpUntil([&] { return !dialog_.IsWindowVisible(); }));
}

TEST_F(Dialogs, MoveByTheirCaption) {
  dialog_.open();
  const CRect before = dialog_.screenPlace();
  const CPoint grip(before.left + 100, before.top + 10);
  moveMouse(grip);
  // Reset when the pointer is already on the caption, so that only paints caused by the drag are
  // counted.
  dialog_.paints = 0;
  pressMouse();
  moveMouse(grip + CSize(40, 30));
  releaseMouse();
  settle();
  EXPECT_EQ(dialog_.screenPlace(), before + CPoint(40, 30));
  EXPECT_EQ(dialog_.paints, 0) << "its picture moves whole";
}

TEST_F(Dialogs, MaximiseAndComeBack) {
  dialog_.open(WS_MAXIMIZEBOX | WS_MINIMIZEBOX);
  savePicture(dialog_, "boxes");
  // Two screens of different size side by side, the second 800 by 600 from x 1024 on, so
  // maximising has to pick the one that the dialog is on.
  const CRect first(0, 0, 1024, 768), second(1024, 0, 1824, 600);
  platform::setMonitors({{first, first}, {second, second}});
  for (const CRect& monitor : {first, second}) {
    dialog_.SetWindowPos(nullptr, monitor.left + 100, 50, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    const CRect before = dialog_.screenPlace();
    click(dialog_.captionButton(CSysButton::maximize));
    settle();
    EXPECT_TRUE(dialog_.IsZoomed());
    savePicture(dialog_, "maximised");
    EXPECT_EQ(dialog_.screenPlace(), monitor);
    // The same kind of button is looked up again, as its place has changed with the size; now it
    // restores the dialog.
    click(dialog_.captionButton(CSysButton::maximize));
    settle();
    EXPECT_EQ(dialog_.screenPlace(), before);
  }
}

TEST_F(Dialogs, OpenTheSystemMenuByTheirIconAndByKey) {
  dialog_.open();
  const POINT icon = dialog_.middleOf(dialog_.m_rcIcon);
  chooseFromMenu("");
  click(icon);
  settle();
  EXPECT_TRUE(dialog_.IsWindowVisible());
  chooseFromMenu("");
  pressKey(VK_SPACE, alt);
  settle();
  // One menu from the click on the icon and one from Alt and Space.
  ASSERT_EQ(opened().size(), 2u);
  EXPECT_EQ(opened()[1].kind, Opened::Kind::menu);
  for (const UINT command : {SC_SIZE, SC_MINIMIZE, SC_MAXIMIZE})
    EXPECT_TRUE(dialog_.GetSystemMenu(FALSE)->GetMenuState(command, MF_BYCOMMAND) & MF_GRAYED)
        << "this dialog keeps its size";
  doubleClick(icon);
  EXPECT_TRUE(pumpUntil([&] { return !dialog_.IsWindowVisible(); }));
}

TEST_F(Dialogs, MoveByKeysToo) {
  dialog_.open();
  const CRect before = dialog_.screenPlace();
  chooseFromMenu("Move");
  pressKey(VK_SPACE, alt);
  // Once Move is chosen, the arrow keys shift the window and Return keeps the new place. How far
  // one key moves it is left open, so only the direction is checked.
  for (const int key : {VK_RIGHT, VK_DOWN, VK_DOWN, VK_RETURN}) pressKey(key);
  settle();
  EXPECT_GT(dialog_.screenPlace().left, before.left);
  EXPECT_GT(dialog_.screenPlace().top, before.top);
}

TEST_F(Dialogs, WorkByKeysAlone) {
  dialog_.open();
  // The typing begins in the name field. The first tab leads to the password, the second to the
  // check box, which the space bar then ticks.
  type("ann\tsecret\t");
  pressKey(VK_SPACE);
  pressKey('O', alt);  // nothing has this letter
  pressKey('N', alt);
  settle();
  EXPECT_EQ(::GetFocus(), dialog_.GetDlgItem(IDC_NAME)->m_hWnd);
  CString name, password;
  dialog_.GetDlgItemText(IDC_NAME, name);
  dialog_.GetDlgItemText(IDC_PASSWORD, password);
  EXPECT_EQ(name + "," + password, "ann,secret");
  EXPECT_TRUE(dialog_.IsDlgButtonChecked(IDC_SAVE_PASSWORD));
  // The letter works the check box as the space bar did, so the tick set above goes away.
  pressKey('S', alt);
  settle();
  EXPECT_FALSE(dialog_.IsDlgButtonChecked(IDC_SAVE_PASSWORD));
  pressKey(VK_ESCAPE);
  EXPECT_TRUE(pumpUntil([&] { return !dialog_.IsWindowVisible(); }));
}

TEST_F(Dialogs, GiveHelpOnTheirControls) {
  dialog_.open();
  click(dialog_.captionButton(CSysButton::help));
  // After the caption's help button this click asks for help and does not press the control, so
  // IDC_MODEM has to stay unchecked.
  click(*dialog_.GetDlgItem(IDC_MODEM));
  settle();
  ASSERT_EQ(dialog_.helpRequests.size(), 1u);
  EXPECT_EQ(dialog_.helpRequests[0].iCtrlId, IDC_MODEM) << "not the group around it";
  EXPECT_FALSE(dialog_.IsDlgButtonChecked(IDC_MODEM));

  dialog_.GetDlgItem(IDC_NAME)->SetFocus();
  pressKey(VK_F1);
  settle();
  ASSERT_EQ(dialog_.helpRequests.size(), 2u);
  EXPECT_EQ(dialog_.helpRequests[1].iCtrlId, IDC_NAME);

  click(*dialog_.GetDlgItem(IDHELP));
  settle();
  ASSERT_FALSE(platform::helpRequests().empty());
  // This is the dialog's help number 5 with 0x20000 added, the base that MFC uses for dialog
  // topics.
  EXPECT_EQ(platform::helpRequests().back().data, 0x20005u) << "the dialog's topic";

  const std::size_t before = platform::helpRequests().size();
  dialog_.GetDlgItem(IDC_CHANGE)->SetFocus();
  chooseFromMenu("What's This?");
  pressKey(VK_APPS);
  settle();
  EXPECT_GT(platform::helpRequests().size(), before);
}

TEST_F(Dialogs, TakeTheColoursOfAThemeThatChanges) {
  dialog_.open();
  ASSERT_TRUE(InitGuiData("SK002.DLL", themeSwitch, FALSE));
  settle();
  savePicture(dialog_, "account_other_theme");
  // Read after the switch, so the pixel is compared with the new theme's colour.
  const COLORREF face = dialog_.GetEDlgFrame()->GetFaceColor();
  CRect inner;
  dialog_.GetClientRect(&inner);
  EXPECT_EQ(screenshot(dialog_).pixel(inner.right - 5, inner.bottom - 5) & 0xFFFFFF,
            QRgb(GetRValue(face) << 16 | GetGValue(face) << 8 | GetBValue(face)));
}

TEST_F(Dialogs, ExplainTheirControlsToThoseWhoWantTips) {
  CProfile profile;
  profile.SetName("Home");
  profile.Save();
  CProfile::SetDefault("Home");
  dialog_.open();
  dialog_.EnableToolTips();
  for (const BOOL wanted : {FALSE, TRUE}) {
    profile.SetBOOL(CProfile::ShowTooltips, wanted);
    profile.Save();
    // Emptied in each round, so that a tip asked for in the first cannot satisfy the wait of the
    // second.
    dialog_.tips.clear();
    // The pointer visits another control first. It still rests on IDC_CHANGE after the first round
    // and has to enter it anew to ask for a tip.
    moveMouse(dialog_.middleOf(dialog_.placeOf(IDC_NAME)));
    settle();
    moveMouse(dialog_.middleOf(dialog_.placeOf(IDC_CHANGE)));
    settle();
    // Waits for the request as well as for the text. Otherwise a tip that had not come yet would
    // look like one that was held back.
    EXPECT_TRUE(pumpUntil([&] {
      settle();
      return !dialog_.tips.empty() && shownTip() == (wanted ? "Opens the list of devices" : "");
    })) << wanted
        << shownTip();
  }
}
