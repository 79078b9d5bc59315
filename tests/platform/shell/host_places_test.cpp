// What the host's desktops learn of links, start-up programs and chosen programs.
#include "platform/shell/host/host_places.h"

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/other_disks.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/session.h"
#include "platform/registry/registry.h"
#include "platform/shell/links.h"
#include "platform/shell/opening.h"
#include "tests/platform/shell/support.h"

using platform::hostData, platform::hostSettings, platform::readHostFile;
using testing::AllOf, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

// Points the host's data and settings folders below HOME and puts a program on the C: drive whose
// path has a blank, so that quoting is tested along the way. The helpers make links, register
// commands and read what the host would find.
class HostPlaces : public testing::Test {
 protected:
  HostPlaces() {
    platform::setHostVariable("QUORVANTA_HOST_PLACES", "1");
    platform::setHostVariable("XDG_DATA_HOME", std::string(getenv("HOME")) + "/data");
    platform::setHostVariable("XDG_CONFIG_HOME", std::string(getenv("HOME")) + "/config");
    CreateDirectory("C:\\My Tools", nullptr);
    writeFile("C:\\My Tools\\tool.exe", "x");
  }

  // TRUE makes the place itself if it is missing, which has to come before the folder below it.
  // With nothing below, CreateDirectory meets a folder that exists, and its failure is ignored.
  static std::string folder(int place, const std::string& below = "") {
    char path[MAX_PATH] = "";
    SHGetSpecialFolderPath(nullptr, path, place, TRUE);
    CreateDirectory((path + below).c_str(), nullptr);
    return path + below;
  }
  // Saving is enough to bring the host's entries up to date: several tests read them right
  // afterwards without calling fillHostPlaces.
  static void makeLink(const std::string& path, const char* arguments = "") {
    CComPtr<IShellLink> link;
    CComPtr<IPersistFile> file;
    link.CoCreateInstance(CLSID_ShellLink);
    link.QueryInterface(&file);
    link->SetPath("C:\\My Tools\\tool.exe");
    link->SetArguments(arguments);
    EXPECT_EQ(file->Save(CComBSTR(path.c_str()), TRUE), S_OK);
  }
  // A missing file reads as empty, so IsEmpty below also stands for "there is no such file".
  static std::string read(const std::string& file) { return readHostFile(file).value_or(""); }
  static void choose(const char* scheme, const char* command) {
    const std::string key = std::string(scheme) + "\\shell\\open\\command";
    RegSetValue(HKEY_CLASSES_ROOT, key.c_str(), REG_SZ, command, 0);
    // Setting the value alone announces nothing. This call is what makes the host's lists follow,
    // and the tests read them as soon as it returns.
    SHChangeNotify(SHCNE_ASSOCCHANGED, 0, nullptr, nullptr);
  }
};

// Also of what it has left behind, which is waited for.
std::string outputOf(const std::string& command) {
  FILE* const output = popen(command.c_str(), "r");
  std::string text;
  // Reading ends when the last process that holds the pipe has closed it, so the output of one
  // detached by setsid still arrives. An int tells EOF from a byte of 255.
  for (int letter; output && (letter = std::fgetc(output)) != EOF;)
    text += static_cast<char>(letter);
  if (output) pclose(output);
  return text;
}

TEST(OtherDisks, AreTheSticksAndDiscsThatThePersonHasPutIn) {
  // Mount tables write a blank as \040, so "Summer\0402026" is "Summer 2026". The root and proc
  // are passed over, and the order of the table is kept.
  EXPECT_THAT(platform::disksIn("/dev/sda1 / ext4 rw 0 0\n"
                                "proc /proc proc rw 0 0\n"
                                "/dev/sdb1 /media/ann/Summer\\0402026 vfat rw 0 0\n"
                                "/dev/sr0 /run/media/ann/CD iso9660 ro 0 0\n"),
              testing::ElementsAre("/media/ann/Summer 2026", "/run/media/ann/CD"));
}

}  // namespace

