#include "suite/installdata/script_entries.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/text.h"
#include "suite/installdata/numbers.h"

using installdata::numberOf;

namespace {

CString itemOf(const CStringArray& items, int index) {
  return index < items.GetSize() ? items.GetAt(index) : CString();
}

int numberOf(const CStringArray& items, int index) { return numberOf(itemOf(items, index)); }

struct FileFlag {
  LPCSTR code;
  DWORD flag;
};
constexpr FileFlag fileFlags[] = {
    {"ALL", CFileEntry::forceCopy},     {"PCK", CFileEntry::compressed},
    {"OPT", CFileEntry::optional},      {"SHR", CFileEntry::shared},
    {"TOK", CFileEntry::hasTokens},     {"NVP", CFileEntry::noVersionPrompt},
    {"ADD", CFileEntry::addOnly},       {"DNR", CFileEntry::doNotReplace},
    {"IDX", CFileEntry::indexed},       {"CHF", CFileEntry::channelFile},
    {"COR", CFileEntry::coreComponent}, {"W9X", CFileEntry::win9xOnly},
    {"WNT", CFileEntry::winNTOnly},     {"W58", CFileEntry::win9598Only},
    {"WSE", CFileEntry::winSEOnly},     {"WME", CFileEntry::winMEOnly},
    {"W95", CFileEntry::win95Only},     {"W98", CFileEntry::win98Only},
};
constexpr FileFlag stopFlags[] = {{"TITLE", CFileEntry::stopByTitle},
                                  {"CLASS", CFileEntry::stopByClass},
                                  {"MUTEX", CFileEntry::stopByMutex}};

struct BoxStyle {
  LPCSTR name;
  UINT style;
};
constexpr BoxStyle boxButtons[] = {
    {"", MB_OK}, {"OK", MB_OK}, {"YES_NO", MB_YESNO}, {"OK_CANCEL", MB_OKCANCEL}};
constexpr BoxStyle boxIcons[] = {{"", MB_ICONINFORMATION},
                                 {"ICON_I", MB_ICONINFORMATION},
                                 {"ICON_!", MB_ICONEXCLAMATION},
                                 {"ICON_?", MB_ICONQUESTION},
                                 {"ICON_S", MB_ICONSTOP}};

bool addStyle(std::span<const BoxStyle> styles, const CString& name, UINT& flags) {
  for (const BoxStyle& known : styles) {
    if (name != known.name) continue;
    flags |= known.style;
    return true;
  }
  return false;
}

}  // namespace

LONG CFileEntry::Read(const CString& key, const CStringArray& items) {
  m_strSourceFile = key;
  m_strDiskLabel = itemOf(items, 0);
  m_dwSize = static_cast<DWORD>(numberOf(items, 1));
  if (items.GetSize() < 2 || m_dwSize == 0) return E_INVALIDARG;
  m_strDestPath = itemOf(items, 2);
  m_strSourcePath = itemOf(items, 3);
  m_strDestFile = itemOf(items, 4);
  const CString codes = itemOf(items, 5).MakeUpper();
  for (const FileFlag& known : fileFlags) {
    if (codes.Find(known.code) >= 0) m_dwFlags |= known.flag;
  }
  return 0;
}

LONG CFileEntry::ReadStopProgram(const CString& key, const CStringArray& items) {
  m_strSourceFile = key;
  if (items.GetSize() < 2) return E_INVALIDARG;
  const CString kind = itemOf(items, 0).MakeUpper();
  for (const FileFlag& known : stopFlags) {
    if (kind.Find(known.code) >= 0) m_dwFlags = known.flag;
  }
  return 0;
}

LONG CRegistryEntry::Read(const CString& key, const CStringArray& items) {
  m_strFile = key;
  m_strPath = itemOf(items, 0);
  m_strCapsule = itemOf(items, 1);
  return m_strPath.IsEmpty() ? E_INVALIDARG : 0;
}

LONG CShortCutEntry::Read(const CString& key, const CStringArray& items) {
  if (items.GetSize() < 6) return E_INVALIDARG;
  m_strFile = key;
  m_strFilePath = items.GetAt(0);
  m_strTitle = items.GetAt(1);
  m_strLinkPath = items.GetAt(2);
  m_strIcon = items.GetAt(3);
  m_dwIconIndex = static_cast<DWORD>(numberOf(items.GetAt(4)));
  // Arguments may hold commas themselves.
  for (int i = 5; i < items.GetSize(); ++i) {
    const CString& piece = items.GetAt(i);
    if (!m_strArguments.IsEmpty() && !piece.IsEmpty()) m_strArguments += ',';
    m_strArguments += piece;
  }
  return 0;
}

LONG CMediaEntry::Read(const CString& key, const CStringArray& items) {
  if (items.GetSize() < 2) return E_INVALIDARG;
  m_strPlace = key;
  m_strFile = items.GetAt(0);
  m_bSoundRequired = numberOf(items.GetAt(1)) != 0;
  return 0;
}

