// Other ways through the wizard than the mouse's straight one.
#include <sys/stat.h>

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/host_environment.h"
#include "suite/basekit/suite_version.h"
#include "suite/installdata/installdata.h"
#include "tests/suite/enrollwiz/wizard.h"
#include "tests/support/other_program.h"

using namespace enrollwiz_test;

namespace {

using Ways = WizardTest;

constexpr char joel[] = "joel@quorvanta.example";
// The location that goes by this name exists only for the test of the dying program; saving and
// counting both find it by this name.
constexpr char tollFreeLocation[] = "Hotel";
// The dying program gets a class of its own, so that its progress object isn't taken for the one
// of the tests.
constexpr CLSID killedProgramsProgress = platform::guid("{2B1C5E5F-5B0E-4B57-9D5B-0F0B2E7D7C12}");

// From the menu to the summary, each page must put the focus where typing can go on. If one
// didn't, the keys that follow would land in the wrong field.
TEST_F(Ways, TheKeyboardIsEnough) {
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    pressLetter('N');
    EXPECT_TRUE(window.hasFocus(firstName));
    // Two tabs in a row pass over a field that is left empty, three pass over two. The Enter at
    // the end turns the page.
    Type("Joël\t\tMüller\t\t12 Peach Street\tAtlanta\tG\t30303\t\t\t4045550100\r");
    EXPECT_TRUE(window.hasFocus(userName));
    // The password has 8 characters, just the most allowed, though it would take 10 bytes in
    // UTF-8. It must be counted by letters and come back unchanged after the way back.
    Type("joel\t\tpêche12é");
    pressLetter('B');
    EXPECT_EQ(window.text(city), "Atlanta");
    Type("\r");
    EXPECT_EQ(window.text(password), "pêche12é");
    Type("\r");
    EXPECT_TRUE(window.hasFocus(products));
    // One step down leads from the first row to the plan HOURS5, which the space then ticks; the
    // server must have it at the end.
    pressKey(VK_DOWN);
    Type(" ");
    savePicture(window, "products-by-key");
    // The question about the payments is answered by its own key too, so that no step needs the
    // mouse.
    work(IDD_MESSAGE_BOX, [](const Window&) { pressKey('Y', alt); });
    Type("\r");
    Type("4000000000009995\t12/2037\r");
    EXPECT_TRUE(window.hasFocus(referral));
    Type("\r");
    EXPECT_TRUE(window.visible(summary));
    EXPECT_TRUE(window.hasFocus(ID_WIZNEXT));
    Type("\r");
  });
  EXPECT_EQ(runWizard(wizardAddProfile), 0);
  EXPECT_STREQ(CProfile::GetDefault(), joel);
  EXPECT_TRUE(IsAtServer("12 Peach Street"));
  EXPECT_TRUE(IsAtServer("HOURS5"));
}

TEST_F(Ways, CancelAsksAndLeadsBackToTheMenu) {
  SetSetupCfgProcessed(TRUE);
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    Choose(window, newMember);
    EXPECT_TRUE(window.visible(firstName));
    enterMember(window);
    Turn(window);
    EXPECT_TRUE(window.visible(userName));
    // The first round declines and must stay where it was; the second agrees and must come to the
    // menu, for in a first installation the wizard doesn't end there.
    for (const bool sure : {false, true}) {
      answerBox("You have not finished creating the account.", sure ? 0 : 1);
      window.end(IDCANCEL);
      // The change of page may still be waiting among the messages, so they are handled before
      // anything is looked at.
      pump();
      EXPECT_EQ(window.visible(newMember), sure);
    }
    answerBox("", 1);
    window.end(IDCANCEL);
  });
  EXPECT_EQ(runWizard(wizardFirstInstallation), S_FALSE);
}