TEST_F(HostPlaces, MenuFollowsTheStartMenu) {
  const std::string link = folder(CSIDL_COMMON_PROGRAMS, "\\Tools 5.0") + "\\Sign On.lnk";
  // The argument has no quotes and so falls into two at its blank, "/UC:\My" and "Tools\100%.cfg".
  makeLink(link, "/UC:\\My Tools\\100%.cfg");
  // The file name is made of the folder and the link in small letters, with blanks and dots turned
  // into hyphens: "Tools 5.0" and "Sign On" become tools-5-0-sign-on.
  const std::string entry = hostData("applications/quorvanta-menu-tools-5-0-sign-on.desktop");
  EXPECT_THAT(read(entry), HasSubstr("\nName=Sign On - Tools 5.0\n"));
  // The host reads the escapes of the line, then those within the quotes.
  EXPECT_THAT(read(entry), HasSubstr("/My Tools/tool.exe\" \"/UC:\\\\\\\\My\" "
                                     "\"Tools\\\\\\\\100%%.cfg\"\n"));
  DeleteFile(link.c_str());
  // After the link is deleted, a refill has to take away the entry that no link stands behind any
  // more.
  platform::shell::fillHostPlaces();
  EXPECT_THAT(read(entry), IsEmpty());
}

// Two links lead to the same program, so its window class fits neither entry alone. A further
// entry, hidden from the menu, carries the class together with the name of the folder they share.
TEST_F(HostPlaces, WindowsOfAProgramWithSeveralEntriesHaveTheNameOfAll) {
  const std::string programs = folder(CSIDL_COMMON_PROGRAMS, "\\Tools 5.0");
  makeLink(programs + "\\Mail.lnk", "/mail");
  makeLink(programs + "\\Web.lnk", "/web");
  platform::shell::fillHostPlaces();
  for (const char* const name : {"mail", "web"})
    EXPECT_THAT(read(hostData("applications/quorvanta-menu-tools-5-0-") + name + ".desktop"),
                Not(HasSubstr("StartupWMClass")));
  const std::string all =
      read(hostData("applications/quorvanta-menu-windows-quorvanta-tool.desktop"));
  EXPECT_THAT(all, HasSubstr("\nName=Tools 5.0\n"));
  EXPECT_THAT(all, HasSubstr("\nNoDisplay=true\nStartupWMClass=quorvanta-tool\n"));
}

TEST_F(HostPlaces, ProgramsStartThroughTheLauncherWhereThereIsOne) {
  makeLink(folder(CSIDL_COMMON_PROGRAMS) + "\\Tool.lnk");
  makeLink(folder(CSIDL_COMMON_STARTUP) + "\\Bar.lnk");
  choose("http", "\"C:\\My Tools\\tool.exe\" /web \"%1\"");
  const std::string launcher = platform::sessionFile("launcher");
  // An empty file with the right to be executed is enough for the launcher to count as present, as
  // nothing here runs it.
  platform::replaceHostFile(launcher, "", 0700);
  platform::shell::fillHostPlaces();
  // The blank at the end makes sure that the launcher is the whole first word of the command and
  // the program comes after it.
  const std::string first = "=" + launcher + " ";
  EXPECT_THAT(read(hostData("applications/quorvanta-menu-tool.desktop")),
              HasSubstr("\nExec" + first));
  EXPECT_THAT(read(hostSettings("autostart/quorvanta.desktop")), HasSubstr("\nExec" + first));
  // This one is a shell script, where the launcher stands in single quotes as the first word.
  EXPECT_THAT(read(platform::sessionFile("open-http")), HasSubstr("\n'" + launcher + "' '"));
  // The helper names the launcher as its binary, and its commands refer to it as %B.
  EXPECT_THAT(read(hostData("xfce4/helpers/quorvanta-web.desktop")),
              AllOf(HasSubstr("\nX-XFCE-Binaries=" + launcher + "\n"), HasSubstr(" \"%B\" \"")));

  // Where the host has removed what it leads to, the desktops pass the entries over.
  std::filesystem::remove(launcher);
  // A link cannot be made where a file exists, hence the removal before it. It leads nowhere,
  // which makes the launcher known but impossible to start.
  std::filesystem::create_symlink("/usr/lib/gone", launcher);
  platform::shell::fillHostPlaces();
  // Desktops skip an entry whose TryExec program cannot be found, so the entries stay in place
  // without offering something that fails. The helper for Xfce is checked by its binary instead.
  const std::string needed = "\nTryExec=" + launcher + "\n";
  EXPECT_THAT(read(hostData("applications/quorvanta-menu-tool.desktop")), HasSubstr(needed));
  EXPECT_THAT(read(hostSettings("autostart/quorvanta.desktop")), HasSubstr(needed));
  EXPECT_THAT(read(hostData("applications/quorvanta-web.desktop")), HasSubstr(needed));
  EXPECT_THAT(read(hostData("xfce4/helpers/quorvanta-web.desktop")),
              HasSubstr("\nX-XFCE-Binaries=" + launcher + "\n"));
}

