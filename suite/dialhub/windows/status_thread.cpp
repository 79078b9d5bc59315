#include "suite/dialhub/windows/status_thread.h"

#include "platform/desktop/objects.h"
#include "suite/dialhub/dialing/dialer.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/windows/status_dialog.h"

CStatusThread::CStatusThread(COHDialer& dialer)
    : m_dialer(dialer), m_ready(CreateEvent(nullptr, TRUE, FALSE, nullptr)) {
  m_bAutoDelete = FALSE;
}

CStatusThread::~CStatusThread() { CloseHandle(m_ready); }

bool CStatusThread::WaitForWindow() {
  WaitForSingleObject(m_ready, INFINITE);
  return m_window != 0;
}

BOOL CStatusThread::InitInstance() {
  m_dialog = std::make_unique<CStatusDialog>(m_dialer);
  const BOOL isMade = m_dialog->Create(IDD_STATUS, CWnd::GetDesktopWindow());
  if (isMade) {
    m_window = m_dialog->m_hWnd.number();
    m_pMainWnd = m_dialog.get();
  }
  SetEvent(m_ready);
  return isMade;
}

int CStatusThread::ExitInstance() {
  m_pMainWnd = nullptr;
  m_dialog.reset();
  const int result = CWinThread::ExitInstance();
  m_dialer.ThreadEnds();
  return result;
}
