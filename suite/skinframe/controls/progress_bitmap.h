// Progress as a picture that fills from the left.
#pragma once

#include "suite/skinframe/theme/dib.h"

// Two pictures of one size: with each step more of the full one covers the empty one. The
// connection dialog makes and owns it.
class CProgressBitmap : public CStatic {
 public:
  CProgressBitmap() = default;
  CProgressBitmap(int steps, UINT fullId, UINT emptyId);

  // Either both pictures or none.
  bool Load(const char* fullPath, const char* emptyPath);
  bool Load(UINT fullId, UINT emptyId);
  void SetSteps(int steps);
  int Step();
  void Reset();

 protected:
  void OnPaint() override;

 private:
  bool Measure(BOOL loaded);

  int m_nStep = 0;
  int m_nSteps = 5;
  int m_nWidth = 0;
  int m_nHeight = 0;
  int m_nStepWidth = 0;
  int m_nRevealed = 0;
  CDib m_full;
  CDib m_empty;

  DECLARE_MESSAGE_MAP()
};
