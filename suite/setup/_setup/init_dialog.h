// Asks what to do when this version is installed already and the medium brings bonus software.
#pragma once

#include "suite/basekit/media.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/skinframe.h"

// DoModal gives 1 when the installation goes on.
class CInitDlg : public CEDialog {
 public:
  explicit CInitDlg(const CString& medium);

  static CString BonusInstaller(const CString& medium);

 protected:
  BOOL OnInitDialog() override;
  void OnTimer(UINT_PTR timer) override;
  void OnOK() override;
  void OnCancel() override;

 private:
  const CString m_strMedium;
  CString m_strSound;
  CMedia m_media;
};
