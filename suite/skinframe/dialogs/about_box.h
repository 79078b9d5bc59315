// The suite's about box, the same for every program.
#pragma once

#include "suite/skinframe/controls/list_control.h"
#include "suite/skinframe/dialogs/dialog.h"

// Shows the program's name and version; "Details" unfolds a list of the modules that it has loaded,
// "Credits" plays the movie that the setup script names, if there is one.
class EXPORTED COHAboutBox : public CEDialog {
 public:
  // Name and version in one text. Without an icon that of the program's main window is shown.
  explicit COHAboutBox(HICON icon = HICON(), const char* application = "Quorvanta 5.0",
                       CWnd* parent = nullptr);

 protected:
  // These answer 0 on success.
  virtual int InitListView();
  virtual int AddDLLs();
  virtual int AddItem(const char* name, const char* version);
  virtual void AddModuleString(const char* version);  // of the program itself

  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  void OnDetails();
  void OnCredits();
  DECLARE_MESSAGE_MAP()

 private:
  void ShowCredits(bool fromTeam);
  void FindCreditsMovie();
  void ResizeTo(const CRect& size);

  HICON m_hIcon;
  CStatic m_wndIcon;
  CString m_strVersion;
  CString m_strLegal;
  CString m_strModule;
  CEListCtrl m_lstModules;
  CString m_strApplication;
  CString m_strMovie;  // empty: no credits
  CRect m_rcCollapsed;
  CRect m_rcExpanded;
  BOOL m_bExpanded = FALSE;
};
