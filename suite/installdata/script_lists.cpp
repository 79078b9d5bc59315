// The lists of a script, read line by line.
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/token_replacer.h"
#include "suite/installdata/library.h"
#include "suite/installdata/numbers.h"
#include "suite/installdata/script_sections.h"
#include "suite/installdata/setup_cfg.h"

static constexpr LONG noSuchSection = 1;

// A section that is missing is an empty list.
template <class Entry>
LONG CSetupCfg::AddEntries(const char* section, CEntryList<Entry>& list,
                           LONG (Entry::*read)(const CString&, const CStringArray&)) {
  m_setupData.RefreshTokens();
  CStringArray lines;
  GetSectionEntries(section, lines);
  const CTokenReplacer tokens(*GetTokens());  // lists can be long
  for (CString& line : lines) {
    CString value;
    CStringArray items;
    CutValue(line, value);
    tokens.Replace(value);
    Entry entry;
    if (SeparateItems(items, value, ',') != 0 || (entry.*read)(line, items) != 0) {
      return E_INVALIDARG;
    }
    list.AddTail(entry);
  }
  return 0;
}

// One line of a list. Quotes belong to its items, not to the value as a whole.
LONG CSetupCfg::QueryItems(const char* section, const char* key, CStringArray& items) {
  m_setupData.RefreshTokens();
  const ScriptSections::Reading reading(*m_sections);
  for (const CString& file : {m_strOverrideFile, m_strFile}) {
    for (std::string& found : reading.lines(file, section)) {
      CString line(std::move(found)), value;
      CutValue(line, value);
      if (value.IsEmpty() || line.Trim().CompareNoCase(key) != 0) continue;
      ReplaceTokens(GetTokens(), value);
      return SeparateItems(items, value, ',');
    }
  }
  return E_FAIL;
}

LONG CSetupCfg::GetSetupFiles(CEntryList<CFileEntry>& files) {
  files.RemoveAll();
  return AddEntries("Files", files, &CFileEntry::Read);
}

DWORD CSetupCfg::GetSetupFileCount() {
  CStringArray lines;
  GetSectionEntries("Files", lines);
  return static_cast<DWORD>(lines.GetSize());
}

LONG CSetupCfg::GetDeleteFiles(CEntryList<CFileEntry>& files) {
  files.RemoveAll();
  return 0;
}

LONG CSetupCfg::GetStopPrograms(CEntryList<CFileEntry>& programs) {
  programs.RemoveAll();
  return AddEntries("StopProgram", programs, &CFileEntry::ReadStopProgram);
}

LONG CSetupCfg::GetRegistryFiles(CEntryList<CRegistryEntry>& files) {
  files.RemoveAll();
  return AddEntries("Registry", files, &CRegistryEntry::Read);
}

LONG CSetupCfg::GetShortCuts(CEntryList<CShortCutEntry>& shortcuts) {
  shortcuts.RemoveAll();
  return AddEntries("ShortCuts", shortcuts, &CShortCutEntry::Read);
}

LONG CSetupCfg::GetMedia(CEntryList<CMediaEntry>& media) {
  media.RemoveAll();
  return AddEntries("Media", media, &CMediaEntry::Read);
}

LONG CSetupCfg::GetMediaEntry(const char* place, CMediaEntry& entry) {
  CStringArray items;
  const LONG error = QueryItems("Media", place, items);
  return error != 0 ? error : entry.Read(place, items);
}

LONG CSetupCfg::GetCapsules(CEntryList<CCapsuleEntry>& capsules) {
  const ScriptSections::Reading reading(*m_sections);
  capsules.RemoveAll();
  m_setupData.RefreshTokens();
  CStringArray names;
  GetSectionEntries("Capsules", names);
  for (const CString& name : names) {
    const auto valueOf = [&](LPCSTR key) {
      CString value;
      QueryIniValue(name, key, value);
      return value;
    };
    CCapsuleEntry capsule;
    if (const LONG error = capsule.Read(name, valueOf)) return error;
    capsules.AddTail(capsule);
  }
  return 0;
}

LONG CSetupCfg::GetRunPrograms(CEntryList<CRunProgramEntry>& programs) {
  programs.RemoveAll();
  for (LPCSTR section : {"Run Program2", "Run Program3"}) {
    if (const LONG error = AddEntries(section, programs, &CRunProgramEntry::Read)) return error;
  }
  return 0;
}

