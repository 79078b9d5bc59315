// The strip with the attachments at the lower edge of a message's window.
#pragma once

#include "suite/postview/attach/attach_list_ctrl.h"

// Wraps one attachment list in a child window. The public methods that deal with attachments hand
// their calls straight to the list, which keeps the rows and the records behind them, so this
// class holds no second copy that could differ. The list sends its parent a window message when
// the person adds or removes a row.
class CAttachCtrl : public CWnd {
 public:
  static constexpr UINT id = 7009;

  bool Create(CWnd* parent, UINT childID = id);  // hidden
  static int GetHeight() { return 60; }

  void SetReadOnly(BOOL readOnly) { m_list.SetReadOnly(readOnly); }
  void AddFile(const CString& path) { m_list.AddFile(path); }
  void AddAttachments(const CAttachmentList& attachments) { m_list.AddAttachments(attachments); }
  // Without a window the list can't be asked for its rows, so the count is 0 until it has been
  // created.
  int GetCount() const { return m_list.m_hWnd ? m_list.GetItemCount() : 0; }
  void GetAttachments(CAttachmentList& attachments) const { m_list.GetAttachments(attachments); }
  void RemoveAll() { m_list.RemoveAll(); }
  void SelectAll() { m_list.SelectAll(); }
  void AddFiles() { m_list.AddFiles(); }
  void SaveAll() { m_list.SaveAll(); }
  bool HasFocus() const;

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  void OnSetFocus(CWnd* before) override;
  void OnPaint() override;
  LRESULT OnAdded(WPARAM wParam, LPARAM lParam);
  LRESULT OnRemoved(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  CAttachListCtrl m_list;
};
