// What settings windows, sign-on and setup call by name.
#include "suite/postprefs/component_ids.h"
#include "suite/postprefs/mail.h"
#include "suite/postprefs/resource.h"
#include "tests/suite/prefskit/settings_window.h"
#include "tests/suite/prefskit/stand_in_program.h"

namespace {

constexpr char profile[] = "ann@isp.example";
constexpr char listKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Component";
constexpr char shellKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\Component";

// A component's key is the list's key with the component's GUID as text below it, so the same
// function serves both the dialer's and the browser's list.
CString componentKey(LPCSTR list) {
  return CString(list) + "\\" + platform::guidText(mailComponent).c_str();
}

// The function type is put together from Result and the deduced arguments, so the compiler can't
// check it against the export: a caller must name the right Result and pass the exact types.
// GetModuleHandle loads nothing, so postprefs.dll has to be in the process already.
template <class Result, class... Arguments>
Result call(LPCSTR name, Arguments... arguments) {
  const auto function = reinterpret_cast<Result (*)(Arguments...)>(
      GetProcAddress(GetModuleHandle("postprefs.dll"), name));
  return function(arguments...);
}

// Saving again under the same profile name is how a test renames the person. ASSERT_EQ leaves only
// this helper, so the calling test goes on after a failure here.
void makeProfile(LPCSTR lastName) {
  CProfile ann;
  ann.SetSTR(CProfile::FName, "Ann", TRUE);
  ann.SetSTR(CProfile::LName, lastName, TRUE);
  ASSERT_EQ(ann.Save(profile), 0);
}

TEST(MailComponent, EntersAndLeavesTheListOfComponents) {
  EXPECT_TRUE(call<BOOL>("RegisterCfgComponent"));
  const CString path = basekit::readText(HKEY_LOCAL_MACHINE, componentKey(listKey), "Component");
  EXPECT_TRUE(FileExists(path)) << path;
  EXPECT_STREQ(basekit::readText(HKEY_LOCAL_MACHINE, componentKey(listKey), "Internal Name"),
               "postprefs");
  EXPECT_TRUE(call<BOOL>("UnRegisterCfgComponent"));
  CRegistry registry;
  // The list itself must still open, so that the failure on the next line shows that just the
  // component's own key is gone.
  EXPECT_TRUE(basekit::openKey(registry, HKEY_LOCAL_MACHINE, listKey));
  EXPECT_FALSE(registry.OpenKey(componentKey(listKey)));
}

TEST(MailComponent, GivesANewProfileItsSettingsAndFollowsItsName) {
  makeProfile("Lee");
  EXPECT_EQ(call<LONG>("NewProfile", profile), 0);
  CMail mail;
  EXPECT_EQ(mail.Load(profile), 0);
  EXPECT_TRUE(PathExists(mail.GetRootFolder()));
  // A text of the person's own shows whether UpdateProfile rewrites settings when it has no reason
  // to.
  mail.SetSignature("My own");
  mail.Save();

  EXPECT_EQ(call<LONG>("UpdateProfile", profile), 0);
  mail.Load(profile);
  EXPECT_STREQ(mail.GetSignature(), "My own\r\n") << "the name is still the same";
  // Now the last name differs from the one NewProfile saw, and the name for sending has to follow
  // from "Ann Lee" to "Ann Berger".
  makeProfile("Berger");
  EXPECT_EQ(call<LONG>("UpdateProfile", profile), 0);
  mail.Load(profile);
  EXPECT_STREQ(mail.GetSendName(), "Ann Berger");
}

class SavedSettings : public SettingsWindowTest {};

TEST_F(SavedSettings, ReachTheMailProgramWhichMayAskForARestart) {
  makeProfile("Lee");
  CString library;
  GetModulePath(library);
  // Puts a component of the tests into the browser's list. What it is told on saving is read back
  // from C:\component.ini below.
  basekit::writeValue(HKEY_LOCAL_MACHINE, componentKey(shellKey), "Component",
                      library + "\\test-document-component.dll");
  const CString program = installStandIn("BROWSER.EXE");
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                      CString("C:\\My Programs"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "MailClient",
                      program + " /o:mailbox");
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Microsoft\\Internet Explorer", "Version",
                      CString("5.50"));
  CMail mail;
  mail.Load(profile);
  mail.SetClient("Netscape");
  ASSERT_EQ(mail.Save(), 0);
  SettingsWindow("postprefs.dll", profile, [](SettingsWindow& window) {
    window.Choose(IDC_CLIENT, "Quorvanta MailBox");
    // The answer is set up before Applies, since the box comes up while Applies is still running.
    answerBox("requires a restart of the application");
    EXPECT_TRUE(window.Applies());
    EXPECT_EQ(window.m_answer, 3);
  });
  // A missing entry gives the empty default, so it fails the comparison instead of leaving stray
  // bytes in the buffer.
  const auto told = [](LPCSTR name) {
    char text[300] = {};
    GetPrivateProfileString("Component", name, "", text, sizeof text, "C:\\component.ini");
    return std::string(text);
  };
  EXPECT_EQ(told("Changed"), profile);
  // The registered command was the program followed by " /o:mailbox"; the component gets the path
  // alone, in capitals.
  EXPECT_EQ(told("Mail"), "C:\\MY PROGRAMS\\BROWSER.EXE");
}

}  // namespace
