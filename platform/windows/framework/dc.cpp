/*
 * Holds the parts of the device context classes that need more than a single GDI call: ownership,
 * selection, unit conversion, simple shapes and text measures. Attach points both handles at one
 * context and Detach clears both, and the destructors rely on this. The window-bound classes get a
 * context in the constructor and give it back with the matching call, emptying the object so that
 * the base destructor finds nothing to delete. Objects made from bare handles are lent by the
 * thread's state and never delete their context.
 */
#include "platform/windows/framework/dc.h"

#include "platform/classlib/exception.h"
#include "platform/windows/framework/thread_state.h"
#include "platform/windows/framework/wnd.h"

// CDC alone can be created through its class information; the other three have no constructor
// without a window.
IMPLEMENT_DYNCREATE(CDC, CObject)
IMPLEMENT_DYNAMIC(CClientDC, CDC)
IMPLEMENT_DYNAMIC(CWindowDC, CDC)
IMPLEMENT_DYNAMIC(CPaintDC, CDC)

CDC::~CDC() {
  // Skipped when a derived destructor or Detach has already emptied the object.
  if (m_hDC) ::DeleteDC(Detach());
}

CDC* CDC::FromHandle(HDC context) {
  if (!context) return nullptr;
  const auto make = [context] {
    auto made = std::make_unique<CDC>();
    made->Attach(context);
    return made;
  };
  // The last function empties a lent object before it goes, as its destructor would otherwise
  // delete a context that belongs to someone else.
  return platform::threadState().lent.lend<CDC>(RUNTIME_CLASS(CDC), context.number(), make,
                                                [](CDC& old) { old.Detach(); });
}

// A null context gives FALSE and leaves the object as it was, so creation methods can pass on a
// failed call's result.
BOOL CDC::Attach(HDC context) {
  if (!context) return FALSE;
  m_hDC = m_hAttribDC = context;
  return TRUE;
}

// The caller takes over the duty to free the context.
HDC CDC::Detach() {
  m_hAttribDC = nullptr;
  return std::exchange(m_hDC, HDC());
}

CWnd* CDC::GetWindow() const { return CWnd::FromHandle(WindowFromDC(m_hDC)); }

namespace {

// Both contexts hold the same object where they differ.
template <class Object, class Handle>
Object* select(CDC& context, const Object* object) {
  // Null leaves the selection alone.
  if (!object) return nullptr;
  Handle before;
  if (context.m_hDC) before = Handle(::SelectObject(context.m_hDC, object->m_hObject));
  // Skipped when both handles are equal: a second selection would report the new object as the
  // former one, and the caller could no longer restore the old.
  if (context.m_hAttribDC && context.m_hAttribDC != context.m_hDC)
    before = Handle(::SelectObject(context.m_hAttribDC, object->m_hObject));
  return Object::FromHandle(before);
}

}  // namespace

CPen* CDC::SelectObject(CPen* pen) { return select<CPen, HPEN>(*this, pen); }
CBrush* CDC::SelectObject(CBrush* brush) { return select<CBrush, HBRUSH>(*this, brush); }
CFont* CDC::SelectObject(CFont* font) { return select<CFont, HFONT>(*this, font); }
CBitmap* CDC::SelectObject(CBitmap* bitmap) { return select<CBitmap, HBITMAP>(*this, bitmap); }
CGdiObject* CDC::SelectObject(CGdiObject* object) {
  return select<CGdiObject, HGDIOBJ>(*this, object);
}
int CDC::SelectObject(CRgn* region) {
  // For a region GDI answers with its kind instead of a former handle, hence the number.
  return static_cast<int>(::SelectObject(m_hDC, HRGN(*region)).number());
}
CGdiObject* CDC::SelectStockObject(int index) {
  return CGdiObject::FromHandle(::SelectObject(m_hDC, GetStockObject(index)));
}
CPalette* CDC::SelectPalette(CPalette* palette, BOOL background) {
  return CPalette::FromHandle(
      ::SelectPalette(m_hDC, palette ? HPALETTE(*palette) : HPALETTE(), background));
}

void CDC::DPtoLP(LPSIZE size) const {
  // Converting two corners and subtracting cancels the origin. With an offset of 10 at scale 1,
  // (0,0) and (50,20) become (10,10) and (60,30), still 50 by 20. The absolute values cover axes
  // that run the other way.
  POINT corners[2] = {{0, 0}, {size->cx, size->cy}};
  ::DPtoLP(m_hAttribDC, corners, 2);
  *size = {std::abs(corners[1].x - corners[0].x), std::abs(corners[1].y - corners[0].y)};
}
void CDC::LPtoDP(LPSIZE size) const {
  POINT corners[2] = {{0, 0}, {size->cx, size->cy}};
  ::LPtoDP(m_hAttribDC, corners, 2);
  *size = {std::abs(corners[1].x - corners[0].x), std::abs(corners[1].y - corners[0].y)};
}

