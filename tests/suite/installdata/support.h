// What the tests of this folder share: scripts on the disk and values of the suite in the registry.
#pragma once

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"

inline constexpr char suiteKey[] = "SOFTWARE\\Quorvanta Network\\5.0";

inline void writeValue(LPCSTR key, LPCSTR name, const auto& value) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(key);
  registry.SetValue(name, value);
}

inline std::vector<std::string> textsOf(const CStringArray& texts) {
  std::vector<std::string> result;
  for (const CString& text : texts) result.emplace_back(text.view());
  return result;
}

// A component's script, bound to an object.
class Script : public CSetupCfg {
 public:
  explicit Script(const char* content, const char* path = "C:\\PM.CFG") {
    RewriteFile(path, content);
    SetFile(path);
  }
  using CSetupCfg::SeparateItems;
};
