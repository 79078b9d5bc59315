#pragma once

#include "suite/skinframe/skinframe.h"

// Why a call to the registration server failed: IDRETRY or IDCANCEL.
class CDialErrorDlg : public CEDialog {
 public:
  // `offersModem`: with a button for the modem's settings.
  CDialErrorDlg(const CString& text, DWORD helpId, const CString& helpFile, bool offersModem,
                CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

 private:
  void CutAtLine();

  const CString m_strText;
  const bool m_bOffersModem;
};
