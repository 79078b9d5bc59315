// Turns tokens into resources: one class for the statements that name a resource, functions for
// what stands inside the larger ones.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "platform/kernel/modules/resource_format.h"
#include "tools/rescompile/tokens.h"

namespace rescompile {

class ResourceParser {
 public:
  ResourceParser(Source& source, Tokens tokens) : source_(source), in_(std::move(tokens)) {}
  void parse();

  struct Resource {
    platform::ResourceItem item;  // without its data
    std::string data;
  };
  void add(Resource resource, const Place& place);
  bool has(int type) const;
  const std::vector<Resource>& resources() const { return resources_; }

 private:
  void parseStatement();
  void parseStrings();
  std::string parseFile(const std::string& type);
  std::string parseRawData();

  Source& source_;
  Tokens in_;
  std::vector<Resource> resources_;
  std::set<std::string> known_;
};

// Each begins behind the statement's first word.
platform::DialogTemplate parseDialog(Tokens& in);
platform::MenuTemplate parseMenu(Tokens& in, bool extended);
std::vector<platform::AcceleratorTemplate> parseAccelerators(Tokens& in);
std::string parseToolbar(Tokens& in);
std::string parseVersion(Tokens& in);

// Words that once told how to keep a resource in memory.
void skipMemoryWords(Tokens& in);

}  // namespace rescompile