TEST_F(Ways, AnOldAccountIsTakenOverAsSoonAsThereIsRoom) {
  constexpr char profiles[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
  constexpr char old[] = "zoe@quorvanta.example";
  // This is an account as the former suite kept it, under the current user. The wizard has to find
  // it there and make a profile of it.
  basekit::writeValue(HKEY_CURRENT_USER, "SOFTWARE\\Quorvanta Network\\OpenHarbour\\Accounts\\Zoe",
                      "EmailAddress", CString(old));
  CSetupData setup;
  setup.Init();
  setup.SetComponentInstalled("Quorvanta5", TRUE);  // else who cancels begins anew
  // The round without room comes first, for it shows that a failed attempt isn't taken for a
  // finished one: the next start must try again.
  for (const bool hasRoom : {false, true}) {
    // The last round leaves the key writable again.
    platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, profiles, !hasRoom);
    work(wizardDialog, [](const Window& window) {
      answerBox("", 1);
      window.end(IDCANCEL);
    });
    EXPECT_EQ(runWizard(wizardFirstInstallation), S_FALSE);
    EXPECT_EQ(isProfile(old), hasRoom);
  }
}

TEST_F(Ways, LinksOfTheFormerSuiteAreTakenOverButForItsOwn) {
  constexpr char toolBar[] = "SOFTWARE\\Quorvanta Network\\ToolBar";
  // Notes has arguments and a folder, Paper lacks both and must be taken all the same. The dialer
  // belongs to the former suite, so it is left out.
  constexpr const char* links[] = {"1,Notes,C:\\Tools\\notes.exe /x,C:\\Tools,0",
                                   "1,Dialer,C:\\OH\\OHDIAL.EXE,C:\\OH,0",
                                   "1",  // without a name and a place
                                   "1,Paper,C:\\Tools\\paper.exe"};
  // The entries get the names Link0 to Link3 in the order of the list.
  for (int i = 0; const char* const link : links)
    basekit::writeValue(HKEY_CURRENT_USER, toolBar, ("Link" + std::to_string(i++)).c_str(),
                        CString(link));
  CSetupData setup;
  setup.Init();
  setup.RefreshTokens();
  CString desktop;
  // The test can't go on without the path of the desktop, because the files below would be made
  // somewhere else.
  ASSERT_TRUE(setup.GetTokens()->Lookup("{DESKTOP}", desktop));
  CreateDirectoryPath(desktop);
  // One of these belongs to the suite and has to go, the other is the person's own and has to
  // stay.
  for (const char* const name : {"\\Connect to Quorvanta.lnk", "\\Garden.lnk"})
    RewriteFile(desktop + name, "x");

  const HMODULE library = LoadLibrary(dialtest::programFolder() + "\\enrollwiz.dll");
  // The function is fetched by its number, 3, and called at once.
  reinterpret_cast<decltype(&ReconfigOldOH)>(GetProcAddress(library, MAKEINTRESOURCE(3)))();
  std::vector<std::string> taken;
  // A directory is listed in no fixed order, which is why the names are compared without regard to
  // it.
  for (const auto& link : std::filesystem::directory_iterator(
           platform::hostPath((GetInstallDir() + "\\Toolbar").GetString())))
    taken.push_back(link.path().filename());
  EXPECT_THAT(taken, testing::UnorderedElementsAre("Notes.lnk", "Paper.lnk"));
  EXPECT_FALSE(FileExists(desktop + "\\Connect to Quorvanta.lnk"));
  EXPECT_TRUE(FileExists(desktop + "\\Garden.lnk"));
}

// Who closes the summary by its title bar must find the account, or would order it again.
TEST_F(Ways, AnAccountIsThereHoweverItsSummaryIsClosed) {
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    Choose(window, currentMember);
    window.type(userName, "joe");
    window.type(password, "secret");
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Sleep(600);
    // This is what the close button of the title bar sends. The account is finished at the
    // summary, so the result must be S_OK and not that of a cancel.
    SendMessage(window, WM_SYSCOMMAND, SC_CLOSE, 0);
  });
  EXPECT_EQ(runWizard(wizardAddProfile), S_OK);
  EXPECT_STREQ(CProfile::GetDefault(), "joe@quorvanta.example");
}

