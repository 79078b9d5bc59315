#include "suite/sitedrop/journal/unfinished_uploads.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/sitedrop/journal/transfer_journal.h"

namespace {

std::atomic<int> users = 0;

struct Upload {
  std::string path;
  std::uint64_t size;
  std::string target;
};

std::vector<Upload> readUploads(const CString& storedAt) {
  std::vector<Upload> uploads;
  const CRegistryTransaction reading;
  CRegistry key;
  if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, storedAt)) return uploads;
  CString path, stored;
  CRegistry::KeyValueTypes type{};
  for (DWORD i = 0, length = 0; key.EnumerateValues(i, path, type, nullptr, length);
       ++i, length = 0) {
    key.GetValue(path, stored);
    const int blank = stored.Find(' ');
    if (blank > 0)
      uploads.push_back({path.GetString(), std::strtoull(stored, nullptr, 10),
                         stored.Mid(blank + 1).GetString()});
  }
  return uploads;
}

DWORD settle(platform::FtpClient& client, const Upload& upload) {
  std::uint64_t size = 0, other = 0;
  if (const DWORD error = client.getSize(upload.path, size)) return error;
  if (size > upload.size) return 0;  // it has become something else
  if (size == upload.size && upload.path == upload.target) return 0;
  if (size == upload.size && client.getSize(upload.target, other) == ERROR_INTERNET_ITEM_NOT_FOUND)
    return client.rename(upload.path, upload.target);
  return client.removeFile(upload.path);
}

}  // namespace

CUnfinishedUploads::CUnfinishedUploads(const FtpSiteValues& site)
    : m_strKey(journalKeyOf(site, "Unfinished")), m_bAlone(users++ == 0) {}

CUnfinishedUploads::~CUnfinishedUploads() { --users; }

void CUnfinishedUploads::Add(const CString& path, ULONGLONG size, const CString& target) const {
  if (m_strKey.IsEmpty()) return;
  CString stored;
  stored.Format("%llu %s", size, target.GetString());
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_strKey, path, stored);
}

void CUnfinishedUploads::Remove(const CString& path) const {
  if (!m_strKey.IsEmpty()) basekit::deleteValue(HKEY_LOCAL_MACHINE, m_strKey, path);
}

std::set<std::string> CUnfinishedUploads::GetOwn() const {
  std::set<std::string> own;
  if (m_strKey.IsEmpty()) return own;
  for (const Upload& upload : readUploads(m_strKey))
    if (upload.path == upload.target) own.insert(upload.path);
  return own;
}

void CUnfinishedUploads::CleanUp(CFtpSite& site) const {
  if (m_strKey.IsEmpty() || !m_bAlone) return;
  for (const Upload& upload : readUploads(m_strKey)) {
    const DWORD error =
        site.Run([&](platform::FtpClient& client) { return settle(client, upload); });
    const bool isSettled = error == 0 || error == ERROR_INTERNET_ITEM_NOT_FOUND ||
                           error == ERROR_INTERNET_EXTENDED_ERROR;
    if (isSettled) Remove(upload.path.c_str());
  }
}
