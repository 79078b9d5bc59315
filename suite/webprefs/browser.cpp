/*
 * Keeps a profile's browser settings in the registry. Tables pair the name of each stored value
 * with a field of BrowserChoices, and loading, saving, merging and archiving walk through these
 * tables, so a new setting needs just an entry. m_choices holds the values in use; m_stored holds
 * what the registry had at the last full Load or Save, and m_strStoredName the profile that this
 * belongs to. Save needs that copy to keep what others have changed in the meantime.
 */
#include "suite/webprefs/browser.h"

#include "platform/registry/transaction.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/pathkit/display_utility.h"
#include "suite/prefskit/stored_fields.h"
#include "suite/profilestore/profile.h"
#include "suite/provider/provider.h"

using namespace prefskit;

IMPLEMENT_SERIAL(CBrowser, CObject, 1)

namespace {

constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
// The browser's number, which earlier versions stored.
constexpr char olderClientName[] = "Client";

constexpr StoredField<BrowserChoices, CString> texts[] = {
    {"DefClient", &BrowserChoices::client},
    {"OtherClient", &BrowserChoices::otherClientPath},
    {"HomePage", &BrowserChoices::homePage},
    {"ProxyAddress", &BrowserChoices::proxyAddress},
};
constexpr StoredField<BrowserChoices, DWORD> numbers[] = {
    {"FontSize", &BrowserChoices::fontSize},
    {"IdleDisconnect", &BrowserChoices::idleDisconnect},
    {"ProxyPort", &BrowserChoices::proxyPort},
};
// Apart from the other switches because SpecialSave writes these alone.
constexpr StoredField<BrowserChoices, BOOL> toolbarSwitches[] = {
    {"ShowTB", &BrowserChoices::showToolbar},
    {"ShowTBText", &BrowserChoices::showToolbarText},
};
constexpr StoredField<BrowserChoices, BOOL> switches[] = {
    {"CheckDefBrowser", &BrowserChoices::checkDefault},
    {"ShowPic", &BrowserChoices::showPictures},
    {"Sounds", &BrowserChoices::playSounds},
    {"LaunchDefBrowser", &BrowserChoices::launch},
    {"Proxy", &BrowserChoices::enableProxy},
    {"BypassProxy", &BrowserChoices::bypassProxy},
    {"RestrictBrowse", &BrowserChoices::restrict},
};

CString keyOf(const CString& root, const CString& profile) {
  return root + "\\" + profile + "\\Browser";
}

// Where a profile begins that has no home page of its own.
CString usualHomePage(const CString& root, const CString& profile) {
  // The page is read from the profile's own key, one level above its Browser key. An empty name
  // would lead to the key of the whole list, so nothing is read for it.
  const CString page = profile.IsEmpty()
                           ? CString()
                           : basekit::readText(HKEY_LOCAL_MACHINE, root + "\\" + profile,
                                               "HomePage", CRegistry::permissionRead);
  return page.IsEmpty() ? CString(provider::startPage) : page;
}

}  // namespace

CBrowser::CBrowser() : m_strRegistryKey(profilesKey) {
  m_choices.showToolbarText = CDisplayUtility::GetDisplayOrder() > 1;
  m_choices.homePage =
      usualHomePage(m_strRegistryKey, basekit::readText(HKEY_LOCAL_MACHINE, m_strRegistryKey,
                                                        "Default", CRegistry::permissionRead));
}

LONG CBrowser::Load(const char* profile) {
  // Emptied first, so that after a failed load m_stored doesn't count as the state of any profile.
  m_strStoredName.Empty();
  if (profile) m_strName = profile;
  if (m_strName.IsEmpty()) return profileFailed;
  m_strRootFolder = GetProfileDir(m_strName);
  const platform::RegistryTransaction oneState;
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(m_strRegistryKey, m_strName),
                        CRegistry::permissionRead))
    return profileFailed;
  readFields(registry, m_choices, texts);
  readFields(registry, m_choices, numbers);
  readFields(registry, m_choices, toolbarSwitches);
  readFields(registry, m_choices, switches);
  // Must follow the texts: where the older number is still stored, it overrides the client name
  // read from "DefClient".
  if (int client = 0; registry.GetValue(olderClientName, client)) SetClient(client);
  if (m_choices.homePage.IsEmpty()) m_choices.homePage = usualHomePage(m_strRegistryKey, m_strName);
  // Copied after the older number and the home page were worked in, so these don't look like
  // changes made by the user.
  m_stored = m_choices;
  m_strStoredName = m_strName;
  return 0;
}

