// Applications of a medium, installed by default or after a restart.
#include "suite/interfaces/wizard_messages.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/skinframe.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/stagerun/support.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"

namespace {

// Holds one value for each application still to be installed, named after the application. The
// tests write it by leavePending and look for the key itself by areAnyPending.
constexpr char pendingKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components\\IAppStatus";

using Offer = int(HWND, void*, int*, int, BOOL, BOOL);

// Puts one application on the medium and appends its section to the script, which counts only once
// offerOnMedium has written it. For Reader this makes C:\cd\Reader.txt, whose whole content is its
// own name, and C:\cd\Reader.CFG, which copies that text to C:\Apps\Reader. A test can therefore
// tell from C:\Apps\Reader\Reader.txt whether Reader was installed.
void addApplication(std::string& script, const std::string& name, const std::string& settings) {
  const std::string file = "C:\\cd\\" + name;
  writeFile((file + ".txt").c_str(), name);
  writeFile((file + ".CFG").c_str(), "[Misc Values]\r\nUniqueName=" + name + "\r\nTitle=" + name +
                                         " 1.0\r\nPromptForDest=0\r\nDefInstallDir=C:\\Apps\\" +
                                         name + "\r\n[Files]\r\n" + name + ".txt=CD,5,C:\\Apps\\" +
                                         name + ",C:\\cd\r\n");
  // The settings end the section, so they must be whole lines with their line ends. Otherwise the
  // header of the next application would be glued to the last setting.
  script += "[" + name + "]\r\nVerify=" + file + ".txt\r\nDisplayName=" + name +
            "\r\nScript=" + file + ".CFG\r\n" + settings;
}

class Applications : public testing::Test {
 protected:
  Applications() {
    platform::hurryTime(100);
    CSetupData().SetSourceDir("C:\\cd");
    std::string sections;
    // The three differ in what decides the default: Reader is checked and visible, Game is visible
    // but unchecked, and Fonts is unchecked but hidden.
    addApplication(sections, "Reader",
                   "CheckState=1\r\nVisible=1\r\nDescription=Shows books and letters as they were "
                   "printed.\r\n");
    addApplication(sections, "Game", "CheckState=0\r\nVisible=1\r\n");
    addApplication(sections, "Fonts", "CheckState=0\r\nVisible=0\r\n");
    offerOnMedium("Reader\r\nGame\r\nFonts\r\n", sections);
  }
  // The names stand directly below the Capsules header and so must come before the sections. Each
  // call writes the whole file, so a test that offers its own applications replaces those of the
  // constructor, and must do so before it calls offer or show.
  static void offerOnMedium(const std::string& names, const std::string& sections) {
    writeFile("C:\\cd\\Access\\IAPPS.CFG", "[Capsules]\r\n" + names + sections);
  }
  // As by a run that something broke off.
  static void leavePending(const char* name, DWORD state) {
    // CreateKey leaves the key open, and SetValue then writes into it.
    CRegistry registry;
    registry.Connect(HKEY_LOCAL_MACHINE);
    registry.CreateKey(pendingKey);
    registry.SetValue(name, state);
  }
  // Only the key is looked for, so even an empty one left behind counts as pending.
  static bool areAnyPending() {
    CRegistry registry;
    return registry.Connect(HKEY_LOCAL_MACHINE) && registry.OpenKey(pendingKey);
  }
  // Calls the library as a setup program would, by its exported name. Without a wizard window the
  // fifth argument is TRUE and the installation is over when the call returns. With one, the call
  // only adds the page, and the installation waits for the page's OnWizardNext. The result -100
  // means that the export was not found.
  int offer(int* goOn, HWND wizard = {}) {
    const HINSTANCE library = LoadOHLibraryEx("appsetup.dll");
    auto* function = reinterpret_cast<Offer*>(GetProcAddress(library, "IAppsProc"));
    return function ? function(wizard, nullptr, goOn, 20, !wizard, FALSE) : -100;
  }
};

// The sign-up wizard in small.
class Wizard : public CEDialog {
 public:
  Wizard() {
    // The dialog must have its window before the tabs and the button bar are set up in it.
    Create(1);
    tabs.Init(this, 100, CETabCtrl::wizard);
    bar.Init(this, 101, 0);
    // A braced list in a loop needs a single element type, hence the int around the two standard
    // identifiers.
    for (const int id : {ID_WIZBACK, ID_WIZNEXT, int{IDCANCEL}, int{IDHELP}})
      bar.AddButton(static_cast<UINT>(id), FALSE);
    ShowWindow(SW_SHOW);
  }
  // The window goes while this class is still whole: messages sent during the destruction still
  // reach its WindowProc, and tabs and bar still exist.
  ~Wizard() override { DestroyWindow(); }

