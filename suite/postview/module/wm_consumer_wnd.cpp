#include "suite/postview/module/wm_consumer_wnd.h"

#include "suite/postview/module/mail_client.h"

BEGIN_MESSAGE_MAP(CWmConsumerWnd, CWnd)
ON_MESSAGE(WM_MAIL_CONSUME, &CWmConsumerWnd::OnConsume)
END_MESSAGE_MAP()

void CWmConsumerWnd::AttachToEngine() {
  GetMailEngine().SetWmConsumer(m_hWnd, WM_MAIL_CONSUME);
  GetMailEngine().SetProducerBurstRate(100);
}
void CWmConsumerWnd::DetachFromEngine() { GetMailEngine().SetWmConsumer(HWND(), 0); }

LRESULT CWmConsumerWnd::OnConsume(WPARAM, LPARAM) {
  GetMailEngine().ConsumeMessages();
  return 0;
}