bool isTicked(const Window& window, int product) {
  // A list view keeps its check boxes as state images: 1 is empty and 2 is ticked, so only the
  // bits of the image are asked for and compared with 2.
  return SendMessage(window.control(products), LVM_GETITEMSTATE, static_cast<WPARAM>(product),
                     LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
}

TEST_F(Ways, OrderAndPaymentAreStillThereAfterARestart) {
  skipLocation();
  CProductList order;
  // The order is saved as if it had been chosen before the restart; the wizard must find its row
  // again in the list.
  CProductData hours("ITEM=HOURS5|NAME=5 hours plan|EXCLUSIVE=yes|TYPE=plan");
  order.Add(hours);
  order.Save();
  markDone({"$8", "$9", "$10", "$27"});
  CProfile profile;
  profile.SetSTR(CProfile::ABANo, "123456789", TRUE);
  profile.SetSTR(CProfile::BNo, "987654321", TRUE);
  // The bank account goes into the archive, and the payment page below has to be filled from
  // there.
  profile.SerializeEx(0);
  work(wizardDialog, [](const Window& window) {
    // With these steps marked as done, the wizard opens at the page after them. Going back shows
    // whether the earlier pages were filled as well.
    EXPECT_TRUE(window.visible(referral));
    Turn(window, ID_WIZBACK);
    EXPECT_TRUE(window.visible(routingNumber));
    EXPECT_EQ(window.text(bankAccount), "987654321");
    Turn(window, ID_WIZBACK);
    EXPECT_TRUE(window.visible(products));
    // Only the saved plan may be ticked, not the first row by default.
    EXPECT_FALSE(isTicked(window, 0));
    EXPECT_TRUE(isTicked(window, 1));
    answerBox("You have not finished creating the account.");
    window.end(IDCANCEL);
  });
  EXPECT_EQ(runWizard(wizardNewAccount), S_FALSE);
}

// --- A program that dies during the call ---

void saveTollFreeLocation() {
  // The new location takes over what Atlanta has, but not its ID, so that the two don't share one.
  CLocation location("Atlanta");
  location.m_entry.m_strName = tollFreeLocation;
  location.m_entry.m_dwPermanentLocationID = 0;
  location.m_entry.m_dwCountryID = 1;
  // For this area code a toll prefix is added during a call. Its presence therefore shows whether
  // a call has cleaned up after itself.
  location.m_entry.m_strAreaCode = "800";
  location.Save();
  location.SetDefault();
}

int countTollPrefixes() {
  return static_cast<int>(CLocation(tollFreeLocation).m_entry.m_arTollPrefixes.GetSize());
}

bool isLineFree() {
  RASCONN connection{};
  // RAS refuses the structure without its size. There is room for one connection only, but more of
  // them make the call fail, and that counts as not free too.
  connection.dwSize = sizeof connection;
  DWORD size = sizeof connection, count = 0;
  return RasEnumConnections(&connection, &size, &count) == 0 && count == 0;
}

// It is disabled so that a normal run passes over it; the test below starts it by name as a
// program of its own. It does without the fixture and so works with the state which that test has
// prepared.
TEST(Killed, DISABLED_Wizard) {
  const SkinnedProgram program("SK001.DLL");
  static const ClassEntry classes[] = {classEntry<ProgressObject>(killedProgramsProgress)};
  _Module.Init(classes, GetModuleHandle(nullptr));
  // The class is registered before its ID is made known, so that whoever looks for the progress
  // object finds it.
  _Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE);
  SetProgressCLSID(killedProgramsProgress);
  InitdialprefsDLL();
  work(wizardDialog, [](const Window& window) {
    // No answer is prepared for the lost connection, so the program gets no further than its call
    // and can be ended there.
    enterAll(window, "joel");
    Turn(window);
  });
  runWizard(wizardNewAccount);
}

