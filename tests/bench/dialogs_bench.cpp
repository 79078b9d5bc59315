// What a person waits for, beside Qt's own widgets doing the same: a dialog of 60 controls that
// opens and is painted, and a key typed into a text of 1 MB. Fails when ours is slower, or a key
// takes longer than one picture of the screen.
#include <QApplication>
#include <QCheckBox>
#include <QDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <algorithm>
#include <cstdio>

#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/windows.h"
#include "tests/bench/own_desktop.h"

namespace {

constexpr int rows = 15;  // of four controls each
constexpr int openings = 300;
constexpr int keys = 200;

double milliseconds(const std::function<void()>& job) {
  const auto began = std::chrono::steady_clock::now();
  job();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - began)
      .count();
}
// The middle of several runs, so that a busy machine doesn't count.
double usual(int runs, const std::function<void()>& job) {
  std::vector<double> times;
  for (int i = 0; i < runs; ++i) times.push_back(milliseconds(job));
  std::nth_element(times.begin(), times.begin() + runs / 2, times.end());
  return times[static_cast<std::size_t>(runs / 2)];
}

platform::DialogTemplate form() {
  platform::DialogTemplate dialog;
  dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_SETFONT;
  dialog.caption = "Sixty";
  dialog.fontName = "MS Sans Serif";
  dialog.fontSize = 8;
  dialog.width = 320;
  dialog.height = rows * 16 + 10;
  constexpr struct {
    const char* kind;
    const char* text;
    DWORD style;
  } columns[] = {{"Static", "Name:", SS_LEFT},
                 {"Edit", "Quorvanta", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
                 {"Button", "Remember", BS_AUTOCHECKBOX | WS_TABSTOP},
                 {"Button", "Change...", BS_PUSHBUTTON | WS_TABSTOP}};
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < 4; ++column) {
      platform::DialogItem item;
      item.className = columns[column].kind;
      item.text = columns[column].text;
      item.style = columns[column].style | WS_CHILD | WS_VISIBLE;
      item.id = 100 + row * 4 + column;
      item.x = 5 + column * 78;
      item.y = 5 + row * 16;
      item.width = 74;
      item.height = 14;
      dialog.items.push_back(item);
    }
  return dialog;
}

INT_PTR CALLBACK answer(HWND, UINT message, WPARAM, LPARAM) { return message == WM_INITDIALOG; }

void openOurs(const platform::DialogTemplate& source) {
  const HWND dialog = CreateDialogIndirectParam(nullptr, &source, nullptr, answer, 0);
  ShowWindow(dialog, SW_SHOW);
  RedrawWindow(dialog, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
  platform::callScreen([] { QCoreApplication::processEvents(); });  // to the screen as well
  DestroyWindow(dialog);
}
void openWidgets() {
  QDialog dialog;
  dialog.resize(480, rows * 26 + 16);
  for (int row = 0; row < rows; ++row) {
    QWidget* const line[] = {new QLabel("Name:", &dialog), new QLineEdit("Quorvanta", &dialog),
                             new QCheckBox("Remember", &dialog),
                             new QPushButton("Change...", &dialog)};
    for (int column = 0; column < 4; ++column)
      line[column]->setGeometry(8 + column * 117, 8 + row * 26, 111, 23);
  }
  dialog.show();
  QCoreApplication::processEvents();
}

std::string longText() {
  std::string text;
  for (int line = 0; text.size() < 1 << 20; ++line)
    text += "Line " + std::to_string(line) + " of a long letter to a patient reader.\r\n";
  return text;
}

double typeIntoOurs(const std::string& text) {
  const HWND edit = CreateWindowEx(0, "Edit", "", WS_POPUP | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE,
                                   0, 0, 640, 480, nullptr, nullptr, nullptr, nullptr);
  SendMessage(edit, EM_LIMITTEXT, 0x7FFFFFFE, 0);
  SetWindowText(edit, text.c_str());
  SetFocus(edit);
  SendMessage(edit, EM_SETSEL, text.size() / 2, static_cast<LPARAM>(text.size() / 2));
  SendMessage(edit, EM_SCROLLCARET, 0, 0);
  UpdateWindow(edit);
  const double time = usual(keys, [&] {
    SendMessage(edit, WM_CHAR, 'x', 1);
    UpdateWindow(edit);
  });
  DestroyWindow(edit);
  return time;
}
double typeIntoWidget(const std::string& text) {
  QPlainTextEdit edit;
  edit.resize(640, 480);
  edit.setPlainText(QString::fromStdString(text));
  edit.show();
  QTextCursor middle = edit.textCursor();
  middle.setPosition(static_cast<int>(text.size() / 2 / 2));
  edit.setTextCursor(middle);
  QCoreApplication::processEvents();
  return usual(keys, [&] {
    QKeyEvent press(QEvent::KeyPress, Qt::Key_X, Qt::NoModifier, "x");
    QCoreApplication::sendEvent(&edit, &press);
    QCoreApplication::processEvents();
  });
}

int run() {
  const platform::DialogTemplate source = form();
  const std::string text = longText();
  openOurs(source);  // fonts and classes are there from now on
  platform::callScreen(openWidgets);
  // By turns, and the best of each: that's the work itself, whatever else the machine does.
  std::vector<double> dialogs, widgetDialogs;
  for (int i = 0; i < openings; ++i) {
    dialogs.push_back(milliseconds([&] { openOurs(source); }));
    platform::callScreen([&] { widgetDialogs.push_back(milliseconds(openWidgets)); });
  }
  std::ranges::sort(dialogs);
  std::ranges::sort(widgetDialogs);
  const double dialog = dialogs.front(), widgetDialog = widgetDialogs.front();
  const double typed = typeIntoOurs(text);
  double widgetTyped = 0;
  platform::callScreen([&] { widgetTyped = typeIntoWidget(text); });
  std::printf("a dialog of 60 controls %7.2f ms, Qt %7.2f ms, ratio %.2f\n", dialog, widgetDialog,
              dialog / widgetDialog);
  std::printf("  as a rule             %7.2f ms, Qt %7.2f ms\n", dialogs[openings / 2],
              widgetDialogs[openings / 2]);
  std::printf("a key in a text of 1 MB %7.2f ms, Qt %7.2f ms, ratio %.2f\n", typed, widgetTyped,
              typed / widgetTyped);
  return dialog > widgetDialog || typed > 16;
}

}  // namespace

int main(int argc, char** argv) {
  const OwnDesktop desktop;
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  platform::enterProgram();
  return platform::runWithScreen(argc, argv, run);
}
