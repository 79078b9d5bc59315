// Settings with tabs, and wizards.
#include <thread>

#include "suite/profilestore/profilestore.h"
#include "tests/suite/skinframe/dialog_numbers.h"
#include "tests/suite/skinframe/program.h"
#include "tests/suite/skinframe/shown_tip.h"

using namespace platform::test;

namespace {

// Writes down what the tabs ask of it: "+" for being shown, "-" for being left with validation,
// "~" for being left without. The number behind the sign is the template's distance from
// IDD_PAGE_GENERAL, so that page writes 0. Without a log nothing is written.
class Page : public CETabPage {
 public:
  explicit Page(UINT templateId, std::string* log = nullptr) : CETabPage(templateId), log_(log) {}

  // The entry is made before the answer, so a refused activation is logged too.
  BOOL OnSetActive(void*) override {
    note("+");
    return accepts;
  }
  BOOL OnKillActive(BOOL validate) override {
    note(validate ? "-" : "~");
    return lets;
  }

  BOOL accepts = TRUE;
  BOOL lets = TRUE;

 private:
  void note(const char* what) {
    if (log_) *log_ += what + std::to_string(m_nTemplateID - IDD_PAGE_GENERAL);
  }
  std::string* log_;
};

class Host : public CEDialog {
 public:
  explicit Host(UINT templateId, UINT mode) : templateId_(templateId), mode_(mode) {}
  // The dialog must exist before the tabs can be placed in it, and the pages are added before one
  // is activated. Activating page 0 comes last, so each log starts with "+0". A button bar is made
  // for the wizard template alone.
  void open(std::initializer_list<std::pair<const char*, UINT>> list) {
    Create(templateId_);
    ASSERT_TRUE(tabs.Init(this, IDC_PAGES, mode_));
    for (const auto& [title, id] : list) {
      pages.push_back(new Page(id, &log));
      tabs.AddPage(pages.back(), title);
    }
    tabs.ShowHeader(SW_SHOW);
    if (templateId_ == IDD_WIZARD) {
      bar.Init(this, IDC_BUTTONS, 0);
      // The braces around the last two give the list one element type, which a loop over a braced
      // list requires.
      for (const int id : {ID_WIZBACK, ID_WIZNEXT, int{IDCANCEL}, int{IDHELP}})
        bar.AddButton(static_cast<UINT>(id), FALSE);
    }
    ShowWindow(SW_SHOW);
    tabs.ActivatePage(0);
    settle();
  }
  void openSettings() {
    open({{"General", IDD_PAGE_GENERAL}, {"Mail", IDD_PAGE_MAIL}, {"Dialing", IDD_PAGE_DIALING}});
  }
  // Walks right along the line y = 5 until HitTest names the wanted tab, then goes 5 pixels
  // further to be clear of its edge. At x = 1000 the search gives up. The result is in screen
  // coordinates, as a click needs them.
  POINT tabPlace(int index) {
    CPoint point;
    for (point = CPoint(0, 5); tabs.HitTest(point) != index && point.x < 1000; ++point.x) {
    }
    point.x += 5;
    tabs.ClientToScreen(&point);
    return point;
  }

  CETabCtrl tabs;
  std::vector<Page*> pages;
  CEButtonBar bar;
  std::string log;
  int arranged = 0;
  std::vector<int> commands;

 protected:
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    commands.push_back(LOWORD(wParam));
    return CEDialog::OnCommand(wParam, lParam);
  }
  LRESULT OnButtonsChanged(WPARAM, LPARAM) {
    ++arranged;
    // The message can come before the bar has a window; then there is nothing to arrange and 0 is
    // returned.
    return bar.m_hWnd ? bar.ArrangeButtons() : 0;
  }
  DECLARE_MESSAGE_MAP()

 private:
  UINT templateId_;
  UINT mode_;
};

BEGIN_MESSAGE_MAP(Host, CEDialog)
ON_MESSAGE(WM_WIZARDBUTTONSCHANGED, &Host::OnButtonsChanged)
END_MESSAGE_MAP()