TEST_F(HostPlaces, StartupFolderStartsWithTheSession) {
  const std::string entry = hostSettings("autostart/quorvanta.desktop");
  // Without a link in the startup folder there is no entry at all.
  EXPECT_THAT(read(entry), IsEmpty());
  makeLink(folder(CSIDL_COMMON_STARTUP) + "\\Bar.lnk");
  EXPECT_THAT(read(entry), HasSubstr("/nextstart\n"));
  // As the host's own settings switch it off.
  const std::string off = read(entry) + "Hidden=true\n";
  platform::replaceHostFile(entry, off, 0644);
  platform::shell::fillHostPlaces();
  // A refill must not write the entry anew, or what the person switched off would be back at the
  // next session.
  EXPECT_EQ(read(entry), off);
}

TEST_F(HostPlaces, DefaultProgramsAreThoseOfTheRegistryAndComeBack) {
  const std::string list = hostSettings("mimeapps.list");
  // The list has a default for http, none for https and one for pages, so the three checks below
  // cover a former default, a missing one and one that must stay.
  const std::string before =
      "[Added Associations]\ntext/plain=editor.desktop;\n\n[Default Applications]\n"
      "x-scheme-handler/http=fox.desktop\ntext/html=fox.desktop\n";
  // Also makes the settings folder itself, in which the list is placed next.
  std::filesystem::create_directories(hostSettings("xfce4"));
  platform::replaceHostFile(list, before, 0644);
  const std::string helpers = hostSettings("xfce4/helpers.rc"), helpersBefore = "WebBrowser=fox\n";
  platform::replaceHostFile(helpers, helpersBefore, 0644);
  choose("http", "\"C:\\My Tools\\tool.exe\" /web \"%1\"");
  // The new program goes in front and the former one stays behind it as second choice. https
  // follows http though only http was registered, and has nothing to fall back to.
  EXPECT_THAT(read(list), HasSubstr("x-scheme-handler/http=quorvanta-web.desktop;fox.desktop\n"));
  EXPECT_THAT(read(list), HasSubstr("x-scheme-handler/https=quorvanta-web.desktop\n"));
  EXPECT_THAT(read(list), HasSubstr("text/html=fox.desktop\n"));
  EXPECT_EQ(read(helpers), "WebBrowser=quorvanta-web\n");
  // Some hosts cut the line at its blanks.
  const std::string starter = platform::sessionFile("open-http");
  // The program's path has a blank in it, so the entry names a script without one, and the script
  // holds the real command in quotes. There "%1" has become "$@", the words that the host passes
  // on.
  EXPECT_THAT(read(hostData("applications/quorvanta-web.desktop")),
              HasSubstr("\nExec=" + starter + " %u\n"));
  EXPECT_THAT(read(starter), HasSubstr("/My Tools/tool.exe' '/web' \"$@\" \n"));
  // This program does not exist, so it cannot be the default. Both files have to return to exactly
  // the text they had before, fox included.
  choose("http", "C:\\Other\\gone.exe %1");
  EXPECT_EQ(read(list), before);
  EXPECT_EQ(read(helpers), helpersBefore);
}

TEST_F(HostPlaces, PagesInFilesOpenInTheDefaultBrowserWhereItWantsThem) {
  const std::string list = hostSettings("mimeapps.list");
  choose("http", "\"C:\\My Tools\\tool.exe\" \"%1\"");
  // Handling web addresses does not yet make the program the one for pages in files.
  EXPECT_THAT(read(list), Not(HasSubstr("text/html=")));
  // The ending leads to a class, and the class to a command. Once that command belongs to the same
  // program as the one for http, the list names it for text/html too.
  RegSetValue(HKEY_CLASSES_ROOT, ".html", REG_SZ, "Tool.Page", 0);
  choose("Tool.Page", "\"C:\\My Tools\\tool.exe\" \"%1\"");
  EXPECT_THAT(read(list), HasSubstr("text/html=quorvanta-web.desktop\n"));
}

