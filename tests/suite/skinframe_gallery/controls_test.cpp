// Every control in every state, on the pages of a skinned dialog.
#include "suite/skinframe/skinframe.h"
#include "tests/suite/skinframe_gallery/gallery.h"
#include "tests/support/pictures.h"

using namespace platform::test;

namespace {

class ButtonPage : public CETabPage {
 public:
  ButtonPage() : CETabPage(10) {}

 protected:
  BOOL OnInitDialog() override {
    // The base class runs first, as in the other pages: the controls are set up once it has done
    // its part.
    CETabPage::OnInitDialog();
    SendDlgItemMessage(104, BM_SETIMAGE, IMAGE_ICON, AfxGetApp()->LoadIcon(60).number());
    for (const int id : {111, 113, 120, 123}) CheckDlgButton(id, BST_CHECKED);
    return TRUE;
  }
};

class TextPage : public CETabPage {
 public:
  TextPage() : CETabPage(20) {}

 protected:
  BOOL OnInitDialog() override {
    CETabPage::OnInitDialog();
    phone_.AttachEdit(202, this);
    // The mask comes before the number, whose ten digits fill its ten places: (555) 123-4567.
    phone_.SetMask("(###) ###-####", FALSE);
    phone_.SetData("5551234567");
    link_.SetURL("www.quorvanta.net");
    link_.SubclassDlgItem(208, this);
    // The first element names its type so that the list's type can be deduced; the others can then
    // be written with braces alone.
    for (const auto& [id, text] : {std::pair(200, "anna.berger"),
                                   {201, "secret"},
                                   {203, "Can be copied"},
                                   {204, "Not now"},
                                   {207,
                                    "The modem at home answers after the third ring.\r\n"
                                    "In the office, 9 opens the outside line."}})
      SetDlgItemText(id, text);
    for (const char* place : {"Home", "Office", "Summer house"})
      SendDlgItemMessage(205, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(place));
    SendDlgItemMessage(205, CB_SETCURSEL, 0);
    SendDlgItemMessage(206, IPM_SETADDRESS, 0, MAKEIPADDRESS(192, 168, 0, 1));
    return TRUE;
  }

 private:
  // Members, not locals of OnInitDialog: the objects must live as long as the controls they are
  // attached to.
  CMaskEdit phone_;
  CHyperLink link_;
};

class ListPage : public CETabPage {
 public:
  ListPage() : CETabPage(30) {}

 protected:
  BOOL OnInitDialog() override {
    CETabPage::OnInitDialog();
    messages_.SubclassDlgItem(300, this);
    messages_.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    const char* const headings[] = {"From", "Subject", "Size"};
    const int widths[] = {90, 130, 50};
    for (int i = 0; i < 3; ++i) messages_.InsertColumn(i, headings[i], LVCFMT_LEFT, widths[i]);
    for (const auto& [from, subject, size] : {std::tuple("Ben Adams", "Mountains", "12 KB"),
                                              {"Anna Berger", "Trains on time", "3 KB"},
                                              {"Quorvanta", "Welcome", "5 KB"}}) {
      // The row that InsertItem returns is used for the other columns, so they go to the right
      // item wherever it was placed.
      const int row = messages_.InsertItem(messages_.GetItemCount(), from);
      messages_.SetItemText(row, 1, subject);
      messages_.SetItemText(row, 2, size);
    }
    // The check is set while Ben Adams is still row 0. After the sort by the first column this
    // index can mean another row.
    messages_.SetCheck(0);
    messages_.SortTextItems(0, TRUE);
    services_.SubclassDlgItem(301, this);
    for (const char* service : {"Mail", "Web", "Web space"}) services_.AddString(service);
    services_.SetItemHeight(0, 20);
    services_.SetCurSel(1);
    drives_.SubclassDlgItem(302, this);
    drives_.Init();
    return TRUE;
  }

 private:
  CEListCtrl messages_;
  CEListBox services_;
  CFreeSpaceCtrl drives_;
};

class LevelPage : public CETabPage {
 public:
  LevelPage() : CETabPage(40) {}

 protected:
  BOOL OnInitDialog() override {
    CETabPage::OnInitDialog();
    volume_.Init(this, 400);
    volume_.SetPos(40);
    balance_.Init(this, 401);
    balance_.SetPos(70);
    used_.SubclassDlgItem(402, this);
    used_.SetLevel(55, TRUE);
    received_.SubclassDlgItem(403, this);
    received_.SetPos(60);
    preview_.SubclassDlgItem(404, this);
    return TRUE;
  }

