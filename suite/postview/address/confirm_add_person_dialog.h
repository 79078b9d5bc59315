// Asks whether somebody belongs into the address book.
#pragma once

#include "suite/postcore/messages/message_mgr.h"
#include "suite/postview/address/edit_person_dialog.h"

class CConfirmAddPersonDlg : public CPersonEntryDlg {
 public:
  CConfirmAddPersonDlg(const CString& name, const CString& address, BOOL moreFollow, CWnd* parent);

  bool IsLastTime() const { return m_bLastTime; }  // "Don't show this again"

 protected:
  BOOL OnInitDialog() override;
  BOOL PreTranslateMessage(MSG* message) override;
  void OnClose() override;
  void OnDestroy() override;
  void OnYes() { EndWith(IDYES); }
  void OnYesToAll();
  void OnNo() { EndDialog(IDNO); }
  DECLARE_MESSAGE_MAP()

 private:
  void EndWith(int answer);

  const BOOL m_bMoreFollow;
  BOOL m_bLastTime = FALSE;
};

// The engine calls it too, on any thread. The person may correct name and address.
UserResponseType confirmAddPerson(CString& name, CString& address, int moreFollow);
