#include "suite/profilestore/profile.h"

#include "platform/com/guid.h"
#include "suite/basekit/basekit.h"
#include "suite/profilestore/value_names.h"
#include "suite/provider/provider.h"

using namespace profilestore;

IMPLEMENT_SERIAL(CProfile, CObject, 1)

namespace {

struct TextDefault {
  CProfile::ProfileStringEnum id;
  LPCSTR text;
};
constexpr TextDefault textDefaults[] = {
    {CProfile::InServer, provider::mailHost},      {CProfile::OutServer, provider::mailHost},
    {CProfile::FtpServer, provider::webSpaceHost}, {CProfile::NewsServer, provider::newsHost},
    {CProfile::Search, provider::searchPage},      {CProfile::Theme, "SK001.DLL"},
    {CProfile::Outrider, provider::sidePanelPage}, {CProfile::PSC, provider::supportSite},
};

CString defaultOf(const CProfile& profile, CProfile::ProfileStringEnum id) {
  switch (id) {
    case CProfile::FtpUserName:
      return profile.GetSTR(CProfile::PrimEmailID);
    case CProfile::Webspace:
      return provider::homePagePrefix + profile.GetSTR(CProfile::FtpUserName);
    case CProfile::AccessDomain:
      return profile.GetSTR(CProfile::Domain);
    default:
      for (const TextDefault& known : textDefaults) {
        if (known.id == id) return known.text;
      }
      return CString();
  }
}

DWORD defaultOf(CProfile::ProfileDWordEnum id) {
  return id == CProfile::InServerPort ? 110 : id == CProfile::OutServerPort ? 25 : 0;
}

bool defaultOf(CProfile::ProfileBoolEnum id) {
  return id == CProfile::SendLog ||
         (id >= CProfile::StartupTips && id <= CProfile::PromptToTurnOnOffAutoDial);
}

}  // namespace

CProfile::CProfile(const char* name) {
  LoadEncryptionKey();
  if (name) Load(name);
}

CProfile::~CProfile() = default;

int CProfile::operator==(const CProfile& other) const {
  bool equal = true;
  numbers.forEach([&](auto id, LPCSTR) { equal = equal && GetDWORD(id) == other.GetDWORD(id); });
  switches.forEach([&](auto id, LPCSTR) { equal = equal && GetBOOL(id) == other.GetBOOL(id); });
  secrets.forEach(
      [&](auto id, LPCSTR) { equal = equal && GetSTR(id, TRUE) == other.GetSTR(id, TRUE); });
  texts.forEach([&](auto id, LPCSTR) { equal = equal && GetSTR(id) == other.GetSTR(id); });
  return equal;
}

void CProfile::Trace() { _TRACE("Profile %s\n", m_strName); }

int CProfile::Validate() {
  const CString account = GetSTR(PrimEmailID);
  if (account.IsEmpty() || GetSTR(PW2, TRUE).IsEmpty()) return FALSE;
  if (GetSTR(AccessID).IsEmpty()) SetSTR(AccessID, account);
  if (GetSTR(PW1, TRUE).IsEmpty()) SetSTR(PW1, GetSTR(PW2, FALSE), FALSE);
  const CString domain = GetSTR(Domain);
  if (GetSTR(EmailAddress).IsEmpty() && !domain.IsEmpty()) {
    SetSTR(EmailAddress, account + "@" + domain);
  }
  return TRUE;
}

void CProfile::SetName(const char* name) {
  m_strName = name;
  if (m_strName.IsEmpty()) m_strName = GetSTR(PrimEmailID) + "@" + GetSTR(Domain);
  if (!IsUsableName(m_strName)) m_strName.Empty();
}

bool CProfile::IsUsableName(const CString& name) {
  const auto isForbidden = [](char each) {
    return static_cast<unsigned char>(each) < ' ' || std::strchr("\\/:*?\"<>|", each);
  };
  return name.view().find_first_not_of('.') != std::string_view::npos &&
         std::ranges::none_of(name.view(), isForbidden);
}

// --- Values ---

CString CProfile::GetSTR(ProfileStringEnum id) const {
  const auto value = m_texts.find(id);
  if (value != m_texts.end() && !value->second.IsEmpty()) return value->second;
  const CString global = GetGlobalSTR(id);
  return global.IsEmpty() ? defaultOf(*this, id) : global;
}

CString CProfile::GetSTR(ProfileStringEncodeEnum id, BOOL decrypt) const {
  const auto value = m_texts.find(id);
  if (value == m_texts.end()) return CString();
  return decrypt ? Decipher(value->second) : value->second;
}

BOOL CProfile::GetBOOL(ProfileBoolEnum id) const {
  const auto value = m_numbers.find(id);
  return value == m_numbers.end() ? defaultOf(id) : static_cast<BOOL>(value->second);
}

DWORD CProfile::GetDWORD(ProfileDWordEnum id) const {
  const auto value = m_numbers.find(id);
  return value == m_numbers.end() ? defaultOf(id) : value->second;
}

void CProfile::SetSTR(ProfileStringEnum id, const char* text) {
  if (text) m_texts[id] = text;
}

void CProfile::SetSTR(ProfileStringEncodeEnum id, const char* text, BOOL encrypt) {
  if (text) m_texts[id] = encrypt ? Encipher(text) : CString(text);
}

void CProfile::SetBOOL(ProfileBoolEnum id, BOOL value) {
  m_numbers[id] = static_cast<DWORD>(value);
}

void CProfile::SetDWORD(ProfileDWordEnum id, DWORD value) { m_numbers[id] = value; }

void GetFormattedGuid(CString& text) {
  GUID guid{};
  CoCreateGuid(&guid);
  const BYTE* const rest = guid.Data4;
  text.Format("{%08lX-%04X-%04x-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1, guid.Data2,
              guid.Data3, rest[0], rest[1], rest[2], rest[3], rest[4], rest[5], rest[6], rest[7]);
}
