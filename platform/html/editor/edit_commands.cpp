/*
 * Translates the command numbers of the editing component into names that the page's script knows
 * or into commands that the engine does itself, and carries their values both ways. The editor
 * asks for an engine command first and for a named one after that; whatever is in neither table is
 * unsupported, apart from finding text. Values for the page go through commandValue, and the look
 * at the caret comes back through lookAsVariant. The tables are constant, so the functions share
 * no changing state.
 */
#include "platform/html/editor/edit_commands.h"

#include <QRegularExpression>
#include <algorithm>

#include "platform/html/control/addresses.h"
#include "platform/html/control/text.h"
#include "platform/html/document/document_place.h"
#include "platform/windows/painting/gdi.h"

namespace platform::html {

namespace {

// A name serves twice: as the command that the page runs and as the key of its state in the look.
// That is why setting and getting a font share one name and differ in the last field.
constexpr EditCommand commands[] = {
    {DECMD_BOLD, "bold"},
    {DECMD_ITALIC, "italic"},
    {DECMD_UNDERLINE, "underline"},
    {DECMD_ORDERLIST, "insertOrderedList"},
    {DECMD_UNORDERLIST, "insertUnorderedList"},
    {DECMD_JUSTIFYLEFT, "justifyLeft"},
    {DECMD_JUSTIFYCENTER, "justifyCenter"},
    {DECMD_JUSTIFYRIGHT, "justifyRight"},
    {DECMD_INDENT, "indent"},
    {DECMD_OUTDENT, "outdent"},
    {DECMD_DELETE, "delete"},
    {DECMD_HYPERLINK, "createLink", CommandValue::text},
    {DECMD_IMAGE, "insertImage", CommandValue::text},
    {DECMD_SETFONTNAME, "fontName", CommandValue::text},
    {DECMD_SETFONTSIZE, "fontSize", CommandValue::number},
    {DECMD_SETFORECOLOR, "foreColor", CommandValue::color},
    {DECMD_GETFONTNAME, "fontName", CommandValue::text, true},
    {DECMD_GETFONTSIZE, "fontSize", CommandValue::number, true},
    {DECMD_GETFORECOLOR, "foreColor", CommandValue::color, true},
};

struct EngineCommand {
  DHTMLEDITCMDID id;
  PageCommand command;
};
constexpr EngineCommand engineCommands[] = {
    {DECMD_CUT, PageCommand::cut},     {DECMD_COPY, PageCommand::copy},
    {DECMD_PASTE, PageCommand::paste}, {DECMD_UNDO, PageCommand::undo},
    {DECMD_REDO, PageCommand::redo},   {DECMD_SELECTALL, PageCommand::selectAll}};

// What programs know the engine's own fonts as.
struct FontName {
  const char* own;
  const char* known;
};
// Used only when a font's name is told to the program; a name that it sets goes to the page as
// given.
constexpr FontName fontNames[] = {{"Liberation Serif", "Times New Roman"},
                                  {"Liberation Sans", "Arial"},
                                  {"Liberation Mono", "Courier New"}};

// The result points into the list itself, so the list must outlive it. Null means not found, and
// the first match wins.
template <class List, class Key, class Member>
auto findIn(const List& list, const Key& key, Member member) {
  const auto found = std::ranges::find(list, key, member);
  return found == std::end(list) ? nullptr : &*found;
}

}  // namespace

const EditCommand* findEditCommand(DHTMLEDITCMDID command) {
  return findIn(commands, command, &EditCommand::id);
}
std::optional<PageCommand> pageCommandFor(DHTMLEDITCMDID command) {
  const auto* const found = findIn(engineCommands, command, &EngineCommand::id);
  return found ? std::optional(found->command) : std::nullopt;
}
DHTMLEDITCMDF statusOf(DHTMLEDITCMDID command, const QJsonObject& look, bool hasSelection) {
  switch (command) {
    case DECMD_CUT:
    case DECMD_COPY:
    case DECMD_DELETE:
    case DECMD_HYPERLINK:
      return hasSelection ? DECMDF_ENABLED : DECMDF_DISABLED;
    case DECMD_UNDO:
      return look["undo"].toBool() ? DECMDF_ENABLED : DECMDF_DISABLED;
    case DECMD_REDO:
      return look["redo"].toBool() ? DECMDF_ENABLED : DECMDF_DISABLED;
    default:
      break;
  }
  const EditCommand* const known = findEditCommand(command);
  if (!known && !pageCommandFor(command) && command != DECMD_FINDTEXT) return DECMDF_NOTSUPPORTED;
  // A value that is no boolean reads as false: a font's name in the look gives enabled, while a
  // true under "bold" gives latched.
  return known && look[known->name].toBool() ? DECMDF_LATCHED : DECMDF_ENABLED;
}

QJsonValue commandValue(const EditCommand& command, const VARIANT& value) {
  const QJsonValue given = jsonOf(value);
  if (command.value == CommandValue::color && value.vt != VT_BSTR) {
    const auto color = static_cast<COLORREF>(given.toString().toInt());
    // A COLORREF has red in its lowest byte, while the page wants red first: 0x0080FF becomes
    // "#ff8000". Each part is padded to two digits, or a 0 would shorten the text.
    return QString("#%1%2%3")
        .arg(GetRValue(color), 2, 16, QChar('0'))
        .arg(GetGValue(color), 2, 16, QChar('0'))
        .arg(GetBValue(color), 2, 16, QChar('0'));
  }
  return given;
}

CComVariant lookAsVariant(const EditCommand& command, const QString& look) {
  if (command.value == CommandValue::number) return CComVariant(LONG{look.toInt()});
  if (command.value == CommandValue::color) {
    // Takes the first three numbers of a text such as "rgb(255, 128, 0)", which gives 0x0080FF.
    // Without a match the parts are empty, read as 0 and give black.
    static const QRegularExpression parts(R"((\d+),\s*(\d+),\s*(\d+))");
    const auto match = parts.match(look);
    return CComVariant(static_cast<LONG>(
        RGB(match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3).toInt())));
  }
  std::string text = textOf(look);
  // A quoted name loses its first and last character, so that "Liberation Serif" in quotes is
  // found in the table and told as Times New Roman. The size check keeps a lone quote out of
  // substr.
  if (text.size() > 1 && text.front() == '"') text = text.substr(1, text.size() - 2);
  if (command.id == DECMD_GETFONTNAME) {
    const auto* const font = findIn(fontNames, std::string_view(text), &FontName::own);
    if (font) text = font->known;
  }
  return CComVariant(text.c_str());
}

}  // namespace platform::html
