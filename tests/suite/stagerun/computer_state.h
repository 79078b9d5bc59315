// All files and all of the registry of this computer, to see what an installation has changed.
#pragma once

#include <filesystem>
#include <map>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "suite/basekit/registry/subkeys.h"

using ComputerState = std::map<std::string, std::string>;

// Adds the key itself, its values and then, by calling itself, all keys below. A key that can't be
// opened is left out with everything under it. The root's number comes first in each name, which
// keeps equal paths under two roots apart.
inline void addKeys(HKEY root, const std::string& key, ComputerState& state) {
  CRegistry registry;
  if (!basekit::openKey(registry, root, key.c_str(), CRegistry::permissionRead)) return;
  const std::string path = std::to_string(root.number()) + key;
  // Lets a key without values show up in a comparison too.
  state[path] = "(key)";
  CString name;
  CRegistry::KeyValueTypes type{};
  std::vector<BYTE> data(100'000);
  // The call turns size from the room in the buffer into the length of the value, so it is set
  // back before each call. The "=" after a name keeps a value apart from a key of the same name,
  // and the type before the bytes shows a change of type alone.
  for (DWORD index = 0, size = 100'000;
       registry.EnumerateValues(index, name, type, data.data(), size); ++index, size = 100'000)
    state[path + "\\" + name.GetString() + "="] =
        std::to_string(type) + std::string(data.begin(), data.begin() + size);
  for (const CString& below : basekit::subkeysOf(registry))
    addKeys(root, (key.empty() ? "" : key + "\\") + below.GetString(), state);
}

// Without install logs, which tell how an installation went.
inline ComputerState computerState() {
  // Covers drive C and two registry roots; changes on another drive don't show.
  ComputerState state;
  const std::string disk = platform::hostPath("C:\\");
  for (const auto& entry : std::filesystem::recursive_directory_iterator(disk))
    if (entry.path().extension() != ".ILG")
      state[std::filesystem::relative(entry.path(), disk)] =
          entry.is_directory() ? "(folder)" : platform::readHostFile(entry.path()).value_or("");
  addKeys(HKEY_LOCAL_MACHINE, "", state);
  addKeys(HKEY_CURRENT_USER, "", state);
  return state;
}

// Empty when both states are equal. Otherwise it has one line for each name, with contents cut to
// 60 characters to keep the message readable.
inline std::string differences(const ComputerState& before, const ComputerState& after) {
  std::string text;
  for (const auto& [name, content] : before)
    if (!after.contains(name)) text += "\n  gone: " + name;
  for (const auto& [name, content] : after)
    if (const auto former = before.find(name); former == before.end())
      text += "\n  new: " + name;
    else if (former->second != content)
      text += "\n  changed: " + name + " from " + former->second.substr(0, 60) + " to " +
              content.substr(0, 60);
  return text;
}
