#include "suite/skinframe/controls/progress_bitmap.h"

BEGIN_MESSAGE_MAP(CProgressBitmap, CStatic)
ON_WM_PAINT()
END_MESSAGE_MAP()

CProgressBitmap::CProgressBitmap(int steps, UINT fullId, UINT emptyId) : m_nSteps(steps) {
  Load(fullId, emptyId);
}

bool CProgressBitmap::Load(const char* fullPath, const char* emptyPath) {
  return Measure(m_full.Load(fullPath) && m_empty.Load(emptyPath));
}

bool CProgressBitmap::Load(UINT fullId, UINT emptyId) {
  return Measure(m_full.Load(fullId) && m_empty.Load(emptyId));
}

bool CProgressBitmap::Measure(BOOL loaded) {
  if (!loaded) {
    m_full.DeleteObject();
    m_empty.DeleteObject();
    return false;
  }
  m_nWidth = m_full.GetWidth();
  m_nHeight = m_full.GetHeight();
  SetSteps(m_nSteps);
  return true;
}

void CProgressBitmap::SetSteps(int steps) {
  m_nSteps = std::max(steps, 1);
  m_nStepWidth = m_nWidth / m_nSteps + 1;
  m_nStep = m_nRevealed = 0;
}

int CProgressBitmap::Step() {
  ++m_nStep;
  m_nRevealed = m_nStepWidth * m_nStep;
  if (m_nStep <= m_nSteps) Invalidate();
  return m_nStep;
}

void CProgressBitmap::Reset() {
  m_nStep = m_nRevealed = 0;
  Invalidate();
  UpdateWindow();
}

void CProgressBitmap::OnPaint() {
  CPaintDC dc(this);
  if (m_nWidth <= 0 || m_nHeight <= 0) return;
  CDC picture;
  picture.CreateCompatibleDC(&dc);
  CBitmap bitmap;
  bitmap.CreateCompatibleBitmap(&dc, m_nWidth, m_nHeight);
  CBitmap* const previous = picture.SelectObject(&bitmap);
  const CRect whole(0, 0, m_nWidth, m_nHeight);
  const CRect revealed(0, 0, m_nStep >= m_nSteps ? m_nWidth : std::min(m_nRevealed, m_nWidth),
                       m_nHeight);
  m_empty.Draw(picture, &whole, &whole, FALSE);
  if (!revealed.IsRectEmpty()) m_full.Draw(picture, &revealed, &revealed, FALSE);
  CRect client;
  GetClientRect(&client);
  dc.StretchBlt(0, 0, client.Width(), client.Height(), &picture, 0, 0, m_nWidth, m_nHeight,
                SRCCOPY);
  picture.SelectObject(previous);
}
