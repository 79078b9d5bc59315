// The editor's commands, their names in the page, and how their values are written on both sides.
#pragma once

#include <QJsonObject>
#include <optional>

#include "platform/com/pointers.h"
#include "platform/html/control/page.h"
#include "platform/html/html_editor.h"

namespace platform::html {

enum class CommandValue { none, text, number, color };
struct EditCommand {
  DHTMLEDITCMDID id;
  const char* name;  // as the page knows it
  CommandValue value = CommandValue::none;
  bool tells = false;  // gives a value instead of taking one
};

const EditCommand* findEditCommand(DHTMLEDITCMDID command);
// Those that the engine does by itself.
std::optional<PageCommand> pageCommandFor(DHTMLEDITCMDID command);

DHTMLEDITCMDF statusOf(DHTMLEDITCMDID command, const QJsonObject& look, bool hasSelection);
QJsonValue commandValue(const EditCommand& command, const VARIANT& value);
CComVariant lookAsVariant(const EditCommand& command, const QString& look);

struct MenuCommand {
  DHTMLEDITCMDID command;  // 0: a line
  const char* text;
};
inline constexpr MenuCommand editMenu[] = {
    {DECMD_UNDO, "&Undo"},  {DHTMLEDITCMDID(), ""},          {DECMD_CUT, "Cu&t"},
    {DECMD_COPY, "&Copy"},  {DECMD_PASTE, "&Paste"},         {DECMD_DELETE, "&Delete"},
    {DHTMLEDITCMDID(), ""}, {DECMD_SELECTALL, "Select &All"}};

}  // namespace platform::html
