#include "suite/sitedrop/journal/agreements.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/sitedrop/journal/transfer_journal.h"

CAgreements::CAgreements(const FtpSiteValues& site) : m_strKey(journalKeyOf(site, "Agreed")) {}

CString CAgreements::StateOf(const CString& path) {
  CString state;
  WIN32_FILE_ATTRIBUTE_DATA file;
  if (GetFileAttributesEx(path, GetFileExInfoStandard, &file))
    state.Format("%lx%08lx %lx%08lx", file.nFileSizeHigh, file.nFileSizeLow,
                 file.ftLastWriteTime.dwHighDateTime, file.ftLastWriteTime.dwLowDateTime);
  return state;
}

void CAgreements::Add(const CString& path, const CString& state) const {
  if (!m_strKey.IsEmpty()) basekit::noteValue(HKEY_LOCAL_MACHINE, m_strKey, path, state);
}

bool CAgreements::Has(const CString& path, const CString& state) const {
  return !m_strKey.IsEmpty() && !state.IsEmpty() &&
         basekit::readText(HKEY_LOCAL_MACHINE, m_strKey, path) == state;
}

void CAgreements::Remove(const CString& path) const {
  if (!m_strKey.IsEmpty()) basekit::deleteValue(HKEY_LOCAL_MACHINE, m_strKey, path);
}
