/*
 * Reads rows separated by bars into one array of telephone numbers and writes the user's own back.
 * Invoke first fills the tables of country codes and toll-free prefixes, because ParsePhoneNumber
 * looks into both; Load then opens a file and ReadRows passes its lines on. Rows of the user's
 * file that were not taken are held as text, and Save writes them behind the user's numbers.
 * Loading appends, so a second Invoke without Reset doubles the entries.
 */
#include "suite/accessbook/access_number_list.h"

#include <span>

#include "platform/kernel/characters.h"
#include "platform/kernel/kernel.h"
#include "suite/accessbook/rows.h"
#include "suite/accessbook/text_file.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/settings.h"
#include "suite/basekit/telephony.h"

using accessbook::asField;
using accessbook::installedPath;
using accessbook::numberOf;

namespace {

constexpr char listFile[] = "phones.txt";
constexpr char userFile[] = "UserPhones.txt";
constexpr char separator = '|';

// Such lines are skipped as a success, so the rows behind them are still read. A mark counts
// anywhere in the line: "1|GA|Atlanta|999|999|9999" is skipped too.
bool isNoNumber(std::string_view line) {
  constexpr std::string_view marks[] = {"COLUMNS", "999|999|9999", "*****"};
  return line.empty() || std::ranges::any_of(marks, [line](std::string_view mark) {
           return line.find(mark) != std::string_view::npos;
         });
}

CString properCased(std::string_view text) {
  CString result{text};
  result.Trim();
  result.MakeLower();
  char* const characters = result.GetBuffer();
  const int length = result.GetLength();
  const std::string_view all(characters, static_cast<std::size_t>(length));
  bool inWord = false;
  for (std::size_t i = 0, end = 0; i < all.size(); i = end) {
    // Steps by whole characters, which may take more than one byte, so that the second byte of a
    // character isn't taken for a letter of its own. A letter behind anything else starts a word:
    // "WINSTON-SALEM" becomes "Winston-Salem".
    end = platform::nextCharacter(all, i);
    const bool isLetter = IsCharAlpha(characters[i]);
    if (isLetter && !inWord) CharUpperBuff(characters + i, static_cast<DWORD>(end - i));
    inWord = isLetter;
  }
  result.ReleaseBuffer(length);
  return result;
}

LONG deploymentStatus(char letter) {
  switch (letter) {
    case 'R':
      return CPhoneNumber::statusR;
    case 'M':
      return CPhoneNumber::statusM;
    case 'S':
      return CPhoneNumber::statusS;
    default:
      // Any other letter gives statusD, a small 'r' included; digits and signs give statusNone.
      return IsCharAlpha(letter) ? CPhoneNumber::statusD : CPhoneNumber::statusNone;
  }
}

// The order is that of the columns in a row. The values index both the split columns and the
// setters, so a new column needs its setter at the same place, and columnCount must stay last.
enum Column {
  country,
  state,
  city,
  areaCode,
  exchange,
  number,
  services,
  billType,
  id,
  speed,
  loginScript,
  display,
  deployment,
  migration,
  shortMessage,
  selectionMessage,
  columnCount
};

using ColumnSetter = void (*)(CPhoneNumber& entry, std::string_view text);
template <CString CPhoneNumber::*member>
constexpr ColumnSetter text =
    [](CPhoneNumber& entry, std::string_view value) { entry.*member = CString(value); };
template <LONG CPhoneNumber::*member>
constexpr ColumnSetter numeric =
    [](CPhoneNumber& entry, std::string_view value) { entry.*member = numberOf(value); };

// The country and the city need more than their own column.
constexpr ColumnSetter setters[columnCount] = {
    nullptr,
    [](CPhoneNumber& entry, std::string_view value) {
      entry.m_strState = value == " " ? CString() : CString(value);
    },
    nullptr,
    text<&CPhoneNumber::m_strAreaCode>,
    text<&CPhoneNumber::m_strExchange>,
    text<&CPhoneNumber::m_strNumber>,
    text<&CPhoneNumber::m_strServices>,
    text<&CPhoneNumber::m_strBillType>,
    [](CPhoneNumber& entry, std::string_view value) {
      entry.m_dwID = static_cast<DWORD>(numberOf(value));
    },
    text<&CPhoneNumber::m_strSpeed>,
    numeric<&CPhoneNumber::m_lLoginScriptID>,
    [](CPhoneNumber& entry, std::string_view value) {
      entry.m_bDisplay = value == "Y" || value == "y";
    },
    [](CPhoneNumber& entry, std::string_view value) {
      // Reading the first character needs a text that isn't empty; ParsePhoneNumber calls no
      // setter for an empty column.
      entry.m_lDeploymentStatus = deploymentStatus(value[0]);
    },
    numeric<&CPhoneNumber::m_lMigrationID>,
    numeric<&CPhoneNumber::m_lShortMsgID>,
    numeric<&CPhoneNumber::m_lSelectionMsgID>,
};

CString userRow(const CPhoneNumber& entry) {
  CString row;
  // The five bars before the Y leave bill type, id, speed and login script empty and put the Y
  // into the display column. ParsePhoneNumber must be able to read this row again, so it has to
  // follow the order of Column.
  row.Format("%lu|%s|%s|%s|%s|%s|%s|||||Y", entry.m_dwCountryID,
             asField(entry.m_strState, separator), asField(entry.m_strCity, separator),
             asField(entry.m_strAreaCode, separator), asField(entry.m_strExchange, separator),
             asField(entry.m_strNumber, separator), asField(entry.m_strServices, separator));
  return row;
}

CString pathInProgramFolder(CString name) {
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, PathCutPath(name));
  return path;
}