LONG CSetupCfg::GetConditional(const char* section, CConditionalEntry& entry) {
  CEntryList<CConditionalEntry> entries;
  if (AddEntries(section, entries, &CConditionalEntry::Read) != 0 || entries.GetCount() != 1) {
    return E_INVALIDARG;
  }
  entry = entries.GetHead();
  return 0;
}

LONG CSetupCfg::GetMenuButtons(CEntryList<CMenuButtonEntry>& buttons) {
  buttons.RemoveAll();
  return AddEntries("Menu Buttons", buttons, &CMenuButtonEntry::Read);
}

LONG CSetupCfg::GetMenuButton(DWORD id, CMenuButtonEntry& button) {
  if (id < 1 || id > 4) return E_INVALIDARG;
  const CString key(std::to_string(id));
  CStringArray items;
  return QueryItems("Menu Buttons", key, items) == 0 ? button.Read(key, items) : E_INVALIDARG;
}

LONG CSetupCfg::GetMenuButtonBmps(const char* section, CString& enabled, CString& disabled) {
  const ScriptSections::Reading reading(*m_sections);
  enabled.Empty();
  disabled.Empty();
  QueryIniValue(section, "Enabled", enabled);
  QueryIniValue(section, "Disabled", disabled);
  return 0;
}

LONG CSetupCfg::GetRegCommands(CRegCmdArray& commands) {
  commands.RemoveAll();
  m_setupData.RefreshTokens();
  CStringArray lines;
  GetSectionEntries("Registration", lines);
  for (CString& line : lines) {
    CString value;
    CStringArray items;
    SeparateKeyAndValue(line, value);
    if (CRegCmdEntry::NumberOf(line) < 0) continue;
    CRegCmdEntry command;
    if (SeparateItems(items, value, ',') != 0 || command.Read(line, items) != 0) {
      return E_INVALIDARG;
    }
    commands.Add(command);
  }
  return 0;
}

int CSetupCfg::IsNewRegistrationScheme() {
  CStringArray lines;
  GetSectionEntries("Registration", lines);
  const int isNew = !lines.IsEmpty();
  _TRACE("IsNewRegistrationScheme = %d\n", isNew);
  return isNew;
}

LONG CSetupCfg::GetLoginScript(DWORD number, CString& out) {
  out.Empty();
  m_setupData.RefreshTokens();
  CStringArray lines;
  GetSectionEntries("Login Scripts", lines);
  if (lines.IsEmpty()) return noSuchSection;
  for (CString& line : lines) {
    CString value;
    SeparateKeyAndValue(line, value);
    if (static_cast<DWORD>(installdata::numberOf(line)) != number) continue;
    out = value;
    break;
  }
  return 0;
}

LONG CSetupCfg::GetCfgVersionInfo(CCfgVersionInfo& info) {
  const struct {
    LPCSTR key;
    std::function<void(const CString&)> set;
  } known[] = {
      {"Version", [&](const CString& text) { info.SetCapsuleVersion(text); }},
      {"Registry", [&](const CString& text) { info.SetVersionAlreadyInstalled(text); }},
      {"PromptType", [&](const CString& text) { info.SetPromptType(text); }},
      {"PromptTypeSetup", [&](const CString& text) { info.SetPromptTypeSetup(text); }},
      {"AskMsg", [&](const CString& text) { info.SetPromptString(text); }},
      {"WarnMsg", [&](const CString& text) { info.SetWarningString(text); }},
  };
  m_setupData.RefreshTokens();
  CStringArray lines;
  GetSectionEntries("Version", lines);
  if (lines.IsEmpty()) return noSuchSection;
  for (CString& line : lines) {
    CString value;
    SeparateKeyAndValue(line, value);
    for (const auto& [key, set] : known) {
      if (line == key) set(value);
    }
  }
  return 0;
}

LONG CSetupCfg::GetUISteps(UINT id, CStringArray& lines) {
  lines.RemoveAll();
  const CString section = installdata::libraryString(id);
  return section.IsEmpty() ? E_FAIL : GetSectionEntries(section, lines);
}
