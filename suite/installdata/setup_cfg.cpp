#include "suite/installdata/setup_cfg.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/library.h"
#include "suite/installdata/numbers.h"
#include "suite/installdata/script_sections.h"

namespace {

constexpr char overrideName[] = "SETUPMISC.CFG";

CString titleOf(CString path) {
  PathCutPath(path);
  return PathCutExtension(path);
}

// 0, or why there is no text.
LONG loadTextFile(const CString& path, CString& out) {
  CFile file;
  CFileException error;
  if (!file.Open(path, CFile::modeRead | CFile::shareDenyWrite, &error)) return error.m_cause;
  try {
    const ULONGLONG length = file.GetLength();
    if (length == 0 || length > 0x7FFFFFFF) return ERROR_INVALID_DATA;
    std::string text(static_cast<std::size_t>(length), '\0');
    if (file.Read(text.data(), static_cast<UINT>(length)) == length) out = CString(std::move(text));
  } catch (CException* exception) {
    const auto cause = static_cast<LONG>(GetLastError());
    exception->ReportError(MB_ICONSTOP);
    exception->Delete();
    return cause;
  }
  return 0;
}

}  // namespace

CSetupCfg::CSetupCfg() : m_sections(std::make_unique<ScriptSections>()) {}
CSetupCfg::~CSetupCfg() = default;

// --- Files ---

LONG CSetupCfg::SetFile(const char* path) {
  m_strOverrideFile.Empty();
  SetMiscFile(path);
  const CString file = path;
  if (m_strOverrideFile.IsEmpty()) m_strOverrideFile = file;
  if (m_strFile.IsEmpty() || m_strFile != file) Init();
  m_strFile = file;
  if (file.IsEmpty()) return E_INVALIDARG;

  const DWORD attributes = GetFileAttributes(file);
  if (attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_READONLY) {
    SetFileAttributes(file, attributes & ~FILE_ATTRIBUTE_READONLY);
  }
  Load();
  SetLogFile(nullptr);
  m_setupData.SetComponentRegKey(
      installdata::componentKey(m_strUniqueName.IsEmpty() ? titleOf(file) : m_strUniqueName));
  return 0;
}

void CSetupCfg::SetMiscFile(const char* path) {
  CString name = path;
  PathCutPath(name);
  if (name.MakeUpper().Find("SETUP.CFG") < 0) return;
  CString beside;
  GetModulePath(beside);
  QvaPathAppend(beside, overrideName);
  CString installed = GetInstallDir();
  if (!FileExists(beside) && !installed.IsEmpty()) beside = QvaPathAppend(installed, overrideName);
  SetOverrideFile(beside);
}

void CSetupCfgEx::SetMiscFile(const char* path) {
  CString folder = path;
  if (folder.FindOneOf("\\/") < 0) {
    SetOverrideFile(overrideName);
    return;
  }
  PathCutFileName(folder);
  SetOverrideFile(QvaPathAppend(folder, overrideName));
}

LONG CSetupCfg::RefreshAllTokens() { return Load(); }

const char* CSetupCfg::GetLogFile() const {
  return m_nLogFile ? m_strLogFile.GetString() : nullptr;
}

void CSetupCfg::SetLogFile(const char* path) {
  if (!m_nLogFile) return;
  if (path) {
    m_strLogFile = path;
    return;
  }
  CString folder = m_nPromptForDest ? CString() : m_strDefInstallDir;
  if (folder.IsEmpty()) folder = GetInstallDir();
  if (folder.IsEmpty()) GetTokens()->Lookup("{TEMP}", folder);
  m_strLogFile = QvaPathAppend(folder, titleOf(m_strFile) + ".ILG");
}

const char* CSetupCfg::GetWelcomeText(CString& out, int nameOnly) {
  return GetText("Welcome", out, nameOnly);
}

const char* CSetupCfg::GetLicenseText(CString& out, int nameOnly) {
  return GetText("License", out, nameOnly);
}

const char* CSetupCfg::GetText(const char* key, CString& out, int nameOnly) {
  CString value;
  if (QueryIniValue("Misc Values", key, value) != 0) return nullptr;
  if (nameOnly) {
    out = value;
    return out;
  }
  out.Empty();
  return loadTextFile(value, out) >= 0 ? out.GetString() : nullptr;
}

// --- Values and lines ---

LONG CSetupCfg::QueryIniValue(const char* section, const char* key, CString& value) {
  constexpr int longestValue = 511;
  const ScriptSections::Reading reading(*m_sections);
  CString found = reading.value(m_strOverrideFile, section, key);
  if (found.IsEmpty() && m_strFile != m_strOverrideFile) {
    found = reading.value(m_strFile, section, key);
  }
  if (found.IsEmpty()) return E_FAIL;
  value = cutToSize(found, longestValue);
  ReplaceTokens(GetTokens(), value);
  return 0;
}

LONG CSetupCfg::QueryIniValue(const char* section, const char* key, int& value) {
  CString text;
  if (const LONG error = QueryIniValue(section, key, text)) return error;
  value = installdata::numberOf(text);
  return 0;
}

LONG CSetupCfg::GetSectionEntries(const char* section, CStringArray& lines) {
  const ScriptSections::Reading reading(*m_sections);
  lines.RemoveAll();
  std::vector<std::string> found = reading.lines(m_strFile, section);
  if (found.empty()) found = reading.lines(m_strOverrideFile, section);
  for (std::string& line : found) {
    if (line[0] != ';') lines.Add(CString(std::move(line)));
  }
  return found.empty() ? E_FAIL : 0;
}

LONG CSetupCfg::SeparateKeyAndValue(CString& line, CString& value) {
  const LONG result = CutValue(line, value);
  ReplaceTokens(GetTokens(), value);
  return result;
}

LONG CSetupCfg::CutValue(CString& line, CString& value) {
  value.Empty();
  const int separator = line.Find('=');
  if (separator < 0) return line.IsEmpty() ? 0 : E_INVALIDARG;
  value = line.Mid(separator + 1);
  line = line.Left(separator);
  return 0;
}

LONG CSetupCfg::SeparateItems(CStringArray& items, const char* text, char separator) {
  items.RemoveAll();
  std::string_view rest = text ? text : "";
  for (;;) {
    rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size()));
    std::size_t end = rest.find(separator);
    std::string_view item = rest.substr(0, end);
    if (rest.starts_with('"')) {
      const std::size_t quote = rest.find('"', 1);
      if (quote == std::string_view::npos) return E_INVALIDARG;
      item = rest.substr(1, quote - 1);
      end = rest.find(separator, quote);
    }
    items.Add(CString(std::string(item)));
    if (end == std::string_view::npos) return 0;
    rest.remove_prefix(end + 1);
  }
}
