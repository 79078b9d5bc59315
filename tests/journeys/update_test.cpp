// A newer release comes while the suite is in use, and is taken back.
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/host_environment.h"
#include "suite/basekit/suite_version.h"
#include "suite/update/patchcore/manager/update_manager.h"
#include "suite/update/patchcore/resource.h"
#include "suite/update/patchtray/resource.h"
#include "tests/journeys/desk.h"
#include "tests/servers/web_server/web_server.h"

using namespace journey;
using namespace std::string_literals;

namespace {

// The text must equal what differences builds: names in the byte order of std::map, where capitals
// come before small letters, each followed by a space.
constexpr char changedFiles[] =
    "Convert.hlp LICENSE.TXT SETUP.CFG basekit.dll browser.exe media/about.swf patchtray.exe "
    "system/libplatform-kernel.so system/nextstart system/quorvanta-desktop version.reg ";
constexpr char nextVersion[] = "5.90.1";
constexpr char components[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components";

// Replaces the first place where the text stands. If it is missing, the ASSERT records a failure
// and leaves this function with the content unchanged; the caller goes on.
void replaceIn(std::string& content, const std::string& former, const std::string& next) {
  const std::size_t place = content.find(former);
  ASSERT_NE(place, content.npos);
  content.replace(place, former.size(), next);
}

void change(const std::filesystem::path& file, const std::string& former, const std::string& next) {
  std::string content = platform::readHostFile(file).value_or("");
  replaceIn(content, former, next);
  // Binary mode keeps line ends and zero bytes as they were, which matters because programs are
  // changed this way, too.
  std::ofstream(file, std::ios::binary) << content;
}

// What a release brings, as it is installed.
std::map<std::string, std::string> installedFiles() {
  std::map<std::string, std::string> files;
  // The names come from the release folder and not from the disk. A file that isn't installed
  // therefore gets an entry with empty content, and so Convert.hlp shows up as a difference once
  // the update has removed it.
  for (const auto& entry : std::filesystem::recursive_directory_iterator(UPDATE))
    if (entry.is_regular_file()) {
      const std::string name = std::filesystem::relative(entry.path(), UPDATE);
      CString place = installed(name);
      // What the release keeps under system/ is installed elsewhere: system/nextstart is read from
      // C:\Windows\System32\nextstart.
      place.Replace(installed("system/"), "C:\\Windows\\System32\\");
      files[name] = platform::readHostFile(platform::hostPath(place.GetString())).value_or("");
    }
  return files;
}
std::string differences(const std::map<std::string, std::string>& former) {
  std::string names;
  // Both maps are built from the same folder of the release, so at finds each name in the former
  // one.
  for (const auto& [name, content] : installedFiles())
    if (former.at(name) != content) names += name + " ";
  return names;
}

// As tools/start tells the suite.
void trustAuthorityOf(const std::string& keys) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltUpdateAuthority",
                     CString(platform::readHostFile(keys + "/authority.pem").value_or("")));
}

// Installs the suite for a subscriber with one letter waiting and directs its updates to a web
// server of the test. The helpers are public and partly static because OwnChannel, which isn't
// derived from this fixture, uses one of them.
class Updating : public Computer {
 public:
  Updating() {
    trustAuthorityOf(SOURCE "/tests/platform/updates/keys");
    // OpenSSL takes its root certificates from the file that this variable names, so secure
    // connections to the test's own web server can be verified.
    platform::setHostVariable("SSL_CERT_FILE", WebServer::authorityFile());
    installSuite();
    becomeSubscriber(provider, "joe", "secret");
    provider.deliver("joe", "ann", "Sunday", "Will you come?");
    // Written after installSuite, so that these addresses are the ones that stay.
    basekit::writeValue(HKEY_LOCAL_MACHINE, components, "Transmitters",
                        CString(web.secureAddress("").c_str()));
    basekit::writeValue(HKEY_LOCAL_MACHINE, CString(components) + "\\Quorvanta5", "URL",
                        CString(web.secureAddress("/suite").c_str()));
    setup_test::cutPower();  // the update manager runs since then, and knows the former address
  }

