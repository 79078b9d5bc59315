// The mail import wizard, as a person uses it.
#include "platform/com/factory.h"
#include "suite/import/mailintake/resource.h"
#include "suite/import/shared/converter_base.h"
#include "suite/interfaces/mail_converter.h"
#include "suite/skinframe/dialogs/tab_page.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/import/converters.h"
#include "tests/suite/import/express_store.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"

using namespace platform::test;

namespace {

// The control on the page that shows.
HWND onPage(HWND wizard, int control) {
  // The pages are children of the wizard and may exist side by side, so only a visible one counts.
  for (HWND page = ::GetWindow(wizard, GW_CHILD); page; page = ::GetWindow(page, GW_HWNDNEXT))
    if (::IsWindowVisible(page) && ::GetDlgItem(page, control)) return ::GetDlgItem(page, control);
  // Marks the test as failed but lets it go on with an empty handle.
  ADD_FAILURE() << "no control " << control;
  return {};
}

// Goes through the whole wizard once, with a wrong entry on two of its pages and a folder whose
// file is missing. The wizard has to find the store through the registry, stay on a page until its
// entry is right and import the other folders in spite of the missing file.
TEST(MailWizard, LeadsFromTheProgramToTheMailbox) {
  makeProfile();
  { const Mailbox first; }
  registerLibraries({"expressmail.dll"});
  const CString store = "C:\\Express";
  CreateDirectoryPath(store);
  const CString identity = "Identities\\{1}\\Software\\Microsoft\\Outlook Express\\5.0";
  // The default user's id leads to the key of that identity, where the store's folder is found.
  basekit::writeValue(HKEY_CURRENT_USER, "Identities", "Default User ID", CString("{1}"));
  // Ends in a backslash, which the location page must not show.
  basekit::writeValue(HKEY_CURRENT_USER, identity, "Store Root", store + "\\");
  ExpressStoreWriter folders, letters, drafts;
  folders.addStore(1, "LocalStore");
  folders.addFolder(4, 1, "inbox", "letters.dbx");
  folders.addFolder(5, 4, "Old", "letters.dbx");
  // No file of this name is written, so this is the one folder that fails.
  folders.addFolder(6, 1, "Archive", "lost.dbx");
  folders.addFolder(7, 1, "Drafts", "drafts.dbx");  // empty, which stops nobody
  folders.addFolder(8, 1, "Never opened", "");
  letters.addMessage(std::string(mailFrom("a@x.org", "First")));
  RewriteFile(store + "\\folders.dbx", CString(folders.finish()));
  RewriteFile(store + "\\letters.dbx", CString(letters.finish()));
  RewriteFile(store + "\\drafts.dbx", CString(drafts.finish()));

  std::vector<std::string> faults;
  // Collects the faults of all pages under the name of their picture, so a bad layout doesn't end
  // the walk. pump() lets the page draw itself first.
  const auto look = [&](HWND wizard, const char* name) {
    pump();
    savePicture(wizard, name);
    for (const std::string& fault : layoutFaults(wizard)) faults.push_back(name + (": " + fault));
  };
  answer(IDD_WIZARD, [&](HWND wizard) {
    // Sent, not posted, so the next page or a message box has been dealt with when it returns.
    const auto next = [&] { SendMessage(wizard, WM_COMMAND, ID_WIZNEXT, 0); };
    look(wizard, "intake_program");
    next();
    look(wizard, "intake_location");
    char location[MAX_PATH] = "";
    GetWindowText(onPage(wizard, IDC_LOCATION), location, sizeof location);
    EXPECT_STREQ(location, "C:\\Express");
    // The wrong folder must keep the wizard on this page, as the right one is typed into the same
    // field afterwards.
    SetWindowText(onPage(wizard, IDC_LOCATION), "C:\\Nowhere");
    answerBox("This is not a valid mail store location");
    next();
    SetWindowText(onPage(wizard, IDC_LOCATION), "C:\\Express");
    next();
    look(wizard, "intake_folders");
    // The empty folder, the one never opened and the one with the lost file are listed too.
    EXPECT_EQ(SendMessage(onPage(wizard, IDC_FOLDERS), LVM_GETITEMCOUNT, 0, 0), 5);
    next();
    look(wizard, "intake_profile");
    // The password is still empty here. The next attempt, with the right one, starts the import.
    answerBox("The password entered for 'ann@example.org' is invalid");
    next();
    SetWindowText(onPage(wizard, IDC_PASSWORD), "secret");
    answerBox("Could not open input file C:\\Express\\lost.dbx");
    next();
    look(wizard, "intake_done");
    char result[300] = "";
    GetWindowText(onPage(wizard, IDC_DONE_TEXT), result, sizeof result);
    // Archive ends the text, so neither Drafts nor "Never opened" is reported as failed.
    EXPECT_THAT(result, testing::EndsWith("could not be read, or only in part:\r\n\r\nArchive"));
    next();
  });
  const auto import = reinterpret_cast<BOOL (*)(HWND, const char*)>(
      GetProcAddress(LoadLibrary("mailintake.dll"), "MailImport"));
  ASSERT_TRUE(import);
  EXPECT_TRUE(import(HWND(), nullptr));
  EXPECT_THAT(faults, testing::IsEmpty());
  Mailbox mailbox;
  EXPECT_THAT(mailbox.subjectsIn(mailbox.engine.GetMailFolderTree().GetInboxFolderID()),
              testing::Contains("First"));
}

// Mail of another program, whose second folder the user doesn't wait for.
class OldMail : public CConverterBase<IMailConverter> {
 public:
  // Has no sources to offer, as the wizard creates this class by its id.
  HRESULT EnumSources(DWORD, ConverterCallback, void*) override { return S_FALSE; }
  HRESULT GetInfo(ConverterInfo* info) override {
    return Describe(info, {converterSource, productExpressMail, kindMail, "Old Mail"}, "1");
  }
  HRESULT Reserved(void*) override { return E_NOTIMPL; }
  HRESULT GetDefaultStoreFolder(char* path, int* found, int*) override {
    std::strcpy(path, "C:\\Old");
    *found = TRUE;
    return S_OK;
  }
  HRESULT CheckStoreFolder(const char*) override { return S_OK; }
  HRESULT GetFolderList(const char*, MailFolderList* list) override {
    // Made with new, piece by piece, and handed over to the caller, who frees the list.
    list->items = new MailFolderInfo*[list->count = 2];
    // The last number is the size by which progress is measured, 400 for both folders together.
    list->items[0] = new MailFolderInfo{"", "\\Inbox", "", "Inbox", 100};
    list->items[1] = new MailFolderInfo{"", "\\Letters", "", "Letters", 300};
    return S_OK;
  }
  HRESULT ImportFolder(MailFolderInfo* folder, const char*, int* stop, char*, void* context,
                       ImportProgressCallback callback) override {
    // Reports 100 for both folders, which is all of the first but only a third of the second.
    EXPECT_TRUE(callback(100, folder->name, context));
    // The size tells the folders apart: the first is done here, the second goes on to be
    // cancelled.
    if (folder->size == 100) return S_OK;
    const HWND window = GetForegroundWindow();
    savePicture(window, "intake_progress");
    EXPECT_THAT(layoutFaults(window), testing::IsEmpty());
    char line[100] = "";
    GetDlgItemText(window, IDC_PROGRESS_LINE, line, sizeof line);
    EXPECT_STREQ(line, "Importing mail folder Letters");
    // 100 from the first folder and 100 from the second are 200 of 400, so the bar stands at 50.
    EXPECT_EQ(SendDlgItemMessage(window, IDC_PROGRESS, PBM_GETPOS, 0, 0), 50);
    // Waits in the queue until the callback below handles messages, which then answers that the
    // user wants to stop.
    PostMessage(window, WM_COMMAND, IDCANCEL, 0);
    EXPECT_FALSE(callback(100, folder->name, context));
    *stop = TRUE;
    // The same answer as the real converter gives when it is stopped: 1, with stop set.
    return S_FALSE;
  }
  HRESULT Reserved(void*, void*) override { return E_NOTIMPL; }
};
// Stands in for the library, so that COM can create OldMail by its id.
class OldMailFactory : public platform::CountedFactory {
 public:
  HRESULT CreateInstance(IUnknown*, REFIID iid, void** object) override {
    return createObject<OldMail>(iid, object);
  }
  HRESULT LockServer(BOOL) override { return S_OK; }
};

// Replaces the converter by OldMail, which cancels its own import, to see the progress window at a
// known point and the wizard's reaction to a stop.
TEST(MailWizard, ShowsHowFarItIsAndStops) {
  makeProfile();
  // The id that expressMail() uses in the mail tests, here leading to OldMail because
  // expressmail.dll isn't registered in this test.
  constexpr CLSID clsid = platform::guid("{AE0482D8-B2CA-4A95-A01A-7E52F3B256AA}");
  DWORD cookie = 0;
  CComPtr<IClassFactory> factory = new OldMailFactory;
  CoRegisterClassObject(clsid, factory, CLSCTX_INPROC_SERVER, REGCLS_MULTIPLEUSE, &cookie);
  CRegistry key;
  basekit::createKey(
      key, HKEY_LOCAL_MACHINE,
      CString(basekit::versionKey) + "\\Convert\\Mail\\" + platform::guidText(clsid).c_str());
  // Becomes false at the handler's last line, so the test also fails if the wizard doesn't open or
  // the handler doesn't reach its end.
  bool isOpen = true;
  answer(IDD_WIZARD, [&](HWND wizard) {
    // With the profile named in the call, the third step starts the import. In the test above it
    // takes a fourth, from the page that asks for the password.
    for (int page = 0; page < 2; ++page) SendMessage(wizard, WM_COMMAND, ID_WIZNEXT, 0);
    answerBox("could not be successfully imported");
    SendMessage(wizard, WM_COMMAND, ID_WIZNEXT, 0);
    isOpen = false;
  });
  reinterpret_cast<BOOL (*)(HWND, const char*)>(
      GetProcAddress(LoadLibrary("mailintake.dll"), "MailImport"))(HWND(), profileName);
  EXPECT_FALSE(isOpen);
  // Keeps later tests in this process from getting OldMail under the real converter's id.
  CoRevokeClassObject(cookie);
}

}  // namespace
