// What the person and the program do with a page that is there.
#include <sys/resource.h>

#include <csignal>
#include <fstream>
#include <regex>

#include "platform/com/module.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/pictures.h"

using testing::HasSubstr;

namespace {

// A missing file reads as "none", so that a test can compare or wait for it like any other
// content.
std::string contentOf(const char* path) {
  return platform::readHostFile(platform::hostPath(path)).value_or("none");
}
// Names the file in the next file dialog.
void save(const char* path) {
  // Must be called before the dialog opens, since it only leaves the answer for it. edt1 is the
  // field for the file name, and Return confirms it.
  platform::test::answer("Save As", [path](HWND dialog) {
    SetDlgItemText(dialog, edt1, path);
    platform::test::pressKey(VK_RETURN);
  });
}

TEST(PageCommands, DownloadsGoWhereThePersonWants) {
  WebServer server;
  server.write("a.htm", "<a id=d href=download/file.bin>Get</a>");
  server.write("download/file.bin", std::string(300000, 'x'));
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  save("C:\\got.bin");
  host.click("d");
  // Waits for the full size, because a file that exists may still be growing.
  EXPECT_TRUE(platform::test::pumpUntil([] { return contentOf("C:\\got.bin").size() == 300000; }));
  // The link led to a download, so the page with the link must stay, and the browser must not
  // remain busy.
  EXPECT_EQ(host.location(), server.address("/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.isBusy(); }));
}

TEST(PageCommands, APageMayAskForItsPrinting) {
  WebServer server;
  server.write("a.htm", "<p id=p onclick='print()'>Print</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  bool isAsked = false;
  platform::test::answer("Print", [&](HWND dialog) {
    isAsked = true;
    // Cancelled, so nothing is printed: the question itself is what counts.
    EndDialog(dialog, IDCANCEL);
  });
  host.click("p");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return isAsked; }));
}

// Somebody's own pages, with a folder of pictures and styles for all of them.
TEST(PageCommands, ASavedPageOfTheDiskBringsWhatItShows) {
  // Makes the folders on the way first, since a stream doesn't create them. The stream is a
  // temporary, so the file is written and closed at the end of the statement.
  const auto write = [](const std::string& name, const std::string& text) {
    const std::filesystem::path path = platform::hostPath("C:\\Site") + "/" + name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
  };
  // ground.png is used twice, by the page's own style and by more.css, which is reached only
  // through the import in main.css. The saving has to follow that chain.
  write("pages/a.htm",
        "<title>Cats</title><link rel=stylesheet href=../look/main.css>"
        "<img src='../img/my cat.gif'><a href=b.htm>Next</a>"
        "<style>p { background: url(../img/ground.png) }</style><p>Here");
  write("pages/b.htm", "Next");
  write("img/my cat.gif", "GIF");
  write("img/ground.png", "PNG");
  write("look/main.css", "@import 'more.css'; h1 { color: red }");
  write("look/more.css", "h2 { background: url(../img/ground.png) }");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show("file:///C:/Site/pages/a.htm"));
  save("C:\\Copy.htm");
  host.browser->ExecWB(OLECMDID_SAVEAS, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
  // The files beside the page are read below without another wait, so they must be complete once
  // the page is there.
  ASSERT_TRUE(platform::test::pumpUntil([] { return contentOf("C:\\Copy.htm") != "none"; }));
  EXPECT_EQ(contentOf("C:\\Copy_files\\my cat.gif"), "GIF");
  EXPECT_EQ(contentOf("C:\\Copy_files\\ground.png"), "PNG");
  // All files land in one folder, so the import stays right as it is, while ../img/ground.png has
  // to become ground.png.
  EXPECT_THAT(contentOf("C:\\Copy_files\\main.css"), HasSubstr("@import 'more.css'"));
  EXPECT_THAT(contentOf("C:\\Copy_files\\more.css"), HasSubstr("url(ground.png)"));
  // b.htm is only linked and not shown. It isn't copied, and its link becomes the full address,
  // since a relative one would lead nowhere from the new place.
  EXPECT_EQ(contentOf("C:\\Copy_files\\b.htm"), "none");
  const std::string page = contentOf("C:\\Copy.htm");
  // The blank in the file's name has to be written as %20 in the address.
  EXPECT_THAT(page, HasSubstr("\"Copy_files/my%20cat.gif\""));
  EXPECT_THAT(page, HasSubstr("url(Copy_files/ground.png)"));
  EXPECT_THAT(page, HasSubstr("\"file:///C:/Site/pages/b.htm\""));
}

// Else a page would get by its copy what it could only show.
TEST(PageCommands, ACopyReadsNoMorePicturesThanThePage) {
  // A real picture, 16 pixels wide, because the script reports its natural width.
  std::filesystem::copy_file("/usr/share/icons/Tango/16x16/places/folder.png",
                             platform::hostPath("C:\\scan.png"));
  // The title is set twice. Once the picture is drawn, toDataURL() throws if the page may not read
  // it, and the title stays "Shown 16". If the copy held the picture in a form that the page may
  // read, it would go on to "Read" and the data.
  std::ofstream(platform::hostPath("C:\\a.htm")) << R"(<img src=scan.png><script>
    onload = () => {
      const picture = document.images[0], paper = document.createElement('canvas');
      paper.getContext('2d').drawImage(picture, 0, 0);
      document.title = 'Shown ' + picture.naturalWidth;
      document.title = 'Read ' + paper.toDataURL();
    };</script>)";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show("file:///C:/a.htm"));
  save("C:\\Copy.htm");
  host.browser->ExecWB(OLECMDID_SAVEAS, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
  ASSERT_TRUE(platform::test::pumpUntil([] { return contentOf("C:\\Copy.htm") != "none"; }));
  ASSERT_NE(contentOf("C:\\Copy_files\\scan.png"), "none");
  // The copy runs the same script, now with the picture from Copy_files.
  ASSERT_TRUE(host.show("file:///C:/Copy.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.title() == "Shown 16"; }))
      << host.title();
}

TEST(PageCommands, ASavedPageKeepsImportedStyles) {
  WebServer server;
  server.write("a.htm", "<title>A</title><link rel=stylesheet href=look/main.css><p>Here");
  // Here the import has a condition, so its rules must come into the page inside a block for that
  // medium.
  server.write("look/main.css", "@import 'more.css' screen; h1 { color: red }");
  server.write("look/more.css",
               "@charset \"utf-8\"; p::before { content: 'Grüße'; background: url(b.gif) }");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  save("C:\\a.htm");
  host.browser->ExecWB(OLECMDID_SAVEAS, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
  ASSERT_TRUE(platform::test::pumpUntil([] { return contentOf("C:\\a.htm") != "none"; }));
  const std::string page = contentOf("C:\\a.htm");
  EXPECT_THAT(page, HasSubstr("@media screen {"));
  // Letters outside ASCII become escapes, which read the same in any encoding: ü is \fc and ß is
  // \df. The blank ends each escape, as \dfe without it would be a single other character.
  EXPECT_THAT(page, HasSubstr("Gr\\fc \\df e"));
  // The address is relative to the style sheet and not to the page, hence /look/b.gif.
  EXPECT_THAT(page, HasSubstr("url(\"" + server.address("/look/b.gif") + "\")"));
}

TEST(PageCommands, APageIsSavedFoundInAndShownAsText) {
  WebServer server;
  server.write("a.htm", "<title>Cats</title>\n<p id=p>One cat, two Cats<img src=b.gif>");
  server.write("b.gif", "GIF");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // The folder for the pictures exists already and has somebody's file in it. Saving must add to
  // it and not replace it.
  CreateDirectory("C:\\cats_files", nullptr);
  platform::replaceHostFile(platform::hostPath("C:\\cats_files\\own.txt"), "mine", 0644);
  save("C:\\cats.htm");
  host.browser->ExecWB(OLECMDID_SAVEAS, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
  EXPECT_TRUE(platform::test::pumpUntil(
      [] { return contentOf("C:\\cats.htm").find("two Cats") != std::string::npos; }));
  EXPECT_EQ(contentOf("C:\\cats_files\\b.gif"), "GIF");
  EXPECT_EQ(contentOf("C:\\cats_files\\own.txt"), "mine");
  // Names that start with "Saving" belong to the work in progress. They may go a little after the
  // page has appeared, so this waits as well.
  EXPECT_TRUE(platform::test::pumpUntil([] {  // nothing else stays there
    const std::filesystem::directory_iterator folder(platform::hostPath("C:\\"));
    return std::none_of(begin(folder), end(folder), [](const auto& each) {
      return each.path().filename().string().starts_with("Saving");
    });
  }));

  // The document itself takes commands. Exec() returns while the Find window is still open, so the
  // test can go on to use it.
  const CComQIPtr<IOleCommandTarget> commands(host.document());
  ASSERT_TRUE(commands);
  EXPECT_EQ(commands->Exec(&CGID_IWebBrowser, HTMLID_FIND, 0, nullptr, nullptr), S_OK);
  HWND dialog;
  // The condition also keeps the handle, so after the wait the dialog is the window that was
  // found.
  ASSERT_TRUE(
      platform::test::pumpUntil([&] { return (dialog = FindWindow(nullptr, "Find")) != nullptr; }));
  savePicture(dialog, "html-find");
  platform::test::type("two Cats\r");
  // Copy is enabled only while something is selected, which shows that the search has marked its
  // find.
  VARIANT_BOOL canCopy = VARIANT_FALSE;
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    host.document()->queryCommandEnabled(CComBSTR("Copy"), &canCopy);
    return canCopy == VARIANT_TRUE;
  }));
  // The answer has to wait before Return is pressed, because the message opens in the course of
  // the search.
  platform::test::answer("Cannot find \"dogs\"", IDOK);
  SetDlgItemText(dialog, 100, "dogs");
  platform::test::pressKey(VK_RETURN);
  EXPECT_TRUE(platform::test::pumpUntil([] {
    const auto all = platform::test::opened();
    // The latest message must be the one about dogs, and it must be closed again before its owner
    // is destroyed.
    return !all.empty() && !all.back().open && all.back().text.find("dogs") != std::string::npos;
  }));
  // The dialog stays open by itself, and a later FindWindow() for "Find" would come upon this one.
  DestroyWindow(dialog);

  EXPECT_EQ(commands->Exec(&CGID_IWebBrowser, HTMLID_VIEWSOURCE, 0, nullptr, nullptr), S_OK);
  HWND source;
  // The source window has the page's address as its title, and its first child holds the text.
  ASSERT_TRUE(platform::test::pumpUntil(
      [&] { return (source = FindWindow(nullptr, server.address("/a.htm").c_str())) != nullptr; }));
  savePicture(source, "html-source");
  char text[500] = {};
  GetWindowText(GetWindow(source, GW_CHILD), text, sizeof text);
  // The line feed of the page has become a carriage return with a line feed, as an edit control
  // needs it.
  EXPECT_STREQ(text, "<title>Cats</title>\r\n<p id=p>One cat, two Cats<img src=b.gif>");
  DestroyWindow(source);
}

// Goes from the document to the selection and on to its range. If either can't be had, the text is
// empty, so waiting for a certain text simply goes on.
std::string selectedText(const BrowserHost& host) {
  CComPtr<IHTMLSelectionObject> selection;
  CComPtr<IDispatch> found;
  CComBSTR text;
  if (host.document()->get_selection(&selection) == S_OK && selection->createRange(&found) == S_OK)
    CComQIPtr<IHTMLTxtRange>(found)->get_text(&text);
  return text.text();
}

// Opens the dialog and waits for it. It is the caller's to destroy.
HWND openFind(const BrowserHost& host) {
  const CComQIPtr<IOleCommandTarget> commands(host.document());
  commands->Exec(&CGID_IWebBrowser, HTMLID_FIND, 0, nullptr, nullptr);
  HWND dialog;
  EXPECT_TRUE(
      platform::test::pumpUntil([&] { return (dialog = FindWindow(nullptr, "Find")) != nullptr; }));
  return dialog;
}

TEST(PageCommands, FindingGoesBothWays) {
  WebServer server;
  // The capital letter tells the two cats apart, as the search ignores case but the selection
  // returns what the page has.
  server.write("a.htm", "<p>A cat, a Cat and a dog");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  const HWND dialog = openFind(host);
  platform::test::type("dog\r");
  // This has to be reached before the direction changes, because the search upwards starts from
  // the selection.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return selectedText(host) == "dog"; }));
  SendMessage(FindWindowEx(dialog, HWND(), "Button", "&Up"), BM_CLICK, 0, 0);
  SetDlgItemText(dialog, 100, "cat");
  platform::test::pressKey(VK_RETURN);
  // Upwards from "dog" the nearest match is "Cat". A search that still went down, or started at
  // the top, would not end there.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return selectedText(host) == "Cat"; }))
      << selectedText(host);
  DestroyWindow(dialog);
}

TEST(PageCommands, FindingUncoversWhatItFound) {
  WebServer server;
  // The text is placed near the middle of the page, where the dialog covers it.
  server.write("a.htm",
               "<span style='position:absolute;left:45.3%;top:49.7%'>A needle in the hay</span>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  const HWND dialog = openFind(host);
  CRect before, now;
  GetWindowRect(dialog, &before);
  platform::test::type("needle\r");
  // Reads the dialog's place anew at each try and then compares: it must have moved away from the
  // text.
  EXPECT_TRUE(
      platform::test::pumpUntil([&] { return GetWindowRect(dialog, &now), now != before; }));
  DestroyWindow(dialog);
}

TEST(PageCommands, AFullDiskIsToldAndLeavesTheOldFile) {
  WebServer server;
  const std::string large(20'000'000, 'x');
  // The long comment makes the page itself too large for the limit, so that saving it fails like
  // the download.
  server.write("a.htm",
               "<title>A</title><a id=d href=download/file.bin>Get</a><!--" + large + "-->");
  server.write("download/file.bin", large);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Beyond the limit the system sends this signal, which by default ends the process. Ignored, it
  // lets the write fail with an error that the program can report.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit{};
  ::getrlimit(RLIMIT_FSIZE, &limit);
  // 16,000,000 bytes are less than the 20,000,000 that each file needs. The hard limit stays as it
  // was, since only up to that the soft one can be raised again.
  const rlimit full{16'000'000, limit.rlim_max};
  // Prepares an old file and the answers to the three windows in a row: the file dialog, the
  // question about replacing and the message. Only then is the limit set and the action run. The
  // parameter hides the function of the same name, hence ::save.
  const auto tryTo = [&](const char* path, const char* message, const std::function<void()>& save) {
    std::ofstream(platform::hostPath(path)) << "old";
    ::save(path);
    platform::test::answer("already exists", IDYES);
    bool isTold = false;
    platform::test::answer(message, [&](HWND box) {
      isTold = true;
      EndDialog(box, IDOK);
    });
    ::setrlimit(RLIMIT_FSIZE, &full);
    save();
    EXPECT_TRUE(platform::test::pumpUntil([&] { return isTold; })) << message;
    ::setrlimit(RLIMIT_FSIZE, &limit);
    // The old content must still be there, untouched. Nine characters are enough to tell, and a
    // failure doesn't print millions of them.
    EXPECT_EQ(contentOf(path).substr(0, 9), "old") << path;
  };
  tryTo("C:\\got.bin", "could not be downloaded", [&] { host.click("d"); });
  tryTo("C:\\page.htm", "could not be saved",
        [&] { host.browser->ExecWB(OLECMDID_SAVEAS, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr); });
}

// Only a small disk shows that, and it must be there before the web engine is.
TEST(PageCommands, ADownloadTellsThatTheDiskIsFull) {
  WebServer server;
  server.write("a.htm", "<a id=d href=download/film.bin>Get</a>");
  server.write("download/film.bin", std::string(3'000'000, 'x'));
  CreateDirectory("C:\\Small", nullptr);
  // The values go to the shell and to the second process through the environment, so that paths
  // and addresses need no quoting inside the commands.
  for (const auto& [name, value] :
       {std::pair("QUORVANTA_TEST_DESKTOP", std::string(getenv("QUORVANTA_DESKTOP"))),
        std::pair("PAGE", server.address("/a.htm")),
        std::pair("FOLDER", platform::hostPath("C:\\Small")),
        std::pair("PROGRAM", std::filesystem::read_symlink("/proc/self/exe").string())})
    platform::setHostVariable(name, value);
  // Tries the mount alone first, so that a system which forbids it skips the test instead of
  // failing it. The mount is in a namespace of its own and ends with the command.
  if (std::system("unshare -rm mount -t tmpfs none \"$FOLDER\"") != 0)
    GTEST_SKIP() << "no disk can be mounted here";
  // Mounts a disk of 1 MB, too small for the 3,000,000 bytes, and then runs this same program on
  // it with just the test below. Its exit status is 0 only if that test passes.
  EXPECT_EQ(std::system("unshare -rm sh -c 'mount -t tmpfs -o size=1m none \"$FOLDER\" && "
                        "exec \"$PROGRAM\" --gtest_also_run_disabled_tests "
                        "--gtest_filter=PageCommands.DISABLED_DownloadToASmallDisk'"),
            0);
}
// Runs only as the second process of the test above, which sets PAGE and mounts the disk. Its name
// keeps it out of ordinary runs.
TEST(PageCommands, DISABLED_DownloadToASmallDisk) {
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(getenv("PAGE")));
  save("C:\\Small\\film.bin");
  bool isTold = false;
  // The whole sentence is expected, because the message must give the reason and not just say that
  // the download failed.
  platform::test::answer("\"film.bin\" could not be downloaded, because the disk is full.",
                         [&](HWND box) {
                           isTold = true;
                           EndDialog(box, IDOK);
                         });
  host.click("d");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return isTold; }));
}

