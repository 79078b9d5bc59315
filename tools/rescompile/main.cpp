// Compiles resource text into one block for a module, or into a file of its own.
//   rescompile [options] OUTPUT [FILE.rc]
//     --include FOLDER        where else included files lie
//     --define NAME[=VALUE]
//     --depfile FILE          what was read, for the build
//     --version-block FILE    the version record alone
//     --name FILE  --version 5.0.0.1  --description TEXT  --program
//                             the version record of a module whose text has none
#include <cstdio>
#include <fstream>
#include <functional>
#include <stdexcept>

#include "tools/rescompile/parser.h"
#include "tools/rescompile/version.h"

namespace {

using namespace rescompile;

// Must be the number that the parser's table gives VERSIONINFO; otherwise run would miss the
// record in the text and add a second one.
constexpr std::uint16_t versionType = 16;

struct Options {
  std::vector<std::filesystem::path> includeFolders;
  std::vector<std::string> definitions;
  std::string depfile;
  // Empty means that no such file is written; depfile works the same way.
  std::string versionBlock;
  ModuleVersion module;
  // The output first, then the text if there is one.
  std::vector<std::string> files;
};

Options readOptions(int argc, char** argv) {
  Options options;
  // The functions write into the local options by reference, so this map must not outlive the
  // call. Repeated folders and definitions add up; of the other values the last one counts.
  const std::map<std::string, std::function<void(const char*)>> known = {
      {"--include", [&](const char* value) { options.includeFolders.emplace_back(value); }},
      {"--define", [&](const char* value) { options.definitions.emplace_back(value); }},
      {"--depfile", [&](const char* value) { options.depfile = value; }},
      {"--version-block", [&](const char* value) { options.versionBlock = value; }},
      {"--name", [&](const char* value) { options.module.fileName = value; }},
      {"--version", [&](const char* value) { options.module.version = value; }},
      {"--description", [&](const char* value) { options.module.description = value; }}};
  for (int index = 1; index < argc; ++index) {
    const std::string argument = argv[index];
    const auto option = known.find(argument);
    if (argument == "--program") {
      options.module.isProgram = true;
    } else if (option != known.end()) {
      // The next argument is the value whatever it looks like: after --name even --program is
      // taken as a name.
      if (++index == argc) throw std::runtime_error(argument + " needs a value");
      option->second(argv[index]);
    } else if (argument.starts_with("--")) {
      throw std::runtime_error("unknown option " + argument);
    } else {
      options.files.push_back(argument);
    }
  }
  if (options.files.empty() || options.files.size() > 2)
    throw std::runtime_error("usage: rescompile [options] OUTPUT [FILE.rc]");
  return options;
}

void writeFile(const std::string& name, const std::string& content) {
  std::ofstream out(name, std::ios::binary);
  // The flush brings out a full disk here, where it can still be reported; the destructor would
  // swallow it. A file that could not be opened fails here too.
  if (!out.write(content.data(), static_cast<std::streamsize>(content.size())).flush())
    throw std::runtime_error("cannot write " + name);
}

std::string depfileText(const std::string& output, const std::set<std::filesystem::path>& files) {
  std::string text = output + ":";
  for (const std::filesystem::path& file : files) {
    text += " \\\n  ";
    for (const char character : file.string()) {
      if (character == ' ' || character == '#') text += '\\';
      text += character;
    }
  }
  return text + "\n";
}

void run(const Options& options) {
  Source source(options.includeFolders);
  // Definitions must stand before read, which puts values in place as it goes. This one comes
  // first, so --define can replace it.
  source.define("RC_INVOKED", "1");
  for (const std::string& definition : options.definitions) {
    // Cut at the first equals sign: A=B=C gives A the value B=C, and A alone gets 1.
    const std::size_t equals = definition.find('=');
    source.define(definition.substr(0, equals),
                  equals == definition.npos ? "1" : definition.substr(equals + 1));
  }
  const bool hasText = options.files.size() == 2;
  // Without a text a single token of kind end is enough for the parser to stop at once.
  const auto text =
      hasText ? source.read(std::filesystem::absolute(options.files[1])) : std::vector<Token>(1);
  ResourceParser parser(source, Tokens(text));
  parser.parse();
  // Without --version the other module options have no effect.
  if (!parser.has(versionType) && !options.module.version.empty()) {
    ResourceParser::Resource version;
    version.item.type = versionType;
    version.item.name = 1;
    version.data = makeVersion(options.module);
    parser.add(std::move(version), {});
  }

  std::vector<platform::ResourceItem> items;
  std::string versionBlock;
  for (const ResourceParser::Resource& resource : parser.resources()) {
    platform::ResourceItem& item = items.emplace_back(resource.item);
    // This points into bytes that the parser holds, so the parser must stay alive and unchanged
    // until the block is written.
    item.data = {reinterpret_cast<const BYTE*>(resource.data.data()), resource.data.size()};
    if (item.type == versionType) versionBlock = resource.data;
  }
  // Writing starts after all parsing, so an error in the text leaves an earlier output as it was.
  // The list for the build must wait too, because the parser adds the pictures and other files it
  // looks up.
  writeFile(options.files[0], platform::writeResources(std::move(items)));
  if (!options.versionBlock.empty()) writeFile(options.versionBlock, versionBlock);
  if (!options.depfile.empty())
    writeFile(options.depfile, depfileText(options.files[0], source.files()));
}

}  // namespace

// Whatever fails, from the options to the last write, ends as one message and the exit code 1,
// which stops a build.
int main(int argc, char** argv) try {
  run(readOptions(argc, argv));
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
