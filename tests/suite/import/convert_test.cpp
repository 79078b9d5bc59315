// The import dialog, as a person uses it.
#include "platform/com/factory.h"
#include "suite/import/convert/resource.h"
#include "suite/import/shared/converter_base.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/import/converters.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/full_disk.h"
#include "tests/support/message_box.h"

using namespace platform::test;

namespace {

// Runs RunConvert from convert.dll on a profile and source files that the fixture makes anew, and
// plays the user in its dialog. A test first gives answer() a handler for the dialog and then
// calls run(), which comes back once the dialog is done; the typing and clicking happen in the
// handler meanwhile. Boxes are announced with answerBox() before the step that raises them, as
// that step waits for the box to close. What arrived is checked afterwards in the profile's folder
// and in NOTIFY.AB. The last test brings a converter of its own, LongList, and cancels it on the
// way.
class ConvertDialog : public testing::Test {
 protected:
  ConvertDialog() {
    makeProfile();
    registerLibraries(
        {"itemstore.dll", "iemarks.dll", "ownmarks.dll", "wabcards.dll", "owncards.dll"});
    const auto folder = [](const char* name) {
      return basekit::readText(
          HKEY_CURRENT_USER,
          "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders", name);
    };
    RewriteFile(folder("Favorites") + "\\News.url", "[InternetShortcut]\r\nURL=http://news/\r\n");
    CreateDirectoryPath(folder("AppData") + "\\Microsoft\\Address Book");
    // The two cards have different names but the same address apart from case, so the import can
    // show that it writes down one person and not two.
    RewriteFile(folder("AppData") + "\\Microsoft\\Address Book\\all.vcf",
                "BEGIN:VCARD\nFN:Ann Lee\nEMAIL:ann@x.org\nEND:VCARD\n"
                "BEGIN:VCARD\nFN:A\nEMAIL:ANN@x.org\nEND:VCARD\n");
    CreateDirectoryPath(GetProfileDir(profileName));
  }
  static BOOL run(int mode, const char* caller) {
    // Has to come before the call below, which raises this box and doesn't return while it is
    // open.
    answerBox("may not convert properly");
    const auto convert = reinterpret_cast<BOOL (*)(int, const char*)>(
        GetProcAddress(LoadLibrary("convert.dll"), "RunConvert"));
    return convert && convert(mode, caller);
  }
  static std::string rowsOf(HWND dialog) {
    std::string rows;
    const HWND list = ::GetDlgItem(dialog, IDC_COMPONENTS);
    for (int i = 0; i < SendMessage(list, LVM_GETITEMCOUNT, 0, 0); ++i)
      rows +=
          std::string(static_cast<CListCtrl*>(CWnd::FromHandle(list))->GetItemText(i, 0).view()) +
          "\n";
    return rows;
  }
};

TEST_F(ConvertDialog, CopiesWhatIsChecked) {
  std::vector<std::string> faults;
  std::string rows;
  answer(IDD_CONVERT, [&](HWND dialog) {
    pump();
    savePicture(dialog, "convert");
    faults = layoutFaults(dialog);
    rows = rowsOf(dialog);
    const HWND list = ::GetDlgItem(dialog, IDC_COMPONENTS);
    RECT place;
    ::GetWindowRect(list, &place);
    // A point just inside the list's corner hits the check box of its only row. That leaves
    // nothing checked, so OK goes grey until the space key checks the row again.
    click({place.left + 8, place.top + 8});
    pump();
    EXPECT_FALSE(::IsWindowEnabled(::GetDlgItem(dialog, IDOK)));
    pressKey(VK_SPACE);
    pump();
    EXPECT_TRUE(::IsWindowEnabled(::GetDlgItem(dialog, IDOK)));
    answerBox("successfully converted");
    answerBox("send email to your friends", 1);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_TRUE(run(2, "bramble"));
  EXPECT_THAT(faults, testing::IsEmpty());
  EXPECT_EQ(rows, "Copy Bookmarks from Microsoft Internet Explorer 5 to Quorvanta 5.0\n");
  EXPECT_EQ(contentOf(GetProfileDir(profileName) + "\\Favorites\\News.URL"),
            "[InternetShortcut]\r\nURL=http://news/\r\n");
}

TEST_F(ConvertDialog, WantsThePasswordAndKeepsWhomToNotify) {
  std::vector<std::string> faults;
  answer(IDD_CONVERT, [&](HWND dialog) {
    pump();
    savePicture(dialog, "convert_with_password");
    faults = layoutFaults(dialog);
    answerBox("Please enter the profile password");
    // Three tries in one dialog: no password, a wrong one and the right one. The first two must
    // leave the dialog open, since the next try goes to the same window.
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    ::SetDlgItemText(dialog, IDC_PASSWORD, "secrets");
    answerBox("Password is incorrect");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    ::SetDlgItemText(dialog, IDC_PASSWORD, "secret");
    answerBox("successfully converted");
    answerBox("An error occurred attempting to run NOTIFY.EXE");  // it isn't installed here
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_TRUE(run(1, ""));
  EXPECT_THAT(faults, testing::IsEmpty());
  const CString notified = contentOf("C:\\Quorvanta\\NOTIFY.AB");
  // The length of 20 is given because the text holds a zero byte, at which a plain literal would
  // end: 3 bytes, 7 for the name, 1 more and 9 for the address. The literal is split after the
  // escapes since "A" and "a" would count as further hex digits. Of the two cards, only the first
  // is there.
  EXPECT_EQ(std::string(notified.view()), std::string("\x01\0\x07"
                                                      "Ann Lee\x09"
                                                      "ann@x.org",
                                                      20));
}

TEST_F(ConvertDialog, SaysWhenThereIsNoRoomForBookmarks) {
  // An address of more than 5,000 characters makes this bookmark need more room than FullDisk
  // leaves.
  RewriteFile(
      basekit::readText(HKEY_CURRENT_USER,
                        "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders",
                        "Favorites") +
          "\\Long.url",
      "[InternetShortcut]\r\nURL=http://long/" + CString(std::string(5000, 'x')) + "\r\n");
  answer(IDD_CONVERT, [&](HWND dialog) {
    answerBox("Not everything could be converted");
    {
      // The disk is full only within this block. SendMessage returns after the attempt is over, so
      // the second OK finds room again.
      const FullDisk disk;
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    }
    // A failed attempt must keep the dialog open, or the user couldn't make room and try again.
    EXPECT_TRUE(IsWindow(dialog));
    answerBox("successfully converted");
    answerBox("send email to your friends", 1);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_TRUE(run(2, "bramble"));
  EXPECT_TRUE(FileExists(GetProfileDir(profileName) + "\\Favorites\\Long.URL"));
}

// Has more bookmarks than the user wants to wait for.
class LongList : public CConverterBase<> {
 public:
  HRESULT EnumSources(DWORD, ConverterCallback callback, void* context) override {
    // The callback takes over one reference, as the one in find() does with Attach, so it needs
    // one of its own here.
    AddRef();
    return callback(this, context) ? S_OK : S_FALSE;
  }
  HRESULT GetInfo(ConverterInfo* info) override {
    return Describe(info, {converterSource, productNetscape, kindBookmarks, "Old"}, "4");
  }
  HRESULT Reset() override { return S_OK; }
  HRESULT Next(ConverterEntry** entry) override {
    // By the second call the first bookmark has been handed over and the progress window is up.
    // Cancel is posted, not sent, so it waits in the queue until the import looks at its messages,
    // and this call still returns its bookmark.
    if (++count_ == 2) {
      const HWND window = FindWindow(nullptr, "Converting Bookmarks");
      savePicture(window, "converting");
      EXPECT_THAT(layoutFaults(window), testing::IsEmpty());
      PostMessage(window, WM_COMMAND, IDCANCEL, 0);
    }
    // Ends the list if Cancel has no effect, so the test fails instead of running on for ever.
    if (count_ > 1000) return S_FALSE;
    CString number;
    number.Format("%d", count_);
    const std::array<CString, 3> bookmark = {"http://" + number, number, "\\"};
    return m_fields.Pack(bookmark, entry);
  }

 private:
  // Counts the calls of Next, so the first bookmark is number 1. Reset leaves it as it is.
  int count_ = 0;
};
// Lets COM create LongList by its class id although no library holds it.
class LongListFactory : public platform::CountedFactory {
 public:
  HRESULT CreateInstance(IUnknown*, REFIID iid, void** object) override {
    return createObject<LongList>(iid, object);
  }
  HRESULT LockServer(BOOL) override { return S_OK; }
};

TEST_F(ConvertDialog, CancelKeepsWhatIsComplete) {
  constexpr CLSID clsid = platform::guid("{4EF95361-97C1-11D1-91E0-00A024D1D4D6}");
  DWORD cookie = 0;
  CComPtr<IClassFactory> factory = new LongListFactory;
  // Both registrations are needed before the dialog opens: this one lets COM create the class, and
  // the key below makes the import find its id among the bookmark converters.
  CoRegisterClassObject(clsid, factory, CLSCTX_INPROC_SERVER, REGCLS_MULTIPLEUSE, &cookie);
  CRegistry key;
  basekit::createKey(
      key, HKEY_LOCAL_MACHINE,
      CString(basekit::versionKey) + "\\Convert\\Bookmarks\\" + platform::guidText(clsid).c_str());
  answer(IDD_CONVERT, [&](HWND dialog) {
    // Returns after LongList has cancelled the import. The dialog is still there then and has to
    // be closed by a Cancel of its own, which makes RunConvert return FALSE.
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    EXPECT_TRUE(IsWindow(dialog));
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  EXPECT_FALSE(run(2, "bramble"));
  const CString favorites = GetProfileDir(profileName) + "\\Favorites\\";
  // The first bookmark was complete before Cancel and the third was not to be fetched after it.
  // Nothing is said of the second, during which Cancel came.
  EXPECT_EQ(contentOf(favorites + "1.URL"), "[InternetShortcut]\r\nURL=http://1\r\n");
  EXPECT_FALSE(FileExists(favorites + "3.URL"));
  // Otherwise later tests in this process could still create LongList under this id.
  CoRevokeClassObject(cookie);
}

}  // namespace
