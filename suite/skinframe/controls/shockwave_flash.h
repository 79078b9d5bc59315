// Flash movies.
#pragma once

#include "platform/windows/framework/framework.h"

// Hosts the Flash control; each call goes straight to it. Without an installed control Create gives
// FALSE, and then nothing else may be called.
class EXPORTED CShockwaveFlash : public CWnd {
  DECLARE_DYNCREATE(CShockwaveFlash)
 public:
  static const CLSID& GetClsid();

  BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
              CCreateContext* context = nullptr) override;
  BOOL Create(LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
              CFile* persist = nullptr, BOOL storage = FALSE, BSTR licence = nullptr);

  LONG GetTotalFrames() const;
  BOOL GetPlaying() const;
  void SetPlaying(BOOL playing);
  LONG GetBackgroundColor() const;
  void SetBackgroundColor(LONG color);
  BOOL GetLoop() const;
  void SetLoop(BOOL loop);
  CString GetMovie() const;
  void SetMovie(LPCSTR path);  // loads it
  LONG GetFrameNum() const;    // from 0
  void SetFrameNum(LONG frame);
  BOOL GetMenu() const;
  void SetMenu(BOOL menu);
  CString GetScale() const;
  void SetScale(LPCSTR scale);

  void Play();
  void Stop();
  void StopPlay();
  void Rewind();
  LONG CurrentFrame();
};