  CETabCtrl tabs;
  CEButtonBar bar;

 protected:
  // Takes the part of the real wizard towards the library, which adds and activates its pages by
  // message. The page travels as a pointer in wParam, and the result of the tab control goes back
  // to the sender.
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_WIZARD_ADDPAGE:
        return tabs.AddPage(reinterpret_cast<CETabPage*>(wParam), "");
      case WM_WIZARD_ACTIVATEPAGE:
        return tabs.ActivatePage(static_cast<int>(wParam));
      case WM_WIZARDBUTTONSCHANGED:
        // Before bar.Init has run there is no bar window to arrange, so an early message is
        // answered with 0.
        return bar.m_hWnd ? bar.ArrangeButtons() : 0;
      default:
        return CEDialog::WindowProc(message, wParam, lParam);
    }
  }
};

// Fonts is installed although its CheckState is 0, because it is hidden and nobody could choose
// it. Game has the same CheckState but is visible, and so stays out.
TEST_F(Applications, InstallsTheDefaultSelection) {
  int goOn = 0;
  EXPECT_EQ(offer(&goOn), 0);
  EXPECT_EQ(goOn, 1);
  EXPECT_EQ(readFile("C:\\Apps\\Reader\\Reader.txt"), "Reader");
  EXPECT_EQ(readFile("C:\\Apps\\Fonts\\Fonts.txt"), "Fonts");
  EXPECT_EQ(readFile("C:\\Apps\\Game\\Game.txt"), "(missing)");
}

// Adds the skin and a wizard window to the medium, so that the choice can be made on the page. The
// base constructor has already written the default medium when this one runs.
class ApplicationsPage : public Applications {
 protected:
  ApplicationsPage() {
    InitGuiDLL();
    EXPECT_TRUE(InitGuiData("SK001.DLL", themeBesideProgram, FALSE));
    CSetupData().SetMajorStatus(1);
  }
  // Opens the page in a fresh wizard and checks its layout. It must be called before list,
  // isChecked, check or page are used, and after any change to the medium. goOn starts as 1, so
  // the 0 expected afterwards must have been written by the library.
  void show(const char* picture) {
    wizard = std::make_unique<Wizard>();
    int goOn = 1;
    EXPECT_EQ(offer(&goOn, *wizard), 0);
    EXPECT_EQ(goOn, 0);
    platform::test::pump();
    page = wizard->tabs.GetPage(0);
    ASSERT_TRUE(page);
    savePicture(*wizard, picture);
    EXPECT_THAT(layoutFaults(*wizard), testing::IsEmpty());
  }
  CListCtrl& list() const { return *static_cast<CListCtrl*>(page->GetDlgItem(14005)); }
  bool isChecked(int item) const { return list().GetCheck(item) != 0; }
  void check(int item, bool checked) const { list().SetCheck(item, checked); }

  // Members are destroyed in reverse order, so the wizard and its windows go before the
  // application object. The page is found through the wizard's tabs and is of use only as long as
  // that wizard lives.
  CWinApp program{"Setup"};
  std::unique_ptr<Wizard> wizard;
  CETabPage* page = nullptr;
};

TEST_F(ApplicationsPage, InstallsWhatIsChosen) {
  show("applications");
  EXPECT_TRUE(page->OnWizardNext());
  EXPECT_EQ(readFile("C:\\Apps\\Reader\\Reader.txt"), "Reader");
  EXPECT_EQ(readFile("C:\\Apps\\Fonts\\Fonts.txt"), "Fonts");
  EXPECT_EQ(readFile("C:\\Apps\\Game\\Game.txt"), "(missing)");
}

