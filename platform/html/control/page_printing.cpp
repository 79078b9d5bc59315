#include "platform/html/control/page_printing.h"

#include "platform/html/control/owner_thread.h"
#include "platform/kernel/processes/threads.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/painting/printer.h"

namespace platform::html {

void printPage(HWND window, PageClient& page, bool ask, const std::function<void()>& finished) {
  CPrintDialog dialog(
      FALSE,
      PD_ALLPAGES | PD_NOPAGENUMS | PD_NOSELECTION | PD_USEDEVMODECOPIES | PD_HIDEPRINTTOFILE,
      CWnd::FromHandle(window));
  const auto tellFailure = [window](const char* text) {
    MessageBox(IsWindow(window) ? window : HWND(), text, "Print", MB_OK | MB_ICONEXCLAMATION);
  };
  if (ask && dialog.DoModal() != IDOK) return finished();
  if (!ask && !dialog.GetDefaults()) {
    tellFailure("There is no printer.  Please set one up on this computer, and try again.");
    return finished();
  }
  const PrintOrder order{std::string(dialog.GetDeviceName()), std::max(1, dialog.GetCopies())};
  const DEVMODE* const device = dialog.GetDevMode();
  const bool landscape = device && device->dmOrientation == DMORIENT_LANDSCAPE;
  const bool letter = device && device->dmPaperSize == DMPAPER_LETTER;
  const std::string file = newPrintFile();
  const OwnerThread thread(GetCurrentThreadId());
  page.tell([=](Page& printed) {
    printed.print(QString::fromStdString(file), landscape, letter, [=](bool done) {
      thread.tell([=] {
        if (!done || !printFile(file, order)) tellFailure("The page could not be printed.");
        finished();
      });
    });
  });
}

}  // namespace platform::html