TEST_F(Ways, AProgramThatDiesDuringItsCallLeavesNoSecondOrder) {
  const RegistrationServer server({"--fault", "cut@ORDER:0"});
  CallServer(server);
  skipLocation();
  saveTollFreeLocation();
  dialtest::endUnusedConnections(true);
  {
    // The other program runs only within these braces and is ended in the middle of its call when
    // the object goes.
    const OtherProgram other("Killed.DISABLED_Wizard");
    // The program may die only after the server has the order; otherwise there would be nothing
    // that could be ordered twice.
    EXPECT_TRUE(dialtest::waitFor([&] { return IsAtServer("12 Peach Street"); }));
    EXPECT_EQ(countTollPrefixes(), 1);
  }
  EXPECT_TRUE(dialtest::waitFor(isLineFree)) << "nobody uses it any more";
  dialtest::endUnusedConnections(false);
  // The dying program had named its own class, which is gone with it, so the tests' class is named
  // again.
  SetProgressCLSID(subscribersProgressClass);
  EXPECT_FALSE(isAnywhere("4000000000009995"));
  EXPECT_FALSE(isAnywhere("peach12"));
  answerLocationWizard();
  work(wizardDialog, [](const Window& window) {
    // The prefix left by the dead program must be gone as soon as the wizard opens, before it
    // makes a call of its own.
    EXPECT_EQ(countTollPrefixes(), 0);
    // After the crash everything is typed anew, and yet the server must end up with one order, as
    // the count below shows.
    enterAll(window, "joel");
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardNewAccount), 0);
  EXPECT_STREQ(CProfile::GetDefault(), joel);
  EXPECT_EQ(CountAtServer("12 Peach Street"), 1);
  EXPECT_EQ(countTollPrefixes(), 0);
}

// --- The summary ---

// Stands for the host's printing.
class Paper {
 public:
  Paper() {
    std::filesystem::create_directories(folder);
    writeScript("lpstat", "echo 'system default destination: Kitchen'");
    // The loop does nothing but leave the last argument in "last". That is the file to print, and
    // its copy becomes the page.
    writeScript("lp", "for last; do :; done; cp \"$last\" '" + folder + "/page'");
    // The folder comes first in the path, so that these scripts are found before the host's own
    // programs of the same names.
    platform::setHostVariable("PATH", folder + ":" + getenv("PATH"));
  }
  // The text is empty as long as nothing has been printed, because the file can't be opened then.
  std::string text() const {
    std::ifstream page(folder + "/page");
    return {std::istreambuf_iterator<char>(page), {}};
  }

 private:
  void writeScript(const std::string& name, const std::string& command) const {
    std::ofstream(folder + "/" + name) << "#!/bin/sh\n" << command << "\n";
    // Without the right to execute them the scripts would be passed over in the search.
    chmod((folder + "/" + name).c_str(), 0755);
  }
  const std::string folder = platform::hostPath("C:\\") + "/paper";
};

