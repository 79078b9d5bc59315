// One page of a settings dialog or a wizard.
#pragma once

#include "suite/skinframe/controls/child_skin.h"

class CEDlgFrame;
class CETabCtrl;

// The host dialog's buttons of a wizard.
#define ID_WIZNEXT 20
#define ID_WIZBACK 21
// To the host: buttons were shown, hidden or renamed.
#define WM_WIZARDBUTTONSCHANGED 2030

// A child dialog in the theme's look, made from a template with DS_CONTROL. The tab control owns it
// and makes its window when the page is first shown; until then the page has no controls.
class EXPORTED CETabPage : public CDialog {
  DECLARE_DYNCREATE(CETabPage)
 public:
  CETabPage();
  explicit CETabPage(UINT templateId);
  ~CETabPage() override;

  BOOL Create(const char* title, CRect& rect, CETabCtrl* tabs);
  BOOL PreTranslateMessage(MSG* message) override;

  // A page of another library gives its module's state, with which its template is found.
  virtual AFX_MODULE_STATE* GetStaticModuleState() { return m_pModuleState; }
  virtual CETabCtrl* GetTabCtrl() { return m_pTabs; }
  // FALSE refuses to be shown or left. Going back asks without validation.
  virtual BOOL OnSetActive(void* data);
  virtual BOOL OnKillActive(BOOL validate);
  virtual BOOL OnApply();
  // Called before (0) and after (1) a wizard's page is shown; the base shows all four buttons.
  virtual void SetWizardButtons(int keep);
  virtual void ShowWizardButton(UINT id, int command, const char* text);
  // FALSE: the page has done what the button asks for.
  virtual BOOL OnWizardNext();
  virtual BOOL OnWizardBack();
  virtual BOOL OnWizardCancel();
  virtual BOOL OnWizardHelp();
  virtual BOOL EnablePage(BOOL enable);  // gives the state before
  virtual BOOL IsPageEnabled();
  virtual HRESULT SetDlgItemImg(UINT id, const CString& image, UINT flags);
  virtual CWnd* GetParent();  // the host dialog
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;
  virtual CEDlgFrame* GetEDlgFrame();
  virtual void SetUserData(void* data) { m_pUserData = data; }
  virtual void* GetUserData() { return m_pUserData; }
  virtual int GetHelpID() { return m_nHelpID; }
  void OnDestroy() override;
  virtual BOOL OnToolTipNotify(UINT id, NMHDR* notice, LRESULT* result);
  virtual CString GetToolTipText(UINT id);

  // A message box that belongs to the page.
  int MessageBox(const char* text, const char* caption = nullptr, UINT type = MB_OK,
                 const char* checkText = nullptr, BOOL checked = FALSE,
                 const char* buttons = nullptr);

 protected:
  BOOL OnInitDialog() override;
  void OnPaint() override;
  BOOL OnEraseBkgnd(CDC* dc) override;
  void OnHelp();
  BOOL OnHelpInfo(HELPINFO* info) override;
  void OnContextMenu(CWnd* control, CPoint point) override;

  AFX_MODULE_STATE* m_pModuleState = nullptr;
  BOOL m_bEnabled = TRUE;
  CETabCtrl* m_pTabs = nullptr;
  UINT m_nTemplateID = 0;
  ButtonList m_listButtons;
  CRect m_rcPage{0, 0, 0, 0};
  void* m_pUserData = nullptr;
  int m_nHelpID = 0;
  CString m_strHelpFile;  // without it there is no help
  CString m_strToolTip;

  DECLARE_MESSAGE_MAP()
};
