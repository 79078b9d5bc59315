#include "suite/skinframe/controls/shockwave_flash.h"

IMPLEMENT_DYNCREATE(CShockwaveFlash, CWnd)

namespace {

// The control's own numbers.
enum Member : DISPID {
  movie = 0x66,
  loop = 0x6A,
  frameNumber = 0x6B,
  play = 0x70,
  stop = 0x71,
  rewindMovie = 0x74,
  backgroundColor = 0x7B,
  totalFrames = 0x7C,
  playing = 0x7D,
  stopPlay = 0x7E,
  currentFrame = 0x80,
  menu = 0x87,
  scale = 0x89,
};

template <class Value>
Value get(const CShockwaveFlash& control, Member member, VARTYPE type) {
  Value value{};
  control.GetProperty(member, type, &value);
  return value;
}

}  // namespace

const CLSID& CShockwaveFlash::GetClsid() {
  static constexpr CLSID id = platform::guid("{D27CDB6E-AE6D-11CF-96B8-444553540000}");
  return id;
}

BOOL CShockwaveFlash::Create(LPCSTR, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                             UINT id, CCreateContext*) {
  return CreateControl(GetClsid(), text, style, rect, parent, id);
}
BOOL CShockwaveFlash::Create(LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                             CFile* persist, BOOL storage, BSTR licence) {
  return CreateControl(GetClsid(), text, style, rect, parent, id, persist, storage, licence);
}

LONG CShockwaveFlash::GetTotalFrames() const { return get<LONG>(*this, totalFrames, VT_I4); }
BOOL CShockwaveFlash::GetPlaying() const { return get<BOOL>(*this, playing, VT_BOOL); }
void CShockwaveFlash::SetPlaying(BOOL value) { SetProperty(playing, value != FALSE); }
LONG CShockwaveFlash::GetBackgroundColor() const {
  return get<LONG>(*this, backgroundColor, VT_I4);
}
void CShockwaveFlash::SetBackgroundColor(LONG value) { SetProperty(backgroundColor, value); }
BOOL CShockwaveFlash::GetLoop() const { return get<BOOL>(*this, loop, VT_BOOL); }
void CShockwaveFlash::SetLoop(BOOL value) { SetProperty(loop, value != FALSE); }
CString CShockwaveFlash::GetMovie() const { return get<CString>(*this, movie, VT_BSTR); }
void CShockwaveFlash::SetMovie(LPCSTR path) { SetProperty(movie, path); }
LONG CShockwaveFlash::GetFrameNum() const { return get<LONG>(*this, frameNumber, VT_I4); }
void CShockwaveFlash::SetFrameNum(LONG frame) { SetProperty(frameNumber, frame); }
BOOL CShockwaveFlash::GetMenu() const { return get<BOOL>(*this, menu, VT_BOOL); }
void CShockwaveFlash::SetMenu(BOOL value) { SetProperty(menu, value != FALSE); }
CString CShockwaveFlash::GetScale() const { return get<CString>(*this, scale, VT_BSTR); }
void CShockwaveFlash::SetScale(LPCSTR value) { SetProperty(scale, value); }

void CShockwaveFlash::Play() { InvokeHelper(play, DISPATCH_METHOD, VT_EMPTY, nullptr); }
void CShockwaveFlash::Stop() { InvokeHelper(stop, DISPATCH_METHOD, VT_EMPTY, nullptr); }
void CShockwaveFlash::StopPlay() { InvokeHelper(stopPlay, DISPATCH_METHOD, VT_EMPTY, nullptr); }
void CShockwaveFlash::Rewind() { InvokeHelper(rewindMovie, DISPATCH_METHOD, VT_EMPTY, nullptr); }
LONG CShockwaveFlash::CurrentFrame() {
  LONG frame = 0;
  InvokeHelper(currentFrame, DISPATCH_METHOD, VT_I4, &frame);
  return frame;
}
