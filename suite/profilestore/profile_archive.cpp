// The archive that carries a profile from one program to another.
#include "platform/kernel/kernel.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/replacement_file.h"
#include "suite/profilestore/profile.h"
#include "suite/profilestore/value_names.h"

using namespace profilestore;

namespace {

constexpr DWORD archiveVersion = 503;
constexpr int deepestMailbox = 8;  // a mailbox has none of its own; a damaged file may say so

void tellWrongVersion() {
  MessageBox(nullptr, "DEBUG: Incorrect archive version", AfxGetAppName(), MB_OK);
}

}  // namespace

void CProfile::Write(CArchive& archive) const {
  archive << archiveVersion << m_strName;
  numbers.forEach([&](auto id, LPCSTR) { archive << GetDWORD(id); });
  switches.forEach([&](auto id, LPCSTR) { archive << GetBOOL(id); });
  secrets.forEach([&](auto id, LPCSTR) { archive << GetSTR(id, FALSE); });
  texts.forEach([&](auto id, LPCSTR) { archive << GetSTR(id); });
  archive << m_lLoginChanged << m_lPaymentChanged << m_lMemberChanged;
  archive << static_cast<DWORD>(m_mailboxes.GetCount());
  for (POSITION place = m_mailboxes.GetHeadPosition(); place;) {
    m_mailboxes.GetNext(place)->Write(archive);
  }
}

DWORD CProfile::Read(CArchive& archive, int depth) {
  DWORD version = 0;
  archive >> version;
  if (version != archiveVersion) return version;

  CProfile profile;
  archive >> profile.m_strName;
  const auto readNumber = [&](auto id, LPCSTR) { archive >> profile.m_numbers[id]; };
  const auto readText = [&](auto id, LPCSTR) { archive >> profile.m_texts[id]; };
  numbers.forEach(readNumber);
  switches.forEach(readNumber);
  secrets.forEach(readText);
  texts.forEach(readText);
  if (CString& computer = profile.m_texts[ComputerID]; computer.IsEmpty()) {
    GetFormattedGuid(computer);
  }
  archive >> profile.m_lLoginChanged >> profile.m_lPaymentChanged >> profile.m_lMemberChanged;
  DWORD mailboxes = 0;
  for (archive >> mailboxes; mailboxes > 0; --mailboxes) {
    auto mailbox = std::make_unique<CProfile>();
    if (depth == deepestMailbox || mailbox->Read(archive, depth + 1) != archiveVersion) {
      AfxThrowArchiveException(CArchiveException::badSchema);
    }
    profile.m_mailboxes.AddTail(mailbox.release());
  }
  *this = profile;
  return version;
}

void CProfile::Serialize(CArchive& archive) {
  if (archive.IsStoring()) {
    Write(archive);
  } else if (Read(archive) != archiveVersion) {
    tellWrongVersion();
  }
}

int CProfile::SerializeEx(unsigned mode) {
  try {
    return mode == 0 ? WriteStdArchive() : mode == 1 && ReadStdArchive();
  } catch (CArchiveException* exception) {
    exception->Delete();
    DeleteStdArchive();  // no program could read it
  } catch (CException* exception) {
    exception->Delete();
  }
  return FALSE;
}

bool CProfile::WriteStdArchive() const {
  basekit::ReplacementFile made(GetStdArchiveName());
  CFile file(made.path(), CFile::modeWrite | CFile::shareExclusive);
  CArchive archive(&file, CArchive::store);
  Write(archive);
  archive.Close();
  file.Close();
  return made.putInPlace();
}

bool CProfile::ReadStdArchive() {
  CFile file;
  if (!file.Open(GetStdArchiveName(), CFile::modeRead | CFile::shareDenyWrite)) return false;
  CArchive archive(&file, CArchive::load);
  const DWORD version = Read(archive);
  archive.Close();
  file.Close();
  if (version == archiveVersion) return true;
  tellWrongVersion();
  _TRACE("CProfile::SerializeEx(loading) failed. Incorrect archive version %d, should be %d\n",
         version, archiveVersion);
  DeleteStdArchive();
  return false;
}

CString CProfile::GetStdArchiveName() {
  CString path;
  GetWindowsTempDir(path);
  QvaPathAppend(path, "ohprof.dta");
  return path;
}

void CProfile::DeleteStdArchive() {
  const CString path = GetStdArchiveName();
  if (!FileExists(path)) return;
  SetFileAttributes(path, FILE_ATTRIBUTE_NORMAL);
  DeleteFile(path);
}
