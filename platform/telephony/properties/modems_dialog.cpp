#include "platform/telephony/properties/modems_dialog.h"

#include "platform/kernel/modules/modules.h"
#include "platform/telephony/devices.h"
#include "platform/telephony/properties/resource.h"
#include "platform/telephony/ras.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

class ModemsDialog {
 public:
  bool run(HWND owner) {
    return DialogBoxParam(thisModule(), MAKEINTRESOURCE(IDD_MODEMS), owner, procedure,
                          reinterpret_cast<LPARAM>(this)) == IDOK;
  }

 private:
  static INT_PTR procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
      SetWindowLongPtr(window, DWLP_USER, lParam);
      reinterpret_cast<ModemsDialog*>(lParam)->begin(window);
      return TRUE;
    }
    auto* const self = reinterpret_cast<ModemsDialog*>(GetWindowLongPtr(window, DWLP_USER));
    if (!self || message != WM_COMMAND) return FALSE;
    self->command(LOWORD(wParam));
    return TRUE;
  }

  void begin(HWND window) {
    window_ = window;
    // A name goes into a line "name=kind, address …" of a file and into a record of the dialer.
    SendDlgItemMessage(window, IDC_NEW_MODEM, EM_LIMITTEXT, RAS_MaxDeviceName - 1, 0);
    fill(0);
  }

  void fill(std::size_t selected) {
    SendDlgItemMessage(window_, IDC_MODEMS, LB_RESETCONTENT, 0, 0);
    for (const Device& device : devices_)
      if (device.kind == DeviceKind::modem)
        SendDlgItemMessage(window_, IDC_MODEMS, LB_ADDSTRING, 0,
                           reinterpret_cast<LPARAM>(device.name.c_str()));
    SendDlgItemMessage(window_, IDC_MODEMS, LB_SETCURSEL, selected, 0);
    enableButtons();
  }

  std::string newName() const {
    char text[RAS_MaxDeviceName + 1] = "";
    GetDlgItemText(window_, IDC_NEW_MODEM, text, sizeof text);
    std::string name = text;
    std::erase_if(name, [](char c) { return c == '=' || c == ';' || c == '[' || c == ']'; });
    const std::size_t first = name.find_first_not_of(' ');
    return first == std::string::npos ? ""
                                      : name.substr(first, name.find_last_not_of(' ') + 1 - first);
  }

  void enableButtons() const {
    EnableWindow(GetDlgItem(window_, IDC_REMOVE_MODEM), chosen() != devices_.end());
    const std::string name = newName();
    const bool isNew = std::ranges::none_of(devices_, [&name](const Device& device) {
      return _stricmp(device.name.c_str(), name.c_str()) == 0;
    });
    EnableWindow(GetDlgItem(window_, IDC_ADD_MODEM), !name.empty() && isNew);
  }

  std::vector<Device>::const_iterator chosen() const {
    LRESULT left = SendDlgItemMessage(window_, IDC_MODEMS, LB_GETCURSEL, 0, 0);
    if (left == LB_ERR) return devices_.end();
    return std::ranges::find_if(devices_, [&left](const Device& device) {
      return device.kind == DeviceKind::modem && left-- == 0;
    });
  }

  void add() {
    devices_.push_back({.kind = DeviceKind::modem, .name = newName()});
    SetDlgItemText(window_, IDC_NEW_MODEM, "");
    fill(static_cast<std::size_t>(std::ranges::count(devices_, DeviceKind::modem, &Device::kind)) -
         1);
    SetFocus(GetDlgItem(window_, IDC_MODEMS));
  }

  void remove() {
    const auto device = chosen();
    if (device != devices_.end()) devices_.erase(device);
    fill(0);
    SetFocus(GetDlgItem(window_, IDC_MODEMS));
  }

  void command(int control) {
    switch (control) {
      case IDC_ADD_MODEM:
        return add();
      case IDC_REMOVE_MODEM:
        return remove();
      case IDOK:
        // A name that was written but not yet added is wanted too.
        if (IsWindowEnabled(GetDlgItem(window_, IDC_ADD_MODEM))) add();
        setDevices(devices_);
        [[fallthrough]];
      case IDCANCEL:
        EndDialog(window_, control);
        return;
      default:
        enableButtons();
    }
  }

  std::vector<Device> devices_ = devices();
  HWND window_;
};

}  // namespace

bool showModems(HWND owner) { return ModemsDialog().run(owner); }

}  // namespace platform
