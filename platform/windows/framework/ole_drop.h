// Drag and drop inside the program: a source offers data in formats, a window's target takes it.
// What is dragged never leaves the program, so formats may carry pointers. Files from outside come
// as WM_DROPFILES instead.
#pragma once

#include <map>

#include "platform/windows/framework/wnd.h"

using DROPEFFECT = DWORD;
inline constexpr DROPEFFECT DROPEFFECT_NONE = 0;
inline constexpr DROPEFFECT DROPEFFECT_COPY = 1;
inline constexpr DROPEFFECT DROPEFFECT_MOVE = 2;
inline constexpr DROPEFFECT DROPEFFECT_LINK = 4;
inline constexpr DROPEFFECT DROPEFFECT_SCROLL = 0x80000000;
inline constexpr DWORD MK_ALT = 0x20;

// Global memory for each format. The source owns the memory.
class COleDataSource : public CCmdTarget {
 public:
  COleDataSource() = default;
  ~COleDataSource() override;

  void Empty();
  void CacheGlobalData(UINT format, HGLOBAL memory);  // takes the memory over
  virtual BOOL OnRenderGlobalData(UINT /*format*/, HGLOBAL* /*memory*/) { return FALSE; }

  // Follows the mouse until the button is released or Esc is pressed. Nothing happens, and the
  // answer is DROPEFFECT_NONE, when the button is up or the mouse never leaves `start`.
  DROPEFFECT DoDragDrop(DWORD allowed = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK,
                        LPCRECT start = nullptr, class COleDropSource* source = nullptr);

 private:
  friend class COleDataObject;
  HGLOBAL Render(UINT format);
  std::map<UINT, HGLOBAL> data_;
};

// Decides how a drag goes on and what the pointer looks like.
class COleDropSource : public CCmdTarget {
 public:
  enum Decision { proceed, drop, cancel };
  virtual Decision QueryContinueDrag(BOOL escapePressed, DWORD keyState);
  virtual void GiveFeedback(DROPEFFECT effect);
};

// What a target sees of the data.
class COleDataObject {
 public:
  explicit COleDataObject(COleDataSource* source) : source_(source) {}
  BOOL IsDataAvailable(UINT format) const;
  HGLOBAL GetGlobalData(UINT format) const;  // a copy that the caller frees; null: no such data

 private:
  COleDataSource* source_;
};

// A window's place for drops. Points are client coordinates.
class COleDropTarget : public CCmdTarget {
 public:
  COleDropTarget() = default;
  ~COleDropTarget() override;

  BOOL Register(CWnd* window);
  virtual void Revoke();

  virtual DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
  virtual DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
  virtual void OnDragLeave(CWnd* window);
  virtual BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point);
  // The first to be asked; an answer of all bits lets OnDrop decide.
  virtual DROPEFFECT OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT effect,
                              DROPEFFECT allowed, CPoint point);
  virtual DROPEFFECT OnDragScroll(CWnd* window, DWORD keyState, CPoint point);

  HWND m_hWnd;
};

namespace platform {

// Drops data on a window without a mouse: enter, over, drop. For tests.
DROPEFFECT dropData(HWND window, COleDataSource& data, POINT client, DWORD keyState = MK_LBUTTON,
                    DROPEFFECT allowed = DROPEFFECT_COPY | DROPEFFECT_MOVE);

}  // namespace platform
