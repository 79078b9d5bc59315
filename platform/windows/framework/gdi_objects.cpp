/*
 * Gives drawing objects their handles, either lent or owned. The FromHandle functions go through
 * lend, which wraps a foreign handle in an object from the thread's store. Constructors and Create
 * functions end in Attach instead, and from then on the object deletes the handle itself. Point
 * fonts take one more step: the size in tenths of a point is turned into pixels for a given
 * context or the screen.
 */
#include "platform/windows/framework/gdi_objects.h"

#include "platform/classlib/exception.h"
#include "platform/classlib/module.h"
#include "platform/kernel/system.h"
#include "platform/windows/framework/dc.h"
#include "platform/windows/framework/thread_state.h"

IMPLEMENT_DYNCREATE(CGdiObject, CObject)
IMPLEMENT_DYNAMIC(CPen, CGdiObject)
IMPLEMENT_DYNAMIC(CBrush, CGdiObject)
IMPLEMENT_DYNAMIC(CFont, CGdiObject)
IMPLEMENT_DYNAMIC(CBitmap, CGdiObject)
IMPLEMENT_DYNAMIC(CPalette, CGdiObject)
IMPLEMENT_DYNAMIC(CRgn, CGdiObject)

namespace {

template <class Object>
Object* lend(const CRuntimeClass* kind, HGDIOBJ handle) {
  if (!handle) return nullptr;
  const auto make = [handle] {
    auto made = std::make_unique<Object>();
    made->m_hObject = handle;
    return made;
  };
  // Lent objects do not own their handles. The callback detaches one, so that its destructor finds
  // null and leaves the handle alone.
  return platform::threadState().lent.lend<Object>(kind, handle.number(), make,
                                                   [](Object& old) { old.Detach(); });
}

void need(BOOL made) {
  if (!made) AfxThrowResourceException();
}

}  // namespace

CGdiObject* CGdiObject::FromHandle(HGDIOBJ object) {
  return lend<CGdiObject>(RUNTIME_CLASS(CGdiObject), object);
}
CPen* CPen::FromHandle(HPEN pen) { return lend<CPen>(RUNTIME_CLASS(CPen), pen); }
CBrush* CBrush::FromHandle(HBRUSH brush) { return lend<CBrush>(RUNTIME_CLASS(CBrush), brush); }
CFont* CFont::FromHandle(HFONT font) { return lend<CFont>(RUNTIME_CLASS(CFont), font); }
CBitmap* CBitmap::FromHandle(HBITMAP bitmap) {
  return lend<CBitmap>(RUNTIME_CLASS(CBitmap), bitmap);
}
CPalette* CPalette::FromHandle(HPALETTE palette) {
  return lend<CPalette>(RUNTIME_CLASS(CPalette), palette);
}
CRgn* CRgn::FromHandle(HRGN region) { return lend<CRgn>(RUNTIME_CLASS(CRgn), region); }

// A null leaves the handle held so far in place. Any other handle replaces it without deleting it,
// so call DeleteObject first when the object is in use.
BOOL CGdiObject::Attach(HGDIOBJ object) {
  if (!object) return FALSE;
  m_hObject = object;
  return TRUE;
}

BOOL CGdiObject::DeleteObject() { return m_hObject && ::DeleteObject(Detach()); }

CPen::CPen(int style, int width, COLORREF color) { need(CreatePen(style, width, color)); }
CBrush::CBrush(COLORREF color) { need(CreateSolidBrush(color)); }
CBrush::CBrush(int hatch, COLORREF color) { need(CreateHatchBrush(hatch, color)); }
CBrush::CBrush(CBitmap* pattern) { need(CreatePatternBrush(pattern)); }
BOOL CBrush::CreatePatternBrush(CBitmap* pattern) { return Attach(::CreatePatternBrush(*pattern)); }

namespace {

bool isInstalled(LPCSTR face) {
  bool found = false;
  const HDC screen = GetDC(nullptr);
  EnumFontFamilies(
      screen, face,
      [](const LOGFONT*, const TEXTMETRIC*, DWORD, LPARAM result) -> int {
        *reinterpret_cast<bool*>(result) = true;
        // Zero ends the enumeration, as one match is enough.
        return 0;
      },
      reinterpret_cast<LPARAM>(&found));
  ReleaseDC(nullptr, screen);
  return found;
}

}  // namespace

// Fonts that people chose by name may be missing here: the program then takes another one.
BOOL CFont::CreatePointFont(int tenths, LPCSTR face, CDC* context) {
  if (face && *face && !isInstalled(face)) return FALSE;
  LOGFONT font{};
  font.lfCharSet = DEFAULT_CHARSET;
  font.lfHeight = tenths;
  // At most LF_FACESIZE - 1 characters are copied; the zeroed record supplies the end of the
  // string.
  CString(face).view().copy(font.lfFaceName, LF_FACESIZE - 1);
  return CreatePointFontIndirect(&font, context);
}

BOOL CFont::CreatePointFontIndirect(const LOGFONT* font, CDC* context) {
  const HDC screen = context ? HDC() : GetDC(nullptr);
  const int dotsPerInch = GetDeviceCaps(context ? context->m_hAttribDC : screen, LOGPIXELSY);
  // Only a screen context that was fetched above is released; the caller's context stays
  // untouched.
  if (screen) ReleaseDC(nullptr, screen);
  LOGFONT sized = *font;
  // There are 720 tenths of a point in an inch: 120 at 96 dots gives 120 * 96 / 720 = 16, stored
  // as -16. The minus sign asks for the height of the characters instead of the cell.
  sized.lfHeight = -MulDiv(std::abs(font->lfHeight), dotsPerInch, 720);
  return CreateFontIndirect(&sized);
}

BOOL CBitmap::LoadBitmap(LPCSTR name) {
  return Attach(::LoadBitmap(AfxFindResourceHandle(name, RT_BITMAP), name));
}
BOOL CBitmap::CreateCompatibleBitmap(CDC* context, int width, int height) {
  return Attach(::CreateCompatibleBitmap(context->m_hDC, width, height));
}
BOOL CPalette::CreateHalftonePalette(CDC* context) {
  return Attach(::CreateHalftonePalette(context ? context->m_hDC : HDC()));
}
