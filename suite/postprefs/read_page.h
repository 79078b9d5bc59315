#pragma once

#include "suite/postprefs/plain_text_font.h"

// What becomes of mail on the server and after it was read.
class CMailReadPage : public CMailPage {
 public:
  CMailReadPage() : CMailPage(IDD_READ) {}

 protected:
  BOOL OnInitDialog() override;
  void DoDataExchange(CDataExchange* exchange) override;
  void Show(const CMail& mail) override;
  BOOL Take(CMail& mail) override;

  void UpdateControls();
  void OnRemoveRead();
  void OnRemoveFromServer();
  void OnAttachmentFilters();
  void OnChangeFont();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  void ExchangeNumber(CDataExchange* exchange, int field, int& number, int most);

  int m_nRemoveDays = 0;
  int m_nMarkSeconds = 0;
  BOOL m_bWarned = FALSE;  // that all servers are affected
  CPlainTextFont m_font;
};
