// A page as browsers build it from what stands there, however broken that is, to be changed and
// written out anew.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform::markup {

// An element or a text.
struct Node {
  std::string tag;  // in lower case; empty: this is a text
  std::string text;
  std::vector<std::pair<std::string, std::string>> attributes;  // names in lower case
  std::vector<Node> children;

  std::string attribute(std::string_view name) const;  // empty without it
  void set(std::string name, std::string value);
};

struct Tree {
  Node page;  // <html>
  // Browsers lay such a page out as those of long ago did.
  bool isOldFashioned = false;
};

// Without comments and templates. Drawings and formulas (<svg>, <math>), and elements that lie
// deeper in each other than any writer puts them, leave only the text that they hold. Nothing for a
// page that is made to take more time and memory than there is.
std::optional<Tree> readTree(std::string_view html);

// Each element with its end and each attribute in quotes. What can't hold its text so that every
// reader finds the same end of it, such as a script, isn't written.
std::string written(const Node& node);

}  // namespace platform::markup
