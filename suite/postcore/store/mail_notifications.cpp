#include "suite/postcore/store/mail_notifications.h"

#include <algorithm>

CWmProducer::~CWmProducer() {
  while (!m_lstMessages.IsEmpty()) Discard(m_lstMessages.RemoveHead());
}

// Frees what the window would have freed.
void CWmProducer::Discard(const TWmMessage& message) {
  if (message.m_uMessage >= WM_MAIL_INSERT_MESSAGE &&
      message.m_uMessage <= WM_MAIL_MESSAGE_READ_STATE_CHANGED) {
    delete reinterpret_cast<TMessageKey*>(message.m_lParam);
  }
}

void CWmProducer::WakeConsumer() {
  if (m_hConsumer) PostMessage(m_hConsumer, m_uConsumeMessage, 0, 0);
}

TWmMessage CWmProducer::RemoveAt(POSITION position) {
  const TWmMessage message = m_lstMessages.GetAt(position);
  m_lstMessages.RemoveAt(position);
  m_nInserted -= message.m_uMessage == WM_MAIL_INSERT_MESSAGE;
  return message;
}

void CWmProducer::SetWmConsumer(HWND window, UINT message) {
  const CSingleLock lock(&m_lock, TRUE);
  m_hConsumer = window;
  m_uConsumeMessage = message;
  if (!m_lstMessages.IsEmpty()) WakeConsumer();
}

void CWmProducer::SetProducerBurstRate(UINT rate) {
  const CSingleLock lock(&m_lock, TRUE);
  m_uBurstRate = std::max(rate, 1u);
}

void CWmProducer::ProduceMessage(HWND target, UINT message, WPARAM wParam, LPARAM lParam) {
  const CSingleLock lock(&m_lock, TRUE);
  m_lstMessages.AddTail({target, message, wParam, lParam});
  m_nInserted += message == WM_MAIL_INSERT_MESSAGE;
  if (m_lstMessages.GetCount() == 1) WakeConsumer();
}

void CWmProducer::ConsumeMessages() {
  const CSingleLock lock(&m_lock, TRUE);
  for (UINT left = m_uBurstRate; left > 0 && !m_lstMessages.IsEmpty(); --left) {
    const TWmMessage next = RemoveAt(m_lstMessages.GetHeadPosition());
    if (!PostMessage(next.m_hWnd, next.m_uMessage, next.m_wParam, next.m_lParam)) Discard(next);
  }
  if (!m_lstMessages.IsEmpty()) WakeConsumer();
}

BOOL CWmProducer::CancelMessage(HWND target, UINT message, const TMessageKey& key) {
  const CSingleLock lock(&m_lock, TRUE);
  if (message == WM_MAIL_INSERT_MESSAGE && m_nInserted == 0) return FALSE;
  for (POSITION position = m_lstMessages.GetHeadPosition(); position;) {
    const POSITION current = position;
    const TWmMessage& entry = m_lstMessages.GetNext(position);
    if (entry.m_hWnd != target || entry.m_uMessage != message) continue;
    const auto* const other = reinterpret_cast<const TMessageKey*>(entry.m_lParam);
    if (other->m_dwFolderID != key.m_dwFolderID || other->m_dwMessageID != key.m_dwMessageID)
      continue;
    Discard(RemoveAt(current));
    return TRUE;
  }
  return FALSE;
}

void CWmProducer::CancelMessages(LPARAM lParam) {
  const CSingleLock lock(&m_lock, TRUE);
  for (POSITION position = m_lstMessages.GetHeadPosition(); position;) {
    const POSITION current = position;
    if (m_lstMessages.GetNext(position).m_lParam == lParam) RemoveAt(current);
  }
}
