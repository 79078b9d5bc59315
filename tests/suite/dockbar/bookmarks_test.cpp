// Links from another browser's bookmarks, and icons from files.
#include "platform/com/factory.h"
#include "platform/com/module.h"
#include "suite/dockbar/dialogs/link_sheets.h"
#include "suite/interfaces/converter.h"
#include "tests/suite/dockbar/toolbar.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"

using namespace platform::test;

namespace {

// Drives the toolbar's dialogs as a user would and then checks the links they leave on the bar.
// For bookmarks, a COM object inside the test plays the browser: its class is registered with COM
// and named in the registry, the dialog lists its entries, and the chosen one becomes a link.
// Handlers given to answer are set up before the message or click that opens their dialog, because
// the call that opens it comes back only after the dialog is done. The remaining tests choose an
// icon from a file and start the program a second time.
constexpr CLSID browserClass = platform::guid("{4EF95361-97C1-11D1-91E0-00A024D1D4D6}");

// A browser with three bookmarks.
class Bookmarks : public CComObjectRoot<IConverter, IConverterItems> {
 public:
  // The count goes up before the callback gets the pointer, and this method does not take it down
  // again. S_FALSE means that sources were not asked for or that the callback returned false.
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override {
    if (!(flags & converterSource)) return S_FALSE;
    AddRef();
    return callback(this, context) ? S_OK : S_FALSE;
  }
  HRESULT Open(const char*) override { return E_NOTIMPL; }
  HRESULT SetVersion(const char*) override { return E_NOTIMPL; }
  HRESULT Reserved(void*) override { return E_NOTIMPL; }
  HRESULT PutItem(ConverterEntry*) override { return E_NOTIMPL; }
  HRESULT GetInfo(ConverterInfo* info) override {
    info->flags = converterSource;
    lstrcpyn(info->name, "Old Browser", sizeof info->name);
    lstrcpyn(info->version, "4.7", sizeof info->version);
    return S_OK;
  }
  HRESULT Close() override { return S_OK; }
  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }
  // Hands out one row of the table for each call and S_FALSE after the third, leaving entry
  // untouched then. The store lives only for this call; what the caller gets is the packed entry
  // that Save makes of it.
  HRESULT Next(ConverterEntry** entry) override {
    static constexpr struct {
      const char *folder, *title, *url;
    } bookmarks[] = {{"\\News\\Daily\\", "Morning", "http://morning.test/"},
                     {"\\News\\Daily\\", "Evening", "http://evening.test/a b"},
                     {"\\", "Search", "http://search.test/"}};
    if (next_ >= std::size(bookmarks)) return S_FALSE;
    CComPtr<IItemStore> store;
    CoCreateInstance(CLSID_ItemStore, CLSCTX_INPROC_SERVER, &store);
    store->SetField(bookmarkFolder, bookmarks[next_].folder);
    store->SetField(bookmarkTitle, bookmarks[next_].title);
    // The step to the next row stands in the last use of next_, so that folder, title and address
    // come from the same row.
    store->SetField(bookmarkUrl, bookmarks[next_++].url);
    return store->Save(entry);
  }

 private:
  std::size_t next_ = 0;
};

class Factory : public platform::CountedFactory {
 public:
  // Each call makes a new object, so each reader begins at the first bookmark with its own next_.
  HRESULT CreateInstance(IUnknown*, REFIID iid, void** object) override {
    return createObject<Bookmarks>(iid, object);
  }
  HRESULT LockServer(BOOL) override { return S_OK; }
};

// The page that shows.
HWND pageOf(HWND dialog) {
  // Goes through the dialog's direct children and stops at the first that is visible and also
  // holds a browse button. Hidden pages fail the first check, plain controls the second. The
  // result is null if no child passes both.
  HWND page = ::GetWindow(dialog, GW_CHILD);
  while (page && !(::IsWindowVisible(page) && ::GetDlgItem(page, IDC_BROWSE)))
    page = ::GetWindow(page, GW_HWNDNEXT);
  return page;
}

}  // namespace

