#include "suite/skinframe/controls/progress_bar.h"

#include "suite/skinframe/controls/button.h"
#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/theme/theme_data.h"

BEGIN_MESSAGE_MAP(CCustomProgressCtrl, CProgressCtrl)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL CCustomProgressCtrl::OnEraseBkgnd(CDC* dc) {
  const CEDlgFrame* const frame = CEButton::GetskinframeData()->GetDlgFrame();
  if (!frame) return CProgressCtrl::OnEraseBkgnd(dc);
  CRect client;
  GetClientRect(&client);
  dc->FillRect(&client, frame->GetFaceBrush());
  return TRUE;
}