  // Makes a release out of a copy of UPDATE, which itself stays as it is for installedFiles. Each
  // change here has its counterpart in changedFiles: whoever alters one must alter the other.
  void publishNextRelease() const {
    const std::string files = provider.folder() + "/release";
    std::filesystem::copy(UPDATE, files, std::filesystem::copy_options::recursive);
    // The suffix s makes strings of the full eight bytes, where a plain literal would end at its
    // first zero. Both have the same length, so nothing else in the module moves.
    for (const char* const module : {"browser.exe", "basekit.dll", "patchtray.exe"})
      change(files + "/" + module, "\0\0\5\0\1\0\0\0"s, "\0\0\5\0\2\0\0\0"s);
    // The release doesn't have it any more.
    std::filesystem::remove(files + "/Convert.hlp");
    std::string script = platform::readHostFile(files + "/SETUP.CFG").value_or("");
    // The line break in front makes sure that the name stands at the start of a line. The erasure
    // takes this break and the line but leaves the break after it, so the neighbours remain
    // separate lines.
    const std::size_t line = script.find("\nConvert.hlp=");
    ASSERT_NE(line, script.npos);
    script.erase(line, script.find('\n', line + 1) - line);
    std::ofstream(files + "/SETUP.CFG", std::ios::binary) << script;
    change(files + "/LICENSE.TXT", "Press Next if you agree.", "Press Next to agree.");
    change(files + "/version.reg", suiteVersion, nextVersion);
    // Bytes at the end make the content different without moving anything before them.
    for (const char* const grown : {"media/about.swf", "system/quorvanta-desktop",
                                    "system/libplatform-kernel.so", "system/nextstart"})
      std::ofstream(files + "/" + grown, std::ios::app) << "longer";
    // The stream is a temporary and closes with this statement, so the settings are complete when
    // the signing tool reads them.
    std::ofstream(files + ".settings")
        << "Component=Quorvanta5\nName=Quorvanta Software\nURL=" << web.secureAddress("/suite")
        << "\nType=1\nSubscribed=1\n";
    // Signing comes last, so that it covers the files as they were changed above. A failure of the
    // tool shows up as an exit code other than 0.
    EXPECT_EQ(
        std::system(("'" SOURCE "/tools/sign_channel' channel '" SOURCE
                     "/tests/platform/updates/keys' " +
                     files + ".settings " + files + " " + web.filesFolder() + "/suite")
                        .c_str()),
        0);
  }

  // From the menu of its icon beside the clock.
  static void choosesInUpdateManager(int command) {
    HWND frame;
    EXPECT_TRUE(waitFor([&] {
      EnumWindows(
          [](HWND window, LPARAM found) -> BOOL {
            char kind[20] = "";
            GetClassName(window, kind, sizeof kind);
            // The frame and its dialog have the same title. #32770 is the class of dialogs, so the
            // dialog is passed over and the frame, which takes the menu commands, is found. TRUE
            // goes on to the next window, FALSE ends the search.
            if (titleOf(window) != title || kind == "#32770"s) return TRUE;
            *reinterpret_cast<HWND*>(found) = window;
            return FALSE;
          },
          reinterpret_cast<LPARAM>(&frame));
      return frame != HWND();
    }));
    Window(frame).chooses(command);
  }
  static void pressesInUpdateManager(int button) {
    // The button belongs to the dialog that this command opens, so the dialog is awaited before it
    // is pressed.
    choosesInUpdateManager(ID_SHOW_CHANNELS);
    waitForWindow("#32770", title).press(button);
  }
  static constexpr char title[] = "Quorvanta Update Manager 5.0";

  WebServer web;
};

}  // namespace

