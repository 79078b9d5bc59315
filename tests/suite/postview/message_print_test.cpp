// Mail on paper: one message after the other, while the person goes on.
#include <sys/stat.h>

#include <atomic>
#include <filesystem>
#include <fstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/suite/postview/message_window.h"

using platform::hostPath;

namespace {

// Stands for the host's printing, which takes its time.
class Paper {
 public:
  // Puts a script named lp into a folder of its own and that folder at the front of PATH, so a
  // search for lp finds this one before the host's.
  Paper() {
    std::filesystem::create_directories(folder);
    // The script takes its last argument as the file to print. It notes the name before it copies,
    // so a sheet that count() sees already has its name in the list. The copy is called .part
    // until it is complete and only then becomes a .pdf, so a half-written file is not counted.
    std::ofstream(folder + "/lp") << "#!/bin/sh\nfor last; do :; done\nsleep 1\n"
                                  << "basename \"$last\" >> '" << folder << "'/names\n"
                                  << "cp \"$last\" '" << folder << "'/$(date +%s%N).part\n"
                                  << "mv '" << folder << "'/*.part '" << folder
                                  << "'/$(date +%s%N).pdf\n";
    // Without the right to execute, the script would be passed over in the search through PATH.
    chmod((folder + "/lp").c_str(), 0755);
    platform::setHostVariable("PATH", folder + ":" + getenv("PATH"));
    // The entry holds the default printer as its name, driver and port.
    WriteProfileString("windows", "device", "Kitchen,WINSPOOL,LPT1:");
  }
  // The script and its list of names lie in the same folder, so only files ending in .pdf count;
  // each comparison adds 0 or 1.
  std::size_t count() const {
    std::size_t found = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder))
      found += file.path().extension() == ".pdf";
    return found;
  }
  // What the printer's list of jobs shows.
  std::string names() const { return platform::readHostFile(folder + "/names").value_or(""); }

 private:
  const std::string folder = hostPath("C:\\") + "/paper";
};

// Finds the first visible top-level window that has the print queue control in it. The tests wait
// for both results: a window while something is printed, and null when all is done.
HWND progressWindow() {
  HWND found = nullptr;
  EnumWindows(
      [](HWND window, LPARAM result) -> BOOL {
        // TRUE goes on to the next window.
        if (!IsWindowVisible(window) || !GetDlgItem(window, IDC_PRINT_QUEUE)) return TRUE;
        *reinterpret_cast<HWND*>(result) = window;
        // FALSE ends the search, so a later window cannot replace the one found.
        return FALSE;
      },
      reinterpret_cast<LPARAM>(&found));
  return found;
}

// Gives at most 299 characters, and an empty text when the control has none.
std::string textOf(HWND dialog, int id) {
  char text[300] = "";
  GetDlgItemText(dialog, id, text, sizeof text);
  return text;
}

}  // namespace

TEST(Print, MessagesFollowEachOther) {
  MailShell::prepare();
  const Paper paper;
  {
    const MailShell shell;
    CString mail = newsletter();
    // The page gets a title that differs from the subject, along with a doctype and tags in
    // capitals. The name on the job must still be the subject.
    mail.Replace("<html><head>", "<!DOCTYPE html><HTML><HEAD><title>Issue 7</title>");
    const MessageWindow read = openMail(mail);
    ASSERT_TRUE(read.waitForText(readBody, "Ten roses"));
    // The commands follow each other without waiting for paper. As the script sleeps a second for
    // each job, the later ones have to queue.
    for (int i = 0; i < 3; ++i) read.command(ID_FILE_PRINT);
    ASSERT_TRUE(MailShell::idleUntil([] { return progressWindow() != nullptr; }));
    EXPECT_EQ(textOf(progressWindow(), IDC_PRINT_TITLE),
              "Printing \"Ten roses for a small garden\"");
    EXPECT_TRUE(MailShell::idleUntil([&] { return paper.count() == 3; }));
    EXPECT_TRUE(MailShell::idleUntil([] { return progressWindow() == nullptr; }));
  }
  // The shell has closed by now, so a job that was printed once more at the end would show here as
  // a fourth sheet.
  EXPECT_EQ(paper.count(), 3u);
  const std::string name = "Ten roses for a small garden\n";
  EXPECT_EQ(paper.names(), name + name + name);
}

