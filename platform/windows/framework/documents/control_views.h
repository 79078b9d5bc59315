// Views that are one control.
#pragma once

#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/documents/view.h"

// Base for views whose window is itself a control. The class name and style given to the
// constructor are used later, when PreCreateWindow runs.
class CCtrlView : public CView {
  DECLARE_DYNCREATE(CCtrlView)
 public:
  // The defaults make this a default constructor too, which DECLARE_DYNCREATE needs.
  CCtrlView(LPCSTR className = nullptr, DWORD style = WS_CHILD | WS_VISIBLE)
      : m_strClass(className), m_dwDefaultStyle(style) {}
  BOOL PreCreateWindow(CREATESTRUCT& description) override;

 protected:
  void OnDraw(CDC*) override {}  // the control paints itself
  // Default passes the paint message on to the control's own window procedure.
  void OnPaint() override { Default(); }
  // The control's own class, naming this window without owning it.
  template <class Control>
  Control& control(Control& named) const {
    // The handle is copied afresh at each call, so the wrapper follows the view's window. A
    // reference obtained before the window was created holds an outdated handle until the getter
    // is called again.
    named.m_hWnd = m_hWnd;
    return named;
  }
  DECLARE_MESSAGE_MAP()

  CString m_strClass;
  DWORD m_dwDefaultStyle;
};

class CEditView : public CCtrlView {
  DECLARE_DYNCREATE(CEditView)
 public:
  CEditView();
  CEdit& GetEditCtrl() const { return control(control_); }
  void DeleteContents() { SetWindowText(""); }
  void Serialize(CArchive& archive) override;  // the text alone, as a text file holds it
  BOOL FindText(LPCSTR text, BOOL next = TRUE, BOOL matchCase = TRUE);

 protected:
  BOOL OnEditChange();
  void OnUpdateNeedSel(CCmdUI* item);
  void OnUpdateNeedClip(CCmdUI* item);
  void OnUpdateNeedText(CCmdUI* item);
  void OnUpdateEditUndo(CCmdUI* item);
  void OnEditClear() { GetEditCtrl().Clear(); }
  void OnEditCopy() { GetEditCtrl().Copy(); }
  void OnEditCut() { GetEditCtrl().Cut(); }
  void OnEditPaste() { GetEditCtrl().Paste(); }
  void OnEditUndo() { GetEditCtrl().Undo(); }
  // For an edit control, 0 to -1 means the whole text.
  void OnEditSelectAll() { GetEditCtrl().SetSel(0, -1); }
  DECLARE_MESSAGE_MAP()

 private:
  // Mutable because the const getter writes the current handle into it.
  mutable CEdit control_;
};

class CListView : public CCtrlView {
  DECLARE_DYNCREATE(CListView)
 public:
  // Without a style argument the default is just WS_CHILD | WS_VISIBLE.
  CListView() : CCtrlView(WC_LISTVIEW) {}
  CListCtrl& GetListCtrl() const { return control(control_); }

 private:
  mutable CListCtrl control_;
};

class CTreeView : public CCtrlView {
  DECLARE_DYNCREATE(CTreeView)
 public:
  CTreeView() : CCtrlView(WC_TREEVIEW) {}
  CTreeCtrl& GetTreeCtrl() const { return control(control_); }

 private:
  mutable CTreeCtrl control_;
};
