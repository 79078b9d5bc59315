// Messages that a script shows at one of its steps, when the computer is as the script says.
#include "suite/basekit/files/files.h"
#include "suite/installdata/numbers.h"
#include "suite/installdata/script_sections.h"
#include "suite/installdata/setup_cfg.h"

struct CSetupCfg::Message {
  CString when;
  bool tested = true;
  bool expected = false;  // what the tests must give
  CString checkFile;
  std::optional<CRegPathEntry> registryValue;
  CString text;
  CString title;
  CString buttons;
  CString icon;

  bool IsDue() const {
    if (!tested) return true;
    return (checkFile.IsEmpty() || !!FileExists(checkFile) == expected) &&
           (!registryValue || RegistryValueHolds(*registryValue) == expected);
  }
};

LONG CSetupCfg::GetMessages(CEntryList<CMessageEntry>& messages, int when) {
  const ScriptSections::Reading reading(*m_sections);
  messages.RemoveAll();
  m_setupData.RefreshTokens();
  CStringArray lines;
  GetSectionEntries("Messages", lines);
  for (int i = 0; i < lines.GetSize(); ++i) {
    CMessageEntry entry;
    if (ReadMessage(lines.GetAt(i), when, entry) == 0) messages.AddTail(entry);
  }
  return 0;
}

LONG CSetupCfg::ReadMessage(CString line, int when, CMessageEntry& entry) {
  Message message;
  CString items;
  const bool isSection = line.Find('=') < 0;
  if (!isSection) SeparateKeyAndValue(line, items);
  if (const LONG error =
          isSection ? ReadMessageSection(line, message) : ReadMessageLine(items, message)) {
    return error;
  }
  if (installdata::numberOf(message.when) != when) return E_INVALIDARG;
  if (!message.IsDue()) return E_FAIL;
  return entry.Set(message.text, message.title.IsEmpty() ? m_strTitle : message.title,
                   message.buttons, message.icon);
}

LONG CSetupCfg::ReadMessageSection(const CString& section, Message& message) {
  if (QueryIniValue(section, "When", message.when) != 0) return E_INVALIDARG;
  CString condition, key, value, data;
  message.tested = QueryIniValue(section, "Condition", condition) == 0;
  message.expected = condition == "1";
  QueryIniValue(section, "CheckFile", message.checkFile);
  if (QueryIniValue(section, "Key", key) == 0) {
    QueryIniValue(section, "Value", value);
    QueryIniValue(section, "Data", data);
    message.registryValue.emplace(key, value, data);
  }
  QueryIniValue(section, "Text", message.text);
  QueryIniValue(section, "Title", message.title);
  QueryIniValue(section, "Buttons", message.buttons);
  QueryIniValue(section, "Icon", message.icon);
  return 0;
}

LONG CSetupCfg::ReadMessageLine(const CString& text, Message& message) {
  CStringArray items;
  if (const LONG error = SeparateItems(items, text, ',')) return error;
  if (items.GetSize() < 8) items.SetSize(8);
  message.when = items.GetAt(0);
  message.expected = items.GetAt(1) == "1";
  message.checkFile = items.GetAt(2);
  if (!items.GetAt(3).IsEmpty()) {
    if (const LONG error = GetRegPath(items.GetAt(3), message.registryValue.emplace()))
      return error;
  }
  message.text = items.GetAt(4);
  message.title = items.GetAt(5);
  message.buttons = items.GetAt(6);
  message.icon = items.GetAt(7);
  return 0;
}
