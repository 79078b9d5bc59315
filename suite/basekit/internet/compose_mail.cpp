#include "suite/basekit/internet/compose_mail.h"

#include "suite/basekit/files/replacement_file.h"

IMPLEMENT_SERIAL(CAddressEntry, CObject, 1)
IMPLEMENT_SERIAL(CComposeMail, CObject, 1)

namespace {

bool serialize(CObject& object, const char* path, UINT openFlags, UINT archiveMode) {
  CFile file;
  if (!file.Open(path, openFlags)) return false;
  CArchive archive(&file, archiveMode);
  object.Serialize(archive);
  archive.Close();
  file.Close();
  return true;
}

// False: the file can't be opened. The next program never finds a part of one.
bool fileObject(CObject& object, const char* path, bool load) {
  if (load) return serialize(object, path, CFile::modeRead | CFile::shareDenyWrite, CArchive::load);
  basekit::ReplacementFile draft(path);
  return *draft.path() &&
         serialize(object, draft.path(), CFile::modeCreate | CFile::modeWrite, CArchive::store) &&
         draft.putInPlace();
}

}  // namespace

// --- Addresses ---

CAddressEntry::CAddressEntry(const char* userName, const char* emailAddress)
    : m_strUserName(userName), m_strEmailAddress(emailAddress) {}

const CAddressEntry* CAddressEntry::operator=(const CAddressEntry& other) {
  m_strUserName = other.m_strUserName;
  m_strEmailAddress = other.m_strEmailAddress;
  return this;
}

void CAddressEntry::Serialize(CArchive& archive) {
  if (archive.IsStoring()) {
    archive << m_strUserName << m_strEmailAddress;
  } else {
    archive >> m_strUserName >> m_strEmailAddress;
  }
}

BOOL CAddressEntry::FileAddresses(const char* path, CAddressList& list, int load) {
  return fileObject(list, path, load != 0);
}

// --- Mails ---

BOOL CComposeMail::SetAddressesTO(const char* path) { return m_from.FileAddresses(path, m_to, 1); }
BOOL CComposeMail::SetAddressesCC(const char* path) { return m_from.FileAddresses(path, m_cc, 1); }
BOOL CComposeMail::SetAddressesBCC(const char* path) {
  return m_from.FileAddresses(path, m_bcc, 1);
}
void CComposeMail::SetAddressesTO(CAddressList& list) { m_to.Append(list); }
void CComposeMail::SetAddressesCC(CAddressList& list) { m_cc.Append(list); }
void CComposeMail::SetAddressesBCC(CAddressList& list) { m_bcc.Append(list); }

void CComposeMail::Serialize(CArchive& archive) {
  m_to.Serialize(archive);
  m_cc.Serialize(archive);
  m_bcc.Serialize(archive);
  m_from.Serialize(archive);
  if (archive.IsStoring()) {
    archive << m_strSubject << m_strContent << m_strAppName << m_strAppBuildNum << m_strMailHost;
  } else {
    archive >> m_strSubject >> m_strContent >> m_strAppName >> m_strAppBuildNum >> m_strMailHost;
  }
}

BOOL CComposeMail::FileMail(const char* path, int load) {
  return fileObject(*this, path, load != 0);
}