 public:
  CThemePreview preview_;

 private:
  CESlider volume_;
  CESlider balance_;
  CFillBar used_;
  CCustomProgressCtrl received_;
};

class Controls : public CEDialog {
 public:
  Controls() : CEDialog(1) {}
  // Public because the tests turn the pages from outside while the dialog is open.
  CETabCtrl tabs_;

 protected:
  BOOL OnInitDialog() override {
    CEDialog::OnInitDialog();
    SetIcon(AfxGetApp()->LoadIcon(60), FALSE);
    tabs_.Init(this, 100, 1);
    // A page's number is its place in this order. The tests visit 0 to 3, so new pages belong
    // after these four; the five further tabs only fill the header.
    tabs_.AddPage(new ButtonPage, "Buttons");
    tabs_.AddPage(new TextPage, "Texts");
    tabs_.AddPage(new ListPage, "Lists");
    tabs_.AddPage(new LevelPage, "Levels");
    for (const char* more : {"Dialing", "Mailboxes", "Event log", "Miscellaneous", "Themes"})
      tabs_.AddPage(new ButtonPage, more);
    // Number 5 is "Mailboxes", the sixth tab, which shows how a disabled one looks.
    tabs_.GetPage(5)->EnablePage(FALSE);
    tabs_.ShowHeader(SW_SHOW);
    tabs_.ActivatePage(0);
    return TRUE;
  }
};

// Radio buttons that aren't chosen have no tab stop: the arrow keys lead there.
std::vector<HWND> tabStopsOf(HWND window) {
  std::vector<HWND> stops;
  // A lambda without captures can serve as the callback, so the list travels through the LPARAM.
  // TRUE continues the enumeration, which also goes into the children of children and thus finds
  // the controls on the pages.
  const auto add = [](HWND control, LPARAM list) -> BOOL {
    // Windows that only hold other controls are left out, since the focus goes to their children.
    // IsWindowVisible is also false for controls on a hidden page, so only those of the page in
    // front are collected.
    if ((GetWindowLong(control, GWL_STYLE) & static_cast<LONG>(WS_TABSTOP)) &&
        !(GetWindowLong(control, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_CONTROLPARENT)) &&
        IsWindowVisible(control) && IsWindowEnabled(control))
      reinterpret_cast<std::vector<HWND>*>(list)->push_back(control);
    return TRUE;
  };
  EnumChildWindows(window, add, reinterpret_cast<LPARAM>(&stops));
  return stops;
}

}  // namespace

TEST_P(Gallery, Controls) {
  // The dialog has a window only during DoModal, so all the work is done in the answer, which
  // reaches the object by reference. EndDialog then lets DoModal return.
  Controls dialog;
  answer(1, [&](HWND window) {
    for (int page = 0; page < 4; ++page) {
      dialog.tabs_.ActivatePage(page);
      keep(window, "controls " + std::to_string(page + 1));
      EXPECT_THAT(layoutFaults(window), testing::IsEmpty()) << "page " << page;
    }
    EndDialog(window, IDOK);
  });
  dialog.DoModal();
}

// The Tab key comes to every control that can be used, from the top to the bottom, and round again.
TEST_P(Gallery, KeysReachEveryControl) {
  Controls dialog;
  answer(1, [&](HWND window) {
    for (int page = 0; page < 4; ++page) {
      dialog.tabs_.ActivatePage(page);
      const std::vector<HWND> stops = tabStopsOf(window);
      // The round starts at the tabs, and the control that really received the focus is remembered
      // as its end.
      dialog.tabs_.SetFocus();
      const HWND first = GetFocus();
      std::vector<HWND> reached;
      // The starting control is recorded before the first key press. The limit of 50 ends the loop
      // if the focus never comes back to the start.
      do {
        reached.push_back(GetFocus());
        pressKey(VK_TAB);
        settle();
      } while (GetFocus() != first && reached.size() < 50);
      // A control also counts as reached if the focus is in one of its children: an IP address
      // field, for example, consists of several edit fields, and they take the focus.
      for (const HWND stop : stops)
        EXPECT_TRUE(std::ranges::any_of(
            reached, [&](HWND focus) { return focus == stop || IsChild(stop, focus); }))
            << "page " << page << ", control " << GetDlgCtrlID(stop);
    }
    EndDialog(window, IDOK);
  });
  dialog.DoModal();
}

