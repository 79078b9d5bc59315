// The lines above a previewed message: who wrote it to whom, about what, and a button for its
// attachments.
#pragma once

#include <vector>

#include "suite/postcore/attachment_info.h"
#include "suite/postcore/message_info.h"
#include "suite/postview/attach/message_use.h"

class CPreviewPaneHeaderBar : public CWnd {
 public:
  static constexpr UINT id = 7026;

  CPreviewPaneHeaderBar();

  BOOL Create(CWnd* parent);
  int GetHeight() const { return m_nHeight; }

  void ShowHeader(const CMessageInfo& message);
  void ClearHeader();
  int GetAttachmentCount() const;
  void SaveAllAttachments();

 protected:
  void OnSize(UINT kind, int width, int height) override;
  void OnPaint() override;
  BOOL OnEraseBkgnd(CDC* context) override;
  void OnAttachments();
  void OnOpenAttachment(UINT command);
  DECLARE_MESSAGE_MAP()

 private:
  void LayOutButton();
  void DrawLine(CDC& context, const CRect& line, std::initializer_list<std::pair<UINT, CString>>);
  BOOL CollectAttachments();

  CFont m_font;
  CFont m_boldFont;
  int m_nHeight = 0;
  int m_nLineHeight = 0;
  CButton m_button;
  CString m_strFrom;
  CString m_strTo;
  CString m_strSubject;
  DWORD m_dwFolderID = 0xFFFFFFFF;
  DWORD m_dwMessageID = 0xFFFFFFFF;
  // The attachments belong to the opened message, which stays open until the chosen command ran.
  CMessageUse m_use;
  std::vector<CAttachmentInfo*> m_attachments;
};
