#include "suite/dialjournal/journal_file.h"

#include "platform/kernel/kernel.h"
#include "suite/accessbook/rows.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/install_log.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/program_lock.h"
#include "suite/basekit/registry/settings.h"
#include "suite/basekit/text.h"
#include "suite/installdata/application_title.h"

namespace {

constexpr char dateFormat[] = "%Y:%m:%d:%H:%M:%S";  // UTC
constexpr char header[] = "VERSION=1|";
constexpr std::size_t mostEntries = 500;
constexpr char journalMutex[] = "dialjournalLogMutex";

CTime parseTime(const CString& text) {
  std::tm time{};
  if (std::sscanf(text, "%d:%d:%d:%d:%d:%d", &time.tm_year, &time.tm_mon, &time.tm_mday,
                  &time.tm_hour, &time.tm_min, &time.tm_sec) != 6) {
    return CTime();
  }
  time.tm_year -= 1900;
  time.tm_mon -= 1;
  return CTime(::timegm(&time));
}

CString asField(const CString& text) { return accessbook::asField(text, '|'); }

}  // namespace

CString JournalFile::defaultPath() {
  CString path = GetInstallDir();
  if (path.IsEmpty()) GetModulePath(path);
  QvaPathAppend(path, "RasEvent.log");
  return path;
}

CString JournalFile::line(const CLogEntry& entry) {
  CString text;
  text.Format("%ld|%s|%ld|%s|%s|%ld|%ld|%s|%s|%s|%s|%ld|%ld|%ld", entry.m_lItemNo,
              entry.m_start.FormatGmt(dateFormat), entry.m_lSeconds, asField(entry.m_strUserName),
              asField(entry.m_strPhoneNumber), entry.m_lError, entry.m_lExtendedError,
              asField(entry.m_strErrorText), asField(entry.m_strDeviceType),
              asField(entry.m_strCity), entry.m_end.FormatGmt(dateFormat), entry.m_lNumberID,
              entry.m_lCountryCode, 0);
  return text;
}

bool JournalFile::parse(const CString& text, CLogEntry& entry) {
  enum {
    item,
    start,
    seconds,
    user,
    phone,
    error,
    extendedError,
    errorText,
    device,
    city,
    end,
    numberId,
    countryCode,
    sent,
    fieldCount
  };
  CStringArray fields;
  if (StringToStringArray(text, fields, '|') != fieldCount) return false;
  const auto number = [&fields](int field) {
    return static_cast<LONG>(std::strtol(fields[field], nullptr, 10));
  };
  entry = CLogEntry();
  entry.m_lItemNo = number(item);
  entry.m_start = parseTime(fields[start]);
  entry.m_lSeconds = number(seconds);
  entry.m_strUserName = fields[user];
  entry.m_strPhoneNumber = fields[phone];
  entry.m_lError = number(error);
  entry.m_lExtendedError = number(extendedError);
  entry.m_strErrorText = fields[errorText];
  entry.m_strDeviceType = fields[device];
  entry.m_strCity = fields[city];
  entry.m_end = parseTime(fields[end]);
  entry.m_lNumberID = number(numberId);
  entry.m_lCountryCode = number(countryCode);
  return true;
}

LONG JournalFile::readEntries(std::vector<CLogEntry>& entries) const {
  if (!FileExists(m_path)) return ERROR_SUCCESS;
  CStdioFile file;
  CFileException failure;
  constexpr UINT flags = CFile::modeRead | CFile::shareDenyNone | CFile::typeText;
  if (!file.Open(m_path, flags, &failure)) return failure.m_lOsError;
  try {
    CString text;
    CLogEntry entry;
    while (file.ReadString(text))  // the first line only sums up the others
      if (parse(text, entry)) entries.push_back(entry);
  } catch (CFileException* exception) {
    const LONG error = exception->m_lOsError;
    exception->Delete();
    return error;
  }
  return ERROR_SUCCESS;
}

std::vector<CLogEntry> JournalFile::read() const {
  const ProgramLock turn(journalMutex);
  std::vector<CLogEntry> entries;
  readEntries(entries);  // what could be read is worth showing
  return entries;
}

LONG JournalFile::append(CLogEntry& entry, bool startsGroup) const {
  const ProgramLock turn(journalMutex);
  std::vector<CLogEntry> entries;
  if (const LONG error = readEntries(entries)) return error;
  const LONG last = entries.empty() ? 0 : entries.back().m_lItemNo;
  entry.m_lItemNo = startsGroup || last == 0 ? last + 1 : last;
  entries.push_back(entry);
  while (entries.size() > mostEntries && entries.front().m_lItemNo != entry.m_lItemNo) {
    const LONG oldest = entries.front().m_lItemNo;
    std::erase_if(entries, [oldest](const CLogEntry& each) { return each.m_lItemNo == oldest; });
  }

  CStringArray lines;
  CString first;
  first.Format("%sCOUNT=%lu|OLDTIME=%s", header, static_cast<DWORD>(entries.size()),
               entries.front().m_start.FormatGmt(dateFormat));
  lines.Add(first);
  for (const CLogEntry& each : entries) lines.Add(line(each));
  const bool isNew = !FileExists(m_path);
  try {
    rewriteTextFile(m_path, lines);
  } catch (CFileException* exception) {
    const LONG error = exception->m_lOsError;
    exception->Delete();
    return error;
  }
  // So that removing the suite takes the journal along.
  if (isNew) LogInstallEvent(GetLogFile(), installEventFileCreated, m_path);
  return ERROR_SUCCESS;
}

LONG JournalFile::remove() const {
  const ProgramLock turn(journalMutex);
  if (DeleteFile(m_path)) return ERROR_SUCCESS;
  const DWORD error = GetLastError();
  const bool wasMissing = error == ERROR_FILE_NOT_FOUND || error == ERROR_PATH_NOT_FOUND;
  return wasMissing ? ERROR_SUCCESS : static_cast<LONG>(error);
}
