#pragma once

#include "suite/postprefs/mail_server.h"
#include "suite/skinframe/skinframe.h"

// Asks for all that a mail account needs.
class CMailServerDlg : public CEDialog {
 public:
  // Without a server: for a new one.
  explicit CMailServerDlg(CWnd* parent, const CMailServer* server = nullptr);

  const CMailServer& GetServer() const { return m_server; }  // as the user has left it

 protected:
  BOOL OnInitDialog() override;
  void DoDataExchange(CDataExchange* exchange) override;
  void OnOK() override;
  void OnFieldChanged();
  DECLARE_MESSAGE_MAP()

 private:
  BOOL IsComplete() const;

  const bool m_bNew;
  CMailServer m_server;
  BOOL m_bChanged = FALSE;
  int m_nInPort;
  int m_nOutPort;
};
