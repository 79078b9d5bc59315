/*
 * Checks how a point or a control in a dialog leads to its help topic. The fixture builds a dialog
 * with overlapping controls and a small help file, and the tests compare the topics requested from
 * the help system. A control's own topic is preferred, and the dialog's topic serves where it has
 * none.
 */
#include "suite/basekit/context_help.h"

#include "platform/messages/messages.h"
#include "platform/shell/help.h"
#include "platform/windows/controls/combo/combo_box.h"
#include "platform/windows/manager/test.h"
#include "tests/suite/basekit/support.h"

namespace {

class ContextHelp : public testing::Test {
 protected:
  ContextHelp() {
    // The topic numbers hold a kind in the high word and an identifier in the low word. 262154 is
    // 0x4000A, control 10; 262155 is 0x4000B, control 11; 131077 is 0x20005, dialog 5.
    writeFile("C:\\q.hlp", "[262154]\nThe name.\n[262155]\nThe town.\n[131077]\nA dialog.\n");
    dialog = CreateWindow("#32770", "Dialog", WS_POPUP | WS_VISIBLE, 50, 50, 300, 200, nullptr,
                          nullptr, nullptr, nullptr);
    group = CreateWindow("Static", "", WS_CHILD | WS_VISIBLE, 0, 0, 200, 150, dialog, HMENU(9),
                         nullptr, nullptr);
    // Lies wholly within the group and is disabled, so it is found only if the search looks beyond
    // the first match and does not pass over disabled windows.
    control = CreateWindow("Static", "", WS_CHILD | WS_VISIBLE | WS_DISABLED, 10, 10, 50, 20,
                           dialog, HMENU(10), nullptr, nullptr);
    // Its edit field is a window of its own, but no control of the dialog.
    combo = CreateWindow("ComboBox", "", WS_CHILD | WS_VISIBLE | CBS_DROPDOWN, 10, 50, 100, 100,
                         dialog, HMENU(11), nullptr, nullptr);
    help.hwndOwner = dialog;
    help.pszHelpFile = "C:\\q.hlp";
  }
  HWND dialog, group, control, combo;
  _STDHELPSTRUCT help{};
};

TEST_F(ContextHelp, FindsTheSmallestControl) {
  // The point is inside both the group and control 10, and the smaller one wins. The next point is
  // in the group and the combo box, and gives 11.
  POINT point{15, 15};
  ClientToScreen(dialog, &point);
  EXPECT_EQ(GetCtrlId(dialog, point), 10);
  point = {15, 60};
  ClientToScreen(dialog, &point);
  EXPECT_EQ(GetCtrlId(dialog, point), 11);
  point = {2000, 2000};
  EXPECT_EQ(GetCtrlId(dialog, point), 0);
}

TEST_F(ContextHelp, ExplainsTheControlUnderThePoint) {
  help.ptPosition = {15, 15};
  ClientToScreen(dialog, &help.ptPosition);
  help.dwContextId = 5;  // the page's own
  platform::test::chooseFromMenu("What's This?");
  EXPECT_TRUE(StdHelpContextMenu(&help));
  platform::test::chooseFromMenu("");
  EXPECT_FALSE(StdHelpContextMenu(&help));
  // Only the first of the two calls, in which the menu item was chosen, asked for help. Its topic
  // is that of control 10, not the page's own 5.
  ASSERT_EQ(platform::helpRequests().size(), 1u);
  EXPECT_EQ(platform::helpRequests()[0].data, 0x4000Au);

  // Right of the combo box, which ends at 110, only the group is hit. No topic exists for its
  // identifier 9, so dwContextId 5 leads to 0x20005.
  help.ptPosition = {150, 100};  // in the group, which has no text of its own
  ClientToScreen(dialog, &help.ptPosition);
  platform::test::chooseFromMenu("What's This?");
  EXPECT_TRUE(StdHelpContextMenu(&help));
  EXPECT_EQ(platform::helpRequests().back().data, 0x20005u);
}

TEST_F(ContextHelp, ShowsADialogsTopic) {
  HELPINFO request{sizeof request, HELPINFO_WINDOW, 10, HANDLE(control), 0, {}};
  EXPECT_TRUE(StdHelpWhatsThis(&help, &request));
  // The edit field is a child of the combo box and not of the dialog, so its topic has to be found
  // by way of the combo box.
  const HWND edit = GetWindow(combo, GW_CHILD);
  request.iCtrlId = GetDlgCtrlID(edit);
  request.hItemHandle = HANDLE(edit);
  EXPECT_TRUE(StdHelpWhatsThis(&help, &request));
  request.iCtrlId = -1;
  EXPECT_FALSE(StdHelpWhatsThis(&help, &request));
  help.dwContextId = 5;
  EXPECT_TRUE(StdHelpFromDialog(&help));
  EXPECT_FALSE(StdHelpFromMessageBox(&help));
  help.pszHelpFile = "";
  EXPECT_FALSE(StdHelpFromDialog(&help));
}

}  // namespace
