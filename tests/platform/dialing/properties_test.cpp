/*
 * Works the dialogs for dialing and modems as a person would and compares what they leave behind.
 * A test puts registry values or a device list in place, gives test::answer a function for the
 * dialog with a certain title, and then makes the call that opens this dialog. The function runs
 * while that call is still waiting, so it checks what the dialog shows, and the lines after the
 * call check what was stored. These later checks go through lineTranslateAddress, devices() or
 * modemSettings() and thus don't depend on the dialog. Registry and device list lie outside the
 * tests, so what one of them writes isn't taken back here.
 */
#include <gmock/gmock.h>

#include "platform/registry/registry.h"
#include "platform/telephony/devices.h"
#include "platform/telephony/modem/modem_settings.h"
#include "platform/telephony/properties/resource.h"
#include "platform/telephony/tapi.h"
#include "platform/windows/manager/test.h"
#include "tests/support/dialog_layout.h"

namespace {

constexpr char home[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations\\Location1";

// Creates the key if it is missing and opens it otherwise, so the order of the calls for one path
// doesn't matter. The ASSERT leaves just this helper: after a failure the test goes on without the
// value.
void set(LPCSTR path, LPCSTR name, const std::string& text) {
  HKEY key;
  ASSERT_EQ(RegCreateKey(HKEY_LOCAL_MACHINE, path, &key), 0);
  // The size of a REG_SZ counts the closing zero, hence one more than the length: "404" is stored
  // as 4 bytes.
  RegSetValueEx(key, name, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                static_cast<DWORD>(text.size() + 1));
  RegCloseKey(key);
}

void set(LPCSTR path, LPCSTR name, DWORD number) {
  HKEY key;
  ASSERT_EQ(RegCreateKey(HKEY_LOCAL_MACHINE, path, &key), 0);
  RegSetValueEx(key, name, 0, REG_DWORD, reinterpret_cast<const BYTE*>(&number), sizeof number);
  RegCloseKey(key);
}

// The buffer starts empty and takes 199 characters at most, so a longer text comes back cut.
std::string textOf(HWND dialog, int control) {
  char text[200] = "";
  GetDlgItemText(dialog, control, text, sizeof text);
  return text;
}

// Returns what would really be dialed for one fixed number, according to the settings stored at
// that moment. Both tests of the dialing dialog use it to see what OK or Cancel has left behind.
std::string translated(HLINEAPP application) {
  // The structure has a variable size: its strings lie behind the fixed fields in the same buffer.
  // The bytes are aligned because they are used as a structure of numbers.
  alignas(8) std::array<char, 400> buffer{};
  auto* const output = reinterpret_cast<LINETRANSLATEOUTPUT*>(buffer.data());
  // The callee learns from this field how much room there is, so it must be filled in before the
  // call.
  output->dwTotalSize = buffer.size();
  EXPECT_EQ(lineTranslateAddress(application, 0, TAPI_CURRENT_VERSION, "+1 (404) 555-1212", 0,
                                 LINETRANSLATEOPTION_CANCELCALLWAITING, output),
            0);
  // The offset counts bytes from the start of the structure, not from the end of its fixed part.
  return buffer.data() + output->dwDialableStringOffset;
}

TEST(DialingProperties, ShowAndChangeTheCurrentLocation) {
  HLINEAPP application = 0;
  ASSERT_EQ(lineInitialize(&application, HINSTANCE(), nullptr, nullptr, nullptr), 0);
  // This has to come before the first set(): with no location stored, the dialog can't open and
  // the call reports it.
  EXPECT_EQ(lineTranslateDialog(application, 0, TAPI_CURRENT_VERSION, HWND(), ""),
            LINEERR_INIFILECORRUPT);
  set(home, "Name", "Home");
  set(home, "AreaCode", "404");
  set(home, "ID", DWORD(1));
  set(home, "Country", DWORD(1));
  set(home, "Flags", LINELOCATIONOPTION_TONEDIAL);
  set("Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations", "CurrentID", DWORD(1));

  platform::test::answer("Dialing Properties", [](HWND dialog) {
    // The number handed to the dialog is in area 404, and so is the location. Country and area
    // code are therefore left out, and 555-1212 remains.
    EXPECT_EQ(textOf(dialog, IDC_AREA_CODE), "404");
    EXPECT_EQ(textOf(dialog, IDC_DIALED), "555-1212");
    SetDlgItemText(dialog, IDC_OUTSIDE_ACCESS, "9,");
    SetDlgItemText(dialog, IDC_CALL_WAITING_CODE, "*70,");
    platform::test::click(GetDlgItem(dialog, IDC_CANCEL_CALL_WAITING));
    platform::test::click(GetDlgItem(dialog, IDC_PULSE));
    // The texts depend on the clicks having been handled, so messages are pumped until the last
    // click shows its effect.
    platform::test::pumpUntil([dialog] { return IsDlgButtonChecked(dialog, IDC_PULSE) != 0; });
    // Call waiting comes first, then the outside line, then the number: "*70," and "9," and
    // "555-1212", with spaces between them for the reader.
    EXPECT_EQ(textOf(dialog, IDC_DIALED), "*70, 9, 555-1212");
    if (const char* file = getenv("DIALING_SCREENSHOT"))
      platform::test::saveScreenshot(dialog, file);
    // Posted, not sent, so that this function has returned before the dialog closes.
    PostMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_EQ(lineTranslateDialog(application, 0, TAPI_CURRENT_VERSION, HWND(), "+1 (404) 555-1212"),
            0);
  // P is pulse dialing, as chosen above. The spaces and the hyphen of the dialog's text are gone,
  // while the commas stay, since they are pauses for the modem.
  EXPECT_EQ(translated(application), "P*70,9,5551212");

  platform::test::answer("Dialing Properties", [](HWND dialog) {
    // The emptied field would drop the "9,", but Cancel must throw the change away, so the
    // translation below is the same as before.
    SetDlgItemText(dialog, IDC_OUTSIDE_ACCESS, "");
    PostMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  EXPECT_EQ(lineTranslateDialog(application, 0, TAPI_CURRENT_VERSION, HWND(), nullptr), 0);
  EXPECT_EQ(translated(application), "P*70,9,5551212");
  EXPECT_EQ(lineShutdown(application), 0);
}

// A program stored the wish as a rule, too.
TEST(DialingProperties, TakeBackThatTheAreaCodeIsAlwaysDialed) {
  HLINEAPP application = 0;
  ASSERT_EQ(lineInitialize(&application, HINSTANCE(), nullptr, nullptr, nullptr), 0);
  const std::string rule = std::string(home) + "\\AreaCodeRules\\Rule0";
  set(home, "Name", "Home");
  set(home, "AreaCode", "404");
  set(home, "ID", DWORD(1));
  set(home, "Country", DWORD(1));
  set(home, "Flags", LINELOCATIONOPTION_TONEDIAL | LINELOCATIONOPTION_ALWAYSAREACODE);
  set(rule.c_str(), "AreaCodeToCall", "404");
  set(rule.c_str(), "Flags", DWORD(3));
  set("Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations", "CurrentID", DWORD(1));
  platform::test::answer("Dialing Properties", [](HWND dialog) {
    const std::string before = textOf(dialog, IDC_DIALED);
    // Flag and rule are both in force at first, so the local number isn't shown bare.
    EXPECT_NE(before, "555-1212");
    platform::test::click(GetDlgItem(dialog, IDC_ALWAYS_AREA_CODE));
    // Waits for any change, not for the right text, so that a wrong result is reported by the next
    // line with the text that was found.
    platform::test::pumpUntil([&] { return textOf(dialog, IDC_DIALED) != before; });
    EXPECT_EQ(textOf(dialog, IDC_DIALED), "555-1212");
    PostMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_EQ(lineTranslateDialog(application, 0, TAPI_CURRENT_VERSION, HWND(), "+1 (404) 555-1212"),
            0);
  // T is tone dialing, from the flag that must survive the click. No 404 is left in front, though
  // a rule had asked for it too.
  EXPECT_EQ(translated(application), "T5551212");
  EXPECT_EQ(lineShutdown(application), 0);
}

// Keeps the order of devices(), which the tests compare as well.
std::vector<std::string> modems() {
  std::vector<std::string> names;
  for (const platform::Device& device : platform::devices())
    if (device.kind == platform::DeviceKind::modem) names.push_back(device.name);
  return names;
}

TEST(ModemProperties, AddAndRemoveModems) {
  platform::setDevices({{.kind = platform::DeviceKind::networkCard, .name = "Card"},
                        {.kind = platform::DeviceKind::modem, .name = "Old"}});
  platform::test::answer("Modem Properties", [](HWND dialog) {
    // Nothing has been typed yet, and a modem without a name can't be added.
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_ADD_MODEM)));
    // Takes out "Old", the only modem. With none left there is nothing to remove, and the button
    // goes grey.
    SendMessage(dialog, WM_COMMAND, IDC_REMOVE_MODEM, 0);
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_REMOVE_MODEM)));
    SetDlgItemText(dialog, IDC_NEW_MODEM, " New = fast ");
    SendMessage(dialog, WM_COMMAND, IDC_ADD_MODEM, 0);
    // Differs from the network card "Card" in case alone. A name must be unique among devices of
    // all kinds, not just among modems.
    SetDlgItemText(dialog, IDC_NEW_MODEM, "card");
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_ADD_MODEM)));
    // Typed but never added by the button: OK takes a name that is still in the field.
    SetDlgItemText(dialog, IDC_NEW_MODEM, "Spare");
    if (const char* file = getenv("DIALING_SCREENSHOT"))
      platform::test::saveScreenshot(dialog, file);
    PostMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_TRUE(platform::showModemProperties(HWND()));
  // " New = fast " loses its outer spaces and the equals sign. The two spaces that stood around
  // the sign remain.
  EXPECT_THAT(modems(), testing::ElementsAre("New  fast", "Spare"));
  // The card is untouched: one card and two modems.
  EXPECT_EQ(platform::devices().size(), 3u);

  platform::test::answer("Modem Properties", [](HWND dialog) {
    SendMessage(dialog, WM_COMMAND, IDC_REMOVE_MODEM, 0);
    PostMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  // Cancel brings back the modem removed in the dialog, and the call says that nothing was
  // accepted.
  EXPECT_FALSE(platform::showModemProperties(HWND()));
  EXPECT_EQ(modems().size(), 2u);
}

std::string described(platform::DeviceKind kind) {
  std::string text;
  for (const platform::Device& device : platform::devices())
    if (device.kind == kind) text += device.name + " at " + device.port + ";";
  return text;
}

void screenshot(HWND dialog, const char* name) {
  if (const char* folder = getenv("DIALING_SCREENSHOTS"))
    platform::test::saveScreenshot(dialog, std::string(folder) + '/' + name);
}

TEST(ModemProperties, APortMakesTheLineARealOne) {
  platform::setDevices({{.kind = platform::DeviceKind::modem, .name = "Old"},
                        {.kind = platform::DeviceKind::pppoe, .name = "iVasion PPPoE Adapter"}});
  // This dialog is opened from inside the next one, so its answer must be ready before
  // showModemProperties is called.
  platform::test::answer("Modem Settings", [](HWND dialog) {
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
    SetDlgItemText(dialog, IDC_MODEM_PORT, "/dev/ttyS0");
    // Entry 0 of the list becomes volume 0 in the stored settings.
    SendDlgItemMessage(dialog, IDC_MODEM_VOLUME, CB_SETCURSEL, 0, 0);
    SetDlgItemText(dialog, IDC_MODEM_COMMANDS, "S11=50,&K3");
    screenshot(dialog, "modem.png");
    PostMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  platform::test::answer("Modem Properties", [](HWND dialog) {
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
    // Sent, so it returns after the inner dialog has been answered and closed. The fields below
    // are filled in afterwards.
    SendMessage(dialog, WM_COMMAND, IDC_MODEM_SETTINGS, 0);
    // Again no click on Add: OK takes the new modem with its port, and the card for the DSL
    // adapter.
    SetDlgItemText(dialog, IDC_NEW_MODEM, "Courier");
    SetDlgItemText(dialog, IDC_NEW_PORT, "/dev/ttyUSB0");
    SetDlgItemText(dialog, IDC_DSL_CARD, "enp3s0");
    screenshot(dialog, "modems.png");
    PostMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_TRUE(platform::showModemProperties(HWND()));
  EXPECT_EQ(described(platform::DeviceKind::modem), "Old at /dev/ttyS0;Courier at /dev/ttyUSB0;");
  EXPECT_EQ(described(platform::DeviceKind::pppoe), "iVasion PPPoE Adapter at enp3s0;");
  const platform::ModemSettings settings = platform::modemSettings("Old");
  EXPECT_EQ(settings.volume, 0u);
  EXPECT_EQ(settings.commands, "S11=50,&K3");
  // The function above didn't touch this setting, so it keeps its value when the others are saved.
  EXPECT_TRUE(settings.waitsForDialTone);
}

}  // namespace
