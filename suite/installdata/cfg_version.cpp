#include "suite/installdata/cfg_version.h"

#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/registry_handle.h"
#include "suite/installdata/setup_data.h"

// --- Versions ---

CCfgVersion::CCfgVersion(const char* text) { Init(text); }

void CCfgVersion::Init(const char* text) {
  constexpr char digits[] = "0123456789";
  m_strText = text;
  m_parts.RemoveAll();
  CString rest = m_strText;
  for (int start = rest.FindOneOf(digits); start >= 0; start = rest.FindOneOf(digits)) {
    rest = rest.Mid(start);
    const CString part = rest.SpanIncluding(digits);
    m_parts.Add(part);
    rest = rest.Mid(part.GetLength());
  }
}

void CCfgVersion::Init(DWORD number) { Init(CString(std::to_string(number))); }

int CCfgVersion::Compare(const CCfgVersion& other) const {
  for (int i = 0; i < m_parts.GetSize(); ++i) {
    if (i >= other.m_parts.GetSize()) return 1;
    // A part that only begins like the other one counts as equal.
    const CString& part = m_parts.GetAt(i);
    const int difference = part.Compare(other.m_parts.GetAt(i).Left(part.GetLength()));
    if (difference != 0) return difference;
  }
  return m_parts.GetSize() < other.m_parts.GetSize() ? -1 : 0;
}

// --- What a script says about them ---

namespace {

enum class Found { nothing, otherType, version };

Found readVersion(HKEY key, LPCSTR name, CCfgVersion& version) {
  BYTE data[260] = {};
  DWORD size = sizeof data - 1;
  DWORD type = 0;
  if (RegQueryValueEx(key, name, nullptr, &type, data, &size) != ERROR_SUCCESS || data[0] == 0) {
    return Found::nothing;
  }
  if (type == REG_DWORD) {
    DWORD number;
    std::memcpy(&number, data, sizeof number);
    version.Init(number);
    return Found::version;
  }
  if (type != REG_SZ && type != REG_MULTI_SZ) return Found::otherType;
  version.Init(reinterpret_cast<LPCSTR>(data));
  return Found::version;
}

}  // namespace

CCfgVersionInfo::CCfgVersionInfo() : m_customSetup(CSetupData().IsCustomSetupMode()) {}

int CCfgVersionInfo::SetVersionAlreadyInstalled(const char* registryPath) {
  m_installed.Init("0");
  CString path = registryPath;
  if (path.IsEmpty()) return FALSE;
  CString name;
  RegistryHandle key;
  if (_RegOpenKeyEx(path, KEY_ALL_ACCESS, key.receive()) != ERROR_SUCCESS) {
    const int separator = path.ReverseFind('\\');
    name = path.Mid(separator + 1);
    if (separator < 0 || name.IsEmpty() ||
        _RegOpenKeyEx(path.Left(separator), KEY_ALL_ACCESS, key.receive()) != ERROR_SUCCESS) {
      return FALSE;
    }
  }
  const Found found = readVersion(key.get(), name, m_installed);
  if (found != Found::nothing) return found == Found::version;

  char subKey[MAX_PATH] = "";
  if (RegEnumKey(key.get(), 0, subKey, sizeof subKey) != ERROR_SUCCESS) return FALSE;
  m_installed.Init(subKey);
  return m_installed != CCfgVersion("0");
}

CCfgVersionInfo::Prompt CCfgVersionInfo::PromptOf(const char* type, Prompt otherwise) {
  constexpr struct {
    LPCSTR name;
    Prompt prompt;
  } prompts[] = {{"None", Prompt::none},
                 {"Ask", Prompt::ask},
                 {"Warn", Prompt::warn},
                 {"None_Continue", Prompt::noneAndContinue}};
  for (const auto& [name, prompt] : prompts) {
    if (CString(type).CompareNoCase(name) == 0) return prompt;
  }
  return otherwise;
}

void CCfgVersionInfo::SetPromptType(const char* type) { m_prompt = PromptOf(type, Prompt::ask); }

void CCfgVersionInfo::SetPromptTypeSetup(const char* type) {
  m_setupPrompt = PromptOf(type, m_setupPrompt);
}

CCfgVersionInfo::Prompt CCfgVersionInfo::GetPromptType() const {
  return m_customSetup && m_setupPrompt != Prompt::unset ? m_setupPrompt : m_prompt;
}

int CCfgVersionInfo::GetPrompt(CString& text, int& style) const {
  switch (GetPromptType()) {
    case Prompt::ask:
      text = m_strAsk;
      style = MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2;
      return TRUE;
    case Prompt::warn:
      text = m_strWarning;
      style = MB_ICONEXCLAMATION;
      return TRUE;
    default:
      style = 0;
      return FALSE;
  }
}

int CCfgVersionInfo::ShouldInstall(int answer) const {
  if (answer == IDCANCEL || answer == IDNO) return FALSE;
  const Prompt prompt = GetPromptType();
  return prompt == Prompt::noneAndContinue ||
         (prompt == Prompt::ask && (answer == IDOK || answer == IDYES));
}
