// A subscriber gets a second computer: setup brings the suite, its wizard fetches the account, and
// new mail comes there.
#include "suite/dialprefs/resource.h"
#include "tests/journeys/desk.h"
#include "tests/support/other_program.h"
#include "tests/support/scratch_folder.h"

using namespace journey;

namespace {

// The settings library has other controls of these names.
enum WizardControl : int {
  licenseText = 649,
  destination = 675,
  currentMember = 660,
  userName = 782,
  password = 973,
  summary = 755,
};

// The outer test sets these variables, and the disabled test reads them in another process, where
// the provider object doesn't exist.
constexpr char services[] = "QUORVANTA_TEST_SERVICES", serverKey[] = "QUORVANTA_TEST_SERVER_KEY";

}  // namespace

// The part that happens there.
TEST(SecondComputer, DISABLED_GetsTheSuiteAndTheAccount) {
  platform::setLinePace(0);
  const std::string registration = getenv(services);
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServer", CString("127.0.0.1"));
  // The port is what follows the first colon: a place that ends in ":8080" gives 8080.
  basekit::writeValue(
      HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltPortNumber",
      static_cast<DWORD>(std::stoi(registration.substr(registration.find(':') + 1))));
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServerKey",
                      CString(getenv(serverKey)));
  ASSERT_EQ(Program(setup_test::ownFolder() + "\\insert.exe").exitCode(), 0u);
  const Program setup("D:\\Setup.exe");
  answer("Press OK to begin installing", firstButton);
  const Window wizard = dialogWith(licenseText);
  wizard.turnTo(destination);
  wizard.turnTo(currentMember);
  // A click may come too early to have an effect. The wizard being disabled, as the owner of a
  // modal dialog is, shows that one has worked; otherwise the next click follows after two
  // seconds.
  EXPECT_TRUE(waitFor([&] {
    if (const auto button = wizard.control(currentMember)) person::clicks(center(button->handle));
    return waitFor([&] { return !IsWindowEnabled(wizard); }, std::chrono::seconds(2));
  }));

  const Window location = dialogWith(IDC_HOME);
  location.turnTo(IDC_DEVICES);
  location.turnTo(IDC_LOCAL_NUMBER);
  location.type(IDC_AREA_CODE, "404");
  location.type(IDC_LOCAL_EXCHANGE, "555");
  location.type(IDC_LOCAL_NUMBER, "0100");
  location.turnTo(IDC_TOUCH_TONE);
  location.turnAwayFrom(IDC_TOUCH_TONE);
  // The provider's numbers have come.
  const Window numbers = dialogWith(IDC_ADD_NUMBER);
  numbers.press(IDC_ADD_NUMBER);
  constexpr char oneNumber[] = "You've only selected one number";
  // The warning keeps the page from turning, so the turning goes on until the warning is seen and
  // not until another page is.
  numbers.turnUntil([&] { return dialogSaying(oneNumber).has_value(); });
  answer(oneNumber, firstButton);
  numbers.turnAwayFrom(IDC_ADD_NUMBER);

  wizard.type(userName, "joe");
  wizard.type(password, "secret");
  wizard.turnTo(summary);
  wizard.turnAwayFrom(summary);
  answer("your default Internet software", firstButton);
  answer("start surfing the net now", firstButton);
  readsMail(pressSignOn("secret"), "Monday");
  setup_test::cutPower();
}

// Adds nothing to Computer; it gives the test a suite name of its own.
class Moving : public Computer {};

TEST_F(Moving, ToASecondComputerBringsTheMailThere) {
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  provider.deliver("joe", "ann", "Sunday", "Will you come?");
  readsMail(signOn(), "Sunday");
  setup_test::cutPower();
  // Delivered after the last reading on this computer, so that Monday is news to the second one.
  provider.deliver("joe", "ann", "Monday", "Was it nice?");

  const ScratchFolder folder("second");
  // Both variables must be set before the other program starts, because it reads them with getenv.
  SetEnvironmentVariable(services, provider.placeOf("REGISTRATION").c_str());
  SetEnvironmentVariable(serverKey, provider.placeOf("REGISTRATION_KEY").c_str());
  // The DISABLED_ prefix keeps the inner test out of ordinary runs, and here it is asked for by
  // name. Expectations that fail there come back as an exit code other than 0.
  EXPECT_EQ(OtherProgram("SecondComputer.DISABLED_GetsTheSuiteAndTheAccount", folder).end(), 0);
}
