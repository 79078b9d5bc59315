// What a long day brings: thousands of windows, windows that go while they still act, damaged
// themes.
#include <fstream>

#include "tests/suite/skinframe/dialog_numbers.h"
#include "tests/suite/skinframe/program.h"

using namespace platform::test;

namespace {

// The second number in statm counts the resident pages; times 4 it gives kilobytes where a page
// has 4 KB, so 250 pages make 1000. Without that file the result is 0.
[[maybe_unused]] long memoryInUse() {  // in kilobytes
  std::ifstream file("/proc/self/statm");
  long all = 0, resident = 0;
  file >> all >> resident;
  return resident * 4;
}

// Ends itself in the middle of what its buttons and pages do.
class Vanishing : public CEDialog {
 public:
  // Leaves the window visible with its first page active, so that an act can start at once. The
  // flag must outlive the window, since PostNcDestroy writes through the pointer.
  explicit Vanishing(bool* gone) : gone_(gone) {
    Create(IDD_SETTINGS);
    tabs_.Init(this, IDC_PAGES, CETabCtrl::tabsOnTop);
    for (const char* const title : {"General", "Mail"})
      tabs_.AddPage(new CETabPage(IDD_PAGE_GENERAL), title);
    tabs_.ShowHeader(SW_SHOW);
    ShowWindow(SW_SHOW);
    tabs_.ActivatePage(0);
    settle();
  }
  CWnd& page(int index) { return *tabs_.GetPage(index); }

 protected:
  // Destroys the window while its button's click is still being handled. DestroyWindow leads to
  // PostNcDestroy and so deletes this object; after it, no member may be touched, and only a
  // constant is returned.
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    if (LOWORD(wParam) != IDHELP) return CEDialog::OnCommand(wParam, lParam);
    DestroyWindow();
    return TRUE;
  }
  // The handler of CDialog would call EndDialog, which hides a modeless dialog but doesn't destroy
  // it.
  void OnCancel() override { DestroyWindow(); }
  // The last call that MFC makes for a window. The flag is set first because gone_ is itself a
  // member of what is deleted; the object must come from new.
  void PostNcDestroy() override {
    *gone_ = true;
    delete this;
  }

 private:
  bool* gone_;
  CETabCtrl tabs_;
};

// Its button takes the page away that it stands on.
class LeavingPage : public CETabPage {
 public:
  LeavingPage() : CETabPage(IDD_PAGE_GENERAL) {}

 protected:
  // The reference to the tabs is fetched first, because m_pTabs belongs to the page that is about
  // to go. Page 1 becomes active before page 0 is removed. This page must therefore be the first
  // of at least two.
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    if (LOWORD(wParam) != IDC_CHANGE) return CETabPage::OnCommand(wParam, lParam);
    CETabCtrl& tabs = *m_pTabs;
    tabs.ActivatePage(1);
    tabs.RemovePage(0);
    return TRUE;
  }
};

}  // namespace

#if !defined __SANITIZE_ADDRESS__ && !defined __SANITIZE_THREAD__  // they keep records of their own
TEST(HardUse, AThousandDialogsLeaveNothingBehind) {
  const SkinnedProgram program;
  const auto open = [](int times) {
    for (int i = 0; i < times; ++i) {
      CEDialog dialog(IDD_NOTICE);
      // The answer is arranged beforehand, as DoModal returns only when the dialog has ended.
      answer(IDD_NOTICE, IDCANCEL);
      dialog.DoModal();
      // OnIdle asks for another round as long as it returns nonzero. MFC drops its temporary
      // window objects there, which would otherwise pile up in a loop without a message pump.
      for (LONG count = 0; AfxGetThread()->OnIdle(count); ++count) {
      }
    }
  };
  // The first 100 dialogs bring in what is loaded or allocated just once. The 1000 after them may
  // then add less than 1000 KB, under 1 KB each.
  open(100);
  const long before = memoryInUse();
  open(1000);
  EXPECT_LT(memoryInUse() - before, 1000) << "kilobytes";
}
#endif

