// The toolbar's window under a user's hands.
#include "platform/kernel/files/origin.h"
#include "platform/kernel/processes/pace.h"
#include "platform/shell/shell.h"
#include "platform/windows/manager/input/drop.h"
#include "tests/suite/dockbar/toolbar.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"

using namespace platform::test;

namespace {

// Runs the toolbar on a simulated desktop with mouse, menus, dialogs and dropped files, and checks
// its place, the work area, its links and what is stored. The fixture stores two links but leaves
// starting to the test, so anything the bar should find at its start has to be stored first. A
// docked bar takes its thickness from the work area, which is why both are compared. Menu choices
// and answers are set up before the click that needs them, and pump lets the bar handle what was
// posted.
const char* const notes = "1,Notes,C:\\Programs\\notes.txt,,0";
const char* const plan = "1,Plan,C:\\Programs\\plan.txt,,0";

CRect workArea() {
  CRect area;
  SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0);
  return area;
}

// Comparing text instead of rectangles makes a failed check readable: 0, 0, 1024, 28 becomes "0,0
// 1024x28".
std::string text(const CRect& area) {
  return std::to_string(area.left) + "," + std::to_string(area.top) + " " +
         std::to_string(area.Width()) + "x" + std::to_string(area.Height());
}

}  // namespace

class BarWindow : public Toolbar {
 protected:
  BarWindow() {
    setScreen(1024, 768);
    platform::hurryTime(20);
    storeValue(toolBarKey, "Link0", notes);
    storeValue(toolBarKey, "Link1", plan);
  }
  void addFolder() {
    // A folder has a key of its own: the unnamed value describes it, with a leading 0 where these
    // links have 1, and its links lie beside that.
    storeValue(CString(toolBarKey) + "\\Folder0", "", "0,Work,,,0");
    storeValue(CString(toolBarKey) + "\\Folder0", "Link0", plan);
  }
  void choose(const char* item) {
    chooseFromMenu(item);
    click(::GetDlgItem(bar(), IDC_LOGO), MouseButton::right);
    pump();
    pump();
  }
};

TEST_F(BarWindow, FloatsAtTheFirstStart) {
  start();
  savePicture(bar(), "floating");
  // Without a stored place its left edge starts at half of the 1024 pixels, at 512.
  EXPECT_EQ(place().TopLeft(), CPoint(512, 20));
  DWORD window = 0;
  // The window's handle is stored while the bar is open and must be removed when it exits.
  basekit::readValue(HKEY_LOCAL_MACHINE, toolBarStatusKey, "ToolbarOpenHwnd", window);
  EXPECT_EQ(HWND(window), bar().m_hWnd);
  EXPECT_EQ(trayIcons().size(), 1u);
  // A click without a movement docks nothing.
  click(::GetDlgItem(bar(), IDC_LOGO));
  pump();
  EXPECT_EQ(place().TopLeft(), CPoint(512, 20));
  bar().PostMessage(RegisterWindowMessage("OHExitNow"));
  pump();
  EXPECT_EQ(app_.ExitInstance(), 0);
  EXPECT_FALSE(basekit::readValue(HKEY_LOCAL_MACHINE, toolBarStatusKey, "ToolbarOpenHwnd", window));
  // The bar saves the link with its fourth field, empty before, filled with the path.
  EXPECT_EQ(storedText(toolBarKey, "Link1"),
            "1,Plan,C:\\Programs\\plan.txt,C:\\Programs\\plan.txt,0");
}

TEST_F(BarWindow, FloatsAtTheLowerRightWhenItsPlaceIsUnknown) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, toolBarStatusKey, "Position", DWORD(0xFFFFFFFF));
  start();
  const CRect bar = place();
  // One bar height stays free at the right and below: a bar of 300 by 30 would start at 1024 - 30
  // - 300 = 694 and 768 - 60 = 708.
  EXPECT_EQ(bar.TopLeft(), CPoint(1024 - bar.Height() - bar.Width(), 768 - 2 * bar.Height()));
}

