#pragma once

#include "suite/postprefs/mail_tabs.h"
#include "suite/prefskit/program_list.h"

// The mail client, periodic checks, sounds and what is asked before. All other pages are for the
// suite's own client only.
class CMailGeneralPage : public CMailPage {
 public:
  CMailGeneralPage() : CMailPage(IDD_GENERAL) {}

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void Show(const CMail& mail) override;
  BOOL Take(CMail& mail) override;

  void UpdateControls();
  void OnBrowseClient();
  void OnBrowseSound();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  bool HasValidClient();
  bool HasValidSound();
  bool HasValidMinutes();

  CProgramList m_clients;
};
