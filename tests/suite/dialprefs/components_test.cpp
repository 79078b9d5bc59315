// Settings components, among them one of another firm's that was written by the interface alone.
#include "tests/suite/dialprefs/computer.h"
#include "tests/suite/dialprefs/notes/resource.h"

using namespace dialprefs_test;

namespace {

// Where the component's registration keeps the path of its library.
constexpr char notesKey[] =
    "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Component\\{0A3C5E11-6B1D-4C5C-9E39-5D6B8C1F0A77}";

class Components : public DialPrefs {
 protected:
  // The base class has prepared the computer by now, so the registration goes into the fresh
  // registry.
  Components() { Register("test-notes-settings.dll"); }
  static void Register(const char* library) {
    reinterpret_cast<BOOL (*)()>(GetProcAddress(LoadLibrary(library), "RegisterCfgComponent"))();
  }
  // Reads the component's record of calls and empties it, so each result covers what happened
  // since the last look.
  static std::string Calls() {
    const std::string calls = CAppReg("Notes").GetProfileString("Calls", "All", "").GetString();
    CAppReg("Notes").WriteProfileString("Calls", "All", "");
    return calls;
  }
  static std::string NoteOf(const char* profile) {
    return CProfileReg(profile).GetProfileString("Notes", "Note", "").GetString();
  }
};

TEST_F(Components, APageOfAnotherFirmsIsUsedLikeTheSuitesOwn) {
  // Stored before the window opens, so that the page has something to show when Bob is chosen.
  CProfileReg(bob).WriteProfileString("Notes", "Note", "Bob's");
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    ASSERT_EQ(window.rows(IDC_SOURCES), 2);
    EXPECT_EQ(window.row(IDC_SOURCES, 1), "Notes");
    window.select(IDC_SOURCES, 1);
    window.check("another-firms");
    EXPECT_EQ(window.caption(), "Manage Profiles: Notes ") << "the page is called like its entry";
    EXPECT_FALSE(window.enabled(IDC_APPLY));

    // Answers are arranged before the step that raises the box, because that step returns only
    // when the box is closed.
    answerBox("Please enter a note.");
    window.select(IDC_SOURCES, 0);
    EXPECT_TRUE(window.visible(IDC_NOTE)) << "what is wrong can't be left";
    EXPECT_TRUE(window.hasFocus(IDC_NOTE));

    // Outer blanks, a tab, umlauts, a percent sign and an ampersand must all come back unchanged
    // from the profile.
    window.type(IDC_NOTE, "  grüß dich, \t50% & more ");
    EXPECT_TRUE(window.enabled(IDC_APPLY));
    window.press(IDC_APPLY);
    EXPECT_FALSE(window.enabled(IDC_APPLY));

    window.choose(IDC_PROFILES, bob);
    EXPECT_EQ(window.text(IDC_NOTE), "Bob's");
    window.type(IDC_NOTE, "");
    // Button 0 keeps the changes, but the empty note is refused, so the window stays with Bob.
    // Button 1 further down drops them, and his stored note survives.
    answerBox("Changes were made to the selected profile", 0);
    answerBox("Please enter a note.");
    window.choose(IDC_PROFILES, ann);
    EXPECT_EQ(window.text(IDC_PROFILES), bob) << "the changes that were to be kept still show";
    answerBox("Changes were made to the selected profile", 1);
    window.choose(IDC_PROFILES, ann);
    EXPECT_EQ(window.text(IDC_PROFILES), ann);
    window.end(IDOK);
  });
  // The window lives inside this call; the actions given to work run meanwhile.
  ProfileSettings(HWND(), ann, FALSE);
  EXPECT_EQ(NoteOf(ann), "  grüß dich, \t50% & more ");
  EXPECT_EQ(NoteOf(bob), "Bob's");
  EXPECT_THAT(Calls(), testing::EndsWith("gone;"));
}

TEST_F(Components, AreToldOfProfilesAsOftenAsNeeded) {
  NotifyCfgComponents(ann, TRUE);
  EXPECT_EQ(Calls(), "new ann@isp.example;");
  for (int i = 0; i < 50; ++i) NotifyCfgComponents(ann, FALSE);
  // Looks for two updates in a row, not for an exact number of them.
  EXPECT_THAT(Calls(), HasSubstr("update ann@isp.example;update ann@isp.example;"));
  ApplyProfileSettings(ann, 2, "mailto:bob", TRUE);
  EXPECT_EQ(Calls(), "apply ann@isp.example 2 mailto:bob;");
}

TEST_F(Components, OneThatWasMovedIsFoundBesideTheProgramAndRegistersAgain) {
  // The path leads nowhere useful and differs in letter case. The component is still reached
  // through the program's folder, and its registration then writes the true path back.
  basekit::writeValue(HKEY_LOCAL_MACHINE, notesKey, "Component",
                      CString("C:\\Elsewhere\\TEST-NOTES-SETTINGS.DLL"));
  NotifyCfgComponents(ann, TRUE);
  EXPECT_EQ(Calls(), "new ann@isp.example;");
  EXPECT_EQ(basekit::readText(HKEY_LOCAL_MACHINE, notesKey, "Component"),
            dialtest::programFolder() + "\\test-notes-settings.dll");
}

}  // namespace