TEST_F(BarWindow, DocksWhereItIsDraggedTo) {
  start();
  const CRect screen = workArea();
  const int thickness = place().Height();
  struct Case {
    const char* name;
    CPoint target;
    CRect expected;
  };
  // The first point is nearer to the left edge than to the top and still docks at the top, while
  // 10, 300 docks at the left.
  const Case cases[] = {
      {"top", {10, 51}, {0, 0, 1024, thickness}},
      {"left", {10, 300}, {0, 0, thickness, 768}},
      {"bottom", {500, 740}, {0, 768 - thickness, 1024, 768}},
      {"right", {1015, 400}, {1024 - thickness, 0, 1024, 768}},
  };
  for (const Case& each : cases) {
    dragTo(each.target);
    savePicture(bar(), each.name);
    EXPECT_EQ(text(place()), text(each.expected)) << each.name;
    EXPECT_NE(text(workArea()), text(screen)) << each.name;
  }
  dragTo({500, 300});
  EXPECT_EQ(text(workArea()), text(screen));
  EXPECT_EQ(place().Height(), thickness);
}

// The host tells of its own panel only after it has changed the screen.
TEST_F(BarWindow, StaysAtItsEdgeWhenScreensChange) {
  start();
  constexpr RECT first{0, 0, 1024, 768}, second{1024, 0, 1824, 600}, larger{0, 0, 1280, 960};
  // Each pair is a whole monitor and the work area on it; the first one has a panel 32 pixels high
  // at the top.
  platform::setMonitors({{first, {0, 32, 1024, 768}}, {second, second}});
  dragTo({1815, 300});
  const int left = 1280 - place().Width();
  EXPECT_EQ(text(place()), text(CRect(1824 - place().Width(), 0, 1824, 600)));
  platform::setMonitors({{larger, larger}});  // the second one is unplugged
  EXPECT_TRUE(pumpUntil([&] { return place() == CRect(left, 0, 1280, 960); })) << text(place());
  platform::setMonitors({{larger, {0, 32, 1280, 960}}});
  EXPECT_TRUE(pumpUntil([&] { return place() == CRect(left, 32, 1280, 960); })) << text(place());
  // A work area 1024 wide on a screen of 1280 would look like a panel of 256 pixels at the right,
  // but it only comes ahead of the screen it belongs to.
  platform::setMonitors({{larger, {0, 32, 1024, 768}}});  // which is about the next screen
  pump();
  platform::setMonitors({{first, {0, 32, 1024, 768}}});
  // The screen is 1280 - 1024 = 256 pixels narrower, so the bar's left edge moves by as much.
  const int former = left - 256;
  EXPECT_TRUE(pumpUntil([&] { return place().left == former; })) << text(place());
  // The area ends where the bar stood on the smaller screen. Taken for a foreign panel, it would
  // hold the bar there.
  platform::setMonitors({{larger, {0, 32, former, 768}}});  // as it was, with the toolbar
  EXPECT_TRUE(pumpUntil([&] { return place().left == left; })) << text(place());
  platform::setMonitors({{larger, {0, 32, former, 960}}});  // and once more
  pump();
  // Now the area leaves out the bar at its present place, which must not push it further in.
  platform::setMonitors({{larger, {0, 32, left, 960}}});
  EXPECT_TRUE(pumpUntil([&] { return place() == CRect(left, 32, 1280, 960); })) << text(place());
  platform::setMonitors({{larger, {0, 32, 1200, 960}}});  // a panel beside it
  EXPECT_TRUE(pumpUntil([&] { return place().right == 1200; })) << text(place());
}

