#include "suite/postview/module/wm_consumer_wnd.h"

#include "suite/postview/module/mail_client.h"

static constexpr UINT_PTR turnTimer = 1;  // timers come last

BEGIN_MESSAGE_MAP(CWmConsumerWnd, CWnd)
ON_WM_TIMER()
ON_MESSAGE(WM_MAIL_CONSUME, &CWmConsumerWnd::OnConsume)
END_MESSAGE_MAP()

void CWmConsumerWnd::AttachToEngine() {
  GetMailEngine().SetWmConsumer(m_hWnd, WM_MAIL_CONSUME);
  GetMailEngine().SetProducerBurstRate(100);
}
void CWmConsumerWnd::DetachFromEngine() { GetMailEngine().SetWmConsumer(HWND(), 0); }

LRESULT CWmConsumerWnd::OnConsume(WPARAM, LPARAM) {
  constexpr int mostTurns = 3;
  const BOOL areOthersWaiting = HIWORD(GetQueueStatus(QS_INPUT | QS_PAINT)) != 0;
  m_nTurns = areOthersWaiting ? m_nTurns + 1 : 0;
  if (m_nTurns <= mostTurns)
    GetMailEngine().ConsumeMessages();
  else
    SetTimer(turnTimer, 1, nullptr);
  return 0;
}

void CWmConsumerWnd::OnTimer(UINT_PTR timer) {
  KillTimer(timer);
  m_nTurns = 0;
  GetMailEngine().ConsumeMessages();
}
