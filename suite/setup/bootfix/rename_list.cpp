#include "suite/setup/bootfix/rename_list.h"

#include "platform/kernel/initialization_text.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/programs/program_lock.h"

static constexpr char section[] = "Rename";

static platform::IniText readList(const CString& file) {
  return platform::IniText(FileExists(file) ? readFileContent(file).view() : std::string_view());
}

static bool isEntry(const std::string& line) {
  return line[0] != ';' && line.find('=') != line.npos;
}

static bool exists(const CString& file) {
  return GetFileAttributes(file) != INVALID_FILE_ATTRIBUTES;
}

static bool removeFile(const CString& file) {
  if (DeleteFile(file)) return true;
  SetFileAttributes(file, FILE_ATTRIBUTE_NORMAL);
  return DeleteFile(file) != FALSE;
}

bool RenameList::IsEmpty() const {
  const std::vector<std::string> lines = readList(m_strFile).lines(section);
  return std::none_of(lines.begin(), lines.end(), isEntry);
}

// Windows may have been faster: a source that is gone has done its work. Of several files for one
// target the newest, which comes first, is the one that stays.
bool RenameList::Do(const CString& target, const CString& source) {
  CString name = target;
  name.MakeUpper();
  const bool isReplaced = std::find(m_seen.begin(), m_seen.end(), name) != m_seen.end();
  if (!exists(source)) {
    m_seen.push_back(name);
    return true;
  }
  if (name == "NUL" || isReplaced) return removeFile(source);
  if (!replaceFileWith(target, source)) return false;
  m_seen.push_back(name);
  return true;
}

bool RenameList::WorkThrough() {
  const ProgramLock list("Q50_NextStart_Mutex");
  platform::IniText text = readList(m_strFile);
  std::vector<std::string> lines = text.lines(section);
  for (std::size_t i = 0; i < lines.size();) {
    if (!isEntry(lines[i])) {
      ++i;
      continue;
    }
    const std::size_t equals = lines[i].find('=');
    CString target(lines[i].substr(0, equals)), source(lines[i].substr(equals + 1));
    if (!Do(target.Trim(), source.Trim())) return false;
    lines.erase(lines.begin() + static_cast<std::ptrdiff_t>(i));
    text.setLines(section, lines);
    RewriteFile(m_strFile, CString(text.content()));
  }
  return true;
}