TEST_F(HostPlaces, TheMailProgramShowsTheMailAndSendsFiles) {
  const std::string sending = hostData("Thunar/sendto/thunar-sendto-email.desktop");
  choose("mailto", "\"C:\\My Tools\\tool.exe\" \"%1\"");
  // A command for addresses says nothing about files, so nothing is offered for sending them yet.
  EXPECT_THAT(read(sending), IsEmpty());
  const std::string client = "SOFTWARE\\Clients\\Mail\\Tool\\shell\\";
  RegSetValue(HKEY_LOCAL_MACHINE, (client + "open\\command").c_str(), REG_SZ,
              "\"C:\\My Tools\\tool.exe\" /mailbox", 0);
  RegSetValue(HKEY_LOCAL_MACHINE, (client + "send\\command").c_str(), REG_SZ,
              "\"C:\\My Tools\\tool.exe\" /attach \"%1\"", 0);
  // RegSetValue does not announce the two commands as choose would, so the refill has to be asked
  // for.
  platform::shell::fillHostPlaces();
  // The place of "%1" is taken by %U, with which the host can pass several files at once.
  EXPECT_THAT(read(sending), HasSubstr("/My Tools/tool.exe\" /attach %U\n"));
  EXPECT_THAT(read(hostData("xfce4/helpers/quorvanta-mail.desktop")),
              HasSubstr("X-XFCE-Commands=setsid --fork \"%B\" \"/mailbox\"\n"));
}

// By way of the host's mail service or from its file manager. A page may name files in the same
// words.
TEST_F(HostPlaces, FilesComeWithAMailAddressOnlyFromTheHost) {
  // Copies of the shell play the host's mail service and its file manager, because the script goes
  // by the path of the program that calls it.
  const std::string home = getenv("HOME"), service = home + "/service", manager = home + "/manager";
  for (const std::string& program : {service, manager})
    std::filesystem::copy_file("/bin/sh", program);
  // Prints each argument on a line of its own, so the output shows exactly how the address was
  // taken apart.
  platform::replaceHostFile(platform::hostPath("C:\\My Tools\\tool.exe"),
                            "#!/bin/sh\nprintf '%s\\n' \"$@\"\n", 0700);
  RegSetValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Clients\\Mail\\Tool\\shell\\send\\command", REG_SZ,
              "\"C:\\My Tools\\tool.exe\" /attach \"%1\"", 0);
  // Comes after the command for sending is set, because its notice is what writes the script, and
  // the script needs both commands.
  choose("mailto", "\"C:\\My Tools\\tool.exe\" \"%1\"");
  const std::string starter = platform::sessionFile("open-mailto");
  std::string script = read(starter);
  for (const auto& [real, played] :
       {std::pair<std::string, std::string>{"/usr/libexec/xdg-desktop-portal-gtk", service},
        {"/usr/bin/dolphin", manager}}) {
    // Without this stop a missing path would make find return npos, and replace would throw.
    ASSERT_THAT(script, HasSubstr(real));
    script.replace(script.find(real), real.size(), played);
  }
  // Nothing after this may register a command or refill the places, as the script could then be
  // written anew without the played programs.
  platform::replaceHostFile(starter, script, 0700);

  // Names that are hard to split: one has a blank, an ampersand and a percent sign, the other
  // contains "&attachment=" itself and must still arrive as one file.
  const std::string rose = home + "/First rose & 100%.jpg", odd = home + "/a&attachment=/plan.txt";
  std::filesystem::create_directory(home + "/a&attachment=");
  for (const std::string& file : {rose, odd}) platform::replaceHostFile(file, "x", 0600);
  // The service gives plain paths after "attachment=", the manager gives file addresses with %26
  // and %25 after "attach=". The "/o:web" between two of them is no file address and must not
  // reach the program.
  const std::string files = "mailto:?subject=&body=&attachment=" + rose + "&attachment=" + odd,
                    letter = "mailto:bob@example.org?subject=Hello&body=&attachment=" + rose,
                    cake = "file:///home/anna/Peach cake %26 100%25.txt", plan = "file:///plan.txt",
                    managed = "mailto:?attach=" + cake + "&attach=/o:web&attach=" + plan,
                    addressed = "mailto:bob@example.org?attach=" + cake;
  // None of them ends before what it has called.
  const std::string call = " -c '\"$@\"; true' call ",
                    fromService = "setsid '" + service + "'" + call,
                    fromAnother = fromService + "/bin/sh" + call,
                    fromManager = "'" + manager + "'" + call;
  // Files become /attach when the host's program calls the script directly and the letter has no
  // address. With bob's address, from no known caller, or with another shell in between, the whole
  // address arrives unchanged as one argument.
  const struct {
    std::string caller, address, arrives;
  } calls[] = {{fromService, files, "/attach\n" + rose + "\n" + odd + "\n"},
               {fromService, letter, letter + "\n"},
               {"", files, files + "\n"},
               {"setsid ", files, files + "\n"},
               {fromAnother, files, files + "\n"},
               {fromManager, managed, "/attach\n" + cake + "\n" + plan + "\n"},
               {fromManager, addressed, addressed + "\n"},
               {fromManager + "/bin/sh" + call, managed, managed + "\n"}};
  for (const auto& [caller, address, arrives] : calls)
    EXPECT_EQ(outputOf(caller + "'" + starter + "' '" + address + "'"), arrives) << caller;
}

