// What two modules agree on. Each has a class of its own behind it, under the same name.
#pragma once

#include <string>

class AnyColour {
 public:
  virtual ~AnyColour() = default;
  virtual std::string name() const = 0;
};

struct BadColour {
  std::string reason;
};
