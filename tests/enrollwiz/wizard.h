// A person at the registration wizard.
#pragma once

#include "platform/kernel/processes/pace.h"
#include "suite/enrollwiz/enrollwiz.h"
#include "tests/dialprefs/subscriber.h"

namespace enrollwiz_test {

using namespace dialprefs_test;

// The wizard's controls; the settings library has others of these names.
enum WizardControl : int {
  // Declared in this namespace, these are found before the names that the using directive above
  // brings in.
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
};

// Plays the person who fills in the wizard: the static methods press and type in an open window,
// Run opens the wizard, and IsAtServer looks for a text among the accounts that reached the
// server.
class WizardTest : public SubscriberTest {
 protected:
  WizardTest() {
    platform::hurryTime(20);
    setPatience(std::chrono::seconds(60));
    dialtest::setSetting("", "AltRegUserName", CString("guest"));
    dialtest::setSetting("", "AltRegPassword", CString("guest"));
    // The last argument, FALSE, lets the copy replace a file that is already there.
    CopyFile(dialtest::programFolder() + "\\SrvcUrls.txt",
             CString(installFolder) + "\\SrvcUrls.txt", FALSE);
  }
  static void Turn(const Window& window, int button = ID_WIZNEXT) {
    Sleep(600);  // pages can't be turned faster
    window.press(button);
  }
  static void Choose(const Window& menu, int button) {
    Sleep(600);
    menu.press(button);
  }
  // Where the person is; the numbers come from the provider's new list.
  static void AnswerLocationWizard() {
    // The location wizard is prepared for twice, in the order of its openings: first the area code
    // and number are entered, then two phone numbers are added.
    work(IDD_LOCATION_WIZARD, [](const Window& window) {
      Turn(window);
      Turn(window);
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
  static void EnterMember(const Window& window) {
    // One byte for each accented letter, as in Windows-1252. The l after \xEB is no hex digit, so
    // the escape ends there.
    window.type(firstName, "Jo\xEBl");
    window.type(lastName, "M\xFCller");
    window.type(address, "12 Peach Street");
    window.type(city, "Atlanta");
    window.choose(state, "GA");
    window.type(zip, "30303");
    // Typed key by key, so that the field's own handling of keys takes part; pump lets it finish.
    SetFocus(window.control(eveningPhone));
    type("4045550100");
    pump();
  }
  bool IsAtServer(const char* text) const {
    return server_.fileText("accounts.json").find(text) != std::string::npos;
  }
  LONG Run(int mode, const char* profile = nullptr) {
    const HMODULE library = LoadLibrary(dialtest::programFolder() + "\\enrollwiz.dll");
    // The function is found by its ordinal, 1, instead of its name.
    const auto create =
        reinterpret_cast<decltype(&CreateProfile)>(GetProcAddress(library, MAKEINTRESOURCE(1)));
    // -100 comes back when the library has no such export.
    return create ? create(mode, nullptr, FALSE, profile) : -100;
  }
};

}  // namespace enrollwiz_test
