// A person at the registration wizard.
#pragma once

#include "platform/kernel/processes/pace.h"
#include "suite/interfaces/enrollwiz.h"
#include "tests/suite/dialprefs/subscriber.h"

namespace enrollwiz_test {

using namespace dialprefs_test;

inline constexpr char longestName[] = "wwwwwwwwwwwwwwwwwwww";

// The wizard's controls; the settings library has others of these names.
enum WizardControl : int {
  wizardDialog = 600,
  serverMessageDialog = 799,
  newMember = 658,
  currentMember = 660,
  firstName = 768,
  lastName = 769,
  address = 770,
  city = 771,
  state = 772,
  zip = 773,
  eveningPhone = 779,
  userName = 782,
  password = 973,
  currentPassword = 972,
  emailPreview = 789,
  domain = 682,
  products = 791,
  cardNumber = 672,
  cardExpiry = 684,
  checkDebit = 1416,
  routingNumber = 1422,
  bankAccount = 1421,
  referral = 815,
  registrationNumber = 1410,
  summary = 755,
  changeAccess = 726,
  changePayment = 727,
  changeMember = 729,
  correctedName = 718,
  correction1 = 718,
  correction2 = 720,
  correction3 = 722,
  dialErrorDialog = 616,
  welcomeText = 656,
  licenseText = 649,
  destination = 675,
  mailboxName = 785,
  newUserName = 783,
  reinstall = 662,
  saveSummary = 985,
  printSummary = 749,
};

// Every file of the computer: nothing may hold a card's number or a password.
inline bool isAnywhere(const std::string& secret) {
  const char* const home = getenv("HOME");
  for (const auto& entry : std::filesystem::recursive_directory_iterator(home)) {
    if (!entry.is_regular_file()) continue;
    std::ifstream file(entry.path(), std::ios::binary);
    const std::string bytes((std::istreambuf_iterator<char>(file)), {});
    if (bytes.find(secret) != bytes.npos) return true;
  }
  return false;
}

inline void Turn(const Window& window, int button = ID_WIZNEXT) {
  Sleep(600);  // pages can't be turned faster
  window.press(button);
}
inline void Choose(const Window& menu, int button) {
  Sleep(600);
  menu.press(button);
}
// Keys as the program's own loop takes them.
inline void pumpKeys() {
  MSG next;
  while (PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE)) AfxGetThread()->PumpMessage();
}
// What a person types, with "\t" between the fields and "\r" for Enter.
inline void Type(const std::string& text) {
  Sleep(600);
  std::string part;
  for (const char character : text) {
    part += character;
    if (character != '\t' && character != '\r') continue;
    type(std::exchange(part, {}));
    pumpKeys();  // what follows is for another field
  }
  type(part);
  pumpKeys();
}
inline void pressLetter(char letter) {
  Sleep(600);
  pressKey(letter, alt);
  pumpKeys();
}

// Where the person is; the numbers come from the provider's new list.
inline void answerLocationWizard() {
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    for (int page = 0; page < 5 && !window.visible(IDC_AREA_CODE); ++page) Turn(window);
    window.type(IDC_AREA_CODE, "404");
    window.type(IDC_LOCAL_EXCHANGE, "555");
    window.type(IDC_LOCAL_NUMBER, "0100");
    Turn(window);
    Turn(window);
  });
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    window.select(IDC_AVAILABLE, 0);
    window.press(IDC_ADD_NUMBER);
    window.press(IDC_ADD_NUMBER);
    Turn(window);
  });
}
// As after a restart of the computer: these steps are done.
inline void markDone(std::initializer_list<const char*> steps, bool endedWell = true) {
  constexpr char key[] = "SOFTWARE\\Quorvanta Network\\5.0\\SetupStatus";
  for (const char* const step : steps)
    basekit::writeValue(HKEY_LOCAL_MACHINE, key, step, DWORD{TRUE});
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "NormalTermination", DWORD{endedWell});
}
// The computer has its location and the provider's lists.
inline void skipLocation() {
  markDone({"$25", "$12"});
  RewriteFile(CString(installFolder) + "\\products.txt",
              "ITEM=MONTHLY|NAME=Monthly plan|RECURRING=19.95|EXCLUSIVE=yes|DEFAULT=yes|TYPE=plan|"
              "DESCRIPTION=Unlimited access\r\n"
              "ITEM=HOURS5|NAME=5 hours plan|RECURRING=4.95|EXCLUSIVE=yes|TYPE=plan\r\n");
}

inline void enterMember(const Window& window) {
  window.type(firstName, "Joël");
  window.type(lastName, "Müller");
  window.type(address, "12 Peach Street");
  window.type(city, "Atlanta");
  window.choose(state, "GA");
  window.type(zip, "30303");
  SetFocus(window.control(eveningPhone));
  type("4045550100");
  pump();
}
// From the member page to the referral page.
inline void enterAll(const Window& window, const char* name,
                     const char* card = "4000000000009995") {
  enterMember(window);
  Turn(window);
  window.type(userName, name);
  window.type(password, "peach12");
  Turn(window);
  Turn(window);
  window.type(cardNumber, card);
  window.type(cardExpiry, "12/2037");
  answerBox("Do you authorize these payments?");
  Turn(window);
  EXPECT_TRUE(window.visible(referral));
}

inline LONG runWizard(int mode, const char* profile = nullptr) {
  const HMODULE library = LoadLibrary(dialtest::programFolder() + "\\enrollwiz.dll");
  const auto create =
      reinterpret_cast<decltype(&CreateProfile)>(GetProcAddress(library, MAKEINTRESOURCE(1)));
  return create ? create(mode, nullptr, FALSE, profile) : -100;
}

class WizardTest : public SubscriberTest {
 protected:
  WizardTest() {
    platform::hurryTime(20);
    setPatience(std::chrono::seconds(60));
    // Without a browser nobody asks whether it is to be set up.
    basekit::deleteValue(HKEY_LOCAL_MACHINE, "Software\\Microsoft\\Internet Explorer", "Version");
    dialtest::setSetting("", "AltRegUserName", CString("guest"));
    dialtest::setSetting("", "AltRegPassword", CString("guest"));
    CopyFile(dialtest::programFolder() + "\\SrvcUrls.txt",
             CString(installFolder) + "\\SrvcUrls.txt", FALSE);
  }
  static void CallServer(const RegistrationServer& server) {
    dialtest::setSetting("", "AltPortNumber", DWORD{server.port()});
  }
  bool IsAtServer(const char* text) const { return CountAtServer(text) > 0; }
  int CountAtServer(const std::string& text) const {
    const std::string accounts = server_.fileText("accounts.json");
    int count = 0;
    for (std::size_t at = accounts.find(text); at != accounts.npos;
         at = accounts.find(text, at + 1))
      ++count;
    return count;
  }
};

}  // namespace enrollwiz_test
