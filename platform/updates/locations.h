// Library-internal: where the files of a channel are installed, as the installation tells.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/kernel/initialization_text.h"
#include "platform/kernel/letters.h"

namespace updates {

class Locations {
 public:
  explicit Locations(std::string file) : file_(std::move(file)) {}

  std::string find(const std::string& name) const;  // empty: nowhere
  // An empty place: nowhere. `version` is what it came from.
  void set(const std::string& name, const std::string& place, const std::string& version) const;
  // The version that was installed last.
  std::string version() const;
  void setVersion(const std::string& version) const;
  using Places = std::map<std::string, std::string, platform::IgnoringCase>;
  Places all() const;

 private:
  void change(const std::function<void(platform::IniText&)>& with) const;

  const std::string file_;
};

}  // namespace updates
