// The system's dialing properties: shows how numbers are dialed from each location and changes it.
// This library is loaded when a program first asks for one of its dialogs.
#include "platform/kernel/modules/modules.h"
#include "platform/telephony/dialing_locations.h"
#include "platform/telephony/properties/modems_dialog.h"
#include "platform/telephony/properties/resource.h"
#include "platform/telephony/tapi.h"
#include "platform/telephony/translation.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

constexpr const char* usualCallWaitingCodes[] = {"*70,", "70#,", "1170,"};

struct TextField {
  int control;
  std::string DialingLocation::*member;
};
constexpr TextField textFields[] = {
    {IDC_AREA_CODE, &DialingLocation::areaCode},
    {IDC_OUTSIDE_ACCESS, &DialingLocation::outsideAccess},
    {IDC_LONG_DISTANCE_ACCESS, &DialingLocation::longDistanceAccess},
    {IDC_CALL_WAITING_CODE, &DialingLocation::cancelCallWaiting}};

struct OptionBox {
  int control;
  DWORD option;
};
constexpr OptionBox optionBoxes[] = {
    {IDC_TONE, LINELOCATIONOPTION_TONEDIAL},
    {IDC_CANCEL_CALL_WAITING, LINELOCATIONOPTION_CANCELCALLWAITING},
    {IDC_ALWAYS_AREA_CODE, LINELOCATIONOPTION_ALWAYSAREACODE}};

class PropertiesDialog {
 public:
  explicit PropertiesDialog(std::string address)
      : address_(std::move(address)),
        countries_(dialingCountries()),
        locations_(dialingLocations()) {
    const DWORD current = currentLocation();
    const auto found = std::ranges::find(locations_, current, &DialingLocation::id);
    if (found != locations_.end()) shown_ = static_cast<std::size_t>(found - locations_.begin());
  }
  bool hasLocations() const { return !locations_.empty(); }
  LONG run(HWND owner) {
    const INT_PTR result = DialogBoxParam(thisModule(), MAKEINTRESOURCE(IDD_DIALING_PROPERTIES),
                                          owner, procedure, reinterpret_cast<LPARAM>(this));
    return result == -1 ? LINEERR_OPERATIONFAILED : 0;
  }

 private:
  static INT_PTR procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
      SetWindowLongPtr(window, DWLP_USER, lParam);
      reinterpret_cast<PropertiesDialog*>(lParam)->begin(window);
      return TRUE;
    }
    auto* const self = reinterpret_cast<PropertiesDialog*>(GetWindowLongPtr(window, DWLP_USER));
    if (!self || message != WM_COMMAND) return FALSE;
    self->command(LOWORD(wParam), HIWORD(wParam));
    return TRUE;
  }

  LRESULT ask(int control, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return SendDlgItemMessage(window_, control, message, wParam, lParam);
  }
  void addItem(int control, const std::string& text) const {
    ask(control, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
  }

  void begin(HWND window) {
    window_ = window;
    for (const DialingLocation& location : locations_) addItem(IDC_LOCATION, location.name);
    for (const DialingCountry& country : countries_) {
      addItem(IDC_COUNTRY, country.name + " (" + std::to_string(country.code) + ')');
    }
    for (const char* const code : usualCallWaitingCodes) addItem(IDC_CALL_WAITING_CODE, code);
    ask(IDC_LOCATION, CB_SETCURSEL, shown_);
    const int command = address_.empty() ? SW_HIDE : SW_SHOW;
    for (const int control : {IDC_DIALED, IDC_DIALED_LABEL})
      ShowWindow(GetDlgItem(window_, control), command);
    show();
  }

  void show() {
    const DialingLocation& location = locations_[shown_];
    showing_ = true;
    for (const TextField& field : textFields)
      SetDlgItemText(window_, field.control, (location.*field.member).c_str());
    for (const OptionBox& box : optionBoxes)
      CheckDlgButton(window_, box.control, (location.options & box.option) != 0);
    CheckDlgButton(window_, IDC_PULSE, !(location.options & LINELOCATIONOPTION_TONEDIAL));
    const auto country = std::ranges::find(countries_, location.country, &DialingCountry::id);
    ask(IDC_COUNTRY, CB_SETCURSEL, static_cast<WPARAM>(country - countries_.begin()));
    showing_ = false;
    showDialed();
  }

  void take() {
    DialingLocation& location = locations_[shown_];
    const std::string formerArea = location.areaCode;
    for (const TextField& field : textFields) {
      char text[128] = "";
      GetDlgItemText(window_, field.control, text, sizeof text);
      location.*field.member = text;
    }
    for (const OptionBox& box : optionBoxes) {
      const bool isOn = IsDlgButtonChecked(window_, box.control) != 0;
      location.options = isOn ? location.options | box.option : location.options & ~box.option;
    }
    const auto country = static_cast<std::size_t>(ask(IDC_COUNTRY, CB_GETCURSEL));
    if (country < countries_.size()) location.country = countries_[country].id;
    // Some programs store the same wish as a rule, too, which would outlive it.
    if (!(location.options & LINELOCATIONOPTION_ALWAYSAREACODE) || location.areaCode != formerArea)
      std::erase_if(location.rules, [&](const AreaRule& rule) {
        return rule.areaCode == formerArea &&
               rule.flags == (AreaRule::allPrefixes | AreaRule::dialsAreaCode);
      });
  }

  void showDialed() {
    const DialingLocation& location = locations_[shown_];
    const auto country = std::ranges::find(countries_, location.country, &DialingCountry::id);
    if (country == countries_.end()) return;
    const DialedNumber number =
        translateNumber(location, *country, address_, LINETRANSLATEOPTION_CANCELCALLWAITING);
    SetDlgItemText(window_, IDC_DIALED, number.displayable.c_str());
  }

  void command(int control, int notice) {
    if (showing_) return;
    if (control == IDCANCEL) {
      EndDialog(window_, IDCANCEL);
    } else if (control == IDOK) {
      take();
      for (const DialingLocation& location : locations_) changeLocation(location);
      setCurrentLocation(locations_[shown_].id);
      EndDialog(window_, IDOK);
    } else if (control == IDC_LOCATION && notice == CBN_SELCHANGE) {
      take();
      shown_ = static_cast<std::size_t>(ask(IDC_LOCATION, CB_GETCURSEL));
      show();
    } else if (notice == CBN_SELCHANGE && control == IDC_CALL_WAITING_CODE) {
      // The choice is in the list but not yet in the edit.
      char text[128] = "";
      ask(control, CB_GETLBTEXT, static_cast<WPARAM>(ask(control, CB_GETCURSEL)),
          reinterpret_cast<LPARAM>(text));
      take();
      locations_[shown_].cancelCallWaiting = text;
      showDialed();
    } else if (notice == EN_CHANGE || notice == CBN_EDITCHANGE || notice == CBN_SELCHANGE ||
               notice == BN_CLICKED) {
      take();
      showDialed();
    }
  }

  const std::string address_;
  const std::vector<DialingCountry> countries_;
  std::vector<DialingLocation> locations_;
  std::size_t shown_ = 0;
  HWND window_;
  bool showing_ = false;
};

LONG showDialingProperties(HWND owner, LPCSTR address) {
  PropertiesDialog dialog(address ? address : "");
  return dialog.hasLocations() ? dialog.run(owner) : LINEERR_INIFILECORRUPT;
}

constexpr TelephonyDialogs dialogs{showDialingProperties, showModems};

const bool installed = [] {
  installTelephonyDialogs(dialogs);
  return true;
}();

}  // namespace
}  // namespace platform
