#include "suite/sitedrop/journal/upload_times.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/sitedrop/journal/transfer_journal.h"

CUploadTimes::CUploadTimes(const FtpSiteValues& site) : m_strKey(journalKeyOf(site, "Times")) {}

void CUploadTimes::Add(const Times& times) const {
  if (m_strKey.IsEmpty() || times.empty()) return;
  CRegistryTransaction writing;
  CRegistry key;
  if (!basekit::createKey(key, HKEY_LOCAL_MACHINE, m_strKey)) return;
  for (const auto& [path, pair] : times) {
    CString text;
    text.Format("%lld %lld", static_cast<long long>(pair.here), static_cast<long long>(pair.there));
    key.SetValue(path.c_str(), text);
  }
  writing.commitIfPossible();
}

CUploadTimes::Times CUploadTimes::Read() const {
  Times times;
  const CRegistryTransaction reading;
  CRegistry key;
  if (m_strKey.IsEmpty() || !basekit::openKey(key, HKEY_LOCAL_MACHINE, m_strKey)) return times;
  CString path, text;
  CRegistry::KeyValueTypes type{};
  for (DWORD i = 0, length = 0; key.EnumerateValues(i, path, type, nullptr, length);
       ++i, length = 0) {
    long long here = 0, there = 0;
    if (key.GetValue(path, text) && std::sscanf(text, "%lld %lld", &here, &there) == 2)
      times[path.GetString()] = {here, there};
  }
  return times;
}
