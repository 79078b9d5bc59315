/*
 * Parses a dialog resource from its tokens into a DialogTemplate. parseDialog() reads the place,
 * the optional statements in any order up to BEGIN, and then one parseControl() for each control
 * until END. Each helper takes exactly its own tokens from the shared stream, including the commas
 * it expects, so the order of calls is the grammar itself. Style bits that depend on other parts
 * are settled only after those parts have been read.
 */
#include "platform/kernel/letters.h"
#include "tools/rescompile/parser.h"

namespace rescompile {
namespace {

using platform::DialogItem;
using platform::DialogTemplate;

// Bits as Windows defines them for window and dialog styles; they go into the template unchanged.
constexpr DWORD popup = 0x80000000, child = 0x40000000, visible = 0x10000000, caption = 0x00C00000,
                border = 0x00800000, systemMenu = 0x00080000, group = 0x00020000,
                tabStop = 0x00010000, setFont = 0x40;
// The kind of a Static sits in its low five bits, that of a ComboBox in its low two.
constexpr DWORD iconStatic = 3, bitmapStatic = 14, staticKind = 0x1F, comboKind = 3;

// What a short control statement stands for. `hasText` tells whether a text comes before the id;
// without it the statement starts with the id.
struct ControlStatement {
  std::string_view name;
  const char* className;
  DWORD style;
  bool hasText;
};
// The small number in a style is the kind within the class, such as 9 for an automatic radio
// button. parseControl() adds child and visible.
constexpr ControlStatement statements[] = {{"LTEXT", "Static", 0 | group, true},
                                           {"CTEXT", "Static", 1 | group, true},
                                           {"RTEXT", "Static", 2 | group, true},
                                           {"ICON", "Static", iconStatic, true},
                                           {"PUSHBUTTON", "Button", 0 | tabStop, true},
                                           {"DEFPUSHBUTTON", "Button", 1 | tabStop, true},
                                           {"CHECKBOX", "Button", 2 | tabStop, true},
                                           {"AUTOCHECKBOX", "Button", 3 | tabStop, true},
                                           {"RADIOBUTTON", "Button", 4 | tabStop, true},
                                           {"STATE3", "Button", 5 | tabStop, true},
                                           {"AUTO3STATE", "Button", 6 | tabStop, true},
                                           {"GROUPBOX", "Button", 7, true},
                                           {"AUTORADIOBUTTON", "Button", 9 | tabStop, true},
                                           {"PUSHBOX", "Button", 10 | tabStop, true},
                                           {"EDITTEXT", "Edit", border | tabStop, false},
                                           {"LISTBOX", "ListBox", 1 | border | tabStop, false},
                                           {"COMBOBOX", "ComboBox", tabStop, false},
                                           {"SCROLLBAR", "ScrollBar", 0, false}};

// Classes that CONTROL may name by a word.
constexpr struct {
  std::string_view word;
  const char* className;
} classWords[] = {{"BUTTON", "Button"},   {"EDIT", "Edit"},           {"STATIC", "Static"},
                  {"LISTBOX", "ListBox"}, {"SCROLLBAR", "ScrollBar"}, {"COMBOBOX", "ComboBox"}};

// The text can be a quoted string, the number of a resource or a bare word. The comma behind it is
// taken too, so the caller goes on with the id.
void parseText(Tokens& in, DialogItem& item) {
  if (in.isText())
    item.text = in.text();
  else if (in.startsExpression())
    item.textResource = in.number();
  else
    item.text = in.take().text;  // a picture's name without quotes
  in.expectMark(",");
}

void parseRectangle(Tokens& in, DialogItem& item, bool sizeMayMiss) {
  item.x = in.number();
  in.expectMark(",");
  item.y = in.number();
  // Without a size the rectangle ends after y, as in `ICON "x", 5, 10, 20`. A comma here is read
  // as the start of the size, so a style can follow only when width and height are given.
  if (sizeMayMiss && !in.isMark(",")) return;
  in.expectMark(",");
  item.width = in.number();
  in.expectMark(",");
  item.height = in.number();
}

// Both are told apart by position alone: a help id can only come after an extended style.
void parseExtras(Tokens& in, DialogItem& item) {
  if (in.takeComma()) item.exStyle = in.styles(0);
  if (in.takeComma()) item.helpId = in.expression();
}

// One of the known words, in any case, becomes the class name in its usual spelling; another name
// is kept as written, for classes that programs register themselves.
std::string parseClass(Tokens& in) {
  const std::string name = in.take().text;
  for (const auto& [word, className] : classWords)
    if (platform::equalIgnoringCase(name, word)) return className;
  return name;
}

// A picture is named like a resource; everything else shows its text.
void settlePicture(DialogItem& item) {
  const DWORD kind = item.style & staticKind;
  const bool isPicture = platform::equalIgnoringCase(item.className, "Static") &&
                         (kind == iconStatic || kind == bitmapStatic);
  if (isPicture && item.text.starts_with('#')) {
    // "#120" becomes the resource number 120, and the text is emptied so that only one of the two
    // names the picture.
    item.textResource = std::atoi(item.text.c_str() + 1);
    item.text.clear();
  }
}

// Optional block after a control. Strings add their bytes without a final zero; numbers add two
// bytes, the low one first, so 0x1234 gives 34 12 and higher bits are dropped.
void parseCreationData(Tokens& in, DialogItem& item) {
  if (!in.takeBegin()) return;
  while (!in.takeEnd()) {
    if (in.isText()) {
      const std::string text = in.take().text;
      item.creationData.insert(item.creationData.end(), text.begin(), text.end());
    } else {
      const std::uint32_t number = in.expression();
      item.creationData.push_back(static_cast<BYTE>(number));
      item.creationData.push_back(static_cast<BYTE>(number >> 8));
    }
    in.takeComma();
  }
}

// CONTROL names its class and style before the rectangle, while the short statements take the
// class from the table and may give a style after the rectangle. Both forms then share the same
// ending.
DialogItem parseControl(Tokens& in) {
  DialogItem item;
  if (in.takeWord("CONTROL")) {
    parseText(in, item);
    item.id = in.number();
    in.expectMark(",");
    item.className = parseClass(in);
    in.expectMark(",");
    item.style = in.styles(child | visible);
    in.expectMark(",");
    parseRectangle(in, item, false);
  } else {
    const auto statement =
        std::find_if(std::begin(statements), std::end(statements),
                     [&](const ControlStatement& candidate) { return in.isWord(candidate.name); });
    if (statement == std::end(statements)) in.fail("here belongs a control or END");
    in.take();
    item.className = statement->className;
    if (statement->hasText) parseText(in, item);
    item.id = in.number();
    in.expectMark(",");
    parseRectangle(in, item, statement->name == "ICON");
    item.style = statement->style | child | visible;
    if (in.takeComma()) item.style = in.styles(item.style);
    // A combo box without a kind becomes a simple one. This waits for the written style, because
    // adding 1 to a drop-down box (2) would make it a drop-down list (3).
    if (item.className == std::string_view("ComboBox") && !(item.style & comboKind))
      item.style |= 1;
  }
  parseExtras(in, item);
  // Needs the final class and style, so it can't move up into parseText().
  settlePicture(item);
  parseCreationData(in, item);
  return item;
}

void parseFont(Tokens& in, DialogTemplate& dialog) {
  dialog.fontSize = in.number();
  in.expectMark(",");
  dialog.fontName = in.text();
  while (in.takeComma()) in.expression();  // weight, slant and character set follow the system
}

}  // namespace

DialogTemplate parseDialog(Tokens& in) {
  DialogTemplate dialog;
  const auto parsePlace = [&](int& field, bool last) {
    field = in.number();
    if (!last) in.expectMark(",");
  };
  // An extended style may stand before the place as well as among the statements below; the later
  // one replaces the earlier.
  if (in.takeWord("EXSTYLE")) {
    in.takeMark("=");
    dialog.exStyle = in.styles(0);
  }
  parsePlace(dialog.x, false);
  parsePlace(dialog.y, false);
  parsePlace(dialog.width, false);
  parsePlace(dialog.height, true);
  if (in.takeComma()) dialog.helpId = in.expression();

  // Holds only when there is no STYLE statement, which replaces it as a whole.
  dialog.style = popup | border | systemMenu;
  while (!in.takeBegin()) {
    if (in.takeWord("STYLE")) {
      dialog.style = in.styles(0);
    } else if (in.takeWord("EXSTYLE")) {
      dialog.exStyle = in.styles(0);
    } else if (in.takeWord("CAPTION")) {
      dialog.caption = in.text();
    } else if (in.takeWord("FONT")) {
      parseFont(in, dialog);
    } else if (in.takeWord("CLASS")) {
      dialog.className = in.take().text;
    } else if (in.takeWord("MENU")) {
      dialog.menu = in.number();
    } else if (in.takeWord("LANGUAGE")) {
      // The language and its sublanguage are read and dropped.
      in.take();
      in.expectMark(",");
      in.take();
    } else if (in.takeWord("CHARACTERISTICS") || in.takeWord("VERSION")) {
      in.expression();
    } else {
      in.fail("here belongs BEGIN");
    }
  }
  // Added after the loop, since a STYLE that follows CAPTION or FONT would wipe these bits out.
  if (!dialog.caption.empty()) dialog.style |= caption;
  if (!dialog.fontName.empty()) dialog.style |= setFont;
  while (!in.takeEnd()) dialog.items.push_back(parseControl(in));
  return dialog;
}

}  // namespace rescompile