// It would lie on the panel of the one that stays.
TEST_F(BarWindow, LeavesThePanelFreeWhenItsMonitorIsUnplugged) {
  start();
  constexpr RECT first{0, 0, 1024, 768}, second{1024, 0, 1824, 600};
  // panel is the height taken from the top, 0 for none.
  const auto monitor = [&](LONG panel) { return platform::Monitor{first, {0, panel, 1024, 768}}; };
  const int thickness = place().Height();
  platform::setMonitors({monitor(32), {second, second}});
  dragTo({1500, 3});
  EXPECT_EQ(text(place()), text({1024, 0, 1824, thickness}));
  platform::setMonitors({monitor(0)});  // the host tells of its panel a moment later
  EXPECT_TRUE(pumpUntil([&] { return place() == CRect(0, 0, 1024, thickness); })) << text(place());
  const CRect below(0, 32, 1024, 32 + thickness);
  platform::setMonitors({monitor(32)});
  EXPECT_TRUE(pumpUntil([&] { return place() == below; })) << text(place());
  // The area now starts below the bar itself. Counting that as a panel would push the bar down by
  // its own thickness.
  platform::setMonitors({monitor(below.bottom)});  // some count the toolbar, too
  pump();
  EXPECT_EQ(text(place()), text(below));
}

TEST_F(BarWindow, ReturnsToItsEdgeWhenItMayDockAgain) {
  start();
  for (const POINT edge : {POINT{5, 300}, {500, 5}, {1019, 300}, {500, 763}}) {
    dragTo(edge);
    const CRect docked = place();
    // The command switches docking off and, sent a second time, on again. SendMessage returns
    // after it has been handled, so no pump is needed.
    bar().SendMessage(WM_COMMAND, ID_DOCKABLE);
    EXPECT_EQ(text(workArea()), text({0, 0, 1024, 768}));
    bar().SendMessage(WM_COMMAND, ID_DOCKABLE);
    EXPECT_EQ(text(place()), text(docked));
  }
}