TEST_F(HostPlaces, ListsOfThePersonStayWhereTheyCannotBeRead) {
  const std::filesystem::path list = hostSettings("mimeapps.list");
  std::filesystem::create_directories(list.parent_path());
  // The list exists but leads to a device, so it has no text that could be extended or given back
  // later.
  std::filesystem::create_symlink("/dev/null", list);
  choose("http", "\"C:\\My Tools\\tool.exe\" /web \"%1\"");
  // Had the list been replaced, a plain file would stand where the link was. The second check
  // follows the link and finds the device still there.
  EXPECT_EQ(std::filesystem::read_symlink(list), "/dev/null");
  EXPECT_TRUE(std::filesystem::is_character_file(list));
}

TEST_F(HostPlaces, AnotherProgramThatThePersonChoosesIsTheDefault) {
  const std::string list = hostSettings("mimeapps.list"), command = "C:\\My Tools\\tool.exe %1";
  // The text starts empty and stays so if the key has no command, which is how a withdrawn choice
  // shows below.
  const auto current = [] {
    char text[MAX_PATH] = "";
    LONG size = sizeof text;
    RegQueryValue(HKEY_CLASSES_ROOT, "http\\shell\\open\\command", text, &size);
    return std::string(text);
  };
  choose("http", command.c_str());
  const std::string chosen =
      "[Default "
      "Applications]\nx-scheme-handler/http=fox.desktop\nx-scheme-handler/https=fox.desktop\n";
  platform::replaceHostFile(list, chosen, 0644);
  // File systems keep a time that is some milliseconds old.
  std::filesystem::last_write_time(list, std::filesystem::file_time_type::clock::now());
  // The list is now newer than the choice in the registry, so the person's wins: the command is
  // withdrawn and the list is left as written.
  platform::shell::fillHostPlaces();
  EXPECT_EQ(current(), "");
  EXPECT_EQ(read(list), chosen);
  // A choice made after that counts again and goes in front of fox. The refill that follows finds
  // no newer change by the person and so keeps the command.
  choose("http", command.c_str());
  EXPECT_THAT(read(list), HasSubstr("http=quorvanta-web.desktop;fox.desktop\n"));
  platform::shell::fillHostPlaces();
  EXPECT_EQ(current(), command);
}

TEST_F(HostPlaces, DocumentsAreThePersonsOwn) {
  const std::filesystem::path home = getenv("HOME");
  std::filesystem::create_directories(home / "Papers");
  // The file with the person's folders lies directly in the settings folder, which has to exist
  // first.
  std::filesystem::create_directories(hostSettings(""));
  platform::replaceHostFile(hostSettings("user-dirs.dirs"), "XDG_DOCUMENTS_DIR=\"$HOME/Papers\"\n",
                            0644);
  platform::defineDrive({.letter = 'F'});  // the drives are looked at anew
  // Written by way of the C: drive's documents folder and read back from the host's own path,
  // which shows that both are the same place.
  writeFile(folder(CSIDL_PERSONAL) + "\\letter.txt", "Dear Ann");
  EXPECT_EQ(read(home / "Papers/letter.txt"), "Dear Ann");
}

TEST(OtherDisks, BecomeDrivesWhenAFileOfThemIsWanted) {
  // The file lies outside the drives known so far and is reached through one that stands for the
  // whole disk, so its host path follows the letter unchanged but for the slashes.
  const std::string path = platform::reachHostFile("/usr/bin/env");
  EXPECT_THAT(path, testing::EndsWith(":\\usr\\bin\\env"));
  EXPECT_TRUE(exists(path));
  // Asking again must find the drive made before and not use up another letter.
  EXPECT_EQ(platform::reachHostFile("/usr/bin/env"), path);
  EXPECT_EQ(platform::windowsPath(""), "") << "no place is none of the whole disk either";
}
