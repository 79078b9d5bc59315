// The clip that goes with a wizard's page, with a play bar in the place of one of the dialog's
// controls.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/basekit/media.h"
#include "suite/installdata/script_entries.h"

class EXPORTED CNarration {
 public:
  static constexpr UINT_PTR timer = 100;  // the dialog hands it on to OnTimer

  // The bar's buttons follow the control `tabOrderId`.
  void Init(CWnd* dialog, UINT playBarId, UINT tabOrderId);
  // Unless it was played, it begins by itself where the user wants that.
  void Play(const CMediaEntry& clip, bool wasPlayed);
  void Stop();
  void Close();

  void OnTimer();
  // A click on the bar also says whether later clips begin by themselves. False: not its button.
  bool OnCommand(HWND sender);

 private:
  CWnd* m_pDialog = nullptr;
  UINT m_nPlayBarID = 0;
  UINT m_nTabOrderID = 0;
  std::unique_ptr<CMedia> m_pMedia;
  HWND m_hwndPlay;
  HWND m_hwndStop;
};