TEST_F(Ways, TheSummaryIsPrintedAndSaved) {
  const Paper paper;
  skipLocation();
  const CString temporary = [] {
    CString folder;
    GetWindowsTempDir(folder);
    return folder;
  }();
  // The name the printed summary would take in the temporary folder is occupied. The wizard has to
  // use another one, remove it after printing and leave this file as it was.
  RewriteFile(temporary + "\\joe.TXT", "somebody's own");
  work(wizardDialog, [&](const Window& window) {
    window.type(userName, "joe");
    window.type(password, "secret");
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    answerBox("Account summary has been sent to the printer.");
    window.press(printSummary);
    // The copy is read after the button has been pressed, and by then the printing must be done.
    EXPECT_THAT(paper.text(), HasSubstr("joe@quorvanta.example"));
    EXPECT_FALSE(FileExists(temporary + "\\joe01.TXT"));
    EXPECT_STREQ(readFileContent(temporary + "\\joe.TXT"), "somebody's own");
    answer("Save Account Summary", [](HWND dialog) {
      // edt1 is the field for the file's name in the common dialog of Windows.
      SetDlgItemText(dialog, edt1, "C:\\summary.txt");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    window.press(saveSummary);
    EXPECT_THAT(readFileContent("C:\\summary.txt").GetString(), HasSubstr("joe@quorvanta.example"));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardRetrieve), 0);
}

// The password was changed on another computer.
TEST_F(Ways, AnAccountIsFetchedAnewFromWhereItIs) {
  CLocation atlanta("Atlanta");
  CLocation::Numbers numbers;
  atlanta.GetPhoneNumbers(numbers);
  // Atlanta keeps one number to call, and the wizard must be content with this location as it is.
  numbers.SetSize(1);
  atlanta.SetPhoneNumbers(numbers);
  ASSERT_EQ(atlanta.Save(), 0);
  work(wizardDialog, [](const Window& window) {
    EXPECT_TRUE(window.hasFocus(userName)) << "nobody asks where the computer is";
    EXPECT_EQ(window.text(userName), "ann");
    // Nothing is typed before the page is turned: what the profile supplies has to be enough.
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardRetrieve, account), 0);
  EXPECT_STREQ(CLocation::GetDefault(), "Atlanta");
}

// --- For those who try the wizard out ---

void clickTwice(const Window& window, int modifier) {
  // The double click must go to the page itself and not to the wizard's frame, so the page is
  // found as the parent of one of its fields.
  CWnd* const page = CWnd::FromHandle(window.control(userName))->GetParent();
  SendMessage(*page, WM_RBUTTONDBLCLK, static_cast<WPARAM>(MK_RBUTTON | modifier), 0);
}

TEST_F(Ways, NothingIsCalledWhenTheWizardIsTriedOut) {
  // With Ctrl the double click offers the demo mode, without it only the dialing is left out.
  // Either way the summary must be reached without a call.
  for (const auto& [question, modifier, name] :
       {std::tuple("Do you want to enter demo mode?", int{MK_CONTROL}, "joel"),
        {"Do you want to bypass dialing?", 0, "sue"}}) {
    skipLocation();
    work(wizardDialog, [=](const Window& window) {
      answerBox(question);
      clickTwice(window, modifier);
      window.type(userName, name);
      window.type(password, "secret");
      Turn(window);
      EXPECT_TRUE(window.visible(summary));
      Turn(window);
    });
    EXPECT_EQ(runWizard(wizardRetrieve), 0);
  }
  EXPECT_TRUE(isProfile(joel));
  // Without a call no server has confirmed the account, so it has to stay marked.
  EXPECT_TRUE(CProfile("sue@quorvanta.example").GetBOOL(CProfile::Dirty));
  EXPECT_TRUE(server_.session(1).empty());
}

TEST_F(Ways, AnInstalledSuiteIsReinstalledOnlyWhenThePersonWantsIt) {
  constexpr char component[] = "Quorvanta5";
  CSetupData setup;
  setup.Init();
  setup.SetComponentInstalled(component, TRUE);
  // The noted version is that of this suite, so the menu offers to install it again.
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::suiteKey, "Version", CString(suiteVersion));
  // The refusal has to come first, because agreeing takes away the mark of the installed
  // component, and the other round needs it.
  for (const bool wanted : {false, true}) {
    work(wizardDialog, [=](const Window& window) {
      window.check("menu-reinstall");
      answerBox("Would you like to reinstall it?", wanted ? 0 : 1);
      Choose(window, reinstall);
    });
    EXPECT_EQ(runWizard(wizardFirstInstallation), wanted ? S_OK : S_FALSE);
    // The setup program notes that it is there again.
    EXPECT_EQ(CSetupData::IsComponentInstalled(component), !wanted);
    // The account must outlast both answers.
    EXPECT_TRUE(isProfile(account));
  }
}

TEST_F(Ways, AMailboxIsOrderedThoughTheProductsWereNeverFetched) {
  work(wizardDialog, [](const Window& window) {
    window.type(userName, "ann");
    window.type(currentPassword, "p:a%ss|w@rd/1=2");
    window.type(mailboxName, "zoe");
    window.type(password, "zoe1234");
    Turn(window);
    enterMember(window);
    Turn(window);
    // The list can't come from an earlier call, so the wizard has to fetch it before this page is
    // shown.
    EXPECT_GT(window.rows(products), 1);
    // The way back and forth must neither lose the member's data nor get in the way of the order.
    Turn(window, ID_WIZBACK);
    EXPECT_EQ(window.text(city), "Atlanta");
    Turn(window);
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardNewMailbox), 0);
  EXPECT_TRUE(IsAtServer("\"zoe\""));
}

}  // namespace
