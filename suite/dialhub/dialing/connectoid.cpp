#include "suite/dialhub/dialing/connectoid.h"

#include "suite/dialhub/app.h"
#include "suite/dialhub/dialing/fixed_text.h"
#include "suite/dialhub/errors.h"

namespace {

template <class Record>
HRESULT give(const Record& record, SAFEARRAY** target) {
  *target = platform::newByteArray(&record, sizeof record);
  return *target ? S_OK : E_OUTOFMEMORY;
}

// False for an array that is shorter than the record, or than the record says that it is.
template <class Record>
bool take(SAFEARRAY* array, Record& record) {
  const std::string_view bytes = platform::arrayBytes(array);
  if (bytes.size() < sizeof record) return false;
  std::memcpy(&record, bytes.data(), sizeof record);
  return record.dwSize >= sizeof record && record.dwSize <= bytes.size();
}

// A name that no record has room for.
template <class Job>
HRESULT guarded(const Job& job) {
  try {
    return job();
  } catch (const CCMException& error) {
    report(error, false, "Connectoid");
    return error.result;
  }
}

}  // namespace

CConnectoid::CConnectoid() { useLibraries(); }

HRESULT CConnectoid::Create(BSTR entry, BSTR profile, BSTR location) {
  return guarded([&] { return m_entry.Create(textOf(entry), textOf(profile), textOf(location)); });
}

HRESULT CConnectoid::Delete() { return m_entry.Delete(); }

HRESULT CConnectoid::FindByName(BSTR entry) { return m_entry.FindByName(textOf(entry)); }

HRESULT CConnectoid::FindByProfile(BSTR profile) {
  return m_entry.FindByName(entryPrefix + textOf(profile));
}

HRESULT CConnectoid::Update(BSTR entry, BSTR profile, BSTR location) {
  return guarded([&] { return m_entry.Update(textOf(entry), textOf(profile), textOf(location)); });
}

HRESULT CConnectoid::GetDialParams(SAFEARRAY** parameters, LONG* hasPassword) {
  if (!parameters || !hasPassword) return E_POINTER;
  *parameters = nullptr;
  RASDIALPARAMS record;
  const HRESULT result = guarded([&] { return m_entry.ReadDialParams(record, *hasPassword); });
  return result == S_OK ? give(record, parameters) : result;
}

HRESULT CConnectoid::GetProperties(SAFEARRAY** properties) {
  if (!properties) return E_POINTER;
  *properties = nullptr;
  RASENTRY record;
  const HRESULT result = m_entry.ReadProperties(record);
  return result == S_OK ? give(record, properties) : result;
}

HRESULT CConnectoid::SetDialParams(SAFEARRAY* parameters, LONG removePassword) {
  RASDIALPARAMS record;
  if (!take(parameters, record)) return E_INVALIDARG;
  return guarded([&] { return m_entry.WriteDialParams(record, removePassword); });
}

HRESULT CConnectoid::SetProperties(SAFEARRAY* properties) {
  RASENTRY record;
  return take(properties, record) ? m_entry.WriteProperties(record) : E_INVALIDARG;
}

HRESULT CConnectoid::Rename(BSTR oldEntry, BSTR newEntry) {
  return guarded([&] { return m_entry.Rename(textOf(oldEntry), textOf(newEntry)); });
}
