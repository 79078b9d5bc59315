// The single values of a script: which there are, what they begin with, and how they are read.
#include <variant>

#include "platform/kernel/system.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/library.h"
#include "suite/installdata/numbers.h"
#include "suite/installdata/resource.h"
#include "suite/installdata/script_sections.h"
#include "suite/installdata/setup_cfg.h"
#include "suite/provider/provider.h"

using installdata::numberOf;

namespace {

constexpr char miscValues[] = "Misc Values";
constexpr char registration[] = "Registration";

void assign(int& target, const CString& text) { target = numberOf(text); }
void assign(float& target, const CString& text) { target = std::strtof(text, nullptr); }
void assign(CString& target, const CString& text) { target = text; }
void assign(CStringArray& target, const CString& text) {
  target.RemoveAll();
  StringToStringArray(text, target, ',');
}

bool isBracketed(const CString& text) {
  return text.GetLength() >= 2 && text[0] == '[' && text[text.GetLength() - 1] == ']';
}

}  // namespace

struct CSetupCfg::Setting {
  enum Rule { plain, mayNameRegistryValue, emptyWhenMissing };

  LPCSTR key;
  std::variant<int CSetupCfg::*, float CSetupCfg::*, CString CSetupCfg::*,
               CStringArray CSetupCfg::*>
      member;
  // A text, the number of one of the library's, or null: stays what an earlier script made it.
  LPCSTR initial = nullptr;
  // Where all profiles find the value too.
  std::optional<CProfile::ProfileStringEnum> profileValue = std::nullopt;
  Rule rule = plain;

  void Set(CSetupCfg& script, const CString& text) const {
    std::visit([&](auto target) { assign(script.*target, text); }, member);
  }
};

