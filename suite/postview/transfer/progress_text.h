// What the mailbox says about a transfer.
#pragma once

#include "suite/postcore/transfer/communication_status.h"

// While one runs. `moves`: the numbers change without further notice.
CString getProgressText(const TCommunicationProgress& progress, BOOL& moves);

struct TTransferSummary {
  CString m_strText;
  BOOL m_bHasResults;  // worth a look at the details
};
TTransferSummary summarizeTransfer(const TLastCommunicationStatus& status);
