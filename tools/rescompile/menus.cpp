/*
 * Reads the bodies of menus, accelerator tables and toolbars from the token stream. The statement
 * parser calls in here once name, type and memory words are taken, and each body is read up to and
 * including its END. Menus and accelerators come back as templates that the caller encodes, a
 * toolbar as finished bytes. Popups are read by recursion, with all levels sharing the one stream.
 */
#include "tools/rescompile/parser.h"

namespace rescompile {
namespace {

using platform::AcceleratorTemplate;
using platform::MenuItemTemplate;

constexpr UINT separatorType = 0x800;

// A word adds its bits to the type or to the state; the other number is 0.
struct Option {
  std::string_view word;
  UINT type;
  UINT state;
};
constexpr Option menuOptions[] = {
    {"CHECKED", 0, 0x8},       {"GRAYED", 0, 0x3},     {"INACTIVE", 0, 0x2},    {"HELP", 0x4000, 0},
    {"MENUBARBREAK", 0x20, 0}, {"MENUBREAK", 0x40, 0}, {"OWNERDRAW", 0x100, 0}, {"BITMAP", 0x4, 0}};

void parseOptions(Tokens& in, MenuItemTemplate& item) {
  for (;;) {
    in.takeComma();
    // The test itself takes the word when it fits, so each round uses up at most one. CHECKED,
    // GRAYED gives the state 0x8 | 0x3 = 0xB.
    const auto option = std::find_if(std::begin(menuOptions), std::end(menuOptions),
                                     [&](const Option& known) { return in.takeWord(known.word); });
    if (option == std::end(menuOptions)) return;
    item.type |= option->type;
    item.state |= option->state;
  }
}

// Each may be left out between its commas.
void parseNumbers(Tokens& in, MenuItemTemplate& item) {
  UINT helpId = 0;
  // The order is fixed. With 5, , 3 behind the text, id becomes 5, type keeps its value and state
  // becomes 3. The fourth number is read just to get past it.
  for (UINT* const field : {&item.id, &item.type, &item.state, &helpId}) {
    if (!in.takeComma()) return;
    if (!in.isMark(",") && in.startsExpression()) *field = in.styles(0);
  }
}

std::vector<MenuItemTemplate> parseItems(Tokens& in, bool extended) {
  std::vector<MenuItemTemplate> items;
  in.expectBegin();
  while (!in.takeEnd()) {
    MenuItemTemplate item;
    item.isPopup = in.takeWord("POPUP");
    if (!item.isPopup && !in.takeWord("MENUITEM")) in.fail("here belongs MENUITEM, POPUP or END");
    if (!item.isPopup && in.takeWord("SEPARATOR")) {
      item.type = separatorType;
    } else {
      item.text = in.text();
      if (extended) {
        parseNumbers(in, item);
      } else {
        // A plain popup has no number, so its options follow the text directly.
        if (!item.isPopup) {
          in.expectMark(",");
          item.id = in.expression();
        }
        parseOptions(in, item);
      }
    }
    // Comes after the popup's own options or numbers, since its BEGIN follows them. The inner call
    // takes the matching END, and this loop goes on with the next item of its own level.
    if (item.isPopup) item.popup = parseItems(in, extended);
    items.push_back(std::move(item));
  }
  return items;
}

WORD parseKey(Tokens& in) {
  if (!in.isText()) return static_cast<WORD>(in.expression());
  const std::string key = in.text();
  // "^C" becomes 0x43 & 0x1F = 3, while "^" alone is the plain character.
  const bool isControl = key.size() == 2 && key[0] == '^';
  if (key.size() != 1 && !isControl) in.fail("a key is one character before this");
  return static_cast<BYTE>(isControl ? key[1] & 0x1F : key[0]);
}

}  // namespace

platform::MenuTemplate parseMenu(Tokens& in, bool extended) { return {parseItems(in, extended)}; }

std::vector<AcceleratorTemplate> parseAccelerators(Tokens& in) {
  static constexpr struct {
    std::string_view word;
    BYTE flag;
  } options[] = {{"VIRTKEY", 1}, {"ASCII", 0},   {"NOINVERT", 2},
                 {"SHIFT", 4},   {"CONTROL", 8}, {"ALT", 16}};
  std::vector<AcceleratorTemplate> accelerators;
  in.expectBegin();
  while (!in.takeEnd()) {
    AcceleratorTemplate accelerator;
    accelerator.key = parseKey(in);
    in.expectMark(",");
    accelerator.command = static_cast<WORD>(in.expression());
    // Goes round until no word fits. For VIRTKEY, CONTROL the first round adds 1, the second takes
    // the comma and adds 8, and the third finds nothing: flags 9.
    for (bool more = true; more;) {
      in.takeComma();
      more = false;
      for (const auto& [word, flag] : options) {
        if (!in.takeWord(word)) continue;
        accelerator.flags |= flag;
        more = true;
      }
    }
    accelerators.push_back(accelerator);
  }
  return accelerators;
}

// Version 1, width and height of a picture, then the commands; 0 is a gap.
std::string parseToolbar(Tokens& in) {
  std::vector<std::uint16_t> numbers = {1};
  numbers.push_back(static_cast<std::uint16_t>(in.expression()));
  in.expectMark(",");
  numbers.push_back(static_cast<std::uint16_t>(in.expression()));
  // Place of the count, raised below for gaps as well as buttons. Size 16, 15 with BUTTON 100,
  // SEPARATOR, BUTTON 101 gives 1, 16, 15, 3, 100, 0, 101.
  numbers.push_back(0);
  in.expectBegin();
  while (!in.takeEnd()) {
    if (in.takeWord("SEPARATOR"))
      numbers.push_back(0);
    else if (in.takeWord("BUTTON"))
      numbers.push_back(static_cast<std::uint16_t>(in.expression()));
    else
      in.fail("here belongs BUTTON, SEPARATOR or END");
    ++numbers[3];
  }
  return {reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof numbers[0]};
}

}  // namespace rescompile
