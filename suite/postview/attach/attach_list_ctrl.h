// The attachments of a message that is read or written.
#pragma once

#include "suite/postview/attach/attachment_files.h"

// To the strip's parent.
inline constexpr UINT WM_ATTACHMENT_ADDED = 13528;  // by the file dialog
inline constexpr UINT WM_ATTACHMENT_REMOVED = 13529;

// Not a folder, nor what another program keeps to itself.
bool canBeAttached(const CString& path);

// What takes long to send, in kilobytes, and what the person is told then unless he wants to hear
// no more of it.
inline constexpr DWORD largeSize = 500;
void warnOfSize(CWnd* owner, const CString& text);

class CAttachListCtrl : public CListCtrl {
 public:
  static constexpr UINT id = 7005;

  CAttachListCtrl();
  ~CAttachListCtrl() override;

  void SetReadOnly(BOOL readOnly);
  bool IsReadOnly() const { return m_bReadOnly; }

  void AddFile(const CString& path);
  void AddAttachments(const CAttachmentList& attachments);  // they stay an opened message's
  void GetAttachments(CAttachmentList& attachments) const;
  void RemoveAll();
  void SelectAll();

  void AddFiles();  // that the person chooses
  void SaveAll();

 protected:
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnContextMenu(CWnd* window, CPoint point) override;
  void OnDropFiles(HDROP files) override;
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  void OnKey(NMHDR* notice, LRESULT* result);
  void OnOpen();
  void OnSaveAs();
  void OnRemove();
  DECLARE_MESSAGE_MAP()

 private:
  void AddRow(CAttachmentInfo* attachment);
  void FitColumns();
  CAttachmentInfo* AttachmentAt(int row) const;
  CChosenAttachments GetChosen(BOOL all) const;
  void DeleteRow(int row);
  void Tell(UINT message);

  CImageList m_images;
  BOOL m_bReadOnly = TRUE;
  DWORD m_dwTotalKB = 0;  // of the rows
  BOOL m_bWarnedOfSize = FALSE;
  CString m_strAddFolder;
  CString m_strSaveFolder;
  std::vector<std::unique_ptr<CAttachmentInfo>> m_owned;  // those that were added as files
};
