/*
 * Shows a warning that names the file or address about to be opened and returns true only when the
 * person answers Yes.
 */
#include "platform/shell/stranger_question.h"

#include <QRegularExpression>

#include "platform/kernel/modules/module_object.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform::shell {
namespace {

// With its end in sight, which tells what a file is, and no letters that turn the direction.
QString inPlainSight(const std::string& sent) {
  static const QRegularExpression hidden(R"([\p{Cc}\p{Cf}])");
  constexpr qsizetype half = 60;
  const QString text = QString::fromStdString(sent).remove(hidden).simplified();
  // A name of 200 characters shows its first 60, an ellipsis and its last 60; up to 120 it stays
  // whole.
  return text.size() <= 2 * half ? text : text.left(half) + QChar(0x2026) + text.right(half);
}

}  // namespace

bool confirmStranger(HWND owner, const std::string& sent) {
  // The owner may be gone by now; the question then appears without one.
  const bool isOpen = IsWindow(owner);
  const QString name = inPlainSight(isFile(sent) ? fileNameOf(sent) : sent);
  const std::string text = "Warning!  This came from outside, and opening it runs a program:\n\n" +
                           name.toStdString() +
                           "\n\nDoing so may cause harm to your system.  Do you wish to continue?";
  // No is the default button, so a hasty Enter declines.
  return MessageBox(isOpen ? owner : HWND(), text.c_str(), "Warning",
                    MB_YESNO | MB_DEFBUTTON2 | MB_ICONEXCLAMATION) == IDYES;
}

}  // namespace platform::shell
