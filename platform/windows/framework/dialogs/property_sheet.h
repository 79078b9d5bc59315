// Several dialogs as pages of one: behind tabs, or one after the other as a wizard. The sheet and
// the pages belong to whoever made them.
#pragma once

#include "platform/windows/framework/dialogs/dialog.h"

class CPropertySheet;
class CTabCtrl;

inline constexpr DWORD PSP_DEFAULT = 0x0;
// Set by Construct when a caption resource is given.
inline constexpr DWORD PSP_USETITLE = 0x8;
inline constexpr DWORD PSH_PROPTITLE = 0x1;
inline constexpr DWORD PSH_WIZARD = 0x20;
inline constexpr DWORD PSH_NOAPPLYNOW = 0x80;
inline constexpr DWORD PSH_MODELESS = 0x400;
inline constexpr DWORD PSWIZB_BACK = 0x1;
inline constexpr DWORD PSWIZB_NEXT = 0x2;
inline constexpr DWORD PSWIZB_FINISH = 0x4;
// Shows Finish in place of Next, but greyed.
inline constexpr DWORD PSWIZB_DISABLEDFINISH = 0x8;
// These are positions in PressButton's table of commands. Positions 4 and 5, Apply and Cancel, are
// accepted there too.
inline constexpr int PSBTN_BACK = 0;
inline constexpr int PSBTN_NEXT = 1;
inline constexpr int PSBTN_FINISH = 2;
inline constexpr int PSBTN_OK = 3;
inline constexpr int PSBTN_HELP = 6;
// Messages to the sheet, for those who know only its handle.
inline constexpr UINT PSM_SETCURSEL = WM_USER + 101;
// wParam is the page's window handle here and in PSM_UNCHANGED.
inline constexpr UINT PSM_CHANGED = WM_USER + 104;
inline constexpr UINT PSM_CANCELTOCLOSE = WM_USER + 107;
// Both parameters reach the pages' OnQuerySiblings unchanged.
inline constexpr UINT PSM_QUERYSIBLINGS = WM_USER + 108;
inline constexpr UINT PSM_UNCHANGED = WM_USER + 109;
// The PSWIZB_ bits travel in lParam, unlike the index or button number of other messages, which is
// in wParam.
inline constexpr UINT PSM_SETWIZBUTTONS = WM_USER + 112;
inline constexpr UINT PSM_PRESSBUTTON = WM_USER + 113;
inline constexpr UINT PSM_SETFINISHTEXT = WM_USER + 115;
inline constexpr UINT PSM_GETTABCONTROL = WM_USER + 116;
inline constexpr UINT PSM_GETCURRENTPAGEHWND = WM_USER + 118;

struct PROPSHEETPAGE {
  DWORD dwSize = sizeof(PROPSHEETPAGE);
  DWORD dwFlags = PSP_DEFAULT;
  HINSTANCE hInstance;
  LPCSTR pszTemplate = nullptr;
  LPCSTR pszTitle = nullptr;  // with PSP_USETITLE
};
struct PROPSHEETHEADER {
  DWORD dwSize = sizeof(PROPSHEETHEADER);
  DWORD dwFlags = 0;
};

// One dialog shown inside a sheet. AddPage ties it to the sheet, which makes its window on first
// showing, calls the On... methods as the person moves about, and keeps the window hidden while
// another page is in front.
class CPropertyPage : public CDialog {
  DECLARE_DYNAMIC(CPropertyPage)
 public:
  // Needs Construct before the sheet opens, since the sheet finds the page's template by the name
  // stored there.
  CPropertyPage() = default;
  explicit CPropertyPage(UINT templateId, UINT captionId = 0) { Construct(templateId, captionId); }
  explicit CPropertyPage(LPCSTR templateName, UINT captionId = 0) {
    Construct(templateName, captionId);
  }
  void Construct(UINT templateId, UINT captionId = 0) {
    // The number travels inside the pointer, and the other Construct reads it back into m_nIDHelp.
    Construct(MAKEINTRESOURCE(static_cast<int>(templateId)), captionId);
  }
  void Construct(LPCSTR templateName, UINT captionId = 0);

  void SetModified(BOOL changed = TRUE);

  // FALSE refuses to be shown: a wizard then tries the next page in the same direction, a tabbed
  // sheet returns to the old tab.
  virtual BOOL OnSetActive();
  virtual BOOL OnKillActive();  // FALSE: the page stays; by default the data must be valid
  // FALSE stops the applying, keeps the sheet open and brings this page to the front.
  virtual BOOL OnApply();
  virtual void OnReset();
  virtual BOOL OnQueryCancel() { return TRUE; }
  // Zero passes the question on to the next page.
  virtual LRESULT OnQuerySiblings(WPARAM, LPARAM) { return 0; }
  // 0: the neighbour; -1: the page stays; else the number of another page's template.
  virtual LRESULT OnWizardBack() { return 0; }
  virtual LRESULT OnWizardNext() { return 0; }
  // FALSE keeps the wizard open.
  virtual BOOL OnWizardFinish() { return TRUE; }
  // Empty because CDialog's version would end the dialog, while closing is up to the sheet.
  // OnApply and OnReset call these two, so a page can do its work here.
  void OnOK() override {}
  void OnCancel() override {}