// Many sites have their fields in frames, also in those of other sites.
TEST(PageCommands, AskForWhatIsWrittenInFrames) {
  WebServer server;
  // The field tells its parent when it is loaded and when something is typed, and the parent makes
  // that its title. So the test can wait for both as title events, even if the frame belongs to
  // another site.
  server.write(
      "field.htm",
      "<textarea style='width: 90%; height: 90vh'></textarea><script>"
      "const tell = (state) => parent.postMessage(state, '*'); onload = () => tell('Empty');"
      "oninput = () => tell('Written'); onbeforeunload = (event) => event.returnValue = 1;"
      "</script>");
  // Both names lead to the same server, but to the browser they are different origins, so the
  // second frame is one of another site.
  const std::string own = server.address("/field.htm"),
                    others = std::regex_replace(own, std::regex("127.0.0.1"), "localhost");
  for (const std::string& field : {own, others}) {
    server.write("a.htm",
                 "<iframe id=f style='width: 90%; height: 90vh' src='" + field +
                     "'></iframe><script>onmessage = ({data}) => document.title = data</script>");
    BrowserHost host;
    ASSERT_TRUE(host.open());
    const auto hasText = [&] {
      VARIANT_BOOL has = VARIANT_FALSE;
      host.browser->get_HasUnsentText(&has);
      return has != VARIANT_FALSE;
    };
    // Only go(), because the title that is awaited may come before the page is complete.
    host.go(server.address("/a.htm"));
    ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Empty"));
    EXPECT_FALSE(hasText()) << field;
    // Gives the field in the frame the keyboard, so that the typing goes there.
    host.click("f");
    platform::test::type("Roses");
    ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Written"));
    EXPECT_TRUE(hasText()) << field;
    // Cancelling means to stay, so the command has to answer that the page may not be left.
    platform::test::answer("leave this page", IDCANCEL);
    CComVariant may;
    host.browser->ExecWB(OLECMDID_ONUNLOAD, OLECMDEXECOPT_DODEFAULT, nullptr, &may);
    EXPECT_EQ(may.boolVal, VARIANT_FALSE) << field;
  }
}

