// Applications of a medium, installed by default or after a restart.
#include "suite/interfaces/wizard_messages.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/skinframe.h"
#include "tests/stagerun/support.h"
#include "tests/support/dialog_layout.h"
#include "tests/windows/test_window.h"

namespace {

using Offer = int(HWND, void*, int*, int, BOOL, BOOL);

void addApplication(std::string& script, const std::string& name, const std::string& settings) {
  const std::string file = "C:\\cd\\" + name;
  writeFile((file + ".txt").c_str(), name);
  writeFile((file + ".CFG").c_str(), "[Misc Values]\r\nUniqueName=" + name + "\r\nTitle=" + name +
                                         " 1.0\r\nPromptForDest=0\r\nDefInstallDir=C:\\Apps\\" +
                                         name + "\r\n[Files]\r\n" + name + ".txt=CD,5,C:\\Apps\\" +
                                         name + ",C:\\cd\r\n");
  script += "[" + name + "]\r\nVerify=" + file + ".txt\r\nDisplayName=" + name +
            "\r\nScript=" + file + ".CFG\r\n" + settings;
}

class Applications : public testing::Test {
 protected:
  Applications() {
    platform::hurryTime(100);
    std::string sections;
    addApplication(sections, "Reader",
                   "CheckState=1\r\nVisible=1\r\nDescription=Shows books and letters as they were "
                   "printed.\r\n");
    addApplication(sections, "Game", "CheckState=0\r\nVisible=1\r\n");
    addApplication(sections, "Fonts", "CheckState=0\r\nVisible=0\r\n");
    writeFile("C:\\cd\\Access\\IAPPS.CFG", "[Capsules]\r\nReader\r\nGame\r\nFonts\r\n" + sections);
    CSetupData().SetSourceDir("C:\\cd");
  }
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
    Create(1);
    tabs.Init(this, 100, CETabCtrl::wizard);
    bar.Init(this, 101, 0);
    for (const int id : {ID_WIZBACK, ID_WIZNEXT, int{IDCANCEL}, int{IDHELP}})
      bar.AddButton(static_cast<UINT>(id), FALSE);
    ShowWindow(SW_SHOW);
  }
  ~Wizard() override { DestroyWindow(); }

  CETabCtrl tabs;
  CEButtonBar bar;

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_WIZARD_ADDPAGE:
        return tabs.AddPage(reinterpret_cast<CETabPage*>(wParam), "");
      case WM_WIZARD_ACTIVATEPAGE:
        return tabs.ActivatePage(static_cast<int>(wParam));
      case WM_WIZARDBUTTONSCHANGED:
        return bar.m_hWnd ? bar.ArrangeButtons() : 0;
      default:
        return CEDialog::WindowProc(message, wParam, lParam);
    }
  }
};

TEST_F(Applications, InstallsTheDefaultSelection) {
  int goOn = 0;
  EXPECT_EQ(offer(&goOn), 0);
  EXPECT_EQ(goOn, 1);
  EXPECT_EQ(readFile("C:\\Apps\\Reader\\Reader.txt"), "Reader");
  EXPECT_EQ(readFile("C:\\Apps\\Fonts\\Fonts.txt"), "Fonts");
  EXPECT_EQ(readFile("C:\\Apps\\Game\\Game.txt"), "(missing)");
}

TEST_F(Applications, AreChosenOnAPageOfTheWizard) {
  CWinApp program("Setup");
  InitGuiDLL();
  ASSERT_TRUE(InitGuiData("SK001.DLL", themeBesideProgram, FALSE));
  CSetupData().SetMajorStatus(1);
  Wizard wizard;
  int goOn = 1;
  EXPECT_EQ(offer(&goOn, wizard), 0);
  EXPECT_EQ(goOn, 0);
  platform::test::pump();
  CETabPage* const page = wizard.tabs.GetPage(0);
  ASSERT_TRUE(page);
  savePicture(wizard, "applications");
  EXPECT_THAT(layoutFaults(wizard), testing::IsEmpty());
  EXPECT_TRUE(page->OnWizardNext());
  EXPECT_EQ(readFile("C:\\Apps\\Reader\\Reader.txt"), "Reader");
  EXPECT_EQ(readFile("C:\\Apps\\Fonts\\Fonts.txt"), "Fonts");
  EXPECT_EQ(readFile("C:\\Apps\\Game\\Game.txt"), "(missing)");
}

TEST_F(Applications, GoesOnAfterARestart) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\Quorvanta Network\\5.0\\Components\\IAppStatus");
  registry.SetValue("Game", 1);
  int goOn = 0;
  EXPECT_EQ(offer(&goOn), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Game\\Game.txt"), "Game");
  EXPECT_EQ(readFile("C:\\Apps\\Reader\\Reader.txt"), "(missing)");
  EXPECT_FALSE(registry.OpenKey("SOFTWARE\\Quorvanta Network\\5.0\\Components\\IAppStatus"));
}

}  // namespace