TEST(HardUse, WindowsMayGoWhileTheyAct) {
  const SkinnedProgram program;
  int number = 1;
  for (const auto& act : std::initializer_list<void (*)(Vanishing&)>{
           [](Vanishing& dialog) { click(*dialog.GetDlgItem(IDHELP)); },
           [](Vanishing& dialog) {
             dialog.GetDlgItem(IDHELP)->SetFocus();
             pressKey(VK_SPACE);
           },
           [](Vanishing&) { pressKey(VK_ESCAPE); }, [](Vanishing&) { pressKey(VK_F4, alt); },
           [](Vanishing& dialog) { dialog.SendMessage(WM_CLOSE); }}) {
    bool gone = false;
    // Nobody deletes it here: it does so itself in PostNcDestroy, and after the act the pointer
    // may already be stale. Only the flag is looked at.
    Vanishing* const dialog = new Vanishing(&gone);
    act(*dialog);
    EXPECT_TRUE(pumpUntil([&] {
      settle();
      return gone;
    })) << "act "
        << number;
    ++number;
  }
}

// As when the suite is told to exit.
TEST(HardUse, ADialogMayGoWhileItsMessageBoxIsOpen) {
  const SkinnedProgram program;
  bool gone = false;
  Vanishing* const dialog = new Vanishing(&gone);
  // Destroys the box's owner while the owner's own EMessageBox is still running. The pointer is
  // captured by value and not used after the call; the result is IDCANCEL although no button was
  // pressed.
  answer("", [=](HWND) { dialog->DestroyWindow(); });
  EXPECT_EQ(dialog->EMessageBox("The line is busy."), IDCANCEL);
  EXPECT_TRUE(gone);
}

TEST(HardUse, APageMayTakeItselfAway) {
  const SkinnedProgram program;
  CEDialog dialog;
  dialog.Create(IDD_SETTINGS);
  CETabCtrl tabs;
  tabs.Init(&dialog, IDC_PAGES, CETabCtrl::tabsOnTop);
  tabs.AddPage(new LeavingPage, "General");
  tabs.AddPage(new CETabPage(IDD_PAGE_MAIL), "Mail");
  tabs.ShowHeader(SW_SHOW);
  dialog.ShowWindow(SW_SHOW);
  tabs.ActivatePage(0);
  settle();
  // Page 0 is the LeavingPage here. Once it has removed itself, the mail page moves up from index
  // 1 to 0, and that is the page checked below.
  click(*tabs.GetPage(0)->GetDlgItem(IDC_CHANGE));
  settle();
  EXPECT_EQ(tabs.GetSize(), 1);
  EXPECT_TRUE(tabs.GetPage(0)->IsWindowVisible());
}

// Cut off anywhere, or with other bytes here and there.
TEST(HardUse, DamagedThemesDoNoHarm) {
  const SkinnedProgram program;
  CString path;
  GetModulePath(path);
  CFile whole(path + "\\SK002.DLL", CFile::modeRead);
  std::string bytes(static_cast<std::size_t>(whole.GetLength()), '\0');
  whole.Read(bytes.data(), static_cast<UINT>(bytes.size()));
  whole.Close();
  // A fixed start makes each run damage the same bytes, so a failure can be repeated. The unsigned
  // product wraps at 32 bits, and the shift drops the lowest bits, which vary least in such a
  // generator.
  std::uint32_t chance = 5;
  const auto random = [&chance](std::size_t below) {
    chance = chance * 1664525 + 1013904223;
    return (chance >> 8) % below;
  };
  for (int trial = 0; trial < 60; ++trial) {
    std::string damaged = bytes;
    // Trials 0 to 19 cut the file: 0 leaves nothing, 10 half, 19 leaves 95 percent. Trials 20 to
    // 59 keep the length and overwrite up to 30 bytes, as a place may be hit twice.
    if (trial < 20)
      damaged.resize(bytes.size() * static_cast<std::size_t>(trial) / 20);
    else
      for (int i = 0; i < 30; ++i) damaged[random(bytes.size())] = static_cast<char>(random(256));
    CString name;
    name.Format("C:\\SK%d.DLL", 100 + trial);
    CFile file(name, CFile::modeCreate | CFile::modeWrite);
    file.Write(damaged.data(), static_cast<UINT>(damaged.size()));
    file.Close();
    // Refusing a damaged theme is a good result. One that is accepted must also survive being
    // drawn, so a dialog is opened and pictured with it.
    if (!InitGuiData(name, themePath, FALSE)) continue;
    CEDialog dialog(IDD_ACCOUNT);
    answer(IDD_ACCOUNT, [](HWND window) {
      screenshot(window);
      EndDialog(window, IDCANCEL);
    });
    dialog.DoModal();  // ends at once without the theme's frame
  }
}