// A stream arrives for whoever reads the message first, and that is the page.
TEST(PageCommands, TakeNothingOfWhatFramesSendToTheirPage) {
  WebServer server;
  // The third argument hands the stream over instead of copying it, which a stream doesn't allow.
  // After that it exists only at the receiver.
  server.write("frame.htm",
               "<script>const stream = new ReadableStream({start: (to) => to.enqueue('Roses')});"
               "parent.postMessage(stream, '*', [stream])</script>");
  // getReader() fails on a stream that somebody else is already reading, and then the title would
  // never become "Roses".
  server.write("a.htm",
               "<script>onmessage = async ({data}) =>"
               " document.title = (await data.getReader().read()).value</script>"
               "<iframe src=frame.htm></iframe>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(server.address("/a.htm"));
  EXPECT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Roses"));
}

TEST(PageCommands, TextHasOneSizeInAllWindowsOfAProgram) {
  WebServer server;
  server.write("a.htm", "<span id=p>Some text of some length</span>");
  BrowserHost host, later;
  ASSERT_TRUE(host.open() && later.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Measures the text itself through a range over the body, since the body's own box is as wide as
  // the window whatever the size of the text.
  const auto width = [](BrowserHost& shown) {
    CComPtr<IHTMLElement> body;
    CComPtr<IHTMLTxtRange> range;
    shown.document()->get_body(&body);
    CComQIPtr<IHTMLBodyElement>(body)->createTextRange(&range);
    RECT area{};
    range->getBoundingClientRect(&area);
    return area.right - area.left;
  };
  const LONG before = width(host);
  // The sizes go from 0 to 4, the largest.
  CComVariant largest(LONG{4});
  host.browser->ExecWB(OLECMDID_ZOOM, OLECMDEXECOPT_DONTPROMPTUSER, &largest, nullptr);
  // More than a quarter wider: 160 pixels would have to become more than 200.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return width(host) > before * 5 / 4; }));
  // This window loads its page only after the change and was never told of it, so the size must
  // come from the program as a whole.
  ASSERT_TRUE(later.show(server.address("/a.htm")));
  EXPECT_EQ(width(later), width(host));
  platform::html::setTextSize(0);
  // And here its page is already open, so a change must also reach pages that are being shown.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return width(later) < before; }));
}

// "lp" is the host's way to the printer.
TEST(PageCommands, AHiddenPageIsPrintedWithoutAQuestion) {
  const std::string folder = getenv("QUORVANTA_DESKTOP"), script = folder + "/lp";
  // Stands in for the printer command. The loop leaves the last argument in $last, which is the
  // file to print. All arguments go to "words" and the file to printed.pdf.
  std::ofstream(script) << "#!/bin/sh\nfor last; do :; done\necho \"$*\" > " + folder +
                               "/words\ncp \"$last\" " + folder + "/printed.pdf\n";
  std::filesystem::permissions(script, std::filesystem::perms::owner_all);
  // The folder comes first in the path, so that this script is found before the system's own
  // command.
  platform::setHostVariable("PATH", folder + ":" + getenv("PATH"));
  // Names a default printer, as printing without a question has nobody to ask for one.
  WriteProfileString("windows", "device", "Printer,driver,port");
  WebServer server;
  server.write("a.htm", "<title>Garden party</title><p>Paper</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open(300, 300, false));
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  host.browser->ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_DONTPROMPTUSER, nullptr, nullptr);
  // The script writes "words" before it copies the document, so once the PDF is there the words
  // can be read without another wait.
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return platform::readHostFile(folder + "/printed.pdf").value_or("").starts_with("%PDF");
  }));
  EXPECT_THAT(platform::readHostFile(folder + "/words").value_or(""),
              testing::HasSubstr("/Garden party"));
  // The engine cuts what is much wider than the paper. Where links are stands in the document.
  server.write("wide.htm",
               "<table width=1400><tr><td>Left<td align=right><a href=a.htm>Right</a></table>");
  ASSERT_TRUE(host.show(server.address("/wide.htm")));
  host.browser->ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_DONTPROMPTUSER, nullptr, nullptr);
  std::smatch link;
  // Declared outside the lambda because the match points into this string, which must still be
  // there when link[1] is read.
  std::string wide;
  // The document of the first page had no link, so a match can't come from the file that it left
  // behind.
  ASSERT_TRUE(platform::test::pumpUntil([&] {
    wide = platform::readHostFile(folder + "/printed.pdf").value_or("");
    // The four numbers are left, bottom, right and top. The third, the right edge of the link, is
    // captured.
    return std::regex_search(wide, link, std::regex(R"(/Rect \[\S+ \S+ (\S+) )"));
  }));
  constexpr double paperWidth = 595, margin = 42;  // points
  // The edge may be at 553 points at most. The table is 1400 pixels wide, so it has to be made
  // smaller to fit.
  EXPECT_LE(std::stod(link[1]), paperWidth - margin);
  // A document that the engine shows in its viewer is printed without that.
  const std::string document =
      "%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n"
      "2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n"
      "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 600 800]>> endobj\n"
      "trailer <</Root 1 0 R>>\n%%EOF\n";
  server.write("a.pdf", document);
  ASSERT_TRUE(host.show(server.address("/a.pdf")));
  host.browser->ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_DONTPROMPTUSER, nullptr, nullptr);
  // Compared byte for byte: the printer must get the document itself and not a picture of the
  // viewer around it.
  EXPECT_TRUE(platform::test::pumpUntil(
      [&] { return platform::readHostFile(folder + "/printed.pdf") == document; }));
}

