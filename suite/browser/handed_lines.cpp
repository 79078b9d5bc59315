/*
 * Passes a command line from one process to another through a registry value named after the
 * writer's process ID. The writer's object stores the value and can ask whether it is gone; the
 * reader lists the names and takes one. The destructor deletes what nobody took.
 */
#include "suite/browser/handed_lines.h"

#include "platform/kernel/processes/processes.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

constexpr char key[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\Run Commands";

CString nameOf(DWORD number) {
  CString name;
  name.Format("%u", number);
  return name;
}

}  // namespace

CHandedLine::CHandedLine(const CString& commandLine) : m_nNumber(GetCurrentProcessId()) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, key, nameOf(m_nNumber), commandLine);
}

CHandedLine::~CHandedLine() { basekit::deleteValue(HKEY_LOCAL_MACHINE, key, nameOf(m_nNumber)); }

bool CHandedLine::IsTaken() const {
  CString line;
  return !basekit::readValue(HKEY_LOCAL_MACHINE, key, nameOf(m_nNumber), line);
}

std::vector<DWORD> getHandedLines() {
  std::vector<DWORD> numbers;
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key)) return numbers;
  CString name;
  CRegistry::KeyValueTypes type{};
  DWORD size = 0;
  for (DWORD i = 0; registry.EnumerateValues(i, name, type, nullptr, size); ++i)
    numbers.push_back(static_cast<DWORD>(std::strtoul(name, nullptr, 10)));
  return numbers;
}

// The value is read before it is deleted, and both must succeed, so a line that is gone already
// isn't handed out again.
bool takeHandedLine(DWORD number, CString& commandLine) {
  return basekit::readValue(HKEY_LOCAL_MACHINE, key, nameOf(number), commandLine) &&
         basekit::deleteValue(HKEY_LOCAL_MACHINE, key, nameOf(number));
}
