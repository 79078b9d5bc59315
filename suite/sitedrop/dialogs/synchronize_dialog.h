// How two folders are to be made alike.
#pragma once

#include "suite/sitedrop/transfer/synchronisation.h"
#include "suite/skinframe/skinframe.h"

// Begins with the answers that the profile keeps, and keeps new ones at OK.
class CSynchronizeDlg : public CEDialog {
 public:
  CSynchronizeDlg(const CString& localFolder, const CString& remoteFolder, CWnd* owner);
  const SynchChoices& GetChoices() const { return m_choices; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnChange();
  DECLARE_MESSAGE_MAP()

 private:
  void ReadControls();

  CString m_strLocal;
  CString m_strRemote;
  SynchChoices m_choices;
  CFont m_fontBold;
};