void CBrowser::TakeOverOthersChanges() {
  CBrowser now;
  // The comparison makes sense only for the profile that was loaded. When saving under another
  // name, the choices are written as they are.
  if (m_strStoredName.CompareNoCase(m_strName) != 0 || now.Load(m_strName) != 0) return;
  takeOverFields(m_choices, m_stored, now.m_choices, texts);
  takeOverFields(m_choices, m_stored, now.m_choices, numbers);
  takeOverFields(m_choices, m_stored, now.m_choices, toolbarSwitches);
  takeOverFields(m_choices, m_stored, now.m_choices, switches);
}

bool CBrowser::CreateKey(CRegistry& registry, const char* profile) {
  // A name given here stays with the object, even if the key can't be made. Save,
  // SaveBrowserClient and SpecialSave thus turn it to that profile.
  if (profile) m_strName = profile;
  return !m_strName.IsEmpty() &&
         basekit::createKey(registry, HKEY_LOCAL_MACHINE, keyOf(m_strRegistryKey, m_strName));
}

LONG CBrowser::Save(const char* profile) {
  platform::RegistryTransaction change;
  CRegistry registry;
  if (!CreateKey(registry, profile)) return profileFailed;
  // Has to happen before the key is deleted below, because it reads the values from there.
  TakeOverOthersChanges();
  if (int client = 0; registry.GetValue(olderClientName, client)) {
    // The whole key is made anew to get rid of the older number, which would override the client
    // at the next Load. The name is already set, hence the null.
    registry.DeleteKey(keyOf(m_strRegistryKey, m_strName));
    if (!CreateKey(registry, nullptr)) return profileFailed;
  }
  const bool saved = writeFields(registry, m_choices, texts) &&
                     writeFields(registry, m_choices, numbers) &&
                     writeFields(registry, m_choices, toolbarSwitches) &&
                     writeFields(registry, m_choices, switches);
  // The copy of the stored state is renewed only after the commit has succeeded.
  if (!saved || change.commit() != 0) return 1;
  m_stored = m_choices;
  m_strStoredName = m_strName;
  return 0;
}

LONG CBrowser::SaveBrowserClient(const char* profile) {
  CRegistry registry;
  const bool saved = CreateKey(registry, profile) &&
                     registry.SetValue("DefClient", m_choices.client) &&
                     registry.SetValue("OtherClient", m_choices.otherClientPath);
  return saved ? 0 : profileFailed;
}

LONG CBrowser::SpecialSave(const char* profile) {
  CRegistry registry;
  const bool saved =
      CreateKey(registry, profile) && writeFields(registry, m_choices, toolbarSwitches);
  return saved ? 0 : profileFailed;
}

LONG CBrowser::Delete(const char* profile) {
  // Unlike the saving methods, this leaves the object's own name alone. It removes the profile's
  // Browser key and not the profile.
  const CString name = profile ? CString(profile) : m_strName;
  CRegistry registry;
  const bool deleted = !name.IsEmpty() && registry.Connect(HKEY_LOCAL_MACHINE) &&
                       registry.DeleteKey(keyOf(m_strRegistryKey, name));
  return deleted ? 0 : profileFailed;
}

// An archive holds the fields in the order of these calls and of the tables, so changing either
// makes older archives unreadable.
void CBrowser::Serialize(CArchive& archive) {
  serializeFields(archive, m_choices, texts);
  serializeFields(archive, m_choices, numbers);
  serializeFields(archive, m_choices, toolbarSwitches);
  serializeFields(archive, m_choices, switches);
}