// Must has rank 3 and cannot be cleared, Should has rank 2 and is cleared only after a question,
// and One and Other exclude each other by their common Mutex 7. The list keeps the order of the
// names, so these four are items 0 to 3.
TEST_F(ApplicationsPage, ChoosesByRank) {
  std::string sections, names;
  const std::string longName = "The Wonderful World of Letters and Numbers for Children";
  for (const auto& [name, settings] :
       std::vector<std::pair<std::string, std::string>>{{"Must", "CheckState=3\r\n"},
                                                        {"Should", "CheckState=2\r\n"},
                                                        {"One", "CheckState=1\r\nMutex=7\r\n"},
                                                        {"Other", "CheckState=0\r\nMutex=7\r\n"},
                                                        {longName, "CheckState=0\r\n"}}) {
    // The description holds a run of 420 characters without a space, which puts the line breaking
    // of the layout to the test.
    addApplication(sections, name,
                   settings + "Description=" + std::string(20, 'D') + std::string(400, 'e') +
                       " is all there is to say.\r\n");
    names += name + "\r\n";
  }
  for (int number = 0; number < 20; ++number) {
    addApplication(sections, "More" + std::to_string(number), "CheckState=0\r\n");
    names += "More" + std::to_string(number) + "\r\n";
  }
  offerOnMedium(names, sections);
  show("applications_many");

  // The answer has to be arranged before the click, because the box opens while SetCheck is still
  // running.
  answerBox("You MUST install Must");
  check(0, false);
  EXPECT_TRUE(isChecked(0));
  platform::test::answer("Applications", [](HWND dialog) {
    savePicture(dialog, "applications_recommended");
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
    SendMessage(dialog, WM_COMMAND, IDYES, 0);
  });
  check(1, false);
  EXPECT_FALSE(isChecked(1));
  // Answer 1 leaves the choice as it was. Answer 0 further down accepts the change, which checks
  // Other and clears One in the same step.
  answerBox("cannot have both Other and One", 1);
  check(3, true);
  EXPECT_FALSE(isChecked(3));
  answerBox("cannot have both Other and One", 0);
  check(3, true);
  EXPECT_TRUE(isChecked(3));
  EXPECT_FALSE(isChecked(2));
}

// The wizard goes on as if Next had been pressed.
TEST_F(ApplicationsPage, SkippedInstallsOnlyWhatMustBe) {
  std::string sections;
  addApplication(sections, "Must", "CheckState=3\r\n");
  addApplication(sections, "Should", "CheckState=2\r\n");
  offerOnMedium("Must\r\nShould\r\n", sections);
  show("applications_skipped");
  // OnWizardCancel returns FALSE whether the skip is taken back or confirmed, so only the files
  // show the difference. After answer 1 nothing is installed. After answer 0 a notice follows, and
  // the installation of Must comes with OnWizardNext.
  answerBox("Are you sure you want to skip", 1);
  EXPECT_FALSE(page->OnWizardCancel());
  EXPECT_EQ(readFile("C:\\Apps\\Must\\Must.txt"), "(missing)");
  answerBox("Are you sure you want to skip", 0);
  answerBox("Although you elected to skip");
  EXPECT_FALSE(page->OnWizardCancel());
  EXPECT_TRUE(page->OnWizardNext());
  EXPECT_EQ(readFile("C:\\Apps\\Must\\Must.txt"), "Must");
  EXPECT_EQ(readFile("C:\\Apps\\Should\\Should.txt"), "(missing)");
}

// Else the next wizard would take it for a run that a restart broke off.
TEST_F(ApplicationsPage, LeavesNoTraceWhenNothingIsChosen) {
  show("applications_nothing");
  // Two items are cleared, one for each application of the default medium with Visible=1.
  for (int item = 0; item < 2; ++item) check(item, false);
  answerBox("nothing selected", 0);
  EXPECT_TRUE(page->OnWizardNext());
  EXPECT_FALSE(areAnyPending());
}

// Without the list of applications on the medium, dialog 121 asks for the disk. Cancelling it ends
// the call with 1003 but still sets goOn to 1, and the single opened window shows that the
// question is not repeated.
TEST_F(ApplicationsPage, NeedsTheDisk) {
  CFile::Remove("C:\\cd\\Access\\IAPPS.CFG");
  platform::test::answer(121, [](HWND dialog) {
    savePicture(dialog, "applications_disk");
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  int goOn = 0;
  EXPECT_EQ(offer(&goOn), 1003);
  EXPECT_EQ(goOn, 1);
  EXPECT_EQ(platform::test::opened().size(), 1u);
}

// It was being installed when the power failed, and begins where it stopped.
TEST_F(Applications, GoOnWithTheOneThatWasBrokenOff) {
  // Game is not part of the default selection, so its file can only come from the pending entry.
  leavePending("Game", 0x100);
  int goOn = 0;
  EXPECT_EQ(offer(&goOn), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Game\\Game.txt"), "Game");
}

TEST_F(Applications, GoOnAfterARestart) {
  // The pending entry takes the place of the default selection: Game is installed and Reader is
  // not. The key is gone afterwards, so the next run starts afresh.
  leavePending("Game", 1);
  int goOn = 0;
  EXPECT_EQ(offer(&goOn), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Game\\Game.txt"), "Game");
  EXPECT_EQ(readFile("C:\\Apps\\Reader\\Reader.txt"), "(missing)");
  EXPECT_FALSE(areAnyPending());
}

}  // namespace
