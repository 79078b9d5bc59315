// The document of the MailBox window. It has no data of its own: it passes on to the window what
// the shell asks and tells.
#pragma once

#include "suite/postview/module/mail_base_document.h"

class CMailboxFrame;

class CMailboxDoc : public CMailBaseDocument {
  DECLARE_DYNCREATE(CMailboxDoc)
 public:
  void OnCloseDocument() override;
  void LoadNewProfile(const char* profile) override;
  BOOL CanExitApplication() override { return CloseIfAllowed(); }
  BOOL CanChangeProfile() override { return CloseIfAllowed(); }
  void ConnectionEstablished() override;
  void OnSettingsChanged();
  void AskNothing();  // when it closes

 protected:
  CMailboxDoc() = default;
  void OnSaveAs();
  void OnUpdateSaveAs(CCmdUI* item);
  DECLARE_MESSAGE_MAP()

 private:
  CMailboxFrame* GetMailboxFrame();  // null without views
  bool CloseIfAllowed();
};

// What the window's template asks for; the window's own panes do the work.
class CMailboxView : public CBaseView {
  DECLARE_DYNCREATE(CMailboxView)
 protected:
  CMailboxView() = default;
  void OnInitialUpdate() override;
};