struct Pages : testing::Test {
  SkinnedProgram program;
};

}  // namespace

TEST_F(Pages, AreShownByTheirTabs) {
  Host host(IDD_SETTINGS, CETabCtrl::tabsOnTop);
  host.openSettings();
  savePicture(host, "settings");
  EXPECT_FALSE(host.pages[1]->GetSafeHwnd()) << "not made before it is shown";
  click(host.tabPlace(1));
  settle();
  EXPECT_EQ(host.tabs.GetSelTab(), 1);
  EXPECT_TRUE(host.pages[1]->IsWindowVisible());
  EXPECT_FALSE(host.pages[0]->IsWindowVisible());
  // Opening wrote "+0"; the click asked page 0 to let go, with validation, and then page 1 to come
  // up.
  EXPECT_EQ(host.log, "+0-0+1");
  savePicture(host, "settings_mail");

  host.pages[1]->lets = FALSE;
  click(host.tabPlace(2));
  settle();
  EXPECT_EQ(host.tabs.GetSelTab(), 1) << "the page holds on";
  host.pages[1]->lets = TRUE;
  host.pages[2]->accepts = FALSE;
  // Here the page being left agrees and the new one refuses, so the call fails and page 1 has to
  // stay in sight.
  EXPECT_EQ(host.tabs.ActivatePage(2), E_FAIL);
  EXPECT_TRUE(host.pages[1]->IsWindowVisible());
  EXPECT_FALSE(host.pages[2]->IsWindowVisible());
}