TEST_F(BarWindow, HidesItselfWhileNobodyNeedsIt) {
  start();
  dragTo({500, 10});
  const CRect docked = place();
  choose("AutoHide");
  // Only a strip of two pixels is kept from other windows, and the mouse brings the bar back by
  // touching it.
  EXPECT_EQ(workArea().top, 2);
  moveMouse({500, 400});
  TestWindow other(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  SetForegroundWindow(other);
  EXPECT_TRUE(pumpUntil([&] { return place().Height() == 2; })) << text(place());
  moveMouse({500, 0});
  EXPECT_TRUE(pumpUntil([&] { return place() == docked; })) << text(place());
  choose("AutoHide");
  EXPECT_EQ(workArea().top, docked.bottom);
}

TEST_F(BarWindow, StaysWhileItsDialogIsOpen) {
  start();
  dragTo({500, 10});
  const CRect docked = place();
  choose("AutoHide");
  answer(IDD_BUTTON_SHEET, [&](HWND dialog) {
    moveMouse({500, 400});
    // Left alone it hides after six seconds.
    const DWORD opened = GetTickCount();
    // pumpUntil keeps messages going, so a timer of the bar can run out meanwhile; a plain Sleep
    // would hold it back and prove nothing.
    EXPECT_TRUE(pumpUntil([&] { return GetTickCount() - opened > 10000; }));
    EXPECT_EQ(text(place()), text(docked));
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  choose("New button...");
  moveMouse({500, 400});
  EXPECT_TRUE(pumpUntil([&] { return place().Height() == 2; })) << text(place());
}

TEST_F(BarWindow, StartsWithWindowsAsLongAsThePersonWantsIt) {
  start();
  char folder[MAX_PATH] = "";
  SHGetSpecialFolderPath(nullptr, folder, CSIDL_COMMON_STARTUP, TRUE);
  const CString shortcut = CString(folder) + "\\Quorvanta Toolbar 5.0.lnk";
  for (const bool isWanted : {false, true, false}) {  // it is at first
    bar().SendMessage(WM_COMMAND, ID_START_WITH_WINDOWS);
    EXPECT_EQ(FileExists(shortcut) != FALSE, isWanted);
  }
}

TEST_F(BarWindow, ShowsAllButtonsOfAFullBarOnASmallScreen) {
  setScreen(800, 600);
  for (int i = 0; i < 32; ++i) {
    CString name;
    name.Format("Link%d", i);
    storeValue(toolBarKey, name, notes);
  }
  start();
  std::string atTop;
  // Docks at the top, the left and the top again, and then floats; both times at the top must give
  // the same place.
  for (const CPoint target : {CPoint(400, 5), CPoint(5, 300), CPoint(400, 4), CPoint(400, 300)}) {
    dragTo(target);
    // Wherever it comes from.
    if (target.y < 10) {
      if (atTop.empty()) atTop = text(place());
      EXPECT_EQ(text(place()), atTop);
    }
    savePicture(bar(), "full" + std::to_string(target.x));
    CRect client;
    bar().GetClientRect(&client);
    for (int i = 0; i < 32; ++i) {
      CRect area;
      ::GetWindowRect(button(i), &area);
      bar().ScreenToClient(&area);
      // The part inside the window equals the button only if nothing of it is cut off.
      EXPECT_EQ(text(area & client), text(area)) << i;
    }
    EXPECT_EQ(text(place() & CRect(0, 0, 800, 600)), text(place()));
  }
}

TEST_F(BarWindow, MovesLinksByDragging) {
  addFolder();
  start();
  ASSERT_EQ(namesIn(*bar().GetFolder()), "[Work] Notes Plan");
  // Button 0 is the folder, so 1 is Notes and 2 is Plan; a link takes the place of the one it is
  // dropped on.
  dragFrom(button(1), center(button(2)));
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Plan Notes");
  // Dropped on a folder, a link goes to its end instead.
  dragFrom(button(2), center(button(0)));
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Plan");
  EXPECT_EQ(namesIn(static_cast<CABarLinkFolder&>(*bar().GetLink(0))), "Plan Notes");
  dragFrom(button(1), {10, 700});  // nowhere
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Plan");
  EXPECT_EQ(storedText(CString(toolBarKey) + "\\Folder0", "Link1").Left(8), "1,Notes,");
}

TEST_F(BarWindow, OpensAFolderBelowItsButton) {
  addFolder();
  start();
  click(button(0));
  pump();
  CABarWndSubfolder& folder = bar().GetSubfolder();
  ASSERT_TRUE(folder.IsWindowVisible());
  savePicture(folder, "subfolder");
  CRect area;
  folder.GetWindowRect(&area);
  CRect opener;
  ::GetWindowRect(button(0), &opener);
  EXPECT_EQ(area.TopLeft(), CPoint(opener.left, opener.bottom));
  Sleep(1100);  // in the test's time; a second click within a second counts for nothing
  click(button(0));
  pump();
  EXPECT_FALSE(folder.IsWindowVisible());
  for (const auto& [given, left] :
       {std::pair(1, "[Work] Notes Plan"), {0, "Notes Plan"}}) {  // no, yes
    answerBox("remove the folder Work", given);
    chooseFromMenu("Remove");
    click(button(0), MouseButton::right);
    pump();
    EXPECT_EQ(namesIn(*bar().GetFolder()), left);
  }
}

TEST_F(BarWindow, MakesAndChangesLinksInDialogs) {
  start();
  std::vector<std::string> faults;
  answer(IDD_BUTTON_SHEET, [&](HWND dialog) {
    savePicture(dialog, "new_button");
    faults = layoutFaults(dialog);
    // The tab leads to the field for the target, and the return presses OK.
    type("Plans\tC:\\Programs\\plan.txt\r");
  });
  choose("New button...");
  EXPECT_THAT(faults, testing::IsEmpty());
  EXPECT_EQ(namesIn(*bar().GetFolder()), "Notes Plan Plans");
  answer(IDD_BUTTON_SHEET, [&](HWND dialog) {
    savePicture(dialog, "new_folder");
    faults = layoutFaults(dialog);
    // OK without a name brings a message and leaves the dialog open for the next keys.
    answerBox("Please type in a folder name.");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    type("Work\r");
  });
  choose("New folder...");
  EXPECT_THAT(faults, testing::IsEmpty());
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Notes Plan Plans");
  answer(IDD_BUTTON_SHEET, [&](HWND dialog) {
    savePicture(dialog, "properties");
    type("Ideas\r");
  });
  chooseFromMenu("Properties");
  click(button(1), MouseButton::right);
  pump();
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Ideas Plan Plans");
  EXPECT_THAT(unanswered(), testing::IsEmpty());
}

TEST_F(BarWindow, TakesUpdatesBesideTheUsersChanges) {
  addFolder();
  start();
  dragFrom(button(2), center(button(1)));
  ASSERT_EQ(namesIn(*bar().GetFolder()), "[Work] Plan Notes");
  storeValue(toolBarUpdateKey, "Offers", ",2,http://offers.test/,,0");
  // The update arrives while the properties of Plan are open. The new name must reach Plan all the
  // same, and Offers must be added, named after its value in the registry.
  answer(IDD_BUTTON_SHEET, [&](HWND) {
    bar().SendMessage(RegisterWindowMessage("OHUpdateToolbar"));
    type("Ideas\r");
  });
  chooseFromMenu("Properties");
  click(button(1), MouseButton::right);
  pump();
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Ideas Notes Offers");
  CABarLinkFolder stored;
  loadLinks(stored, FALSE);
  EXPECT_EQ(namesIn(stored), "[Work] Ideas Notes Offers");
}

TEST_F(BarWindow, TakesOneFileThatIsDroppedOnIt) {
  addFolder();
  start();
  const auto drop = [&](HWND target, const std::vector<std::string>& paths) {
    CPoint point = center(target);
    // center gives a point of the screen, but a drop is told in the bar's own coordinates.
    bar().ScreenToClient(&point);
    platform::dropFiles(bar(), point, paths);
    pump();
  };
  // On the logo a file goes to the end of the bar, on a folder's button into that folder. Its name
  // is the file's without the extension.
  drop(::GetDlgItem(bar(), IDC_LOGO), {"C:\\Programs\\notes.txt"});
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Notes Plan notes");
  drop(button(0), {"C:\\Programs\\notes.txt"});
  EXPECT_EQ(namesIn(static_cast<CABarLinkFolder&>(*bar().GetLink(0))), "Plan notes");
  answerBox("You cannot drop more than one file at a time.");
  drop(button(0), {"C:\\Programs\\notes.txt", "C:\\Programs\\plan.txt"});
  answerBox("You cannot drag and drop a directory.");
  drop(button(0), {"C:\\Programs"});
  EXPECT_EQ(namesIn(*bar().GetFolder()), "[Work] Notes Plan notes");
}

TEST_F(BarWindow, AsksBeforeItOpensAShortcutThatAStrangerSent) {
  start();
  const CString program = makeFile("C:\\Programs\\game.exe"), arguments = "-delete";
  const auto drop = [&](const char* path, bool isStrangers) {
    ASSERT_TRUE(CShellLink().Create(program, path, nullptr, arguments, nullptr, 0));
    if (isStrangers) platform::markFileFromOutside(path);
    CPoint point = center(::GetDlgItem(bar(), IDC_LOGO));
    bar().ScreenToClient(&point);
    platform::dropFiles(bar(), point, {path});
    pump();
  };
  drop("C:\\Programs\\own.lnk", false);
  drop("C:\\Programs\\sent.lnk", true);
  EXPECT_EQ(namesIn(*bar().GetFolder()), "Notes Plan own sent");
  // The link takes target and arguments out of the shortcut.
  EXPECT_EQ(bar().GetLink(2)->GetCommand(), program + ' ' + arguments);
  // Set before Open, because the question about sent.lnk comes up during it.
  answer("sent.lnk", IDNO);
  EXPECT_TRUE(bar().GetLink(3)->Open(&bar()));
  EXPECT_EQ(opened().size(), 1u);
}