// As the mail window's own menu does.
TEST(PageCommands, TheHostsHandlerTakesMenuAndKeys) {
  // Counts the calls and remembers whether the menu was asked for on a picture, so that the test
  // can see what reached the host.
  class Handler : public CComObjectRoot<IDocHostUIHandler> {
   public:
    int menus = 0, keys = 0;
    bool onPicture = false;
    HRESULT ShowContextMenu(DWORD, POINT*, IUnknown*, IDispatch* element) override {
      ++menus;
      onPicture = CComQIPtr<IHTMLImgElement>(element) != nullptr;
      // S_OK says that the host has dealt with the menu, so the control shows none of its own.
      return S_OK;
    }
    HRESULT TranslateAccelerator(MSG* message, const GUID*, DWORD) override {
      ++keys;
      // S_OK takes the key away from the control, and S_FALSE leaves it there. So F5 is kept from
      // reloading the page, and other keys work as usual.
      return message->wParam == VK_F5 ? S_OK : S_FALSE;
    }
    // This and the methods below leave their matters to the control.
    HRESULT GetHostInfo(DOCHOSTUIINFO*) override { return E_NOTIMPL; }
    HRESULT ShowUI(DWORD, IOleInPlaceActiveObject*, IOleCommandTarget*, IOleInPlaceFrame*,
                   IOleInPlaceUIWindow*) override {
      return E_NOTIMPL;
    }
    HRESULT HideUI() override { return E_NOTIMPL; }
    HRESULT UpdateUI() override { return E_NOTIMPL; }
    HRESULT EnableModeless(BOOL) override { return E_NOTIMPL; }
    HRESULT OnDocWindowActivate(BOOL) override { return E_NOTIMPL; }
    HRESULT OnFrameWindowActivate(BOOL) override { return E_NOTIMPL; }
    HRESULT ResizeBorder(LPCRECT, IOleInPlaceUIWindow*, BOOL) override { return E_NOTIMPL; }
    HRESULT GetOptionKeyPath(LPOLESTR*, DWORD) override { return E_NOTIMPL; }
    HRESULT GetDropTarget(IDropTarget*, IDropTarget**) override { return E_NOTIMPL; }
    HRESULT GetExternal(IDispatch**) override { return E_NOTIMPL; }
    HRESULT TranslateUrl(DWORD, OLECHAR*, OLECHAR**) override { return E_NOTIMPL; }
    HRESULT FilterDataObject(IDataObject*, IDataObject**) override { return E_NOTIMPL; }
  };
  WebServer server;
  server.write("a.htm", "<img src=a.gif width=100 height=100><p id=p>Text</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Holds a reference of the test's own, so that the counts can still be read after the document
  // has let go of the handler.
  const CComPtr<Handler> handler(new Handler);
  CComQIPtr<ICustomDoc>(host.document())->SetUIHandler(handler);
  // A point inside the picture, which is 100 pixels wide and high and starts near the corner of
  // the page.
  POINT picture{50, 50};
  host.browserWindow.ClientToScreen(&picture);
  platform::test::click(picture, platform::test::MouseButton::right);
  ASSERT_TRUE(platform::test::pumpUntil([&] { return handler->menus == 1; }));
  EXPECT_TRUE(handler->onPicture);
  platform::test::pressKey(VK_F5);
  ASSERT_TRUE(platform::test::pumpUntil([&] { return handler->keys == 1; }));
  // Still a single request for the page, so F5 did not reload it.
  EXPECT_EQ(std::ranges::count(server.requests(), "/a.htm", &WebServer::Request::path), 1);

  // Cleared, so that the wait below can only end with the download that Refresh() starts.
  host.events.clear();
  host.browser->Refresh();
  ASSERT_TRUE(host.waitFor(DISPID_DOWNLOADCOMPLETE));
  platform::test::click(picture, platform::test::MouseButton::right);
  // The handler was set once and must still be asked after the page has been loaded anew.
  ASSERT_TRUE(platform::test::pumpUntil([&] { return handler->menus == 2; }));

  // The next page has the control's own menu again.
  ASSERT_TRUE(host.show(server.address("/a.htm?2")));
  // Left ready before the click that opens the menu. Only the control's own menu can take it, as
  // the handler shows none.
  platform::test::chooseFromMenu("Select All");
  platform::test::click(host.placeOf("p"), platform::test::MouseButton::right);
  VARIANT_BOOL canCopy = VARIANT_FALSE;
  // Copy becomes possible when "Select All" has taken effect, which proves that the control's menu
  // was there.
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    host.document()->queryCommandEnabled(CComBSTR("Copy"), &canCopy);
    return canCopy == VARIANT_TRUE;
  }));
  // Unchanged since the refresh: the handler belonged to the earlier document and wasn't asked
  // again.
  EXPECT_EQ(handler->menus, 2);
}

}  // namespace
