// What the person chooses for a page.
#include <fstream>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/manager/state.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"

namespace {

// Lets pages ask for files and plays the person who answers the dialogs. An answer is registered
// before the click that brings up the dialog, and the page then writes what it got into an element
// that the test waits for. Files are made through host paths, while the dialogs are given the
// Windows paths of the same files.
std::ofstream newFile(const std::string& path) { return std::ofstream(platform::hostPath(path)); }

// Sites that ask have a way without.
TEST(HostilePages, WriteToNoFileOfThePerson) {
  WebServer server;
  server.write("a.htm", R"(<p id=p>Choose your photo</p><p id=got></p><script>
      const inner = document.body.appendChild(document.createElement('iframe')).contentWindow;
      p.onclick = async () => {
        try {
          const file = await (await inner.showSaveFilePicker()).createWritable();
          await file.close();
        } catch (error) { got.innerText = error.name; }
      };</script>)");
  newFile("C:\\photo.jpg") << "A photo";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Ready in case a dialog does come up: it would choose the very file that must stay as it is.
  platform::test::answer("Open", [](HWND dialog) {
    SetDlgItemText(dialog, edt1, "C:\\photo.jpg");
    platform::test::pressKey(VK_RETURN);
  });
  host.click("p");
  // Only the page's catch branch writes here, so the wait ends when the attempt has failed with an
  // error.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.textOf("got").empty(); }));
  EXPECT_EQ(platform::readHostFile(platform::hostPath("C:\\photo.jpg")), "A photo");
}

class Uploads : public testing::Test {
 protected:
  void SetUp() override {
    // The page reports the count and the first file's relative path, such as "2 of Photos/a.jpg".
    // That path is empty unless a folder was chosen, and then the fixed words stand in for it.
    server.write("a.htm",
                 "<label id=photos>Photos<input type=file multiple></label><hr>"
                 "<label id=album>Album<input type=file webkitdirectory></label><p id=p></p>"
                 "<script>onchange = ({target}) => p.innerText = target.files.length + ' of ' +"
                 " (target.files[0].webkitRelativePath || 'several folders')</script>");
    CreateDirectory("C:\\Photos", nullptr);
    ASSERT_TRUE(host.open());
    ASSERT_TRUE(host.show(server.address("/a.htm")));
  }
  // Waits for the page's change event, so it is to be called after the click. The paragraph starts
  // out empty, and any text in it is the answer.
  std::string given() {
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.textOf("p").empty(); }));
    return host.textOf("p");
  }
  WebServer server;
  BrowserHost host;
};

TEST_F(Uploads, TakeAsManyPhotosAsAHolidayHas) {
  // Each name has 27 characters beside its number, so together they come to 36,090, a long
  // selection for the dialog to hand over.
  for (int i = 0; i < 1200; ++i)
    newFile("C:\\Photos\\Our holiday at the sea " + std::to_string(i) + ".jpg");
  platform::test::answer("Open - Web Page at 127.0.0.1", [](HWND dialog) {
    // Entering a folder's name opens that folder instead of ending the dialog. Then the list gets
    // the focus, Home and Shift+End select everything in it, and the second Return accepts.
    SetDlgItemText(dialog, edt1, "C:\\Photos");
    platform::test::pressKey(VK_RETURN);
    SetFocus(GetDlgItem(dialog, lst1));
    platform::test::pressKey(VK_HOME);
    platform::test::pressKey(VK_END, platform::test::shift);
    platform::test::pressKey(VK_RETURN);
  });
  host.click("photos");
  EXPECT_EQ(given(), "1200 of several folders");
}

TEST_F(Uploads, OfAFolderAskForOne) {
  newFile("C:\\Photos\\a.jpg");
  newFile("C:\\Photos\\b.jpg");
  std::string question;
  platform::test::answer("Browse for Folder", [&](HWND dialog) {
    // Read while the dialog still exists; the test compares it only after the page has its files.
    question = platform::windowText(GetWindow(dialog, GW_CHILD));
    // TRUE says that the last argument is a path and not an item identifier list.
    SendMessage(dialog, BFFM_SETSELECTION, TRUE, reinterpret_cast<LPARAM>("C:\\Photos"));
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  host.click("album");
  // The order of the files within the folder isn't fixed, so the name of the first is left open.
  EXPECT_THAT(given(), testing::StartsWith("2 of Photos/"));
  EXPECT_THAT(question, testing::StartsWith("Web Page at 127.0.0.1"));
}

}  // namespace
