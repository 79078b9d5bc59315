// Library-internal: contents by their SHA-256. Whatever a channel had or gets is fetched and kept
// once, under a name that can't go stale.
#pragma once

#include <set>
#include <string>

#include "platform/updates/channel_list.h"

namespace updates {

class ContentStore {
 public:
  explicit ContentStore(std::string folder) : folder_(std::move(folder)) {}

  bool has(const ChannelFile& file) const;
  // Takes a copy of the file if that is its content.
  bool adopt(const ChannelFile& file, const std::string& path) const;
  // For the folder that a program installs from.
  void copyTo(const ChannelFile& file, const std::string& path) const;

  // What has arrived of a content so far.
  std::string partOf(const ChannelFile& file) const { return pathOf(file.hash) + ".part"; }
  std::int64_t sizeOfPart(const ChannelFile& file) const;
  // False: it isn't what it should be, and gone.
  bool completePart(const ChannelFile& file) const;
  void dropParts() const;

  std::string keep(const std::string& text) const;  // returns its hash
  std::string text(const std::string& hash) const;  // empty: it isn't here any more
  void keepOnly(const std::set<std::string>& hashes) const;

 private:
  std::string pathOf(const std::string& hash) const { return folder_ + "\\" + hash; }

  const std::string folder_;
};

}  // namespace updates
