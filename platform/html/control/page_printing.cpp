/*
 * Prints a page by way of a file. printPage lets the person choose a printer or takes the default
 * one, has the page write itself to a new print file and returns without waiting for it. The
 * page's answer goes back through OwnerThread to the calling thread, where the file is deleted
 * after a Cancel or given to the printer by printAs. `finished` comes last on each of these paths.
 */
#include "platform/html/control/page_printing.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>

#include "platform/html/control/owner_thread.h"
#include "platform/html/control/text.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/processes/threads.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"
#include "platform/windows/painting/printer.h"

namespace platform::html {

namespace {

// Stays while the engine prepares a page, which takes a while for a long one. Frees itself.
class CPrintingDialog : public CDialog {
 public:
  CPrintingDialog(CWnd* parent, std::shared_ptr<bool> isCancelled)
      : isCancelled_(std::move(isCancelled)),
        layout_(dialogOf({190, 46}, "Print",
                         {controlAt({7, 7, 183, 17}, "Static", -1,
                                    "The page is being prepared for the printer.", SS_LEFT),
                          controlAt({133, 25, 183, 39}, "Button", IDCANCEL, "Cancel",
                                    BS_DEFPUSHBUTTON | WS_TABSTOP)})) {
    if (CreateIndirect(&layout_, parent)) ShowWindow(SW_SHOW);
  }

 protected:
  void OnOK() override {}
  // This just sets the mark; the page is not stopped, and printPage's callback looks at the mark
  // once the page answers. It is shared, because this dialog is deleted before then.
  void OnCancel() override {
    *isCancelled_ = true;
    DestroyWindow();
  }
  void PostNcDestroy() override { delete this; }

 private:
  const std::shared_ptr<bool> isCancelled_;
  const DialogTemplate layout_;
};

class CChoosePrinterDialog : public CPrintDialog {
 public:
  CChoosePrinterDialog(const QString& site, DWORD flags, CWnd* parent)
      : CPrintDialog(FALSE, flags, parent), site_(site) {}

 protected:
  BOOL OnInitDialog() override {
    if (!site_.isEmpty()) SetWindowText(("Print - Page" + textOf(site_)).c_str());
    return CPrintDialog::OnInitDialog();
  }

 private:
  const QString site_;
};

// The printer's list of jobs shows the file's name.
bool printAs(const QString& title, const std::string& file, const PrintOrder& order) {
  constexpr std::size_t longest = 100;  // bytes
  QString name = title.simplified().replace('/', ' ');
  while (name.startsWith('.')) name.remove(0, 1);
  const std::string folder = file + ".job",
                    named = folder + "/" + std::string(cutToSize(name.toStdString(), longest));
  // A rename into a folder of its own gives the file the title as its name, "x" becoming
  // "x.job/Title". When the name is empty or a step fails, the file is printed under its old name.
  const bool isNamed = !name.isEmpty() && ::mkdir(folder.c_str(), 0700) == 0 &&
                       ::rename(file.c_str(), named.c_str()) == 0;
  const bool isPrinted = printFile(isNamed ? named : file, order);
  ::rmdir(folder.c_str());
  return isPrinted;
}

}  // namespace

void printPage(HWND window, PageClient& page, bool ask, const QString& title, const QString& site,
               const std::function<void()>& finished) {
  CChoosePrinterDialog dialog(
      site, PD_ALLPAGES | PD_NOPAGENUMS | PD_NOSELECTION | PD_USEDEVMODECOPIES | PD_HIDEPRINTTOFILE,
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
  // Without a DEVMODE both this and `letter` are false.
  const bool landscape = device && device->dmOrientation == DMORIENT_LANDSCAPE;
  const bool letter = device && device->dmPaperSize == DMPAPER_LETTER;
  const std::string file = newPrintFile();
  const OwnerThread thread(GetCurrentThreadId());
  const auto isCancelled = std::make_shared<bool>(false);
  HWND waiting;
  if (ask) waiting = (new CPrintingDialog(CWnd::FromHandle(window), isCancelled))->m_hWnd;
  // All is captured by value, since the locals of printPage may be gone when the page answers.
  page.tell([=](Page& printed) {
    printed.print(QString::fromStdString(file), landscape, letter, [=](bool done) {
      thread.tell([=] {
        // Cancel has already destroyed the dialog, hence the test.
        if (IsWindow(waiting)) DestroyWindow(waiting);
        // Cancel is looked at first, so a job given up brings no message even if the page failed
        // as well.
        if (*isCancelled)
          ::unlink(file.c_str());
        else if (!done || !printAs(title, file, order))
          tellFailure("The page could not be printed.");
        finished();
      });
    });
  });
}

}  // namespace platform::html
