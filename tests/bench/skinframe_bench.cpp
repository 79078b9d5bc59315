// What the theme's look costs: a dialog of 60 controls that opens and is painted, plain and
// skinned.
#include <QCoreApplication>

#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "suite/skinframe/skinframe.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/sixty_controls.h"
#include "tests/bench/speed.h"

namespace {

constexpr int openings = 300;

template <class Dialog>
double open(const platform::DialogTemplate& source) {
  return speed::secondsOf([&] {
    Dialog dialog;
    dialog.CreateIndirect(&source);
    dialog.ShowWindow(SW_SHOW);
    dialog.RedrawWindow(nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
    platform::callScreen([] { QCoreApplication::processEvents(); });  // to the screen as well
    dialog.DestroyWindow();
  });
}

int run() {
  CWinApp program("Bench");
  AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
  InitGuiDLL();
  if (!InitGuiData("SK001.DLL", themeBesideProgram, FALSE)) return 2;
  const platform::DialogTemplate source = sixtyControls();
  open<CDialog>(source);  // fonts, classes and pictures are there from now on
  open<CEDialog>(source);
  // By turns, and the best of each: that's the work itself, whatever else the machine does.
  std::vector<double> plain, skinned;
  for (int i = 0; i < openings; ++i) {
    plain.push_back(open<CDialog>(source));
    skinned.push_back(open<CEDialog>(source));
  }
  speed::report({"a dialog of 60 controls in the theme's look", std::ranges::min(skinned),
                 "the plain dialog", std::ranges::min(plain), 1.5});
  AfxWinTerm();
  return speed::result();
}

}  // namespace

int main(int argc, char** argv) {
  const OwnDesktop desktop;
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  platform::enterProgram();
  return platform::runWithScreen(argc, argv, run);
}