// As it is named, in the install folder, beside the running program.
LONG openList(CStdioFile& file, const CString& name) {
  // The places are tried in turn, and an error from the first two is dropped. The caller sees only
  // that of the last attempt.
  if (accessbook::openText(file, name) == 0) return 0;
  CString installed = GetInstallDir();
  if (!installed.IsEmpty()) {
    QvaPathAppend(installed, name);
    if (accessbook::openText(file, installed) == 0) return 0;
  }
  return accessbook::openText(file, pathInProgramFolder(name));
}

}  // namespace

LONG CPhoneList::SetFile(const CString& file) {
  m_strFile = file;
  return file.IsEmpty() ? ERROR_INVALID_PARAMETER : ERROR_SUCCESS;
}

LONG CPhoneList::Invoke(int withUserNumbers) {
  if (m_strFile.IsEmpty()) m_strFile = listFile;
  GetCountryCodeMap(m_countryCodes);
  m_tollFree.RemoveAll();
  GetTollFreeList(m_tollFree);
  // The result is ignored on purpose of the order here: a user's file that is missing or broken
  // doesn't keep the main list from loading.
  if (withUserNumbers) Load(userFile, TRUE);
  return Load(m_strFile, FALSE);
}

LONG CPhoneList::Load(const char* name, int userEntered) {
  CStdioFile file;
  if (const LONG error = openList(file, name)) return error;
  try {
    return ReadRows(file, userEntered);
  } catch (CFileException* exception) {
    return accessbook::reportAndDelete(exception);
  }
}

// Behind a row that can't be read no other is taken; the user's own are kept for the next Save.
LONG CPhoneList::ReadRows(CStdioFile& file, int userEntered) {
  if (file.GetLength() == 0) return ERROR_INVALID_DATA;
  CString line;
  LONG result = ERROR_SUCCESS;
  while (result == ERROR_SUCCESS && file.ReadString(line)) {
    result = ParsePhoneNumber(line, userEntered);
  }
  if (result == ERROR_SUCCESS || !userEntered) return result;
  // `line` still holds the row that failed, so it is added before the next one is read. The rows
  // behind it follow unparsed, even those that could be read.
  do m_unreadRows.Add(line);
  while (file.ReadString(line));
  return result;
}

LONG CPhoneList::ParsePhoneNumber(const CString& line, int userEntered) {
  if (isNoNumber(line.view())) return ERROR_SUCCESS;
  std::array<std::string_view, columnCount> columns;
  accessbook::RowReader row(line.view(), separator);
  for (std::string_view& column : columns)
    if (!row.next(column)) break;

  CPhoneNumber entry;
  for (int i = 0; i < columnCount; ++i) {
    const auto& column = columns[static_cast<std::size_t>(i)];
    // Columns missing at the end of a short row are empty like blank ones, and their members keep
    // the defaults.
    if (setters[i] && !column.empty()) setters[i](entry, column);
  }
  // The user's own numbers may belong to no country.
  if (!columns[country].empty() && !(userEntered && columns[country] == "0")) {
    CString code;
    // The row holds the country's id, and the map gives the dialing code for it. An unknown id
    // returns before anything is added to the list. A user's row with "0" skips this and keeps
    // both at 0, so GetCanonical gives the bare number.
    if (!m_countryCodes.Lookup(CString(columns[country]), code)) return ERROR_INVALID_DATA;
    entry.m_dwCountryID = static_cast<DWORD>(numberOf(columns[country]));
    entry.m_dwCountryCode = static_cast<DWORD>(numberOf(code.view()));
  }
  const std::span prefixes(m_tollFree.GetData(), static_cast<std::size_t>(m_tollFree.GetSize()));
  // The whole area code must equal a prefix. For such numbers the city column is kept as written
  // instead of being put into proper case.
  const bool isTollFree = std::ranges::any_of(
      prefixes, [&](const CString& prefix) { return prefix.view() == columns[areaCode]; });
  entry.m_strCity = isTollFree ? CString(columns[city]) : properCased(columns[city]);
  entry.m_bUserEntered = userEntered;
  // Lists are long: no copies on the way.
  const int index = m_numbers.GetSize();
  m_numbers.SetSize(index + 1);
  // `entry` is moved from and must not be read after this.
  m_numbers[index] = std::move(entry);
  return ERROR_SUCCESS;
}

LONG CPhoneList::Save(const char* file) {
  CStringArray rows;
  for (const CPhoneNumber& entry : m_numbers)
    if (entry.m_bUserEntered) rows.Add(userRow(entry));
  // The unread rows must come last: loading stops at the first row it can't take, so numbers
  // written behind them would not be loaded next time.
  rows.Append(m_unreadRows);
  const CString path = file && *file ? CString(file) : installedPath(userFile);
  try {
    rewriteTextFile(path, rows);
    return ERROR_SUCCESS;
  } catch (CFileException* exception) {
    if (exception->m_cause == CFileException::diskFull) {
      return accessbook::reportAndDelete(exception);
    }
    // The cause is copied first because Delete destroys the exception. Callers get a
    // CFileException cause here, not a Windows error code.
    const LONG cause = exception->m_cause;
    exception->Delete();
    return cause;
  }
}

int CPhoneList::GetPhoneNumber(int index, CPhoneNumber& entry) const {
  if (index < 0 || index >= GetSize()) return FALSE;
  entry = m_numbers[index];
  return TRUE;
}

int CPhoneList::Add(const CPhoneNumber& entry) {
  // CArray takes its elements by non-const reference, so a constant entry has to be copied first.
  CPhoneNumber copy = entry;
  return m_numbers.Add(copy);
}

void CPhoneList::Reset() {
  m_numbers.RemoveAll();
  // With these rows gone as well, a Save after Reset no longer writes them back. The file name
  // stays set.
  m_unreadRows.RemoveAll();
}
