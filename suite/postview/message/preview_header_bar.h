// The lines above a previewed message: who wrote it to whom, about what, and a button for its
// attachments.
#pragma once

#include <vector>

#include "suite/postcore/messages/attachment_info.h"
#include "suite/postcore/store/message_info.h"
#include "suite/postview/attach/message_use.h"
#include "suite/skinframe/skinframe.h"

class CPreviewPaneHeaderBar : public CWnd {
 public:
  static constexpr UINT id = 7026;
  static constexpr UINT buttonID = 7028;

  CPreviewPaneHeaderBar();

  bool Create(CWnd* parent);
  int GetHeight() const { return m_nHeight; }

  void ShowHeader(const CMessageInfo& message);
  void ClearHeader();
  int GetAttachmentCount() const;
  void SaveAllAttachments();

 protected:
  BOOL PreTranslateMessage(MSG* message) override;
  void OnSize(UINT kind, int width, int height) override;
  void OnPaint() override;
  BOOL OnEraseBkgnd(CDC* context) override;
  void OnAttachments();
  void OnOpenAttachment(UINT command);
  DECLARE_MESSAGE_MAP()

 private:
  static constexpr DWORD noMessage = 0xFFFFFFFF;
  struct TField {
    UINT m_nLabelID;
    CString m_strText;
  };

  void DrawFields(CDC& context, CRect line, std::initializer_list<TField> fields);
  bool CollectAttachments();

  CFont m_font;
  CFont m_boldFont;
  int m_nHeight = 0;
  int m_nLineHeight = 0;
  CButton m_button;
  CToolTipCtrl m_tip;  // anybody can call himself a bank: the sender's address
  TAddress m_from;
  CString m_strTo;
  CString m_strSubject;
  DWORD m_dwFolderID = 0xFFFFFFFF;
  DWORD m_dwMessageID = noMessage;
  // The attachments belong to the opened message, which stays open until the chosen command ran.
  CMessageUse m_use;
  std::vector<CAttachmentInfo*> m_attachments;
};
