#pragma once

#include "suite/postprefs/plain_text_font.h"

// The sender's name and signature, and what is done before mail goes out.
class CMailSendPage : public CMailPage {
 public:
  CMailSendPage() : CMailPage(IDD_SEND) {}

 protected:
  BOOL OnInitDialog() override;
  void Show(const CMail& mail) override;
  BOOL Take(CMail& mail) override;

  void OnChangeFont();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  CPlainTextFont m_font;
};