// Later values may use what earlier ones set.
const CSetupCfg::Setting CSetupCfg::settings[] = {
    {"LogFile", &CSetupCfg::m_nLogFile, "1"},
    {"WalkThru", &CSetupCfg::m_nWalkThru, "0"},
    {"MultiMediaEnabled", &CSetupCfg::m_nMultiMediaEnabled, "0"},
    {"Reboot", &CSetupCfg::m_nReboot, "0"},
    {"IsRegNoAPrefix", &CSetupCfg::m_nIsRegNoAPrefix, "0"},
    {"FullInstall", &CSetupCfg::m_nFullInstall, "1"},
    {"AutoDial", &CSetupCfg::m_nAutoDial, "1"},
    {"LaunchBrowser", &CSetupCfg::m_nLaunchBrowser, "1"},
    {"Disclaimer", &CSetupCfg::m_nDisclaimer, "0"},
    {"MailboxEnabled", &CSetupCfg::m_nMailboxEnabled, "1"},
    {"InstallDun13", &CSetupCfg::m_nInstallDun13, "0"},
    {"InstallHighspeed", &CSetupCfg::m_nInstallHighspeed, "0"},
    {"RW_LATEST_BUILD", &CSetupCfg::m_strRWLatestBuild, ""},
    {"InstallWireless", &CSetupCfg::m_nInstallWireless, "0"},
    {"ReturnOnCopyFail", &CSetupCfg::m_nReturnOnCopyFail, "0"},
    {"UserEnteredDomain", &CSetupCfg::m_nUserEnteredDomain, "0"},
    {"RegistrationBias", &CSetupCfg::m_nRegistrationBias, "1"},
    {"UsageBias", &CSetupCfg::m_nUsageBias, "0"},
    {"RegNo1", &CSetupCfg::m_strRegNo1, "", CProfile::RegNo1},
    {"RegNo2", &CSetupCfg::m_strRegNo2, "", CProfile::RegNo2, Setting::mayNameRegistryValue},
    {"AltRegNo2Cmd", &CSetupCfg::m_strAltRegNo2Cmd, ""},
    {"AltRegNo3Cmd", &CSetupCfg::m_strAltRegNo3Cmd, ""},
    {"AltRegNo4Cmd", &CSetupCfg::m_strAltRegNo4Cmd, ""},
    {"RegType", &CSetupCfg::m_nRegType, "0"},
    {"RegTitleCustom", &CSetupCfg::m_strRegTitleCustom, ""},
    {"RegTitleCustom2", &CSetupCfg::m_strRegTitleCustom2, ""},
    {"RegGroupTitleCustom", &CSetupCfg::m_strRegGroupTitleCustom, ""},
    {"RegDescriptionCustom", &CSetupCfg::m_strRegDescriptionCustom, ""},
    {"SerialNo", &CSetupCfg::m_strSerialNo, "", CProfile::SerNo},
    {"SetupFee", &CSetupCfg::m_setupFee, "25"},
    {"MonthlyFee", &CSetupCfg::m_monthlyFee, "19.95"},
    {"FreeDays", &CSetupCfg::m_nFreeDays, "7"},
    {"CompanyName", &CSetupCfg::m_strCompanyName, ""},
    {"Title", &CSetupCfg::m_strTitle, "Quorvanta 5.0"},
    {"DefInstallDir", &CSetupCfg::m_strDefInstallDir, ""},
    {"PromptForDest", &CSetupCfg::m_nPromptForDest, "1"},
    {"SetupVerification", &CSetupCfg::m_strSetupVerification},
    {"Domain", &CSetupCfg::m_strDomain, nullptr, CProfile::Domain},
    {"CreateDomains", &CSetupCfg::m_createDomains},
    {"RetrieveDomains", &CSetupCfg::m_retrieveDomains},
    {"HomePage", &CSetupCfg::m_strHomePage, nullptr, CProfile::Homepage},
    {"UserHomepage", &CSetupCfg::m_strUserHomepage},
    {"MailServerIn", &CSetupCfg::m_strMailServerIn, nullptr, CProfile::InServer},
    {"MailServerOut", &CSetupCfg::m_strMailServerOut, nullptr, CProfile::OutServer},
    {"NewsServer", &CSetupCfg::m_strNewsServer, nullptr, CProfile::NewsServer},
    {"Outrider", &CSetupCfg::m_strOutrider, provider::sidePanelPage, CProfile::Outrider},
    {"Search", &CSetupCfg::m_strSearch, provider::searchPage, CProfile::Search},
    {"MailAddress", &CSetupCfg::m_strMailAddress},
    {"BrowserHomepage", &CSetupCfg::m_strBrowserHomepage, MAKEINTRESOURCE(IDS_START_PAGE),
     CProfile::Homepage},
    {"ConnectionPrefix", &CSetupCfg::m_strConnectionPrefix, nullptr, CProfile::ConnPrefix},
    {"Alt800No", &CSetupCfg::m_strAlt800No, "", CProfile::Alt800No},
    {"DisableCustomInstall", &CSetupCfg::m_nDisableCustomInstall, "0"},
    {"Theme", &CSetupCfg::m_strTheme, "SK001.DLL", CProfile::Theme},
    {"UniqueName", &CSetupCfg::m_strUniqueName, ""},
    {"Subdirectory", &CSetupCfg::m_strSubdirectory, nullptr, {}, Setting::emptyWhenMissing},
    {"ReqSpace", &CSetupCfg::m_nReqSpace, "0"},
    {"TheCompany", &CSetupCfg::m_strTheCompany, MAKEINTRESOURCE(IDS_COMPANY)},
    {"TechSupPhone", &CSetupCfg::m_strTechSupPhone, MAKEINTRESOURCE(IDS_TECHNICAL_SUPPORT_PHONE)},
    {"SalesPhone", &CSetupCfg::m_strSalesPhone, MAKEINTRESOURCE(IDS_SALES_PHONE)},
    {"Icon", &CSetupCfg::m_strIcon, ""},
    {"PreinstallCapsules", &CSetupCfg::m_strPreinstallCapsules, ""},
    {"ProductID", &CSetupCfg::m_strProductID, ""},
    {"OrderURL", &CSetupCfg::m_strOrderURL, ""},
    {"SpecialPOP", &CSetupCfg::m_nSpecialPOP, "0"},
};

void CSetupCfg::Init() {
  for (const Setting& setting : settings) {
    if (!setting.initial) continue;
    setting.Set(
        *this, IS_INTRESOURCE(setting.initial)
                   ? installdata::libraryString(LOWORD(reinterpret_cast<UINT_PTR>(setting.initial)))
                   : CString(setting.initial));
  }
  m_setupData.Init();
}

LONG CSetupCfg::Load() {
  const ScriptSections::Reading reading(*m_sections);
  return GetMiscValues();
}

LONG CSetupCfg::GetMiscValues() {
  SetGenericTokens();
  for (const Setting& setting : settings) {
    if (const LONG error = ReadSetting(setting)) return error;
  }
  QueryIniValue(registration, "GroupTitle", m_strRegGroupTitle);
  QueryIniValue(registration, "Instructions", m_strRegInstructions);
  SetMiscTokens();
  return 0;
}

