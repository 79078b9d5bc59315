#pragma once

#include "suite/postview/module/mail_base_document.h"

class CMailWriteFrame;

// A message that is being written: one of the store, or a new one that isn't stored yet.
class CMailWriteDoc : public CMailBaseDocument {
  DECLARE_DYNCREATE(CMailWriteDoc)
 public:
  static constexpr DWORD none = 0xFFFFFFFF;

  // Before its frame is made. `temporary`: the draft was made for this window and goes with it
  // unless it is saved or sent.
  virtual void SetMessage(DWORD folder, DWORD message, BOOL temporary, BOOL focusHeader);
  // The message was stored under another number, or for the first time.
  void Rebind(DWORD folder, DWORD message);

  DWORD GetFolderID() const { return m_dwFolderID; }
  DWORD GetMessageID() const { return m_dwMessageID; }
  bool IsTemporary() const { return m_bTemporary; }
  bool FocusesHeader() const { return m_bFocusHeader; }

  // Each closes the window if the person agrees.
  BOOL CanChangeProfile() override { return CloseIfAllowed(); }
  BOOL CanExitApplication() override { return CloseIfAllowed(); }
  BOOL CanCloseFrame(CFrameWnd* frame) override;
  void LoadNewProfile(const char* profile) override;

 private:
  CMailWriteFrame* GetFrame();
  bool CloseIfAllowed();

  DWORD m_dwFolderID = none;
  DWORD m_dwMessageID = none;
  BOOL m_bTemporary = FALSE;
  BOOL m_bFocusHeader = TRUE;
};
