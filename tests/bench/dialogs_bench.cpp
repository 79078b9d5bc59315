// What a person waits for: a dialog of 60 controls that opens and is painted, beside the same one
// in Qt, and a key typed into a text of 1 MB, which may take as long as one picture of the screen.
#include <QApplication>
#include <QCheckBox>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/windows.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/sixty_controls.h"
#include "tests/bench/speed.h"

namespace {

constexpr int openings = 300;
constexpr int keys = 200;

double usual(int runs, const std::function<void()>& job) {
  std::vector<double> times;
  for (int i = 0; i < runs; ++i) times.push_back(speed::secondsOf(job));
  return speed::median(times);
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

int run() {
  const platform::DialogTemplate source = sixtyControls();
  const std::string text = longText();
  openOurs(source);  // fonts and classes are there from now on
  platform::callScreen(openWidgets);
  // By turns, and the best of each: that's the work itself, whatever else the machine does.
  std::vector<double> dialogs, widgetDialogs;
  for (int i = 0; i < openings; ++i) {
    dialogs.push_back(speed::secondsOf([&] { openOurs(source); }));
    platform::callScreen([&] { widgetDialogs.push_back(speed::secondsOf(openWidgets)); });
  }
  speed::report({"a dialog of 60 controls", std::ranges::min(dialogs), "the same in Qt",
                 std::ranges::min(widgetDialogs)});
  speed::reportWait("a key typed into a text of 1 MB", typeIntoOurs(text), 0.016);
  return speed::result();
}

}  // namespace

int main(int argc, char** argv) {
  const OwnDesktop desktop;
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  platform::enterProgram();
  return platform::runWithScreen(argc, argv, run);
}
