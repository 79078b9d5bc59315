// What the last transfer did, server by server.
#pragma once

#include <vector>

#include "suite/postcore/transfer/communication_status.h"
#include "suite/skinframe/skinframe.h"

class CCommunicationStatusDlg : public CEDialog {
 public:
  CCommunicationStatusDlg(const TLastCommunicationStatus& status, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnReceiveLarge();
  void OnGoToSupport();
  DECLARE_MESSAGE_MAP()

 private:
  bool PrimaryServerFailed() const;

  const TLastCommunicationStatus m_status;
};

// The lines of its list.
std::vector<CString> describeTransfer(const TLastCommunicationStatus& status, BOOL suggestSupport);
