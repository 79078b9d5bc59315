// Drawing into a picture in memory, or out of one.
#pragma once

#include <mutex>

#include "platform/windows/framework/framework.h"

// The theme's pictures, which the windows of all threads are drawn with: one at a time.
inline std::recursive_mutex& themePictures() {
  static std::recursive_mutex& one = *new std::recursive_mutex;
  return one;
}

// A context for as long as the object lives. What it draws appears nowhere until it is copied, so a
// control that composes itself here never shows a half of itself.
class CPictureDC : public CDC {
 public:
  // A new picture, as the context `like` shows it.
  CPictureDC(CDC& like, CSize size) : CPictureDC(like) {
    m_bitmap.CreateCompatibleBitmap(&like, std::max(size.cx, 1), std::max(size.cy, 1));
    ::SelectObject(m_hDC, m_bitmap);
  }
  // A picture that somebody owns. Others wait for it: send no messages meanwhile.
  CPictureDC(CDC& like, const CBitmap& picture) : CPictureDC(like) {
    m_turn = std::unique_lock(themePictures());
    ::SelectObject(m_hDC, picture);
  }
  ~CPictureDC() override {
    ::SelectObject(m_hDC, m_before);
    DeleteDC();
  }

 private:
  explicit CPictureDC(CDC& like) {
    CreateCompatibleDC(&like);
    m_before = ::GetCurrentObject(m_hDC, OBJ_BITMAP);
  }

  std::unique_lock<std::recursive_mutex> m_turn;
  CBitmap m_bitmap;
  HGDIOBJ m_before;
};
