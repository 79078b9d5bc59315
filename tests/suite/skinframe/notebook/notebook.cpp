// The component's documents and what the shell asks of them.
#include "tests/suite/skinframe/notebook/notebook.h"

#include "suite/skinframe/skinframe.h"

namespace {

// Entries are appended and each ends in "; ", so several events between two calls of TakeEvents
// stay in the order they happened.
CString lastEvent;

class NotebookDocument : public CBaseDocument {
  DECLARE_DYNCREATE(NotebookDocument)
 public:
  // Asking leaves a trace whatever the answer: an unmodified document titled "A" adds "A agrees; "
  // and returns TRUE, a modified one adds "A refuses; " and returns FALSE.
  BOOL CanExitApplication() override {
    lastEvent += GetTitle() + (IsModified() ? " refuses; " : " agrees; ");
    return !IsModified();
  }
  void ConnectionEstablished() override { lastEvent += GetTitle() + " online; "; }
};
IMPLEMENT_DYNCREATE(NotebookDocument, CBaseDocument)

class NotesView : public CEditView {
  DECLARE_DYNCREATE(NotesView)
 public:
  void OnInitialUpdate() override {
    CEditView::OnInitialUpdate();
    SetFont(CFont::FromHandle(HFONT(GetStockObject(DEFAULT_GUI_FONT))));
    SetWindowText("Dear Grace,\r\n\r\nthe garden is in bloom. Come on Sunday.\r\n");
    // Cleared after the text is set, so that a new document counts as unmodified and agrees to an
    // exit whatever filling the field did to the flag.
    GetDocument()->SetModifiedFlag(FALSE);
  }
};
IMPLEMENT_DYNCREATE(NotesView, CEditView)

class PeopleView : public CListView {
  DECLARE_DYNCREATE(PeopleView)
 public:
  BOOL PreCreateWindow(CREATESTRUCT& description) override {
    // Columns show in report mode alone, and the style has to be in the description before the
    // base class passes it on to the window's creation.
    description.style |= LVS_REPORT;
    return CListView::PreCreateWindow(description);
  }
  void OnInitialUpdate() override {
    CListCtrl& list = GetListCtrl();
    list.InsertColumn(0, "Name", LVCFMT_LEFT, 140);
    list.InsertColumn(1, "Address", LVCFMT_LEFT, 220);
    // InsertItem fills column 0 and returns the row's index, which SetItemText needs for column 1.
    list.SetItemText(list.InsertItem(0, "Ada Byron"), 1, "ada@quorvanta.test");
    list.SetItemText(list.InsertItem(1, "Grace Murray"), 1, "grace@quorvanta.test");
  }
};
IMPLEMENT_DYNCREATE(PeopleView, CListView)

// Beside the documents, in the shell's side bar.
class PlacesView : public CTreeView {
  DECLARE_DYNCREATE(PlacesView)
 public:
  BOOL PreCreateWindow(CREATESTRUCT& description) override {
    description.style |= TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT;
    return CTreeView::PreCreateWindow(description);
  }
  void OnInitialUpdate() override {
    const HTREEITEM home = GetTreeCtrl().InsertItem("Home");
    for (const char* const place : {"Garden", "Library"}) GetTreeCtrl().InsertItem(place, home);
    // Expanding comes last, because an item without children has nothing to open.
    GetTreeCtrl().Expand(home, TVE_EXPAND);
  }
};
IMPLEMENT_DYNCREATE(PlacesView, CTreeView)

class SearchView : public CBaseFormView {
  DECLARE_DYNCREATE(SearchView)
 public:
  SearchView() : CBaseFormView(UINT{IDD_SEARCH}) {}
};
IMPLEMENT_DYNCREATE(SearchView, CBaseFormView)

class NotesFrame : public CBaseMDIChildWnd {
  DECLARE_DYNCREATE(NotesFrame)
 public:
  NotesFrame() { m_strHelpFile = "NOTEBOOK.HLP"; }

 protected:
  void OnSign() { lastEvent += "signed; "; }
  void OnSend() {}
  void OnStar() {}
  DECLARE_MESSAGE_MAP()
};
IMPLEMENT_DYNCREATE(NotesFrame, CBaseMDIChildWnd)
BEGIN_MESSAGE_MAP(NotesFrame, CBaseMDIChildWnd)
ON_COMMAND(ID_SIGN, &NotesFrame::OnSign)
ON_COMMAND(ID_SEND, &NotesFrame::OnSend)
ON_COMMAND(ID_STAR, &NotesFrame::OnStar)
END_MESSAGE_MAP()

void addTemplate(UINT id, const char* name, CRuntimeClass* view, UINT menu, BOOL several) {
  // The application takes over the template with AddDocTemplate, so nothing here deletes it. A
  // menu of 0 stands for a kind without a menu of its own.
  auto* const kind = new CBaseMultiDocTemplate(id, RUNTIME_CLASS(NotebookDocument),
                                               RUNTIME_CLASS(NotesFrame), view);
  kind->SetInstanceHandle(GetModuleHandle("notebook.dll"));
  kind->SetMDISpecificMenuResourceID(menu);
  kind->SetOpenMultipleInstance(several);
  kind->SetDocumentTemplateName(name);
  AfxGetApp()->AddDocTemplate(kind);
}

}  // namespace

// Has to run before the functions below look up a kind by its number.
extern "C" void LoadDocTemplate() {
  addTemplate(IDR_NOTES, "NOTES", RUNTIME_CLASS(NotesView), IDR_NOTES_MENU, TRUE);
  addTemplate(IDR_PEOPLE, "PEOPLE", RUNTIME_CLASS(PeopleView), 0, FALSE);
  addTemplate(IDR_SEARCH, "SEARCH", RUNTIME_CLASS(SearchView), 0, FALSE);
}

extern "C" void AddNavigationView(CTabbedControlBar* bar, int* tab, BOOL) {
  CCustom3DTabWnd& tabs = *bar->GetTabControl();
  tabs.AddTab(RUNTIME_CLASS(PlacesView), "Places");
  // The icon goes to a tab by its index, so 0 and 1 are right as long as the bar was empty before
  // this call.
  tabs.SetTabIcon(0, IDI_PLACES);
  tabs.AddTab(RUNTIME_CLASS(PeopleView), "People");
  tabs.SetTabIcon(1, IDR_PEOPLE);
  *tab = 0;
}

extern "C" BOOL CanExitApplication() {
  for (const UINT id : {IDR_NOTES, IDR_PEOPLE, IDR_SEARCH}) {
    CBaseMultiDocTemplate* const kind = CBaseMultiDocTemplate::GetDocTemplate(id);
    // A kind without a template is passed over. The first refusal ends the loop: if the notes
    // refuse, people and search aren't asked and leave no event.
    if (kind && !kind->CanExitApplication()) return FALSE;
  }
  return TRUE;
}

extern "C" void ConnectionEstablished() {
  CBaseMultiDocTemplate::GetDocTemplate(IDR_NOTES)->ConnectionEstablished();
}

// What has happened since the last call.
extern "C" const char* TakeEvents() {
  // Static, so that the returned pointer outlives the call; the next call overwrites the text. The
  // exchange empties lastEvent in the same step, so no event is handed out twice.
  static CString taken;
  taken = std::exchange(lastEvent, CString());
  return taken;
}
