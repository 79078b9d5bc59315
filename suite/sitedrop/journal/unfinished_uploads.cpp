#include "suite/sitedrop/journal/unfinished_uploads.h"

#include <mutex>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/journal/transfer_journal.h"

namespace {

// Those of all transfers of this program.
std::mutex lock;
std::set<std::string> underWay;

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

// Where a file lies that made way for an upload.
std::string asideOf(const std::string& path) { return path.substr(0, path.rfind('.')) + ".old"; }

bool isMissing(platform::FtpClient& client, const std::string& path) {
  std::uint64_t size = 0;
  return client.getSize(path, size) == ERROR_INTERNET_ITEM_NOT_FOUND;
}

// Older versions put new files up under their own names, which may be somebody else's by now, and
// others under a number and the name.
DWORD settleOld(platform::FtpClient& client, const Upload& upload) {
  std::uint64_t size = 0;
  if (upload.path == upload.target) return 0;
  if (const DWORD error = client.getSize(upload.path, size)) return error;
  if (size > upload.size) return 0;
  if (size == upload.size && isMissing(client, upload.target))
    return client.rename(upload.path, upload.target);
  return client.removeFile(upload.path);
}

DWORD settle(platform::FtpClient& client, const Upload& upload) {
  if (!isUpload(GetLastPathPart(upload.path.c_str(), '/'))) return settleOld(client, upload);
  const std::string aside = asideOf(upload.path);
  const bool isBack = !upload.target.empty() && isMissing(client, upload.target) &&
                      client.rename(aside, upload.target) == 0;
  if (!upload.target.empty() && !isBack) client.removeFile(aside);
  return client.removeFile(upload.path);
}

// What the server refuses stays refused.
bool isSettled(DWORD error) {
  return error == 0 || error == ERROR_INTERNET_ITEM_NOT_FOUND ||
         error == ERROR_INTERNET_EXTENDED_ERROR;
}

}  // namespace

DWORD putUploadInPlace(platform::FtpClient& client, const std::string& path,
                       const std::string& target) {
  if (client.rename(path, target) == 0) return 0;
  const std::string aside = asideOf(path);
  // Only a file has a size: no folder makes way.
  const bool hasMadeWay = !isMissing(client, target) && client.rename(target, aside) == 0;
  if (hasMadeWay && client.rename(path, target) == 0) return client.removeFile(aside), 0;
  if (hasMadeWay) client.rename(aside, target);
  return client.rename(path, target);  // for what the server says to it
}

CUnfinishedUploads::CUnfinishedUploads(const FtpSiteValues& site)
    : m_strKey(journalKeyOf(site, "Unfinished")) {}

CUnfinishedUploads::~CUnfinishedUploads() {
  const std::lock_guard guard(lock);
  for (const std::string& path : m_own) underWay.erase(path);
}

void CUnfinishedUploads::Add(const CString& path, const CString& target) {
  if (m_strKey.IsEmpty()) return;
  m_own.insert(path.GetString());
  {
    const std::lock_guard guard(lock);
    underWay.insert(path.GetString());
  }
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_strKey, path, "0 " + target);
}

void CUnfinishedUploads::Remove(const CString& path) const {
  if (!m_strKey.IsEmpty()) basekit::deleteValue(HKEY_LOCAL_MACHINE, m_strKey, path);
}

void CUnfinishedUploads::CleanUp(CFtpSite& site, const CString& path, const CString& target) const {
  const Upload upload{path.GetString(), 0, target.GetString()};
  if (isSettled(
          site.RunQuietly([&](platform::FtpClient& client) { return settle(client, upload); })))
    Remove(path);
}

void CUnfinishedUploads::CleanUp(CFtpSite& site) const {
  if (m_strKey.IsEmpty()) return;
  for (const Upload& upload : readUploads(m_strKey)) {
    {
      const std::lock_guard guard(lock);
      if (underWay.contains(upload.path)) continue;
    }
    if (isSettled(site.Run([&](platform::FtpClient& client) { return settle(client, upload); })))
      Remove(upload.path.c_str());
  }
}