int CDC::ExcludeUpdateRgn(CWnd* window) { return ::ExcludeUpdateRgn(m_hDC, window->m_hWnd); }

// Fills by writing no text on an opaque background, so no brush is needed. The background colour
// stays changed afterwards.
void CDC::FillSolidRect(LPCRECT rect, COLORREF color) {
  SetBkColor(color);
  ::ExtTextOut(m_hDC, 0, 0, ETO_OPAQUE, rect, nullptr, 0, nullptr);
}

// The upper and left lines stop one short, so the second colour owns the shared corners. For 10 by
// 10 at 0 the top covers x 0 to 8, and the right line covers x 9 over the full height.
void CDC::Draw3dRect(int x, int y, int width, int height, COLORREF topLeft, COLORREF bottomRight) {
  FillSolidRect(x, y, width - 1, 1, topLeft);
  FillSolidRect(x, y, 1, height - 1, topLeft);
  FillSolidRect(x + width - 1, y, 1, height, bottomRight);
  FillSolidRect(x, y + height - 1, width, 1, bottomRight);
}

CBrush* CDC::GetHalftoneBrush() {
  // Made on the first call and kept for the rest of the program, so callers must not delete it.
  static const HBRUSH brush = [] {
    WORD rows[8];
    // Rows alternate between 0x5555 and 0xAAAA, which gives a chessboard of single pixels. They
    // are WORDs because CreateBitmap expects lines padded to 16 bits.
    for (int row = 0; row < 8; ++row) rows[row] = row % 2 ? 0xAAAA : 0x5555;
    const HBITMAP pattern = CreateBitmap(8, 8, 1, 1, rows);
    const HBRUSH made = ::CreatePatternBrush(pattern);
    // The brush has its own copy of the pattern, so the bitmap can go.
    DeleteObject(pattern);
    return made;
  }();
  return CBrush::FromHandle(brush);
}

namespace {
// Width is in the low word and height in the high word: 0x00100040 is 64 by 16.
CSize unpacked(DWORD extent) { return {LOWORD(extent), HIWORD(extent)}; }
}  // namespace

CSize CDC::TabbedTextOut(int x, int y, LPCSTR text, int length, int tabCount, const INT* tabs,
                         int tabOrigin) {
  return unpacked(
      static_cast<DWORD>(::TabbedTextOut(m_hDC, x, y, text, length, tabCount, tabs, tabOrigin)));
}
CSize CDC::GetTabbedTextExtent(LPCSTR text, int length, int tabCount, const INT* tabs) const {
  return unpacked(::GetTabbedTextExtent(m_hAttribDC, text, length, tabCount, tabs));
}

int CDC::GetTextFace(CString& face) const {
  // Zeroed, so a failed call yields an empty name.
  char name[LF_FULLFACESIZE] = {};
  const int length = ::GetTextFace(m_hAttribDC, sizeof name, name);
  face = name;
  return length;
}

CClientDC::CClientDC(CWnd* window) : m_hWnd(window ? window->m_hWnd : HWND()) {
  // After a throw this destructor doesn't run, so nothing is released that was never obtained.
  if (!Attach(::GetDC(m_hWnd))) AfxThrowResourceException();
}
// Detach supplies the handle and empties the object in one step; a window's context must be
// released, not deleted.
CClientDC::~CClientDC() { ::ReleaseDC(m_hWnd, Detach()); }

CWindowDC::CWindowDC(CWnd* window) : m_hWnd(window ? window->m_hWnd : HWND()) {
  if (!Attach(::GetWindowDC(m_hWnd))) AfxThrowResourceException();
}
CWindowDC::~CWindowDC() { ::ReleaseDC(m_hWnd, Detach()); }

// The window is read at once and so must not be null.
CPaintDC::CPaintDC(CWnd* window) : m_hWnd(window->m_hWnd) {
  if (!Attach(::BeginPaint(m_hWnd, &m_ps))) AfxThrowResourceException();
}
CPaintDC::~CPaintDC() {
  ::EndPaint(m_hWnd, &m_ps);
  // EndPaint took the context from m_ps; this just keeps the base destructor from deleting it.
  Detach();
}