  PROPSHEETPAGE m_psp;
  CString m_strCaption;
  // ShowPage sets it before making the window; the default OnSetActive clears it. An override that
  // doesn't call the default leaves it set.
  BOOL m_bFirstSetActive = TRUE;

 protected:
  friend class CPropertySheet;
  BOOL PreTranslateMessage(MSG* message) override;
  CPropertySheet* GetParentSheet() const;

  // Null until AddPage and again after RemovePage.
  CPropertySheet* sheet_ = nullptr;
  // Apply is enabled while at least one page has this set. ApplyAll clears it page by page.
  BOOL changed_ = FALSE;
};

// The frame around the pages. Add them and choose the wizard mode first, then call DoModal or
// Create; both build the template from what is there at that moment.
class CPropertySheet : public CDialog {
  DECLARE_DYNAMIC(CPropertySheet)
 public:
  CPropertySheet() = default;
  explicit CPropertySheet(UINT captionId, CWnd* parent = nullptr, UINT firstPage = 0) {
    Construct(captionId, parent, firstPage);
  }
  explicit CPropertySheet(LPCSTR caption, CWnd* parent = nullptr, UINT firstPage = 0) {
    Construct(caption, parent, firstPage);
  }
  void Construct(UINT captionId, CWnd* parent = nullptr, UINT firstPage = 0);
  void Construct(LPCSTR caption, CWnd* parent = nullptr, UINT firstPage = 0);

  void AddPage(CPropertyPage* page);
  // A page that isn't in the sheet gives -1, and nothing happens.
  void RemovePage(CPropertyPage* page) { RemovePage(GetPageIndex(page)); }
  void RemovePage(int index);
  int GetPageCount() const { return static_cast<int>(pages_.size()); }
  CPropertyPage* GetPage(int index) const;
  int GetPageIndex(CPropertyPage* page) const;  // -1: not one of them
  int GetActiveIndex() const { return active_; }
  // Null while no page is shown, as before the sheet opens.
  CPropertyPage* GetActivePage() const { return GetPage(active_); }
  BOOL SetActivePage(int index);
  BOOL SetActivePage(CPropertyPage* page) { return SetActivePage(GetPageIndex(page)); }
  void SetTitle(LPCSTR text, UINT flags = 0);
  void SetFinishText(LPCSTR text);
  void SetWizardButtons(DWORD buttons);
  // Call it before the sheet opens: the template gets either tabs or wizard buttons, and later
  // code expects the ones that IsWizard suggests.
  void SetWizardMode() { m_psh.dwFlags |= PSH_WIZARD; }
  BOOL IsWizard() const { return (m_psh.dwFlags & PSH_WIZARD) != 0; }
  BOOL PressButton(int button);  // PSBTN_*
  CTabCtrl* GetTabControl() const;
  void SetPageModified(CPropertyPage* page, BOOL changed);

  // IDOK or IDCANCEL; as a wizard ID_WIZFINISH or IDCANCEL.
  INT_PTR DoModal() override;
  using CDialog::Create;
  // A given style replaces that of the template, but WS_VISIBLE is added in either case.
  BOOL Create(CWnd* parent = nullptr, DWORD style = 0xFFFFFFFF, DWORD exStyle = 0);

  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnCancel() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
  BOOL PreTranslateMessage(MSG* message) override;

  PROPSHEETHEADER m_psh;
  CString m_strCaption;

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  void BuildTemplate();
  bool ShowPage(int index);
  bool LeavePage();
  bool ApplyAll();
  void GoInWizard(LRESULT answer, int step);
  void Finish();
  void UpdateButtons();

  // Not owned. The order is that of the tabs and of the wizard's steps.
  std::vector<CPropertyPage*> pages_;
  int active_ = -1;
  // The page to open with; SetActivePage changes it while there is no window.
  int first_ = 0;
  BOOL stacked_ = TRUE;
  // Set by PSM_CANCELTOCLOSE.
  BOOL closeOnly_ = FALSE;
  // A member, because the dialog is opened through a pointer to it.
  platform::DialogTemplate sheet_;
  // Where pages lie in the sheet: dialog units after BuildTemplate, pixels after OnInitDialog.
  CRect pageArea_;
};
