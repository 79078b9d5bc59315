// A settings component as another firm would write it: one page with a note about the profile.
#include "suite/basekit/basekit.h"
#include "suite/prefskit/settings_tabs.h"
#include "tests/suite/dialprefs/notes/resource.h"

namespace {

// RegisterCfgComponent creates this key below HKEY_LOCAL_MACHINE.
constexpr char component[] =
    "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Component\\{0A3C5E11-6B1D-4C5C-9E39-5D6B8C1F0A77}";

// Appends to one string in the registry, each call closed by a semicolon, so that a test can read
// afterwards what was called and in which order: "new x;save x;gone;".
void keepCall(const CString& call) {
  CAppReg("Notes").WriteProfileString(
      "Calls", "All", CAppReg("Notes").GetProfileString("Calls", "All", "") + call + ";");
}

class NotesTabs : public CSettingsTabCtrl {
 public:
  LONG LoadProfile(const char* profile) override {
    m_note = CProfileReg(profile).GetProfileString("Notes", "Note", "");
    return 0;
  }
  LONG SaveProfile(const char* profile) override {
    keepCall("save " + CString(profile));
    CProfileReg(profile).WriteProfileString("Notes", "Note", m_note);
    return 0;
  }
  LONG CreatePages() override;
  // Leaves a trace in the same list, which shows that whoever got the object from InitConfig has
  // deleted it.
  ~NotesTabs() override { keepCall("gone"); }

  // The one copy of the note that the page and the profile share: LoadProfile fills it, the page
  // shows and changes it, SaveProfile stores it.
  CString m_note;
};

class NotesPage : public CSettingsPage {
 public:
  NotesPage() : CSettingsPage(IDD_NOTES) {}
  BOOL OnSetActive(void* data) override {
    CSettingsPage::OnSetActive(data);
    // Setting the text sends EN_CHANGE, which leads to OnNoteChanged. The flag is down meanwhile,
    // as this is no change by the user.
    m_bInitialized = FALSE;
    SetDlgItemText(IDC_NOTE, Tabs().m_note);
    m_bInitialized = TRUE;
    return TRUE;
  }
  BOOL OnKillActive(BOOL) override { return OnApply(); }
  BOOL OnApply() override {
    // The text goes to m_note before it is tested, so an empty one is there even when FALSE is
    // returned.
    GetDlgItemText(IDC_NOTE, Tabs().m_note);
    if (!Tabs().m_note.IsEmpty()) return TRUE;
    ShowWarning(IDS_NO_NOTE, IDC_NOTE);
    return FALSE;
  }

 protected:
  void OnNoteChanged() { SetModified(); }
  DECLARE_MESSAGE_MAP()

 private:
  // The cast holds because NotesTabs::CreatePages is what adds this page.
  NotesTabs& Tabs() { return static_cast<NotesTabs&>(*m_pTabs); }
};

BEGIN_MESSAGE_MAP(NotesPage, CSettingsPage)
ON_EN_CHANGE(IDC_NOTE, &NotesPage::OnNoteChanged)
END_MESSAGE_MAP()

LONG NotesTabs::CreatePages() {
  AddPage(new NotesPage, "Notes");
  return 0;
}

}  // namespace

extern "C" {

BOOL RegisterCfgComponent() {
  char path[MAX_PATH] = "";
  // Asked for by its name, as a null name would give the program's path instead of this library's.
  GetModuleFileName(GetModuleHandle("test-notes-settings.dll"), path, sizeof path);
  CRegistry registry;
  return registry.Connect(HKEY_LOCAL_MACHINE) && registry.CreateKey(component) &&
         registry.SetValue("Component", path) && registry.SetValue("Internal Name", "notes");
}

// Hands a new object to the caller, along with the resource numbers of its icon and its title.
int InitConfig(CETabCtrl** tabs, int* icon, int* text) {
  *tabs = new NotesTabs;
  *icon = IDI_NOTES;
  *text = IDS_NOTES;
  return 0;
}

int NewProfile(const char* profile) {
  keepCall("new " + CString(profile));
  return 0;
}

int UpdateProfile(const char* profile) {
  keepCall("update " + CString(profile));
  return 0;
}

int ApplyProfile(const char* profile, int mode, const char* commandLine) {
  CString call;
  call.Format("apply %s %d %s", CString(profile).GetString(), mode, commandLine);
  keepCall(call);
  return 0;
}

}  // extern "C"