// However fast a person leafs through them.
TEST_F(Pages, AreNeverSeenHalfPainted) {
  Host host(IDD_SETTINGS, CETabCtrl::tabsOnTop);
  host.openSettings();
  const HWND window = host;
  const auto show = [&](int page) {
    host.tabs.ActivatePage(page);
    settle();
  };
  // The complete pictures that a look at the screen may find, two for each page, because the focus
  // differs on the first round.
  std::vector<QImage> whole;
  for (const int page : {1, 0, 1, 0}) {  // the focus is where it stays from the second time on
    show(page);
    const QImage painted = screenshot(window);
    // The screen may lag behind what the window has painted. The picture is kept once both agree,
    // in the screen's own format, so that later looks compare directly.
    EXPECT_TRUE(
        pumpUntil([&] { return seenNow(window).convertToFormat(painted.format()) == painted; }));
    whole.push_back(seenNow(window));
  }
  std::atomic<bool> watching = true;
  int seen = 0, halves = 0;
  std::thread person([&] {
    // Each look that equals none of the complete pictures counts as a half. The thread alone
    // writes the two counters and they are read after the join, so just the stop flag has to be
    // atomic.
    for (; watching; ++seen) halves += std::ranges::count(whole, seenNow(window)) == 0;
  });
  for (int i = 0; i < 60; ++i) {
    show(i % 2);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  watching = false;
  person.join();
  // Without enough looks the limit below would prove nothing.
  EXPECT_GT(seen, 10);
  // On a busy machine the program is sometimes too slow to be waited for.
#ifdef __SANITIZE_THREAD__
  constexpr int seldom = 4;
#else
  constexpr int seldom = 10;
#endif
  // With 200 looks and seldom at 10, up to 20 halves pass, since 200 / 10 + 1 is 21.
  EXPECT_LT(halves, seen / seldom + 1) << "of " << seen << " looks";
}

TEST_F(Pages, CanBeReachedByKeysAlone) {
  Host host(IDD_SETTINGS, CETabCtrl::tabsOnTop);
  host.openSettings();
  // With the middle tab off, the right key must go from 0 to 2 and the left key back to 0.
  host.tabs.EnableTab(1, FALSE);
  settle();
  savePicture(host, "settings_disabled_tab");
  host.tabs.SetFocus();
  pressKey(VK_RIGHT);
  settle();
  EXPECT_EQ(host.tabs.GetSelTab(), 2) << "over the one that is off";
  pressKey(VK_LEFT);
  settle();
  EXPECT_EQ(host.tabs.GetSelTab(), 0);
  EXPECT_EQ(::GetFocus(), host.tabs.m_hWnd);
  // Ctrl+Tab goes from 0 to 2, again over the disabled tab. The focus then moves into page 2, from
  // where the next press wraps round to 0.
  for (const int page : {2, 0}) {  // from the tabs, and from within a page
    pressKey(VK_TAB, control);
    settle();
    EXPECT_EQ(host.tabs.GetSelTab(), page);
    host.pages[static_cast<std::size_t>(page)]->SetFocus();
  }
  host.tabs.SetFocus();
  // Tab leads from the tabs into the page's field, so the typed text arrives there. Alt+O then
  // checks the option, and the later Alt+O from the OK button clears it again.
  pressKey(VK_TAB);
  type("http://home.example/");
  pressKey('O', alt);
  pressKey('C', alt);
  settle();
  CString text;
  host.pages[0]->GetDlgItemText(IDC_PAGE_FIELD, text);
  EXPECT_EQ(text, "http://home.example/");
  EXPECT_TRUE(host.pages[0]->IsDlgButtonChecked(IDC_PAGE_OPTION));
  host.GetDlgItem(IDOK)->SetFocus();
  pressKey('O', alt);
  settle();
  EXPECT_FALSE(host.pages[0]->IsDlgButtonChecked(IDC_PAGE_OPTION)) << "also from outside the page";
  host.pages[0]->GetDlgItem(IDC_PAGE_FIELD)->SetFocus();
  pressKey(VK_RETURN);
  EXPECT_TRUE(pumpUntil([&] { return !host.IsWindowVisible(); })) << "Enter is the dialog's";
}

TEST_F(Pages, TakeEnterWhereTextHasLines) {
  Host host(IDD_SETTINGS, CETabCtrl::tabsOnTop);
  host.openSettings();
  host.tabs.ActivatePage(1);
  host.pages[1]->GetDlgItem(IDC_PAGE_TEXT)->SetFocus();
  // The "\r" is the Enter key. In this field it starts a new line, read back as "\r\n", and
  // doesn't close the dialog.
  type("Ann\rHome");
  settle();
  CString text;
  host.pages[1]->GetDlgItemText(IDC_PAGE_TEXT, text);
  EXPECT_EQ(text, "Ann\r\nHome");
  EXPECT_TRUE(host.IsWindowVisible());
}

TEST_F(Pages, ExplainTheirControls) {
  CProfile profile;
  profile.SetName("Home");
  profile.SetBOOL(CProfile::ShowTooltips, TRUE);
  // Saved before it is made the default, so that the name already leads to a profile with tooltips
  // on.
  profile.Save();
  CProfile::SetDefault("Home");
  Host host(IDD_SETTINGS, CETabCtrl::tabsOnTop);
  host.openSettings();
  host.EnableToolTips();
  for (const auto& [id, tip] : {std::pair(IDC_PAGE_FIELD, "The first page that you see"),
                                {IDC_CHANGE, "Opens the list of devices"}}) {
    CRect place;
    host.pages[0]->GetDlgItem(id)->GetWindowRect(&place);
    moveMouse(place.CenterPoint());
    settle();
    // One more pixel, still inside the control, is a further movement after the first has been
    // handled.
    moveMouse(place.CenterPoint() + CSize(1, 1));
    // A tip comes after a delay, so messages are handled again before each look.
    EXPECT_TRUE(pumpUntil([&] {
      settle();
      return shownTip() == tip;
    })) << shownTip();
  }
}

TEST_F(Pages, OfAWizardNameItsButtons) {
  Host host(IDD_WIZARD, CETabCtrl::wizard);
  host.open({{"", IDD_PAGE_GENERAL}, {"", IDD_PAGE_MAIL}, {"", IDD_PAGE_DIALING}});
  savePicture(host, "wizard");
  const auto label = [&](int id) {
    CString text;
    host.GetDlgItemText(id, text);
    return text;
  };
  EXPECT_EQ(label(ID_WIZBACK) + label(ID_WIZNEXT) + label(IDCANCEL) + label(IDHELP),
            "<< &Back&Next >>Cancel&Help");
  EXPECT_EQ(host.arranged, 2);
  // A hidden button must read as empty text: the two labels joined then give "&Finish" alone.
  host.pages[0]->ShowWizardButton(ID_WIZBACK, SW_HIDE, nullptr);
  host.pages[0]->ShowWizardButton(ID_WIZNEXT, SW_SHOW, "&Finish");
  EXPECT_EQ(label(ID_WIZBACK) + label(ID_WIZNEXT), "&Finish");

  const auto go = [&](int to) { return host.tabs.ActivatePage(to); };
  // There is no page before the first. The call returns 160 and leaves no entry in the log checked
  // below; past the last page the result is 259.
  EXPECT_EQ(go(CETabCtrl::previousPage), 160);
  EXPECT_EQ(go(CETabCtrl::nextPage), 0);
  EXPECT_EQ(go(CETabCtrl::previousPage), 0);
  // "-0+1" is the step forward, with validation, and "~1+0" the step back, without it.
  EXPECT_EQ(host.log, "+0-0+1~1+0") << "going back isn't checked";
  EXPECT_EQ(go(2), 0);
  EXPECT_EQ(go(CETabCtrl::nextPage), 259);
  EXPECT_EQ(go(CETabCtrl::samePage), 0);
  // A disabled page can't be reached by its index either, and page 2 stays active.
  host.pages[1]->EnablePage(FALSE);
  EXPECT_EQ(go(1), E_FAIL);
  EXPECT_EQ(host.tabs.GetActivePageID(), 2);
}

TEST_F(Pages, CanBeTakenOut) {
  Host host(IDD_SETTINGS, CETabCtrl::tabsOnTop);
  host.openSettings();
  host.tabs.ActivatePage(2);
  // The result is the number of pages left. The active page moves from index 2 to 1, because the
  // one before it is gone.
  EXPECT_EQ(host.tabs.RemovePage(0), 2);
  EXPECT_EQ(host.tabs.GetActivePageID(), 1) << "still the same page";
  EXPECT_EQ(host.tabs.GetPage(1), host.pages[2]);
  host.tabs.ActivatePage(0);
  // This time the active page itself is removed, and the remaining one takes over index 0.
  EXPECT_EQ(host.tabs.RemovePage(0), 1);
  EXPECT_EQ(host.tabs.GetActivePageID(), 0);
  EXPECT_EQ(host.tabs.RemovePage(0), 1) << "the last one stays";
  EXPECT_EQ(host.tabs.GetSize(), 1);
}

TEST_F(Pages, ScrollTheirTabsWhenThereAreMany) {
  Host host(IDD_SETTINGS, CETabCtrl::tabsOnTop);
  // Three templates serve six tabs, so the tabs are told apart by index and title.
  host.open({{"Connection", IDD_PAGE_GENERAL},
             {"Access numbers", IDD_PAGE_MAIL},
             {"Dialing rules", IDD_PAGE_DIALING},
             {"Mail and news", IDD_PAGE_GENERAL},
             {"Web space", IDD_PAGE_MAIL},
             {"Appearance", IDD_PAGE_DIALING}});
  savePicture(host, "many_tabs");
  host.tabs.SetFocus();
  for (int i = 0; i < 5; ++i) pressKey(VK_RIGHT);
  settle();
  savePicture(host, "many_tabs_end");
  EXPECT_EQ(host.tabs.GetSelTab(), 5);
  // Starts 3 pixels inside the right end and goes left over any space without a tab; the first tab
  // met must be the last of the six.
  CPoint rightEnd(host.tabs.GetHeaderRect().Width() - 3, 5);
  while (rightEnd.x > 0 && host.tabs.HitTest(rightEnd) < 0) --rightEnd.x;
  EXPECT_EQ(host.tabs.HitTest(rightEnd), 5) << "the last tab is in sight";
  for (int i = 0; i < 5; ++i) pressKey(VK_LEFT);
  settle();
  CPoint leftEnd(3, 5);
  EXPECT_EQ(host.tabs.HitTest(leftEnd), 0);
}