TEST_F(Toolbar, TakesALinkFromABrowsersBookmarks) {
  // Next creates its stores by class id, so the library has to be registered before the dialog
  // reads any bookmark.
  reinterpret_cast<HRESULT (*)()>(
      GetProcAddress(LoadLibrary("itemstore.dll"), "DllRegisterServer"))();
  DWORD cookie = 0;
  CComPtr<IClassFactory> factory = new Factory;
  CoRegisterClassObject(browserClass, factory, CLSCTX_INPROC_SERVER, REGCLS_MULTIPLEUSE, &cookie);
  CRegistry key;
  // The key alone, named after the class id, announces the browser; no value is written into it.
  basekit::createKey(key, HKEY_LOCAL_MACHINE,
                     CString(basekit::versionKey) + "\\Convert\\Bookmarks\\" +
                         platform::guidText(browserClass).c_str());
  start();
  // Declared out here because the handler fills it while the dialog is open and the check comes
  // after it has closed.
  std::vector<std::string> faults;
  answer(IDD_BUTTON_SHEET, [&](HWND dialog) {
    RECT place;
    ::GetWindowRect(dialog, &place);
    // The point is counted from the dialog's outer corner, so it depends on the sheet's layout.
    click({place.left + 115, place.top + 45});  // the tab of web addresses
    pump();
    answer("New Internet Button", [&](HWND picker) {
      EXPECT_FALSE(::IsWindowEnabled(::GetDlgItem(picker, IDOK)));
      type("MN");  // opens nothing, "Search" is on top of it
      pressKey(VK_END);
      pump();
      savePicture(picker, "bookmarks");
      faults = layoutFaults(picker);
      SendMessage(picker, WM_COMMAND, IDOK, 0);
    });
    // Comes back only after the picker has closed, so the picture below shows the page with the
    // chosen address.
    SendMessage(pageOf(dialog), WM_COMMAND, IDC_BROWSE, 0);
    savePicture(dialog, "new_address");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  bar().SendMessage(WM_COMMAND, ID_NEW_BUTTON);
  EXPECT_THAT(faults, testing::IsEmpty());
  ASSERT_EQ(bar().GetLinkCount(), 1);
  EXPECT_EQ(bar().GetLink(0)->GetName(), "Search");
  EXPECT_EQ(bar().GetLink(0)->GetCommand(), "http://search.test/");

  answer(IDD_BUTTON_SHEET, [&](HWND dialog) {
    RECT place;
    ::GetWindowRect(dialog, &place);
    click({place.left + 115, place.top + 45});
    pump();
    ::SetDlgItemText(pageOf(dialog), IDC_NAME, "Garden");
    ::SetDlgItemText(pageOf(dialog), IDC_COMMAND, "www.garden.example");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  bar().SendMessage(WM_COMMAND, ID_NEW_BUTTON);
  ASSERT_EQ(bar().GetLinkCount(), 2);
  EXPECT_EQ(bar().GetLink(1)->GetCommand(), "http://www.garden.example");
  CoRevokeClassObject(cookie);
}

TEST_F(Toolbar, ChangesALinksIcon) {
  // The fields are kind, name, command, icon file and icon index. It has to be stored before
  // start, which loads the links.
  storeValue(toolBarKey, "Link0", "1,Notes,C:\\Programs\\notes.txt,,0");
  start();
  std::vector<std::string> faults;
  answer(IDD_BUTTON_SHEET, [&](HWND dialog) {
    answer(IDD_CHANGE_ICON, [&](HWND chooser) {
      savePicture(chooser, "icons");
      faults = layoutFaults(chooser);
      ::SetDlgItemText(chooser, IDC_ICON_FILE, "C:\\Programs\\plan.txt");
      // Setting the text from code does not move the focus, so the message that tells the dialog
      // the file name is finished is sent by hand.
      SendMessage(chooser, WM_COMMAND, MAKEWPARAM(IDC_ICON_FILE, EN_KILLFOCUS), 0);
      answerBox("The file C:\\Programs\\plan.txt does not contain any icons.");
      // This command ends the dialog only when there is an icon to take. Here it brings up the box
      // and the chooser stays open, as it also does after the IDOK below.
      SendMessage(chooser, WM_COMMAND, IDC_ICON_OK, 0);
      SendMessage(chooser, WM_COMMAND, IDOK, 0);  // the toolbar's own
      // List positions count from 0, so this is the third icon, and the link must end up with
      // index 2.
      SendMessage(::GetDlgItem(chooser, IDC_ICONS), LB_SETCURSEL, 2, 0);
      SendMessage(chooser, WM_COMMAND, IDC_ICON_OK, 0);
    });
    SendMessage(pageOf(dialog), WM_COMMAND, IDC_CHANGE_ICON, 0);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  // The choice is arranged before the right click that opens the menu, and the menu in turn opens
  // the sheet answered above.
  chooseFromMenu("Properties");
  click(button(0), MouseButton::right);
  pump();
  EXPECT_THAT(faults, testing::IsEmpty());
  EXPECT_EQ(bar().GetLink(0)->GetIconIndex(), 2);
  // Find gives -1 when the text is missing, so 0 or more means that the path names the test's own
  // program.
  EXPECT_GE(bar().GetLink(0)->GetIconFile().Find("dockbar-test"), 0);
}

TEST_F(Toolbar, IsThereOnlyOnce) {
  CString program;
  GetModulePath(program);
  QvaPathAppend(program, "dockbar.exe");
  start();
  // Starts as a value other than 0, so that a program that never ran or has not ended can't pass
  // for one that ended well.
  DWORD exitCode = STILL_ACTIVE;
  CreateOHProcess(program, "", TRUE, &exitCode);
  EXPECT_EQ(exitCode, 0u);
  EXPECT_TRUE(IsWindow(bar()));
}
