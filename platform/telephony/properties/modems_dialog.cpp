#include "platform/telephony/properties/modems_dialog.h"

#include "platform/kernel/modules/modules.h"
#include "platform/telephony/modem/host_ports.h"
#include "platform/telephony/properties/modem_dialog.h"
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
    std::vector<std::string> ports;
    for (const SerialPortEntry& port : serialPorts()) ports.push_back(port.device);
    fillPorts(GetDlgItem(window, IDC_NEW_PORT), ports, "");
    const auto dslLine = std::ranges::find(devices_, DeviceKind::pppoe, &Device::kind);
    fillPorts(GetDlgItem(window, IDC_DSL_CARD), networkCards(),
              dslLine == devices_.end() ? "" : dslLine->port);
    fill(0);
  }

  static std::string rowOf(const Device& modem) {
    return modem.port.empty() ? modem.name : modem.name + " at " + modem.port;
  }

  void fill(std::size_t selected) {
    SendDlgItemMessage(window_, IDC_MODEMS, LB_RESETCONTENT, 0, 0);
    for (const Device& device : devices_)
      if (device.kind == DeviceKind::modem)
        SendDlgItemMessage(window_, IDC_MODEMS, LB_ADDSTRING, 0,
                           reinterpret_cast<LPARAM>(rowOf(device).c_str()));
    SendDlgItemMessage(window_, IDC_MODEMS, LB_SETCURSEL, selected, 0);
    enableButtons();
  }

  std::string textOf(int control) const {
    char text[RAS_MaxDeviceName + 1] = "";
    GetDlgItemText(window_, control, text, sizeof text);
    return text;
  }

  std::string newName() const {
    std::string name = textOf(IDC_NEW_MODEM);
    std::erase_if(name, [](char c) { return c == '=' || c == ';' || c == '[' || c == ']'; });
    const std::size_t first = name.find_first_not_of(' ');
    return first == std::string::npos ? ""
                                      : name.substr(first, name.find_last_not_of(' ') + 1 - first);
  }

  void enableButtons() const {
    const Device* const modem = chosen();
    EnableWindow(GetDlgItem(window_, IDC_REMOVE_MODEM), modem && !modem->isFound);
    EnableWindow(GetDlgItem(window_, IDC_MODEM_SETTINGS), modem != nullptr);
    const std::string name = newName();
    EnableWindow(GetDlgItem(window_, IDC_ADD_MODEM), !name.empty() && isNew(name));
  }

  bool isNew(const std::string& name) const {
    return std::ranges::none_of(devices_, [&name](const Device& device) {
      return _stricmp(device.name.c_str(), name.c_str()) == 0;
    });
  }

  // Null: none is.
  const Device* chosen() const {
    LRESULT left = SendDlgItemMessage(window_, IDC_MODEMS, LB_GETCURSEL, 0, 0);
    for (const Device& device : devices_)
      if (left != LB_ERR && device.kind == DeviceKind::modem && left-- == 0) return &device;
    return nullptr;
  }

  void add(const std::string& name, const std::string& port) {
    devices_.push_back({.kind = DeviceKind::modem, .name = name, .port = port});
    fill(static_cast<std::size_t>(std::ranges::count(devices_, DeviceKind::modem, &Device::kind)) -
         1);
    SetFocus(GetDlgItem(window_, IDC_MODEMS));
  }

  void addNew() {
    add(newName(), textOf(IDC_NEW_PORT));
    for (const int control : {IDC_NEW_MODEM, IDC_NEW_PORT}) SetDlgItemText(window_, control, "");
    enableButtons();
  }

  void remove() {
    if (const Device* const modem = chosen())
      devices_.erase(devices_.begin() + (modem - &devices_[0]));
    fill(0);
    SetFocus(GetDlgItem(window_, IDC_MODEMS));
  }

  void search() {
    std::vector<SerialPortEntry> ports = serialPorts();
    std::erase_if(ports, [this](const SerialPortEntry& port) {
      return std::ranges::count(devices_, port.device, &Device::port) != 0;
    });
    const HCURSOR before = SetCursor(LoadCursor(HINSTANCE(), IDC_WAIT));
    bool isDenied = false;
    const std::vector<FoundModem> found = searchModems(ports, isDenied);
    SetCursor(before);
    for (const FoundModem& modem : found)
      add(isNew(modem.name) ? modem.name : modem.name + " (" + modem.device + ')', modem.device);
    if (!found.empty()) return;
    char text[200] = "No other modem answers. Check that it is switched on and plugged in.";
    if (isDenied) RasGetErrorString(ERROR_RASMAN_CANNOT_INITIALIZE, text, sizeof text);
    MessageBox(window_, text, "Modem Properties", MB_OK | MB_ICONINFORMATION);
  }

  void change() {
    const Device* const modem = chosen();
    if (!modem) return;
    Device& device = devices_[static_cast<std::size_t>(modem - &devices_[0])];
    const auto known = settings_.find(device.name);
    ModemSettings settings = known == settings_.end() ? modemSettings(device.name) : known->second;
    if (!showModemSettings(window_, device, settings)) return;
    settings_[device.name] = settings;
    fill(static_cast<std::size_t>(SendDlgItemMessage(window_, IDC_MODEMS, LB_GETCURSEL, 0, 0)));
  }

  void takeDslCard() {
    const std::string card = textOf(IDC_DSL_CARD);
    const auto line = std::ranges::find(devices_, DeviceKind::pppoe, &Device::kind);
    if (line != devices_.end()) {
      line->port = card;
    } else if (!card.empty()) {
      devices_.push_back({.kind = DeviceKind::pppoe, .name = usualDslAdapter, .port = card});
    }
  }

  void store() {
    takeDslCard();
    setDevices(devices_);
    for (const auto& [modem, settings] : settings_) setModemSettings(modem, settings);
  }

  void command(int control) {
    switch (control) {
      case IDC_ADD_MODEM:
        return addNew();
      case IDC_REMOVE_MODEM:
        return remove();
      case IDC_SEARCH_MODEMS:
        return search();
      case IDC_MODEM_SETTINGS:
        return change();
      case IDOK:
        // A name that was written but not yet added is wanted too.
        if (IsWindowEnabled(GetDlgItem(window_, IDC_ADD_MODEM))) addNew();
        store();
        [[fallthrough]];
      case IDCANCEL:
        EndDialog(window_, control);
        return;
      default:
        enableButtons();
    }
  }

  std::vector<Device> devices_ = devices();
  std::map<std::string, ModemSettings> settings_;  // those that were changed
  HWND window_;
};

}  // namespace

bool showModems(HWND owner) { return ModemsDialog().run(owner); }

}  // namespace platform