// Also those that show only under the mouse.
TEST_P(Gallery, EveryStateOfEachControl) {
  CskinframeData& theme = *CEButton::GetskinframeData();
  CEDlgFrame& frame = *theme.GetDlgFrame();
  const TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 720, 370});
  pump();
  CClientDC dc(CWnd::FromHandle(window));
  CRect client;
  GetClientRect(window, &client);
  dc.FillRect(&client, frame.GetFaceBrush());
  int y = 10;
  // Each kind gives its number of states and its height. A row holds the states side by side, 100
  // apart, first without and then with focus. The push buttons take two rows of 23 + 3, so y goes
  // from 10 to 62.
  for (const auto& [image, states, height] : {std::tuple(CECtrlImg::pushButton, 4, 23),
                                              {CECtrlImg::checkBox, 6, 16},
                                              {CECtrlImg::radioButton, 6, 16},
                                              {CECtrlImg::tab, 4, 22},
                                              {CECtrlImg::tabScrollLeft, 4, 22}}) {
    for (const BOOL focus : {FALSE, TRUE}) {
      for (int state = 0; state < states; ++state) {
        CRect place(CPoint(10 + state * 100, y), CSize(90, height));
        theme.GetImage(image)->Draw(dc, place, "Connect", frame.GetButtonFont(), state, focus);
      }
      y += height + 3;
      // The scroll button gets only the row without focus. The break comes after y was moved on,
      // so the last check still counts this row; y ends at 213.
      if (image == CECtrlImg::tabScrollLeft) break;
    }
  }
  // The first five characters are the theme's name without its extension, so the themes don't
  // overwrite each other's pictures.
  savePicture(window, std::string(GetParam(), 5) + " states");
  EXPECT_LT(y, client.bottom);
}

// What is open when a person chooses another theme looks like what is opened afterwards.
TEST(ThemeChange, ReachesOpenWindows) {
  const SkinnedProgram program("SK001.DLL");
  // One of the pages shows their free space.
  for (platform::Drive drive : platform::drives()) {
    // Fixed numbers make the page with the drives look the same in both runs. The loop variable is
    // a copy, so the change counts only once defineDrive has it.
    drive.totalBytes = 80'000'000'000;
    drive.freeBytes = 60'000'000'000;
    platform::defineDrive(drive);
  }
  // Without known pictures the theme is changed while the dialog is open; with them the dialog
  // opens in the theme that is already in use.
  const auto pictures = [](const std::vector<QImage>* known) {
    const bool changeWhileOpen = !known;
    std::vector<QImage> pages;
    Controls dialog;
    answer(1, [&](HWND window) {
      // Pages have their windows once they were seen.
      for (int page = 3; page >= 0; --page) dialog.tabs_.ActivatePage(page);
      if (changeWhileOpen) {
        EXPECT_TRUE(InitGuiData("SK002.DLL", themeSwitch, FALSE));
        // SendMessage returns only when the dialog has handled the refresh, so no page is pictured
        // before that.
        SendMessage(window, WM_REFRESHTHEME, 0, 0);
      }
      // The last one shows the theme that the user's settings name.
      for (int page = 0; page < 3; ++page) {
        dialog.tabs_.ActivatePage(page);
        pump();
        // What blinks or moves comes by the same state again.
        if (known)
          platform::test::pumpUntil(
              [&] { return screenshot(window) == (*known)[static_cast<std::size_t>(page)]; });
        // The picture is taken even if the wait ended without a match, so that a difference shows
        // up in the comparison at the end.
        pages.push_back(screenshot(window));
        savePicture(window, (changeWhileOpen ? "changed " : "new ") + std::to_string(page + 1));
      }
      EndDialog(window, IDOK);
    });
    dialog.DoModal();
    return pages;
  };
  // Initializers in one declaration run from left to right, and the order is needed: the first
  // call leaves the program in the new theme, and the second compares with the first one's
  // pictures.
  const std::vector<QImage> changed = pictures(nullptr), opened = pictures(&changed);
  for (std::size_t page = 0; page < changed.size(); ++page)
    EXPECT_TRUE(changed[page] == opened[page]) << "page " << page + 1;
}

// Each TEST_P of Gallery runs once for each of these themes. ThemeChange is a plain TEST and picks
// its themes itself.
INSTANTIATE_TEST_SUITE_P(Themes, Gallery, testing::Values("SK001.DLL", "SK002.DLL"));
