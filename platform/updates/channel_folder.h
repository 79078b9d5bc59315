// Library-internal: the folder that programs install a channel from. They empty it afterwards, but
// for the list and its signature.
#pragma once

#include <functional>
#include <string>

#include "platform/updates/content_store.h"

namespace updates {

// A list as its provider sent it.
struct SignedList {
  std::string text;
  std::string signature;
  std::string certificate;  // as PEM text
  ChannelList list;
};

class ChannelFolder {
 public:
  explicit ChannelFolder(std::string path) : path_(std::move(path)) {}
  const std::string& path() const { return path_; }

  // Whatever else is there goes.
  void fill(const SignedList& version, const ContentStore& contents) const;
  // Replaces what is spoiled and adds what is missing and wanted.
  void complete(const SignedList& version, const ContentStore& contents,
                const std::function<bool(const ChannelFile&)>& isWanted) const;
  void fillWithoutFiles(const SignedList& version) const;
  void clear() const;

  enum class Content { Nothing, Everything, Damaged };
  Content check(const SignedList& version) const;
  bool hasFiles() const;

 private:
  std::string pathOf(const std::string& name) const { return path_ + "\\" + name; }

  const std::string path_;
};

}  // namespace updates
