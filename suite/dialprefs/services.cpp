// What other programs ask without opening a settings window.
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/library.h"
#include "suite/dialprefs/profiles/profile_files.h"
#include "suite/dialprefs/prompts/password_dialog.h"
#include "suite/dialprefs/resource.h"
#include "suite/installdata/installdata.h"
#include "suite/prefskit/component_list.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr BYTE x25Device = 5;  // a subtype

CWnd* windowOf(HWND handle) { return handle ? CWnd::FromHandle(handle) : nullptr; }

int askAboutProfile(HWND owner, const char* profile, UINT textId, UINT type, UINT buttonsId = 0,
                    const CString& more = {}) {
  CString text, title, buttons;
  AfxFormatString1(text, textId, profile);
  text += more;
  if (buttonsId) buttons.LoadString(buttonsId);
  return EMessageBox(windowOf(owner), text, GetApplicationTitle(title, nullptr), type, nullptr,
                     FALSE, buttonsId ? buttons.GetString() : nullptr);
}

// Moves a window and its parent out of sight for a while. They stay open, so what they own shows.
class OutOfSight {
 public:
  explicit OutOfSight(HWND window) : m_window(window) {
    for (HWND each = window; each && m_places.size() < 2; each = GetParent(each)) {
      RECT place;
      GetWindowRect(each, &place);
      m_places.emplace_back(each, place);
      Move(each, farAway, farAway);
    }
  }
  ~OutOfSight() {
    for (const auto& [window, place] : m_places) Move(window, place.left, place.top);
    if (m_window) SetForegroundWindow(m_window);
  }
  OutOfSight(const OutOfSight&) = delete;
  OutOfSight& operator=(const OutOfSight&) = delete;

 private:
  static constexpr int farAway = 10000;
  static void Move(HWND window, int x, int y) {
    SetWindowPos(window, HWND(), x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  }
  HWND m_window;
  std::vector<std::pair<HWND, RECT>> m_places;
};

}  // namespace

// ---- Profiles ----------------------------------------------------------------------------------

int ManageProfile(int mode, HWND window, int run, const char* profile) {
  if (!run) return 0;
  std::optional<CWaitCursor> wait(std::in_place);
  constexpr char wizardName[] = "enrollwiz.dll";
  constexpr int failed = 1;
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, wizardName);
  const BoundLibrary wizard(path.GetString());
  if (!wizard) return failed;
  int(WINAPI * createProfile)(int, CWnd*, int, const char*) = nullptr;
  if (!wizard.find("CreateProfile", createProfile)) {
    CString text;
    text.Format("Failed to load %s (function=0x%8X)", wizardName, 0);
    const CWnd* const main = AfxGetMainWnd();
    ::MessageBox(main ? main->m_hWnd : HWND(), text, "Quorvanta 5.0", MB_OK | MB_ICONWARNING);
    return failed;
  }
  const OutOfSight caller(window);
  wait.reset();  // the pages are there to be used
  return createProfile(mode, windowOf(window), 0, profile);
}

int PromptDirtyProfile(HWND owner, const char* profile) {
  SHOWS_WINDOWS();
  return askAboutProfile(owner, profile, IDS_UPDATE_PROFILE, MB_YESNOCANCEL | MB_ICONQUESTION,
                         IDS_UPDATE_PROFILE_BUTTONS);
}

int PromptDeleteProfile(HWND owner, const char* profile) {
  SHOWS_WINDOWS();
  return askAboutProfile(owner, profile, IDS_REMOVE_PROFILE, MB_YESNO | MB_ICONQUESTION);
}

int RemoveProfile(HWND owner, const char* profile) {
  SHOWS_WINDOWS();
  // Enter doesn't delete anybody's mail.
  if (askAboutProfile(owner, profile, IDS_REMOVE_PROFILE,
                      MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, 0,
                      "\n\n" + CString(MAKEINTRESOURCE(IDS_REMOVED_WITH_PROFILE))) != IDYES) {
    return FALSE;
  }
  const auto isRemoved = [&] {
    const CWaitCursor wait;
    return dialprefs::removeProfile(profile);
  };
  if (isRemoved()) return TRUE;
  askAboutProfile(owner, profile, IDS_PROFILE_NOT_REMOVED, MB_OK | MB_ICONEXCLAMATION);
  return FALSE;
}

int PromptPassword(HWND, const char* profile) {
  SHOWS_WINDOWS();
  const CProfile account(profile);
  return static_cast<int>(CPasswordDlg(account, {}, nullptr).DoModal());
}

int ApplyProfileSettings(const char* profile, int mode, const char* commandLine, int launchMail) {
  CCfgComponentArray components;
  components.Load();
  const CCfgComponent* mail = nullptr;
  for (int index = 0; index < components.GetSize(); ++index) {
    const CCfgComponent& component = components[index];
    component.Call<int, const char*, int, const char*>("ApplyProfile", profile, mode, commandLine);
    if (component.m_hModule && component.m_strInternalName == "postprefs") mail = &component;
  }
  if (launchMail && mail)
    mail->Call<int, const char*, const char*>("LaunchDefaultMail", profile, commandLine);
  return 0;
}

int NotifyCfgComponents(const char* profile, int isNew) {
  CCfgComponentArray components;
  components.Load();
  for (int index = 0; index < components.GetSize(); ++index)
    components[index].Call<int, const char*>(isNew ? "NewProfile" : "UpdateProfile", profile);
  return 0;
}

// ---- Access numbers and devices ----------------------------------------------------------------

int GetNumberAsDialed(CLocation* location, CString& text, CPhoneNumber* number) {
  if (!number) return 1;
  // The telephone system translates for its current location only. The user's own one is another
  // for nobody else, not even after a kill.
  const CRegistryTransaction neverCommitted;
  const CString current = CLocation::GetDefault();
  const bool isCurrent = current == location->m_entry.m_strName;
  if (!isCurrent) location->SetDefault();
  CString canonical;
  number->GetCanonical(canonical);
  GetDisplayAddress(canonical, text);
  if (!isCurrent) CLocation::SetDefault(current);
  return 0;
}

int GetAvailableDevices(CArray<CDevice, CDevice&>& devices) {
  devices.RemoveAll();
  COHEnumDevData list;
  if (!list.Load(CLSID_AccessDevices)) return 0;
  while (list.Next()) {
    const BYTE type = list.GetType();
    if ((type != itemNetworkAdapter && type != itemDialUpDevice) || list.GetSubType() == x25Device)
      continue;
    CDevice device;
    device.SetName(list.GetName());
    device.SetType(type);
    device.SetSubType(list.GetSubType());
    devices.Add(device);
  }
  return 0;
}

void SetPhoneListUpdateTime() {
  const auto now = static_cast<DWORD>(CTime::GetCurrentTime().GetTime());
  basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "LastUpdate", now);
}

void GetPhoneListUpdateTime(CTime& updated) {
  DWORD seconds = 0;
  if (basekit::readValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "LastUpdate", seconds))
    updated = CTime(static_cast<time_t>(seconds));
}
