#include "suite/dialprefs/phone_book.h"

#include "platform/telephony/ras.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"

namespace dialprefs {

CComPtr<IConnectoid> phoneBook() {
  CComPtr<IConnectoid> entries;
  CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &entries);
  return entries;
}

bool hasConnection(const std::function<bool(const CString& entry)>& test) {
  COHEnumConnData connections;
  if (!connections.Load(CLSID_ActiveRASConnections)) return false;
  while (connections.Next())
    if (test(connections.GetEntryName())) return true;
  return false;
}

void deletePhoneBookEntry(const CString& profile) {
  const CComPtr<IConnectoid> entries = phoneBook();
  if (!entries || entries->FindByProfile(CComBSTR(profile)) != S_OK) return;
  const bool isInUse =
      CConnectionHelper::IsConnectedNow() &&
      hasConnection([&](const CString& entry) { return entry.Find(profile) >= 0; });
  if (!isInUse) entries->Delete();
}

void renewPhoneBookEntry(CProfile& profile) {
  const CString name = profile.GetName(), location = CLocation::GetDefault();
  const CString current = profile.GetSTR(CProfile::Connectoid);
  if (!hasConnection([&](const CString& entry) { return entry == current; })) {
    const CComPtr<IConnectoid> entries = phoneBook();
    if (!entries) return;
    if (entries->FindByProfile(CComBSTR(name)) == S_OK) entries->Delete();
    entries->Create(nullptr, CComBSTR(name), CComBSTR(location));
  }
  profile.Load(name);
  SetDefaultConnectoid(profile.GetSTR(CProfile::Connectoid));
}

namespace {

// An entry's number without what separates its parts.
bool dials(const RASENTRY& entry, const CPhoneNumber& number) {
  std::string local = entry.szLocalPhoneNumber;
  std::erase_if(local, [](char letter) { return letter == ' ' || letter == ',' || letter == '-'; });
  return entry.dwCountryID == number.m_dwCountryID &&
         entry.dwCountryCode == number.m_dwCountryCode &&
         number.m_strAreaCode == entry.szAreaCode &&
         number.m_strExchange + number.m_strNumber == local.c_str();
}

}  // namespace

void replaceInPhoneBook(const CPhoneNumber& from, const CPhoneNumber& to) {
  const CComPtr<IConnectoid> entries = phoneBook();
  COHEnumDevData list;
  if (!entries || !list.Load(CLSID_PhoneBookEntries)) return;
  while (list.Next()) {
    SAFEARRAY* properties = nullptr;
    if (entries->FindByName(CComBSTR(list.GetEntryName())) != S_OK ||
        entries->GetProperties(&properties) != S_OK || !properties)
      continue;
    RASENTRY* entry = nullptr;
    if (properties->rgsabound[0].cElements >= sizeof *entry &&
        SafeArrayAccessData(properties, &entry) == S_OK) {
      const bool isOld = dials(*entry, from);
      if (isOld) {
        entry->dwCountryID = to.m_dwCountryID;
        entry->dwCountryCode = to.m_dwCountryCode;
        lstrcpyn(entry->szAreaCode, to.m_strAreaCode, sizeof entry->szAreaCode);
        lstrcpyn(entry->szLocalPhoneNumber, to.m_strExchange + to.m_strNumber,
                 sizeof entry->szLocalPhoneNumber);
      }
      SafeArrayUnaccessData(properties);
      if (isOld) entries->SetProperties(properties);
    }
    SafeArrayDestroy(properties);
  }
}

LentPassword::LentPassword(const CString& entry, const CProfile& profile)
    : m_entry(entry), m_profile(profile) {
  m_found = Store(false);
}

LentPassword::~LentPassword() {
  if (m_found) Store(!m_hadPassword);
}

bool LentPassword::Store(bool removePassword) {
  const CComPtr<IConnectoid> entries = phoneBook();
  if (!entries || entries->FindByName(CComBSTR(m_entry)) != S_OK) return false;
  SAFEARRAY* parameters = nullptr;
  LONG hasPassword = FALSE;
  if (entries->GetDialParams(&parameters, &hasPassword) != S_OK || !parameters) return false;
  if (!m_found) m_hadPassword = hasPassword;
  void* data = nullptr;
  bool stored = false;
  if (parameters->rgsabound[0].cElements >= sizeof(RASDIALPARAMS) &&
      SafeArrayAccessData(parameters, &data) == S_OK) {
    auto& record = *static_cast<RASDIALPARAMS*>(data);
    lstrcpyn(record.szUserName, m_profile.GetSTR(CProfile::PrimEmailID), sizeof record.szUserName);
    lstrcpyn(record.szPassword, m_profile.GetSTR(CProfile::PW2, TRUE), sizeof record.szPassword);
    SafeArrayUnaccessData(parameters);
    stored = entries->SetDialParams(parameters, removePassword) == S_OK;
    if (SafeArrayAccessData(parameters, &data) == S_OK) {  // no copy of the password stays behind
      std::memset(data, 0, sizeof(RASDIALPARAMS));
      SafeArrayUnaccessData(parameters);
    }
  }
  SafeArrayDestroy(parameters);
  return stored;
}

}  // namespace dialprefs