TEST_F(Updating, OverARestartAndBack) {
  // Taken before the update starts, as the state that undoing must bring back.
  const auto former = installedFiles();
  publishNextRelease();
  const Program updateManager(installed("patchtray.exe"), "/NOCM");
  readsMail(signOn(), "Sunday");
  {
    // Another program shows it meanwhile.
    const CFile license(installed("LICENSE.TXT"), CFile::modeRead | CFile::shareDenyWrite);
    // While LICENSE.TXT is open and denies writing, it can't be replaced, so the update needs a
    // restart. The file is closed at the end of this block, before that restart.
    pressesInUpdateManager(IDC_UPDATE_NOW);
    answer("Would you like to download this update now", firstButton);
    answer("ready to be installed", IDOK);
    answer("you quit the application now", firstButton);
    answer("Windows needs to be restarted", IDOK);
    EXPECT_TRUE(waitFor([] { return platform::restartRequest().requested; }));
  }
  setup_test::restart();
  answer("has updated successfully", firstButton);
  // Compared after the restart, when the file that was held open has been replaced as well.
  EXPECT_EQ(differences(former), changedFiles);
  EXPECT_STREQ(GetInstalledProductString(), nextVersion);
  choosesInUpdateManager(ID_ABOUT_UPDATER);
  answer("Version 5.0 (5.0.0.2)", IDOK);
  readsMail(signOn(), "Sunday");

  // Nothing holds a file of the suite open this time, and going back is expected to finish without
  // a restart.
  pressesInUpdateManager(IDC_UNDO);
  answer("you quit the application now", firstButton);
  answer("has updated successfully", firstButton);
  // Empty means that each file of the release has its former content again, including Convert.hlp,
  // which the update had removed.
  EXPECT_EQ(differences(former), "");
  EXPECT_STREQ(GetInstalledProductString(), suiteVersion);
  choosesInUpdateManager(ID_ABOUT_UPDATER);
  answer("Version 5.0 (5.0.0.1)", IDOK);
  readsMail(signOn(), "Sunday");
}

// By the names that tools/start makes known.
class OwnChannel : public Computer {};
TEST_F(OwnChannel, HasNothingNewForASuiteThatIsJustInstalled) {
  // The value consists of the name, its port and the place where the provider really serves it. It
  // is set before the suite is installed and started.
  platform::setHostVariable("QUORVANTA_HOSTS",
                            "updates.quorvanta.example:443:" + provider.placeOf("UPDATES"));
  trustAuthorityOf(provider.folder() + "/update_keys");
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  signOn();
  Updating::pressesInUpdateManager(IDC_UPDATE_NOW);
  answer("There is no update available for the Quorvanta Software channel", firstButton);
}

// Someone who agrees to everything, also to restarts.
static bool agreesUntil(const std::function<bool()>& condition,
                        std::chrono::milliseconds longest = std::chrono::milliseconds(patience)) {
  return waitFor(
      [&] {
        // The open dialogs are listed anew in each round, so a question that follows from an
        // answer gets its own answer in the next one.
        for (const setup_test::Dialog& dialog : setup_test::openDialogs())
          for (const int button : {int{IDYES}, int{IDOK}, firstButton})
            if (Window(dialog.window).shows(button)) setup_test::press(dialog.window, button);
        // A restart that was asked for is carried out before the condition is looked at, so the
        // condition may depend on what happens after it.
        if (platform::restartRequest().requested) setup_test::restart();
        return condition();
      },
      longest);
}

// The updater replaces itself, too, when the power fails.
TEST_F(Updating, ThroughAPowerCut) {
  const auto former = installedFiles();
  publishNextRelease();
  // The value is other than 0 while an installation is under way. The test uses it twice: to cut
  // the power in the middle of one, and to see that it was brought to an end.
  const auto installs = [] {
    return basekit::readNumber(CString(components) + "\\Quorvanta5", "Installing") != 0;
  };
  {
    const Program updateManager(installed("patchtray.exe"), "/NOCM");
    signOn();
    pressesInUpdateManager(IDC_UPDATE_NOW);
    EXPECT_TRUE(agreesUntil(installs)) << openWindows();
    constexpr std::chrono::seconds someFiles(4);
    // The condition never holds, so this is simply a pause of four seconds in which part of the
    // files can be replaced.
    waitFor([] { return false; }, someFiles);
  }
  setup_test::cutPower();
  setup_test::restart();
  // The mark alone wouldn't do, since it could also be cleared by an installation that was given
  // up. The files must be those of the new release, too.
  EXPECT_TRUE(agreesUntil([&] { return !installs() && differences(former) == changedFiles; }))
      << differences(former) << openWindows();
}
