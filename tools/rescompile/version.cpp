#include "tools/rescompile/version.h"

#include <sstream>
#include <stdexcept>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "suite/provider/provider.h"
#include "tools/rescompile/parser.h"

namespace rescompile {
namespace {

constexpr std::uint32_t signature = 0xFEEF04BD, structure = 0x10000;

template <class Value>
void put(std::string& out, Value value) {
  out.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void pad(std::string& out) { out.resize((out.size() + 3) / 4 * 4); }

void putWide(std::string& out, const std::string& text) {
  for (const char16_t character : platform::toUtf16(text)) put(out, character);
  put(out, char16_t{0});
}

// Lengths count characters for a text and bytes for anything else.
std::string encodeBlock(const VersionBlock& block) {
  std::string out(6, '\0');
  putWide(out, block.key);
  pad(out);
  std::size_t valueLength = block.value.size();
  if (block.isText) {
    putWide(out, block.value);
    ++valueLength;
  } else {
    out += block.value;
  }
  for (const VersionBlock& child : block.children) {
    pad(out);
    out += encodeBlock(child);
  }
  if (out.size() > 0xFFFF) throw std::runtime_error("the version record is too long");
  std::string head;
  put(head, static_cast<std::uint16_t>(out.size()));
  put(head, static_cast<std::uint16_t>(valueLength));
  put(head, static_cast<std::uint16_t>(block.isText));
  return out.replace(0, head.size(), head);
}

std::uint32_t upperHalf(const VersionNumber& number) {
  return static_cast<std::uint32_t>(number[0]) << 16 | number[1];
}
std::uint32_t lowerHalf(const VersionNumber& number) {
  return static_cast<std::uint32_t>(number[2]) << 16 | number[3];
}

VersionNumber parseNumber(Tokens& in) {
  VersionNumber number{};
  std::size_t index = 0;
  do {
    const std::uint32_t part = in.expression();
    if (index == number.size() || part > 0xFFFF) in.fail("a version has four numbers up to 65535");
    number[index++] = static_cast<std::uint16_t>(part);
  } while (in.takeComma());
  return number;
}

VersionBlock parseValue(Tokens& in) {
  VersionBlock block;
  block.key = in.text();
  while (in.takeComma()) {
    if (in.isText()) {
      block.isText = true;
      block.value += in.text();
    } else {
      const bool isLong = in.peek().isLong;
      const std::uint32_t number = in.expression();
      if (isLong)
        put(block.value, number);
      else
        put(block.value, static_cast<std::uint16_t>(number));
    }
  }
  while (block.isText && block.value.ends_with('\0')) block.value.pop_back();
  return block;
}

std::vector<VersionBlock> parseBlocks(Tokens& in) {
  std::vector<VersionBlock> blocks;
  in.expectBegin();
  while (!in.takeEnd()) {
    if (in.takeWord("VALUE")) {
      blocks.push_back(parseValue(in));
    } else if (in.takeWord("BLOCK")) {
      VersionBlock block;
      block.key = in.text();
      block.children = parseBlocks(in);
      blocks.push_back(std::move(block));
    } else {
      in.fail("here belongs BLOCK, VALUE or END");
    }
  }
  return blocks;
}

}  // namespace

std::string encodeVersion(const FixedVersion& fixed, std::vector<VersionBlock> blocks) {
  VersionBlock root;
  root.key = "VS_VERSION_INFO";
  for (const std::uint32_t field :
       {signature, structure, upperHalf(fixed.file), lowerHalf(fixed.file),
        upperHalf(fixed.product), lowerHalf(fixed.product), fixed.flagsMask, fixed.flags,
        fixed.system, fixed.type, fixed.subtype, std::uint32_t{0}, std::uint32_t{0}})
    put(root.value, field);
  root.children = std::move(blocks);
  return encodeBlock(root);
}

std::string parseVersion(Tokens& in) {
  FixedVersion fixed;
  for (;;) {
    if (in.takeWord("FILEVERSION"))
      fixed.file = parseNumber(in);
    else if (in.takeWord("PRODUCTVERSION"))
      fixed.product = parseNumber(in);
    else if (in.takeWord("FILEFLAGSMASK"))
      fixed.flagsMask = in.expression();
    else if (in.takeWord("FILEFLAGS"))
      fixed.flags = in.expression();
    else if (in.takeWord("FILEOS"))
      fixed.system = in.expression();
    else if (in.takeWord("FILETYPE"))
      fixed.type = in.expression();
    else if (in.takeWord("FILESUBTYPE"))
      fixed.subtype = in.expression();
    else
      break;
  }
  return encodeVersion(fixed, parseBlocks(in));
}

std::string makeVersion(const ModuleVersion& module) {
  FixedVersion fixed;
  std::istringstream parts(module.version);
  std::size_t index = 0;
  for (std::string part; std::getline(parts, part, '.'); ++index) {
    const bool valid = !part.empty() && part.size() < 6 &&
                       part.find_first_not_of("0123456789") == part.npos &&
                       std::stoi(part) <= 0xFFFF;
    if (!valid || index == fixed.file.size())
      throw std::runtime_error("\"" + module.version + "\" is no version");
    fixed.file[index] = static_cast<std::uint16_t>(std::stoi(part));
  }
  fixed.product = fixed.file;
  fixed.type = module.isProgram ? 1 : 2;

  const auto text = [](std::string key, std::string value) {
    return VersionBlock{std::move(key), true, std::move(value), {}};
  };
  const std::string name = module.fileName.substr(0, module.fileName.rfind('.'));
  // English (United States), Unicode
  const VersionBlock texts{
      "040904B0",
      true,
      "",
      {text("CompanyName", PROVIDER_COMPANY), text("FileDescription", module.description),
       text("FileVersion", module.version), text("InternalName", name),
       text("OriginalFilename", module.fileName), text("ProductName", "Quorvanta 5.0"),
       text("ProductVersion", module.version)}};
  const VersionBlock translation{"Translation", false, std::string("\x09\x04\xB0\x04", 4), {}};
  return encodeVersion(
      fixed, {{"StringFileInfo", true, "", {texts}}, {"VarFileInfo", true, "", {translation}}});
}

}  // namespace rescompile
