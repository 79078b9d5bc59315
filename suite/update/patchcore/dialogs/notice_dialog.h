// Library-internal: says what a worker does at the moment.
#pragma once

#include "suite/update/patchcore/dialogs/worker_dialog.h"

class CNoticeDlg : public CWorkerDlg {
 public:
  CNoticeDlg(HWND owner, UINT textId);
};
