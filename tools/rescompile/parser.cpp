/*
 * Turns the token stream into a list of resources, each with its type, its name or number and its
 * bytes. Every statement gives a name, a type and perhaps memory words; the type as written then
 * decides how the body is read. String tables go their own way and give one resource for each
 * string. Both ways end in add, which refuses a second resource of the same type and name. Files
 * that a statement names are looked up through Source, which also notes them for the build.
 */
#include "tools/rescompile/parser.h"

#include <fstream>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace rescompile {
namespace {

// Missing from the table below, because strings come through STRINGTABLE and not through a type
// word.
constexpr std::uint16_t stringType = 6;

// Both forms of a menu or a dialog share a number, so a MENU and a MENUEX of the same name clash.
// A word that is not here becomes a type with a name of its own.
const std::map<std::string, std::uint16_t, platform::IgnoringCase> typeNumbers = {
    {"CURSOR", 1},       {"BITMAP", 2},   {"ICON", 3},          {"MENU", 4},
    {"MENUEX", 4},       {"DIALOG", 5},   {"DIALOGEX", 5},      {"FONT", 8},
    {"ACCELERATORS", 9}, {"RCDATA", 10},  {"MESSAGETABLE", 11}, {"VERSIONINFO", 16},
    {"ANICURSOR", 21},   {"ANIICON", 22}, {"HTML", 23},         {"DLGINIT", 240},
    {"TOOLBAR", 241}};

// Appends the value as it lies in memory. The argument's type sets the width, so callers must cast
// to the size they want.
template <class Value>
void put(std::string& out, Value value) {
  out.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// What the file must begin with, so that a wrong one is found at once and not when it is drawn.
const std::map<std::string, std::string, platform::IgnoringCase> fileMarks = {
    {"BITMAP", "BM"}, {"ICON", std::string("\0\0\1\0", 4)}, {"CURSOR", std::string("\0\0\2\0", 4)}};

}  // namespace

void skipMemoryWords(Tokens& in) {
  constexpr std::string_view words[] = {"DISCARDABLE", "MOVEABLE",  "PURE",   "PRELOAD", "FIXED",
                                        "LOADONCALL",  "NONSHARED", "SHARED", "IMPURE"};
  // The test takes the words while it looks, so they may come in any order and number.
  while (std::any_of(std::begin(words), std::end(words),
                     [&](std::string_view word) { return in.takeWord(word); })) {
  }
}

void ResourceParser::add(Resource resource, const Place& place) {
  const auto& item = resource.item;
  const std::string type = item.typeText.empty() ? std::to_string(item.type) : item.typeText;
  const std::string name = item.nameText.empty() ? std::to_string(item.name) : item.nameText;
  // The line break keeps the halves apart: type 1 with name 23 and type 12 with name 3 would
  // otherwise both be 123. Upper case makes names equal whatever their case.
  if (!known_.insert(platform::upperCase(type + "\n" + name)).second)
    throw SourceError(place, (item.type == stringType ? "string " : "resource ") + name +
                                 " of this type is there already");
  resources_.push_back(std::move(resource));
}

bool ResourceParser::has(int type) const {
  return std::any_of(resources_.begin(), resources_.end(),
                     [type](const Resource& resource) { return resource.item.type == type; });
}

void ResourceParser::parse() {
  while (!in_.atEnd()) parseStatement();
}

void ResourceParser::parseStatement() {
  // Kept before anything is taken, so that later errors point to the start of the statement.
  const Place place = in_.peek().place;
  if (in_.takeWord("LANGUAGE")) {  // there is one language
    while (!in_.atEnd() && in_.peek().place.line == place.line) in_.take();
    return;
  }
  if (in_.takeWord("STRINGTABLE")) return parseStrings();

  Resource resource;
  // The field has 16 bits; without the check 65537 would quietly become 1.
  const auto setNumber = [&](std::uint16_t& field, std::uint32_t number) {
    if (number == 0 || number > 0xFFFF)
      throw SourceError(place, std::to_string(number) + " is no number from 1 to 65535");
    field = static_cast<std::uint16_t>(number);
  };
  // Source has already replaced defined names by their values, so a word that still can't start an
  // expression is itself the name.
  if (in_.isText() || (in_.peek().kind == Token::Kind::word && !in_.startsExpression()))
    resource.item.nameText = in_.take().text;
  else
    setNumber(resource.item.name, in_.expression());

  const Token typeToken = in_.peek();
  // Empty for a type given as a number. Then no name below fits, and the body is read as raw data
  // or as a file, even for 4 or 5.
  const std::string type = typeToken.text;
  if (typeToken.kind == Token::Kind::number) {
    setNumber(resource.item.type, in_.take().number);
  } else if (typeToken.kind == Token::Kind::word || typeToken.kind == Token::Kind::text) {
    in_.take();
    const auto known = typeNumbers.find(type);
    if (known == typeNumbers.end())
      resource.item.typeText = type;
    else
      resource.item.type = known->second;
  } else {
    in_.fail("here belongs a type of resource");
  }
  skipMemoryWords(in_);

  // Compares the written word and not the number, since MENU and MENUEX share one but are read
  // differently.
  const auto is = [&](std::string_view name) { return platform::equalIgnoringCase(type, name); };
  if (is("DIALOG") || is("DIALOGEX"))
    resource.data = platform::encode(parseDialog(in_));
  else if (is("MENU") || is("MENUEX"))
    resource.data = platform::encode(parseMenu(in_, is("MENUEX")));
  else if (is("ACCELERATORS"))
    resource.data = platform::encode(parseAccelerators(in_));
  else if (is("TOOLBAR"))
    resource.data = parseToolbar(in_);
  else if (is("VERSIONINFO"))
    resource.data = parseVersion(in_);
  else if (in_.takeBegin())
    resource.data = parseRawData();
  else
    resource.data = parseFile(type);
  add(std::move(resource), place);
}

void ResourceParser::parseStrings() {
  skipMemoryWords(in_);
  in_.expectBegin();
  while (!in_.takeEnd()) {
    const Place place = in_.peek().place;
    const std::uint32_t id = in_.expression();
    in_.takeComma();
    Resource resource;
    // Unlike the numbers of other resources, 0 is allowed here.
    if (id > 0xFFFF) throw SourceError(place, "a string's number is at most 65535");
    resource.item.type = stringType;
    resource.item.name = static_cast<std::uint16_t>(id);
    resource.data = in_.text();
    add(std::move(resource), place);
  }
}

std::string ResourceParser::parseFile(const std::string& type) {
  const Place place = in_.peek().place;
  const std::string name = in_.fileName();
  std::ifstream file(source_.find(name, place), std::ios::binary);
  std::string data{std::istreambuf_iterator<char>(file), {}};
  // Types without a mark, and those given as numbers, are taken in unchecked.
  const auto mark = fileMarks.find(type);
  if (mark != fileMarks.end() && !data.starts_with(mark->second))
    throw SourceError(place, name + " is no " + platform::lowerCase(type));
  return data;
}

// The caller has taken BEGIN. Texts go in without a closing zero, so 1, 2L, "AB" gives 2 + 4 + 2 =
// 8 bytes.
std::string ResourceParser::parseRawData() {
  std::string data;
  while (!in_.takeEnd()) {
    if (in_.isText()) {
      const Token token = in_.take();
      if (token.isLong)
        for (const char16_t character : platform::toUtf16(token.text)) put(data, character);
      else
        data += token.text;
    } else {
      // Must be looked up before expression takes the tokens, because the number it returns no
      // longer tells of the L.
      const bool isLong = in_.peek().isLong || in_.peek(1).isLong;  // behind a minus
      const std::uint32_t number = in_.expression();
      if (isLong)
        put(data, number);
      else
        put(data, static_cast<std::uint16_t>(number));
    }
    in_.takeComma();
  }
  return data;
}

}  // namespace rescompile