LONG CCapsuleEntry::Read(const CString& name, const std::function<CString(LPCSTR key)>& valueOf) {
  m_strName = name;
  const struct {
    LPCSTR key;
    CString& text;
  } texts[] = {{"Verify", m_strVerifyFile},
               {"DisplayName", m_strDisplayName},
               {"Description", m_strDescription},
               {"Script", m_strScript},
               {"AppTitle", m_strAppTitle},
               {"AppClass", m_strAppClass},
               {"Audio", m_strAudio}};
  for (const auto& [key, text] : texts) text = valueOf(key);

  const auto read = [&](LPCSTR key, auto& number) {
    const CString text = valueOf(key);
    if (!text.IsEmpty())
      number = static_cast<std::remove_reference_t<decltype(number)>>(numberOf(text));
  };
  int checkState = 0;
  read("AppType", m_n32bitApp);
  read("CheckState", checkState);
  read("Timeout", m_dwTimeout);
  read("Visible", m_bVisible);
  read("InBasket", m_bInBasket);
  read("Mutex", m_nMutex);
  if (checkState < 0 || checkState > 3) return E_INVALIDARG;
  m_checkState = static_cast<BYTE>(checkState);
  return 0;
}

void CProgramEntry::ReadProgram(const CString& key, const CStringArray& items, int exitCode) {
  m_strFile = key;
  m_strPath = items.GetAt(0);
  m_strParams = items.GetAt(1);
  m_nExitCode = numberOf(items.GetAt(exitCode));
  m_strTitle = items.GetAt(exitCode + 1);
  m_strEntryPoint = items.GetAt(exitCode + 2);
  // Other codes have no meaning.
  const int failure = numberOf(items.GetAt(exitCode + 3));
  if (failure >= 1 && failure <= 3) m_nFailureExitCode = failure;
}

LONG CRunProgramEntry::Read(const CString& key, const CStringArray& items) {
  constexpr int exitCode = 3;
  if (items.GetSize() < 8) return E_INVALIDARG;
  ReadProgram(key, items, exitCode);
  const auto when = static_cast<BYTE>(numberOf(items.GetAt(2)));
  if (when <= 4) m_when = when;
  // A letter in place of the exit code: don't wait for one.
  m_bWaitForExit = !IsCharAlpha(items.GetAt(exitCode)[0]);
  m_strConditional = items.GetAt(7);
  return 0;
}

LONG CConditionalEntry::Read(const CString& key, const CStringArray& items) {
  if (items.GetSize() < 6) return E_INVALIDARG;
  ReadProgram(key, items, 2);
  return 0;
}

LONG CMenuButtonEntry::Read(const CString& key, const CStringArray& items) {
  const int button = numberOf(key);
  if (button < 1 || button > 4 || items.GetSize() < 3) return E_INVALIDARG;
  id = static_cast<DWORD>(button);
  stateNotInstalled = static_cast<DWORD>(numberOf(items, 0));
  stateInstalled = static_cast<DWORD>(numberOf(items, 1));
  stateInstalledFromSetup = static_cast<DWORD>(numberOf(items, 2));
  return 0;
}

LONG CMessageEntry::Set(const CString& text, const CString& title, const CString& buttons,
                        const CString& icon) {
  m_strText = text;
  m_strTitle = title;
  m_nFlags = 0;
  return !text.IsEmpty() && addStyle(boxButtons, buttons, m_nFlags) &&
                 addStyle(boxIcons, icon, m_nFlags)
             ? 0
             : E_INVALIDARG;
}

// --- Registration commands ---

int CRegCmdEntry::NumberOf(const CString& key) {
  constexpr char name[] = "RegCmd";
  constexpr int length = sizeof name - 1;
  const int number = key.Left(length) == name ? numberOf(key.Mid(length)) : -1;
  return number > 0 ? number : -1;
}

CProfile::ProfileStringEnum CRegCmdEntry::GetRegEnum(int n) {
  return n >= 1 && n <= 10 ? static_cast<CProfile::ProfileStringEnum>(CProfile::RegNo1 + n - 1)
                           : CProfile::RegNo1;
}

LONG CRegCmdEntry::Read(const CString& key, const CStringArray& items) {
  number = NumberOf(key);
  command = itemOf(items, 0).Trim();
  value = itemOf(items, 2).Trim();
  prompt = itemOf(items, 3).Trim();
  if (items.GetSize() < 2 || command.IsEmpty()) return E_INVALIDARG;
  CStringArray options;
  StringToStringArray(itemOf(items, 1).Trim(), options, '|');
  for (int i = 0; i < options.GetSize(); ++i) {
    if (const LONG error = ReadOption(CString(options.GetAt(i)).Trim().MakeUpper())) return error;
  }
  return 0;
}

LONG CRegCmdEntry::ReadOption(const CString& option) {
  if (option == "HARDCODED" || option == "USERENTERED") {
    hardcoded = option == "HARDCODED";
    return 0;
  }
  if (option.Left(3) == "OPT") {
    optional = TRUE;
    return 0;
  }
  const int other = option.Left(3) == "REG" ? numberOf(option.Mid(3)) : 0;
  if (other < 1 || other > 10) return E_INVALIDARG;
  if (GetRegEnum(other) != GetRegEnum()) {
    redirected = TRUE;
    target = GetRegEnum(other);
  }
  return 0;
}

CRegCmdEntry CRegCmdArray::GetRegCmd(int number) const {
  const auto entry = std::find_if(
      begin(), end(), [&](const CRegCmdEntry& candidate) { return candidate.number == number; });
  return entry == end() ? CRegCmdEntry() : *entry;
}
