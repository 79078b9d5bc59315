// Dialogs made from a template. A modal one runs its own message loop on the thread that asked, so
// any thread may show one.
#pragma once

#include "platform/windows/framework/wnd.h"

class CDialog : public CWnd {
  DECLARE_DYNAMIC(CDialog)
 public:
  explicit CDialog(LPCSTR templateName, CWnd* parent = nullptr);
  explicit CDialog(UINT templateId, CWnd* parent = nullptr);
  CDialog() = default;  // for Create and InitModalIndirect
  ~CDialog() override;

  // Modeless; PostNcDestroy of the derived class frees the object.
  virtual BOOL Create(LPCSTR templateName, CWnd* parent = nullptr);
  BOOL Create(UINT templateId, CWnd* parent = nullptr) {
    return Create(MAKEINTRESOURCE(static_cast<int>(templateId)), parent);
  }
  BOOL CreateIndirect(LPCDLGTEMPLATE dialogTemplate, CWnd* parent = nullptr);
  BOOL InitModalIndirect(LPCDLGTEMPLATE dialogTemplate, CWnd* parent = nullptr);
  // What EndDialog was given; -1 when the dialog couldn't be made, IDABORT when it failed.
  virtual INT_PTR DoModal();
  void EndDialog(int result);

  void MapDialogRect(LPRECT rect) const { ::MapDialogRect(m_hWnd, rect); }
  void GotoDlgCtrl(CWnd* control) {
    ::PostMessage(m_hWnd, WM_NEXTDLGCTL, control->m_hWnd.number(), TRUE);
  }
  void SetDefID(UINT id) { SendMessage(DM_SETDEFID, id); }

  // TRUE: the first control gets the focus.
  virtual BOOL OnInitDialog();
  virtual void OnSetFont(CFont*) {}
  virtual void OnOK();
  virtual void OnCancel();

  BOOL PreTranslateMessage(MSG* message) override;
  BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) override;
  BOOL CheckAutoCenter() override;
  BOOL ContinueModal() override;

  UINT m_nIDHelp = 0;  // the template's number, unless it was changed
  LPCSTR m_lpszTemplateName = nullptr;
  LPCDLGTEMPLATE m_lpDialogTemplate = nullptr;  // the caller's, for InitModalIndirect
  CWnd* m_pParentWnd = nullptr;
  HWND m_hWndTop;  // the owner that was disabled

 protected:
  virtual void PreInitDialog() {}
  // Who owns a modal dialog: the parent it was given, else the program's main window.
  virtual HWND PreModal();
  virtual void PostModal();
  BOOL CreateDlgIndirect(LPCDLGTEMPLATE dialogTemplate, CWnd* parent, HINSTANCE module);

  LRESULT OnCommandHelp(WPARAM wParam, LPARAM lParam);
  LRESULT OnHelpHitTest(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  friend INT_PTR CALLBACK AfxDlgProc(HWND, UINT, WPARAM, LPARAM);
  bool LoadTemplate();

  std::shared_ptr<const platform::DialogTemplate> template_;  // keeps a loaded one
  HINSTANCE module_;                                          // where it was found
  BOOL m_bInitialized = FALSE;
};

INT_PTR CALLBACK AfxDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
