#include "platform/telephony/properties/modem_dialog.h"

#include "platform/kernel/modules/modules.h"
#include "platform/telephony/modem/host_ports.h"
#include "platform/telephony/properties/resource.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

constexpr DWORD speeds[] = {9600, 19200, 38400, 57600, 115200, 230400, 460800, 921600};
constexpr const char* volumes[] = {"Off", "Low", "Medium", "High"};

class ModemDialog {
 public:
  ModemDialog(Device& modem, ModemSettings& settings) : modem_(modem), settings_(settings) {}
  bool run(HWND owner) {
    return DialogBoxParam(thisModule(), MAKEINTRESOURCE(IDD_MODEM), owner, procedure,
                          reinterpret_cast<LPARAM>(this)) == IDOK;
  }

 private:
  static INT_PTR procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
      SetWindowLongPtr(window, DWLP_USER, lParam);
      reinterpret_cast<ModemDialog*>(lParam)->begin(window);
      return TRUE;
    }
    auto* const self = reinterpret_cast<ModemDialog*>(GetWindowLongPtr(window, DWLP_USER));
    const int command = LOWORD(wParam);
    if (!self || message != WM_COMMAND || (command != IDOK && command != IDCANCEL)) return FALSE;
    if (command == IDOK) self->take();
    EndDialog(window, command);
    return TRUE;
  }

  LRESULT ask(int control, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return SendDlgItemMessage(window_, control, message, wParam, lParam);
  }
  void addItem(int control, const std::string& text) const {
    ask(control, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
  }
  std::string textOf(int control) const {
    char text[128] = "";
    GetDlgItemText(window_, control, text, sizeof text);
    return text;
  }

  void begin(HWND window) {
    window_ = window;
    SetDlgItemText(window, IDC_MODEM_NAME, modem_.name.c_str());
    std::vector<std::string> ports;
    for (const SerialPortEntry& port : serialPorts()) ports.push_back(port.device);
    fillPorts(GetDlgItem(window, IDC_MODEM_PORT), ports, modem_.port);
    EnableWindow(GetDlgItem(window, IDC_MODEM_PORT), !modem_.isFound);
    for (const DWORD speed : speeds) addItem(IDC_MODEM_SPEED, std::to_string(speed));
    const auto* const speed = std::ranges::find(speeds, settings_.speed);
    ask(IDC_MODEM_SPEED, CB_SETCURSEL, static_cast<WPARAM>(speed - speeds));
    for (const char* const volume : volumes) addItem(IDC_MODEM_VOLUME, volume);
    ask(IDC_MODEM_VOLUME, CB_SETCURSEL, settings_.volume);
    CheckDlgButton(window, IDC_DIAL_TONE, settings_.waitsForDialTone);
    ask(IDC_MODEM_COMMANDS, EM_LIMITTEXT, 100);
    SetDlgItemText(window, IDC_MODEM_COMMANDS, settings_.commands.c_str());
  }

  void take() {
    modem_.port = textOf(IDC_MODEM_PORT);
    const auto speed = static_cast<std::size_t>(ask(IDC_MODEM_SPEED, CB_GETCURSEL));
    if (speed < std::size(speeds)) settings_.speed = speeds[speed];
    settings_.volume = static_cast<DWORD>(ask(IDC_MODEM_VOLUME, CB_GETCURSEL));
    settings_.waitsForDialTone = IsDlgButtonChecked(window_, IDC_DIAL_TONE) != 0;
    settings_.commands = textOf(IDC_MODEM_COMMANDS);
  }

  Device& modem_;
  ModemSettings& settings_;
  HWND window_;
};

}  // namespace

bool showModemSettings(HWND owner, Device& modem, ModemSettings& settings) {
  return ModemDialog(modem, settings).run(owner);
}

void fillPorts(HWND combo, const std::vector<std::string>& ports, const std::string& chosen) {
  for (const std::string& port : ports)
    SendMessage(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(port.c_str()));
  SetWindowText(combo, chosen.c_str());
}

}  // namespace platform
