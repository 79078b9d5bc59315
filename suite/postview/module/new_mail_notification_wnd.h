// Tells the person about new mail, also while no mail window is open: a sound, an icon in the
// notification area and a button of the shell. It also asks for passwords that a mail server has
// refused, and keeps those that were right. Never seen; there is one while the component is in use.
#pragma once

#include <array>

#include "platform/windows/framework/framework.h"
#include "suite/postcore/transfer/communication_status.h"

class CNewMailNotificationWnd : public CWnd {
 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnTimer(UINT_PTR id) override;
  LRESULT OnNewMail(WPARAM, LPARAM) { return Announce(FALSE); }
  LRESULT OnNewMailAvailable(WPARAM, LPARAM) { return Announce(TRUE); }
  LRESULT OnNoNewMail(WPARAM wParam, LPARAM lParam);
  LRESULT OnFolderCounts(WPARAM wParam, LPARAM folder);
  LRESULT OnCommunicationState(WPARAM wParam, LPARAM lParam);
  LRESULT OnAskPassword(WPARAM wParam, LPARAM texts);
  LRESULT OnTrayIcon(WPARAM icon, LPARAM mouse);
  DECLARE_MESSAGE_MAP()

 private:
  LRESULT Announce(BOOL onServer);
  void SetState(BOOL shown, BOOL onServer);
  void PlayNewMailSound();
  void ShowIcon();
  void RemoveIcon();
  static void KeepPassword(const TReceiveServerResult& result);

  BOOL m_bShown = FALSE;     // what the shell was told last
  BOOL m_bOnServer = FALSE;  // the mail isn't fetched yet
  BOOL m_bSoundQuiet = FALSE;
  BOOL m_bIconQuiet = FALSE;
  BOOL m_bIconPresent = FALSE;
  std::array<DWORD, 1024> m_unread{};  // by folder, as heard last
};
