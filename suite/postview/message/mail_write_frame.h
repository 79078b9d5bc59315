#pragma once

#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postcore/store/message_info.h"
#include "suite/postview/attach/message_use.h"
#include "suite/postview/module/mail_message_frame.h"

class CMailWriteDoc;
class CMailWriteView;

// The window in which a message is written. What the person wrote is saved whenever he pauses, a
// letter with large files less often, and is lost only when he says so. The message that he saved
// himself stays as it is until he saves or sends again; it isn't sent while it is open here.
class CMailWriteFrame : public CMailMessageFrame, public CTempFileCreator {
  DECLARE_DYNCREATE(CMailWriteFrame)
 public:
  void AddAttachment(const CString& path);
  void AttachTempFile(const CString& path);  // which goes with the window

  BOOL CloseFrame() override;
  BOOL Shows(DWORD folder, DWORD message) const override;
  bool MayClose();  // asks about what isn't saved
  // Nobody may have been asked. What isn't saved goes to Drafts. False: it can't.
  bool KeepLetter();
  // Once the next profile is open, the windows that stayed enter it.
  void LeaveProfile();
  void EnterProfile();

 protected:
  CMailWriteFrame() = default;

  BOOL PreTranslateMessage(MSG* message) override;
  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  BOOL CreateToolBar(LPCREATESTRUCT description) override;
  void ActivateFrame(int command) override;
  void OnDestroy() override;
  void OnTimer(UINT_PTR timer) override;

  LRESULT OnHeaderLayout(WPARAM keepView, LPARAM height);
  void FocusBody() override;
  LRESULT OnSubjectChanged(WPARAM wParam, LPARAM lParam);
  LRESULT OnAttachmentAdded(WPARAM wParam, LPARAM lParam);
  LRESULT OnAttachmentRemoved(WPARAM wParam, LPARAM lParam);
  LRESULT OnFileDropped(WPARAM wParam, LPARAM path);

  void OnSend();
  void OnCheckSpelling();
  void OnShowAddressBook();
  void OnUpdateShowAddressBook(CCmdUI* item);
  void OnAttachFile();
  void OnSave() { static_cast<void>(Save(TRUE)); }  // which tells the person of a failure
  void OnSaveAs();
  void OnPrint();
  void OnCut();
  void OnCopy();
  void OnPaste();
  void OnSelectAll();
  void OnFind();
  void OnUpdateAlways(CCmdUI* item) { item->Enable(); }
  void OnUpdateCut(CCmdUI* item);
  void OnUpdateCopy(CCmdUI* item);
  void OnUpdatePaste(CCmdUI* item);
  void OnUpdateSelectAll(CCmdUI* item);
  void OnUpdateFind(CCmdUI* item);
  DECLARE_MESSAGE_MAP()

 private:
  CMailWriteDoc* GetWriteDoc() const;
  CMailWriteView* GetWriteView() const;

  bool LoadMessage();
  void ShowTitle();
  bool IsChanged() const;
  void SetChanged(BOOL changed);

  void StartSaveTimer();
  void SaveAtPause();
  void GoOn();  // the person hasn't closed it after all
  // True: the message is in the store as it stands here.
  [[nodiscard]] bool Save(BOOL byPerson);
  [[nodiscard]] bool SaveIn(DWORD folder, BOOL byPerson);
  bool IsUnsaved() const { return IsChanged() || m_bUnsavedByPerson; }
  // `resolve`: names become persons, and the person may break off.
  bool CollectHeader(CMessageInfo& header, BOOL resolve);
  // In place of the copy that is stored of it or, by the person, of all that is.
  [[nodiscard]] bool Store(CMessageInfo& header, DWORD folder, BOOL byPerson);
  bool IsSaved(DWORD folder, DWORD message) const {
    return m_dwSavedFolderID == folder && m_dwSavedMessageID == message;
  }
  void DeleteCopy();
  CString DescribeLetter() const;  // below a question about it

  bool ConfirmSending(const CMessageInfo& header);
  bool ConfirmSpelling();
  void StartSending();
  bool BodyHasFocus() const;

  // Of the message as it was stored at first: the strip shows its attachments, which live as long
  // as it is open, whatever becomes of it in the store.
  CMessageUse m_use;
  CString m_strAnswerHeaders;  // see CMessageInfo
  HACCEL m_hKeys;
  // What the person has saved himself, or none. What is stored beside it is a copy that goes when
  // he throws his changes away.
  DWORD m_dwSavedFolderID = none;
  DWORD m_dwSavedMessageID = none;
  BOOL m_bUnsavedByPerson = FALSE;  // the copy has changes that he didn't save
  BOOL m_bAttachmentsChanged = FALSE;
  BOOL m_bSent = FALSE;
  BOOL m_bMayClose = FALSE;    // he was asked, and hasn't gone on since
  BOOL m_bThrownAway = FALSE;  // by him: the copy goes with the window
  BOOL m_bBusy = FALSE;        // saving or sending: no second one meanwhile
  DWORD m_dwSaved = 0;         // the tick count when that was last due
  DWORD m_dwWritten = 0;       // the same when the first key was pressed since
  DWORD m_dwRest = 0;          // until it may be due again, in milliseconds
};
