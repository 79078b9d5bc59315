#include "suite/installdata/script_sections.h"

#include "platform/kernel/profile.h"

namespace {

constexpr char onlySection[] = "";  // the section's own name may hold what no heading can

std::vector<std::string> readLines(const CString& file, const char* section) {
  CFileStatus status;  // none for a bare name, which lies in the Windows folder
  CFile::GetStatus(file, status);
  std::vector<char> buffer(static_cast<std::size_t>(status.m_size) + 0x10000);
  // Two bytes less than the buffer: there was more.
  while (GetPrivateProfileSection(section, buffer.data(), static_cast<DWORD>(buffer.size()),
                                  file) == buffer.size() - 2) {
    buffer.assign(buffer.size() * 16, '\0');
  }
  std::vector<std::string> lines;
  for (const char* line = buffer.data(); *line; line += lines.back().size() + 1) {
    lines.emplace_back(line);
  }
  return lines;
}

}  // namespace

const platform::IniText& ScriptSections::Read(const CString& file, const char* section) {
  const auto [entry, isNew] = m_read.try_emplace({file, section});
  if (isNew) entry->second.setLines(onlySection, readLines(file, section));
  return entry->second;
}

std::vector<std::string> ScriptSections::Reading::lines(const CString& file,
                                                        const char* section) const {
  return m_sections.Read(file, section).lines(onlySection);
}

CString ScriptSections::Reading::value(const CString& file, const char* section,
                                       const char* key) const {
  return CString(m_sections.Read(file, section).value(onlySection, key).value_or(""));
}
