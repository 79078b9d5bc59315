// Tab containers and pages of a settings component that edit one settings object.
#pragma once

#include <memory>

#include "suite/basekit/tips.h"
#include "suite/basekit/windows_system.h"
#include "suite/prefskit/component.h"
#include "suite/prefskit/edited_page.h"
#include "suite/prefskit/settings_tabs.h"
#include "suite/profilestore/profile.h"

// Holds the settings of the profile that is being edited.
template <class Settings>
class CComponentTabCtrl : public CSettingsTabCtrl {
 public:
  LONG LoadProfile(const char* profile) override {
    m_settings = std::make_unique<Settings>();
    return m_settings->Load(profile);
  }
  Settings& GetSettings() { return *m_settings; }

 protected:
  void AddTitledPage(CETabPage* page, UINT titleId) {
    AddPage(page, CString(MAKEINTRESOURCE(titleId)));
  }
  [[nodiscard]] bool SaveSettings(const char* profile) {
    if (m_settings->Save(profile) == 0) return true;
    m_pSettingsDlg->SetModified(TRUE);
    return false;
  }

  // For settings that choose the program for mail or web pages.
  struct Client {
    const GUID& component;  // hears of the change
    CString (*nameIn)(const Settings& settings);
    void (Settings::*makeDefault)();
    UINT changedTextId, rebootTextId, restartTextId;
  };
  // While the user is signed on, another client takes over at once, else at the next sign-on.
  LONG SaveWithClient(const char* profile, const Client& client) {
    if (!m_settings) return 0;
    const bool signedOn = m_pSettingsDlg->IsSingleProfile();
    const bool hasOtherClient = HasOtherClientThanStored(profile, client);
    if (!signedOn && hasOtherClient) {
      EMessageBox(m_pSettingsDlg, CString(MAKEINTRESOURCE(client.changedTextId)), "Quorvanta 5.0",
                  MB_OK | MB_ICONINFORMATION);
    }
    if (!SaveSettings(profile)) return 0;
    if (signedOn && hasOtherClient) (*m_settings.*client.makeDefault)();
    return prefskit::notifyComponent(client.component, profile, client.rebootTextId,
                                     client.restartTextId);
  }

  std::unique_ptr<Settings> m_settings;  // null until a profile was loaded

 private:
  bool HasOtherClientThanStored(const char* profile, const Client& client) const {
    Settings stored;
    stored.Load(profile);
    return client.nameIn(stored) != client.nameIn(*m_settings) ||
           stored.GetOtherClientPath() != m_settings->GetOtherClientPath();
  }
};

// Only beside other profiles, and only an administrator restricts one. Who is the last one left can
// be let in again.
inline bool mayChangeRestriction(bool isRestricted) {
  CStringArray profiles;
  CProfile::GetProfiles(profiles);
  return (isRestricted || profiles.GetSize() > 1) && HasAdminRights(TRUE);
}

// A control that stands for one value of the settings.
template <class Settings>
struct TickBox {
  int id;
  BOOL (Settings::*get)() const;
  void (Settings::*set)(BOOL);
  bool asksTheOpposite = false;  // "Ask before …" for a value "Don't ask …"
};
template <class Settings>
struct TextField {
  int id;
  CString (Settings::*get)() const;
  void (Settings::*set)(const char*);
};

// Shows the settings whenever it is activated and takes the user's changes when it is left or
// applied.
template <class Settings>
class CComponentPage : public CEditedPage {
 public:
  using CEditedPage::CEditedPage;

  // Without settings: those that are being edited.
  BOOL OnSetActive(void* settings) override {
    if (!CSettingsPage::OnSetActive(settings)) return FALSE;
    m_bInitialized = m_bChanged = FALSE;
    Show(settings ? *static_cast<const Settings*>(settings) : GetEdited());
    m_bInitialized = TRUE;
    return TRUE;
  }
  BOOL OnKillActive(BOOL) override { return !m_bInitialized || OnApply(); }
  // What was only looked at is as good as before.
  BOOL OnApply() override { return !m_bChanged || Take(GetEdited()); }

 protected:
  virtual void Show(const Settings& settings) = 0;
  virtual BOOL Take(Settings& settings) = 0;  // FALSE keeps the page open

  Settings& GetEdited() {
    return static_cast<CComponentTabCtrl<Settings>*>(m_pTabs)->GetSettings();
  }
  // As if the user had chosen all of it.
  void ShowInstead(Settings& settings) {
    OnSetActive(&settings);
    SetModified();
  }

  template <std::size_t count>
  void ShowValues(const Settings& settings, const TickBox<Settings> (&boxes)[count]) {
    for (const auto& box : boxes)
      CheckDlgButton(box.id, ((settings.*box.get)() != 0) != box.asksTheOpposite);
  }
  template <std::size_t count>
  void TakeValues(Settings& settings, const TickBox<Settings> (&boxes)[count]) {
    for (const auto& box : boxes)
      (settings.*box.set)((IsDlgButtonChecked(box.id) != 0) != box.asksTheOpposite);
  }
  template <std::size_t count>
  void ShowValues(const Settings& settings, const TextField<Settings> (&fields)[count]) {
    for (const auto& field : fields) SetDlgItemText(field.id, (settings.*field.get)());
  }
  template <std::size_t count>
  void TakeValues(Settings& settings, const TextField<Settings> (&fields)[count]) {
    for (const auto& field : fields) (settings.*field.set)(GetText(field.id));
  }
};
