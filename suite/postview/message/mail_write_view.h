// The body of a message that is being written, as a page or as plain text.
#pragma once

#include "suite/postview/message/format_bar.h"
#include "suite/postview/message/html_body_editor.h"
#include "suite/postview/message/mail_body_rich_edit_ctrl.h"
#include "suite/postview/spell/spell_check_page.h"
#include "suite/postview/spell/spell_check_source.h"

class CMailWriteView : public CView, public CSpellCheckSource {
  DECLARE_DYNCREATE(CMailWriteView)
 public:
  // False: no editor could be made or the body can't be shown.
  bool SetBody(BOOL html, const CString& body, const CString& pictureFolder);
  // What the page shows from the web goes with the message, as far as it comes quickly.
  void TakeWebPictures() {
    if (m_bHTML) m_page.TakeWebPictures();
  }
  // One of the two, the other is empty. False: what was written isn't known.
  bool GetBody(CString& text, CString& html);
  CString GetPictureFolder();  // empty for plain text
  DWORD GetPicturesSizeInKB(const CString& html) const {
    return m_bHTML ? m_page.GetPicturesSizeInKB(html) : 0;
  }
  bool IsEmpty();

  bool IsChanged() const;
  void SetChanged(BOOL changed);
  void ApplyFont();  // of plain text, after the settings were changed

  // Those that were pasted; the person is told of others when they are inserted.
  bool ConfirmPictures();
  // 1: all of it was checked; `report` tells the person how it went.
  bool CheckSpelling(BOOL report);

  void FocusBody();
  bool HasFocus() const;
  bool CanCut() const;
  void Cut();
  bool CanCopy() const;
  void Copy();
  BOOL CanPaste() const;
  void Paste();
  bool CanSelectAll() const { return true; }
  void SelectAll();
  void Find();

  // --- CSpellCheckSource
  void BeginCheck() override { m_bTextGiven = FALSE; }
  CWnd* GetNextTextWindow() override;
  void EndCheck() override;
  int GetSourceKind() override { return m_bHTML ? pageSource : textSource; }
  CSpellCheckPage* GetCheckedPage() override { return m_pCheckedPage.get(); }

 protected:
  CMailWriteView() : m_formatBar(m_page) {}

  void OnDraw(CDC*) override {}
  BOOL PreTranslateMessage(MSG* message) override;
  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  void OnSetFocus(CWnd* before) override;
  BOOL OnEraseBkgnd(CDC* context) override;
  void OnDropFiles(HDROP files) override;
  void OnDisplayChanged();
  void OnPageGone();
  LRESULT OnFocusHeader(WPARAM wParam, LPARAM lParam);

  void OnFormat(UINT command);
  void OnUpdateFormat(CCmdUI* item);
  void OnColor();
  void OnInsertLink();
  void OnInsertPicture();
  void OnInsertLine();
  void OnWriteHTML() { SwitchFormat(TRUE); }
  void OnWritePlainText() { SwitchFormat(FALSE); }
  void OnUpdatePageCommand(CCmdUI* item) { item->Enable(m_bHTML); }
  void OnUpdateHTML(CCmdUI* item) { item->SetRadio(m_bHTML); }
  void OnUpdatePlainText(CCmdUI* item) { item->SetRadio(!m_bHTML); }
  void OnUndo();
  void OnRedo();
  void OnUpdateUndo(CCmdUI* item);
  void OnUpdateRedo(CCmdUI* item);
  DECLARE_MESSAGE_MAP()
  DECLARE_EVENTSINK_MAP()

 private:
  bool UseEditor(BOOL html);  // makes it at its first use
  CWnd& GetEditor() { return m_bHTML ? static_cast<CWnd&>(m_page) : m_text; }
  void LayOut();
  bool HasLargePictures();  // True only once
  void WarnOfPictures();
  void SwitchFormat(BOOL html);
  CString GetTextBeforeCaret() const;
  bool CanUndoChange() const;  // one that was made in the present format
  bool CanReturnToFormat() const { return m_bFormerKept && !CanUndoChange(); }
  void ReturnToFormat();

  BOOL m_bHTML = FALSE;
  BOOL m_bFormerKept = FALSE;  // the other editor has the body as it was before the format changed
  CHtmlBodyEditor m_page;
  CFormatBar m_formatBar;
  CMailBodyRichEditCtrl m_text;
  BOOL m_bFormatChanged = FALSE;
  BOOL m_bWarnedOfPictures = FALSE;
  CString m_strFind;
  BOOL m_bTextGiven = FALSE;  // to the spelling check
  std::unique_ptr<CSpellCheckPage> m_pCheckedPage;
};
