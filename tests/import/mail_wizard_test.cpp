// The mail import wizard, as a person uses it.
#include "suite/import/mailintake/resource.h"
#include "suite/skinframe/dialogs/tab_page.h"
#include "tests/import/converters.h"
#include "tests/import/express_store.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"
#include "tests/windows/test_window.h"

using namespace platform::test;

namespace {

// The control on the page that shows.
HWND onPage(HWND wizard, int control) {
  // Looks only at visible children, as a hidden page may have a control of the same id. If none
  // fits, the test is marked as failed and a null window is returned.
  for (HWND page = ::GetWindow(wizard, GW_CHILD); page; page = ::GetWindow(page, GW_HWNDNEXT))
    if (::IsWindowVisible(page) && ::GetDlgItem(page, control)) return ::GetDlgItem(page, control);
  ADD_FAILURE() << "no control " << control;
  return {};
}

// The walk through the pages is handed to answer before MailImport is called, and runs once the
// wizard's dialog is up. What the import left is checked after the call returns.
TEST(MailWizard, LeadsFromTheProgramToTheMailbox) {
  makeProfile();
  { const Mailbox first; }
  registerLibraries({"expressmail.dll"});
  const CString store = "C:\\Express";
  CreateDirectoryPath(store);
  // "Default User ID" selects the identity, and "Store Root" below it gives the folder the wizard
  // should offer: stored as "C:\Express\", shown as "C:\Express".
  const CString identity = "Identities\\{1}\\Software\\Microsoft\\Outlook Express\\5.0";
  basekit::writeValue(HKEY_CURRENT_USER, "Identities", "Default User ID", CString("{1}"));
  basekit::writeValue(HKEY_CURRENT_USER, identity, "Store Root", store + "\\");
  ExpressStoreWriter folders, letters;
  folders.addStore(1, "LocalStore");
  // All three folders name the same file, so one message serves them all and the wizard's list
  // still has three rows.
  folders.addFolder(4, 1, "inbox", "letters.dbx");
  folders.addFolder(5, 4, "Old", "letters.dbx");
  folders.addFolder(6, 1, "Archive", "letters.dbx");
  letters.addMessage(std::string(mailFrom("a@x.org", "First")));
  RewriteFile(store + "\\folders.dbx", CString(folders.finish()));
  RewriteFile(store + "\\letters.dbx", CString(letters.finish()));

  std::vector<std::string> faults;
  // Pending messages are handled first, so that the picture shows the finished page. Faults are
  // gathered under the page's name and checked at the end, so one bad page does not hide the next.
  const auto look = [&](HWND wizard, const char* name) {
    pump();
    savePicture(wizard, name);
    for (const std::string& fault : layoutFaults(wizard)) faults.push_back(name + (": " + fault));
  };
  answer(IDD_WIZARD, [&](HWND wizard) {
    const auto next = [&] { SendMessage(wizard, WM_COMMAND, ID_WIZNEXT, 0); };
    look(wizard, "intake_program");
    next();
    look(wizard, "intake_location");
    char location[MAX_PATH] = "";
    GetWindowText(onPage(wizard, IDC_LOCATION), location, sizeof location);
    EXPECT_STREQ(location, "C:\\Express");
    SetWindowText(onPage(wizard, IDC_LOCATION), "C:\\Nowhere");
    // Has to be arranged before next(): SendMessage does not return until the wizard has handled
    // the click, message box included. The wizard must then still be on this page, where the
    // proper folder is entered.
    answerBox("This is not a valid mail store location");
    next();
    SetWindowText(onPage(wizard, IDC_LOCATION), "C:\\Express");
    next();
    look(wizard, "intake_folders");
    EXPECT_EQ(SendMessage(onPage(wizard, IDC_FOLDERS), LVM_GETITEMCOUNT, 0, 0), 3);
    next();
    look(wizard, "intake_profile");
    // The password is still untouched here, so the first try must be refused; the second goes
    // through with "secret".
    answerBox("The password entered for 'ann@example.org' is invalid");
    next();
    SetWindowText(onPage(wizard, IDC_PASSWORD), "secret");
    next();
    look(wizard, "intake_done");
    next();
  });
  const auto import = reinterpret_cast<BOOL (*)(HWND, const char*)>(
      GetProcAddress(LoadLibrary("mailintake.dll"), "MailImport"));
  // Stops the test before a null pointer would be called, should the library or its export not be
  // found.
  ASSERT_TRUE(import);
  EXPECT_TRUE(import(HWND(), nullptr));
  EXPECT_THAT(faults, testing::IsEmpty());
  Mailbox mailbox;
  EXPECT_THAT(mailbox.subjectsIn(mailbox.engine.GetMailFolderTree().GetInboxFolderID()),
              testing::Contains("First"));
}

}  // namespace
