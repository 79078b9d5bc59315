// Library-internal: which versions of a channel this computer has had. One small file, replaced
// whole, so a program that is killed leaves the state before or after.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace updates {

struct History {
  struct Version {  // hashes of what the content store keeps
    std::string list;
    // Empty for what was installed before the first update came: this computer wrote the list.
    std::string signature;
    bool operator==(const Version&) const = default;
  };
  // The newest first: it is the one for the channel's folder.
  std::vector<Version> versions;
  // Nobody can hand out an older list as new.
  std::int64_t highestSerial = 0;
  bool isInFolder = true;    // false: the folder has still to be filled
  bool isHandedOver = true;  // false: no caller knows of the newest one yet
  // Installed files have still to be put back from this list's to the newest one's.
  std::string undone;

  bool isWhole() const { return isInFolder && undone.empty(); }
  // The newest one, and what can be taken back: one that wasn't installed and two before it.
  void add(const Version& version, const std::string& installedList);

  static History read(const std::string& path);
  void write(const std::string& path) const;
};

}  // namespace updates