LONG CSetupCfg::ReadSetting(const Setting& setting) {
  CString value;
  if (QueryIniValue(miscValues, setting.key, value) != 0) {
    if (setting.rule == Setting::emptyWhenMissing) setting.Set(*this, CString());
    return 0;
  }
  if (setting.rule == Setting::mayNameRegistryValue && isBracketed(value) &&
      !ReadRegistryText(value)) {
    return E_FAIL;
  }
  // Scripts give fees in whole units.
  if (std::holds_alternative<float CSetupCfg::*>(setting.member)) {
    value = CString(std::to_string(numberOf(value)));
  }
  if (setting.profileValue) CProfile::SetGlobalSTR(*setting.profileValue, value);
  setting.Set(*this, value);
  return 0;
}

// --- Tokens that scripts set ---

void CSetupCfg::SetGenericTokens() {
  for (int i = 1; i <= 10; ++i) {
    CString name, value;
    name.Format("Token%d", i);
    if (QueryIniValue(miscValues, name, value) == 0 && ConvertRegPathEntry(value) == 0) {
      (*GetTokens())["{" + name.MakeUpper() + "}"] = value;
    }
  }
}

void CSetupCfg::SetMiscTokens() {
  const struct {
    LPCSTR token;
    const CString& value;
  } tokens[] = {{"{DOMAIN}", m_strDomain},
                {"{IN_MAILSERVER}", m_strMailServerIn},
                {"{OUT_MAILSERVER}", m_strMailServerOut},
                {"{NEWS_SERVER}", m_strNewsServer},
                {"{MAIL_ADDRESS}", m_strMailAddress},
                {"{BROWSER_HOMEPAGE}", m_strBrowserHomepage},
                {"{CONNECTION_PREFIX}", m_strConnectionPrefix},
                {"{THEME_DLL}", m_strTheme},
                {"{UNIQUE_NAME}", m_strUniqueName},
                {"{SUB_DIR}", m_strSubdirectory},
                {"{OUTRIDER}", m_strOutrider},
                {"{SEARCH}", m_strSearch}};
  for (const auto& [token, value] : tokens) (*GetTokens())[token] = value;
}

void CSetupCfg::AddNewTokens(CMapStringToString* other) {
  if (!other) return;
  for (POSITION place = other->GetStartPosition(); place;) {
    CString token, value;
    other->GetNextAssoc(place, token, value);
    CString& own = (*GetTokens())[token];
    if (own.IsEmpty()) own = value;
  }
}

LONG CSetupCfg::ConvertRegPathEntry(CString& text) {
  if (!isBracketed(text)) return 0;
  if (!ReadRegistryText(text)) return E_FAIL;
  char expanded[MAX_PATH] = "";
  const DWORD size = text.Find('%') < 0 ? 0 : ExpandEnvironmentStrings(text, expanded, MAX_PATH);
  if (size > 0 && size <= MAX_PATH) text = expanded;
  return 0;
}

// --- Registry values that scripts name ---

LONG CSetupCfg::GetRegPath(const char* section, CRegPathEntry& entry) {
  const ScriptSections::Reading reading(*m_sections);
  CString name = section;
  if (isBracketed(name)) name = name.Mid(1, name.GetLength() - 2);
  CString key, value, data;
  if (QueryIniValue(name, "Key", key) != 0) return E_INVALIDARG;
  QueryIniValue(name, "Value", value);
  QueryIniValue(name, "Data", data);
  entry = CRegPathEntry(key, value, data);
  return 0;
}

bool CSetupCfg::ReadRegistryText(CString& text) {
  CRegPathEntry entry;
  if (GetRegPath(text, entry) != 0) return false;
  HKEY root = HKEY_LOCAL_MACHINE;
  CString key;
  SeparateRootAndKey(entry.GetKey(), &root, key);
  return root && basekit::readValue(root, key, entry.GetValue(), text);
}

bool CSetupCfg::RegistryValueHolds(const CRegPathEntry& entry) {
  HKEY root = HKEY_LOCAL_MACHINE;
  CString key;
  SeparateRootAndKey(entry.GetKey(), &root, key);
  CRegistry registry;
  if (!root || !basekit::openKey(registry, root, key)) return false;
  CString data = entry.GetData();
  if (data.IsEmpty()) return true;
  if (data[0] == '<') {
    data.TrimRight(' ');
    CString value;
    return registry.GetValue(entry.GetValue(), value) &&
           value.CompareNoCase(data.Mid(1, data.GetLength() - 2)) == 0;
  }
  int value = 0;
  return registry.GetValue(entry.GetValue(), value) && value == numberOf(data);
}