// Its scripts would run where nobody sees them, until the suite ends.
TEST(Print, AMailLeadsToNoPageOfItsSender) {
  const WebServer server;
  server.write("page.htm", "Hello");
  MailShell::prepare();
  const Paper paper;
  const MailShell shell;
  const CString address(server.address("/page.htm"));
  // A refresh after zero seconds would ask the server for the page at once if the message were
  // allowed to follow it, in its window or while printing.
  const MessageWindow read =
      openMail(mailOf("Content-Type: text/html\r\n",
                      "<meta http-equiv=refresh content='0;url=" + address + "'><p>Text</p>"));
  ASSERT_TRUE(read.waitForText(readBody, "Text"));
  // Here i is also the number of sheets expected so far: the second print starts only when the
  // first has come out.
  for (std::size_t i = 1; i < 3; ++i) {
    read.command(ID_FILE_PRINT);
    EXPECT_TRUE(MailShell::idleUntil([&] { return paper.count() == i; }));
  }
  EXPECT_FALSE(server.wasAsked("/page.htm"));
}

TEST(Print, WhatWaitsCanBeGivenUp) {
  MailShell::prepare();
  const Paper paper;
  const MailShell shell;
  const MessageWindow read = openMail(mailToMany());
  ASSERT_TRUE(read.waitForText(readBody, "See above"));
  for (int i = 0; i < 5; ++i) read.command(ID_FILE_PRINT);
  ASSERT_TRUE(MailShell::idleUntil([] { return progressWindow() != nullptr; }));
  savePicture(progressWindow(), "print-progress");
  // Posted and not sent, so the test goes on at once and the wait below lets the window handle it.
  PostMessage(progressWindow(), WM_COMMAND, IDCANCEL, 0);
  EXPECT_TRUE(MailShell::idleUntil([] { return progressWindow() == nullptr; }));
  // What was already on its way may still come out, but not all five.
  EXPECT_LT(paper.count(), 5u);
}

TEST(Print, ThatThereIsNoPrinterIsToldOnce) {
  MailShell::prepare();
  const Paper paper;
  // A null value removes the entry that Paper has just written.
  WriteProfileString("windows", "device", nullptr);
  // The host has none when it is asked the first two times.
  const std::string folder = hostPath("C:\\") + "/paper", asked = folder + "/asked";
  // Each call adds one line to the file and then counts the lines. Calls one and two find at most
  // 2 and print nothing; the third finds 3 and names the printer.
  std::ofstream(folder + "/lpstat") << "#!/bin/sh\necho >> '" << asked << "'\n[ $(wc -l < '"
                                    << asked << "') -le 2 ] || echo Kitchen\n";
  chmod((folder + "/lpstat").c_str(), 0755);
  const MailShell shell;
  const MessageWindow read = openMail(mailToMany());
  ASSERT_TRUE(read.waitForText(readBody, "See above"));
  std::atomic<bool> allWait = false;
  // The notice stays open until all three commands are sent, so the later two arrive while the
  // first question is still pending. If the flag is already set, the wait returns at once.
  platform::test::answer("There is no printer", [&](HWND dialog) {
    allWait.wait(false);
    EndDialog(dialog, IDOK);
  });
  for (int i = 0; i < 3; ++i) read.command(ID_FILE_PRINT);
  allWait = true;
  allWait.notify_all();
  // Each call of the script writes a single newline, so the size of the file is the number of
  // calls; a file that does not exist yet counts as 0.
  const auto timesAsked = [&] { return platform::readHostFile(asked).value_or("").size(); };
  ASSERT_TRUE(MailShell::idleUntil([&] { return timesAsked() >= 2; }));
  // A second question would stay unanswered. Once there is a printer, it gets only what comes next.
  const MessageWindow next = openMail(newsletter());
  // The condition also acts: it sends the print command as long as the host was asked just twice.
  // The third question finds the printer, the commands stop, and the wait goes on until a sheet is
  // there.
  EXPECT_TRUE(MailShell::idleUntil([&] {
    if (timesAsked() == 2) next.command(ID_FILE_PRINT);
    return paper.count() > 0;
  }));
  // The three given-up jobs had the subject of mailToMany(), which begins with these words; the
  // newsletter's does not.
  EXPECT_EQ(paper.names().find("A subject"), std::string::npos) << paper.names();
}
