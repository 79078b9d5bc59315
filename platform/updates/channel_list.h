// Library-internal: what a channel is made of, as its provider says in "properties.txt":
//
//   [Channel]
//   Serial=7                              rises with each change
//   Component=Browser                     whose updates they are
//   Name=Web Browser                      and more properties
//   [Files]
//   <SHA-256> <size> media/clip.swf       one line a file
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/letters.h"

namespace updates {

struct ChannelFile {
  std::string name;  // relative to the channel's folder, with backslashes
  std::string hash;
  std::int64_t size = 0;
};

struct ChannelList {
  std::int64_t serial = 0;
  std::map<std::string, std::string, platform::IgnoringCase> properties;
  std::vector<ChannelFile> files;

  std::int64_t size() const;
  const ChannelFile* find(const std::string& name) const;  // in any letter case
  // Nothing: a damaged list, or one with a name that could lead out of the channel's folder.
  static std::optional<ChannelList> read(const std::string& text);
  static std::string textOf(const std::vector<ChannelFile>& files);
};
inline constexpr std::size_t longestList = 4'000'000;

// What stands in the channel's folder beside the files.
inline constexpr char listName[] = "properties.txt";
inline constexpr char signatureName[] = "channel.sig";
inline constexpr char certificateName[] = "channel.cert";
bool isOwnFile(const std::string& name);

}  // namespace updates
