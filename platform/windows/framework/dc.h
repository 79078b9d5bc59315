// Device contexts as objects. A CDC draws; the derived classes get their context from a window and
// give it back at the end of their scope.
#pragma once

#include "platform/windows/framework/gdi_objects.h"

// Wraps GDI device contexts: most methods pass straight to the GDI function of the same name, and
// overloads for points, rectangles and strings unpack their arguments and call the basic form.
// Output goes to one handle, while measures, device capabilities and conversions between units use
// a second one; Attach makes both the same. Setters return the former value so that a caller can
// restore it. Three derived classes tie a context to a window and to a scope. A CDC that still
// holds a context when it is destroyed deletes it, so a borrowed one has to be detached first.
class CWnd;

class CDC : public CObject {
  DECLARE_DYNCREATE(CDC)
 public:
  CDC() = default;
  ~CDC() override;
  // A copy would delete the same context a second time.
  CDC(const CDC&) = delete;
  CDC& operator=(const CDC&) = delete;

  static CDC* FromHandle(HDC context);  // lent until the thread is idle
  // Lets the object stand where GDI wants a handle; ownership stays here.
  operator HDC() const { return m_hDC; }
  HDC GetSafeHdc() const { return m_hDC; }
  BOOL Attach(HDC context);
  HDC Detach();
  // Measures and attributes may come from another context than the output (print preview).
  BOOL IsPrinting() const { return m_bPrinting; }
  CWnd* GetWindow() const;

  BOOL CreateDC(LPCSTR driver, LPCSTR device, LPCSTR output, const void* settings) {
    // The object owns the new context. On failure the result is FALSE and nothing is attached.
    return Attach(::CreateDC(driver, device, output, settings));
  }
  BOOL CreateCompatibleDC(CDC* like) {
    // Null means compatible with the screen. A new memory context holds a bitmap of one monochrome
    // pixel, so select a real one before drawing.
    return Attach(::CreateCompatibleDC(like ? like->m_hDC : HDC()));
  }
  // Gives FALSE when nothing is held. Detaching first keeps the destructor from deleting the
  // context again.
  BOOL DeleteDC() { return m_hDC && ::DeleteDC(Detach()); }
  virtual int SaveDC() { return ::SaveDC(m_hDC); }
  // A positive number is one that SaveDC returned; -1 means the latest saved state. States saved
  // after the restored one are lost.
  virtual BOOL RestoreDC(int saved) { return ::RestoreDC(m_hDC, saved); }
  // Asks the attribute context, so a layout follows the device being measured rather than the one
  // being drawn on.
  int GetDeviceCaps(int index) const { return ::GetDeviceCaps(m_hAttribDC, index); }

  // What was selected before, lent until the thread is idle.
  CPen* SelectObject(CPen* pen);
  CBrush* SelectObject(CBrush* brush);
  virtual CFont* SelectObject(CFont* font);
  CBitmap* SelectObject(CBitmap* bitmap);
  int SelectObject(CRgn* region);  // the kind of the region
  CGdiObject* SelectObject(CGdiObject* object);
  // Takes the bare handle and selects it for output alone, without the second context and without
  // a lent object.
  HGDIOBJ SelectObject(HGDIOBJ object) { return ::SelectObject(m_hDC, object); }
  virtual CGdiObject* SelectStockObject(int index);
  CPalette* SelectPalette(CPalette* palette, BOOL background);
  // Needed after SelectPalette before its colours take effect. The answer counts the entries that
  // were mapped anew.
  UINT RealizePalette() { return ::RealizePalette(m_hDC); }
  // Reads from the output context; the result is lent like other objects made from handles.
  CFont* GetCurrentFont() const { return CFont::FromHandle(current<HFONT>(OBJ_FONT)); }

  virtual COLORREF SetTextColor(COLORREF color) { return ::SetTextColor(m_hDC, color); }
  COLORREF GetTextColor() const { return ::GetTextColor(m_hDC); }
  virtual COLORREF SetBkColor(COLORREF color) { return ::SetBkColor(m_hDC, color); }
  COLORREF GetBkColor() const { return ::GetBkColor(m_hDC); }
  // With TRANSPARENT, text and broken lines leave the gaps between their strokes untouched; with
  // OPAQUE the gaps take the background colour.
  int SetBkMode(int mode) { return ::SetBkMode(m_hDC, mode); }
  int GetBkMode() const { return ::GetBkMode(m_hDC); }
  int SetROP2(int operation) { return ::SetROP2(m_hDC, operation); }
  int GetROP2() const { return ::GetROP2(m_hDC); }
  // After choosing HALFTONE, set the brush origin again, or the brush pattern may be misaligned.
  int SetStretchBltMode(int mode) { return ::SetStretchBltMode(m_hDC, mode); }
  CPoint SetBrushOrg(int x, int y) { return old<&::SetBrushOrgEx>(x, y); }
  CPoint SetBrushOrg(POINT point) { return SetBrushOrg(point.x, point.y); }

  virtual int SetMapMode(int mode) { return ::SetMapMode(m_hDC, mode); }
  virtual CPoint SetViewportOrg(int x, int y) { return old<&::SetViewportOrgEx>(x, y); }
  // Goes through the virtual form, so an override sees both kinds of call.
  CPoint SetViewportOrg(POINT point) { return SetViewportOrg(point.x, point.y); }
  CPoint SetWindowOrg(int x, int y) { return old<&::SetWindowOrgEx>(x, y); }
  CPoint SetWindowOrg(POINT point) { return SetWindowOrg(point.x, point.y); }
  // Extents count in MM_ISOTROPIC and MM_ANISOTROPIC and are ignored in the fixed modes. In
  // MM_ISOTROPIC set the window extent first, as this call adjusts to it.
  virtual CSize SetViewportExt(int x, int y) {
    CSize before;
    ::SetViewportExtEx(m_hDC, x, y, &before);
    return before;
  }
  CSize SetViewportExt(SIZE size) { return SetViewportExt(size.cx, size.cy); }
  // The ratio to the viewport extent is the scale: a window extent of 1000 on a viewport extent of
  // 200 makes 5 logical units per pixel.
  CSize SetWindowExt(int x, int y) {
    CSize before;
    ::SetWindowExtEx(m_hDC, x, y, &before);
    return before;
  }
  CSize SetWindowExt(SIZE size) { return SetWindowExt(size.cx, size.cy); }
  void DPtoLP(LPPOINT points, int count = 1) const { ::DPtoLP(m_hAttribDC, points, count); }
  // A RECT has the layout of two POINTs, left-top and right-bottom, so both are converted in
  // place. Where the y axis runs upwards, top can end up greater than bottom.
  void DPtoLP(LPRECT rect) const { ::DPtoLP(m_hAttribDC, reinterpret_cast<LPPOINT>(rect), 2); }
  void DPtoLP(LPSIZE size) const;
  void LPtoDP(LPPOINT points, int count = 1) const { ::LPtoDP(m_hAttribDC, points, count); }
  void LPtoDP(LPRECT rect) const { ::LPtoDP(m_hAttribDC, reinterpret_cast<LPPOINT>(rect), 2); }
  void LPtoDP(LPSIZE size) const;

  // The box is in logical units; the result tells whether the region is empty, simple or complex.
  virtual int GetClipBox(LPRECT rect) const { return ::GetClipBox(m_hDC, rect); }
  virtual BOOL PtVisible(int x, int y) const { return ::PtVisible(m_hDC, x, y); }
  BOOL PtVisible(POINT point) const { return PtVisible(point.x, point.y); }
  virtual BOOL RectVisible(LPCRECT rect) const { return ::RectVisible(m_hDC, rect); }
  // Null removes the clipping. GDI works with a copy, so the caller may delete the region
  // afterwards; its coordinates are device units.
  int SelectClipRgn(CRgn* region) {
    return ::SelectClipRgn(m_hDC, region ? HRGN(*region) : HRGN());
  }
  // A null region is allowed with RGN_COPY alone, where it resets the clipping.
  int SelectClipRgn(CRgn* region, int mode) {
    return ::ExtSelectClipRgn(m_hDC, region ? HRGN(*region) : HRGN(), mode);
  }
  int ExcludeClipRect(int l, int t, int r, int b) { return ::ExcludeClipRect(m_hDC, l, t, r, b); }
  int ExcludeClipRect(LPCRECT rect) {
    return ExcludeClipRect(rect->left, rect->top, rect->right, rect->bottom);
  }
  int ExcludeUpdateRgn(CWnd* window);
  // Can only shrink the clip region; to widen it again, restore a saved state or select another
  // region.
  int IntersectClipRect(int l, int t, int r, int b) {
    return ::IntersectClipRect(m_hDC, l, t, r, b);
  }
  int IntersectClipRect(LPCRECT rect) {
    return IntersectClipRect(rect->left, rect->top, rect->right, rect->bottom);
  }

  // Returns the former position, from which LineTo would have started.
  CPoint MoveTo(int x, int y) { return old<&::MoveToEx>(x, y); }
  CPoint MoveTo(POINT point) { return MoveTo(point.x, point.y); }
  // The end point itself isn't drawn but becomes the new position, so joined lines don't paint a
  // shared point twice.
  BOOL LineTo(int x, int y) { return ::LineTo(m_hDC, x, y); }
  BOOL LineTo(POINT point) { return LineTo(point.x, point.y); }
  // Neither uses nor moves the current position.
  BOOL Polyline(const POINT* points, int count) { return ::Polyline(m_hDC, points, count); }
  // Outlined with the selected pen and filled with the selected brush; the right and bottom edges
  // lie outside the figure.
  BOOL Rectangle(int l, int t, int r, int b) { return ::Rectangle(m_hDC, l, t, r, b); }
  BOOL Rectangle(LPCRECT rect) {
    return Rectangle(rect->left, rect->top, rect->right, rect->bottom);
  }
  BOOL Ellipse(int l, int t, int r, int b) { return ::Ellipse(m_hDC, l, t, r, b); }
  BOOL Ellipse(LPCRECT rect) { return Ellipse(rect->left, rect->top, rect->right, rect->bottom); }
  // The brush is dereferenced and must not be null. The selected brush stays as it is.
  void FillRect(LPCRECT rect, CBrush* brush) { ::FillRect(m_hDC, rect, *brush); }
  void FrameRect(LPCRECT rect, CBrush* brush) { ::FrameRect(m_hDC, rect, *brush); }
  // A second call on the same rectangle restores the pixels.
  void InvertRect(LPCRECT rect) { ::InvertRect(m_hDC, rect); }
  void FillSolidRect(LPCRECT rect, COLORREF color);
  void FillSolidRect(int x, int y, int width, int height, COLORREF color) {
    // Turns a size into edges: x 10 and width 30 give a right edge of 40, which itself isn't
    // filled.
    FillSolidRect(CRect(CPoint(x, y), CSize(width, height)), color);
  }
  void Draw3dRect(int x, int y, int width, int height, COLORREF topLeft, COLORREF bottomRight);
  void Draw3dRect(LPCRECT rect, COLORREF topLeft, COLORREF bottomRight) {
    Draw3dRect(rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, topLeft,
               bottomRight);
  }
  // With BF_ADJUST the rectangle shrinks to the space inside the edge, which is why it isn't
  // const.
  BOOL DrawEdge(LPRECT rect, UINT edge, UINT flags) { return ::DrawEdge(m_hDC, rect, edge, flags); }
  BOOL DrawFrameControl(LPRECT rect, UINT type, UINT state) {
    return ::DrawFrameControl(m_hDC, rect, type, state);
  }
  // Drawn by XOR, so a second call with the same rectangle removes it.
  void DrawFocusRect(LPCRECT rect) { ::DrawFocusRect(m_hDC, rect); }

  BOOL DrawIcon(int x, int y, HICON icon) { return ::DrawIcon(m_hDC, x, y, icon); }
  BOOL DrawIcon(POINT point, HICON icon) { return DrawIcon(point.x, point.y, icon); }
  // The kind of image is added here, so callers pass just the state, such as DSS_DISABLED. The
  // brush matters for DSS_MONO.
  BOOL DrawState(POINT at, SIZE size, HBITMAP bitmap, UINT flags, HBRUSH brush = nullptr) {
    return ::DrawState(m_hDC, brush, nullptr, static_cast<LPARAM>(bitmap.number()), 0, at.x, at.y,
                       size.cx, size.cy, flags | DST_BITMAP);
  }
  BOOL DrawState(POINT at, SIZE size, CBitmap* bitmap, UINT flags, CBrush* brush = nullptr) {
    return DrawState(at, size, HBITMAP(*bitmap), flags, brush ? HBRUSH(*brush) : HBRUSH());
  }
  BOOL DrawState(POINT at, SIZE size, HICON icon, UINT flags, HBRUSH brush = nullptr) {
    return ::DrawState(m_hDC, brush, nullptr, static_cast<LPARAM>(icon.number()), 0, at.x, at.y,
                       size.cx, size.cy, flags | DST_ICON);
  }
  // A length of 0 lets Windows measure the text up to its end. With prefix set, "&Open" shows an
  // underlined O; without it the ampersand is printed.
  BOOL DrawState(POINT at, SIZE size, LPCSTR text, UINT flags, BOOL prefix = TRUE, int length = 0,
                 HBRUSH brush = nullptr) {
    return ::DrawState(m_hDC, brush, nullptr, reinterpret_cast<LPARAM>(text),
                       static_cast<WPARAM>(length), at.x, at.y, size.cx, size.cy,
                       flags | (prefix ? DST_PREFIXTEXT : DST_TEXT));
  }

  // Combines the selected brush with the target, so the operation must not need a source.
  BOOL PatBlt(int x, int y, int width, int height, DWORD operation) {
    return ::PatBlt(m_hDC, x, y, width, height, operation);
  }
  BOOL BitBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY,
              DWORD operation) {
    // A null source is meant for operations that read none, such as BLACKNESS.
    return ::BitBlt(m_hDC, x, y, width, height, source ? source->m_hDC : HDC(), sourceX, sourceY,
                    operation);
  }
  // How pixels are merged or repeated depends on SetStretchBltMode. Width signs that differ
  // between source and target mirror the picture.
  BOOL StretchBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY,
                  int sourceWidth, int sourceHeight, DWORD operation) {
    return ::StretchBlt(m_hDC, x, y, width, height, source ? source->m_hDC : HDC(), sourceX,
                        sourceY, sourceWidth, sourceHeight, operation);
  }
  // The mask must be monochrome: its 1 bits choose the foreground operation and its 0 bits the
  // background operation.
  BOOL MaskBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY,
               CBitmap& mask, int maskX, int maskY, DWORD operation) {
    return ::MaskBlt(m_hDC, x, y, width, height, source ? source->m_hDC : HDC(), sourceX, sourceY,
                     mask, maskX, maskY, operation);
  }
  // Gives CLR_INVALID for a point outside the clip region.
  COLORREF GetPixel(int x, int y) const { return ::GetPixel(m_hDC, x, y); }
  COLORREF GetPixel(POINT point) const { return GetPixel(point.x, point.y); }
  // Returns the colour really set, which can differ on devices with few colours. SetPixelV merely
  // reports success and so spares that answer.
  COLORREF SetPixel(int x, int y, COLORREF color) { return ::SetPixel(m_hDC, x, y, color); }
  COLORREF SetPixel(POINT point, COLORREF color) { return SetPixel(point.x, point.y, color); }
  BOOL SetPixelV(int x, int y, COLORREF color) { return ::SetPixelV(m_hDC, x, y, color); }
  // Spreads until it meets the border colour. ExtFloodFill with FLOODFILLSURFACE instead spreads
  // as long as it finds the given colour.
  BOOL FloodFill(int x, int y, COLORREF border) { return ::FloodFill(m_hDC, x, y, border); }
  BOOL ExtFloodFill(int x, int y, COLORREF color, UINT kind) {
    return ::ExtFloodFill(m_hDC, x, y, color, kind);
  }

  // What x and y refer to, such as the top left or the baseline, is set by SetTextAlign.
  virtual BOOL TextOut(int x, int y, LPCSTR text, int length) {
    return ::TextOut(m_hDC, x, y, text, length);
  }
  BOOL TextOut(int x, int y, const CString& text) { return TextOut(x, y, text, text.GetLength()); }
  // With null widths the font's own spacing applies; otherwise there is one advance for each
  // character.
  virtual BOOL ExtTextOut(int x, int y, UINT options, LPCRECT rect, LPCSTR text, UINT length,
                          const INT* widths) {
    return ::ExtTextOut(m_hDC, x, y, options, rect, text, length, widths);
  }
  BOOL ExtTextOut(int x, int y, UINT options, LPCRECT rect, const CString& text,
                  const INT* widths) {
    return ExtTextOut(x, y, options, rect, text, static_cast<UINT>(text.GetLength()), widths);
  }
  CSize TabbedTextOut(int x, int y, LPCSTR text, int length, int tabCount, const INT* tabs,
                      int tabOrigin);
  // A length of -1 means the text ends with a zero. With DT_CALCRECT nothing is drawn and the
  // rectangle is resized to fit.
  virtual int DrawText(LPCSTR text, int length, LPRECT rect, UINT format) {
    return ::DrawText(m_hDC, text, length, rect, format);
  }
  int DrawText(const CString& text, LPRECT rect, UINT format) {
    return DrawText(text, text.GetLength(), rect, format);
  }
  // The text isn't const because DT_MODIFYSTRING writes the shortened form back; the buffer then
  // needs room for up to four more characters.
  virtual int DrawTextEx(LPSTR text, int length, LPRECT rect, UINT format,
                         LPDRAWTEXTPARAMS parameters) {
    return ::DrawTextEx(m_hDC, text, length, rect, format, parameters);
  }
  // Measured with the font of the attribute context, which is why font selection has to reach both
  // contexts.
  CSize GetTextExtent(LPCSTR text, int length) const {
    CSize size;
    ::GetTextExtentPoint32(m_hAttribDC, text, length, &size);
    return size;
  }
  CSize GetTextExtent(const CString& text) const { return GetTextExtent(text, text.GetLength()); }
  CSize GetTabbedTextExtent(LPCSTR text, int length, int tabCount, const INT* tabs) const;
  // Reports in fit how many characters stay within maxExtent, and in extents the width up to each
  // character. With a null fit the limit is ignored.
  BOOL GetTextExtentExPoint(LPCSTR text, int length, int maxExtent, int* fit, int* extents,
                            LPSIZE size) const {
    return ::GetTextExtentExPoint(m_hAttribDC, text, length, maxExtent, fit, extents, size);
  }
  // Without a draw function, data is taken as a pointer to the text, and a length of 0 then has it
  // measured.
  virtual BOOL GrayString(CBrush* brush, GRAYSTRINGPROC draw, LPARAM data, int length, int x, int y,
                          int width, int height) {
    return ::GrayString(m_hDC, brush ? HBRUSH(*brush) : HBRUSH(), draw, data, length, x, y, width,
                        height);
  }
  UINT SetTextAlign(UINT align) { return ::SetTextAlign(m_hDC, align); }
  int GetTextFace(CString& face) const;
  BOOL GetTextMetrics(LPTEXTMETRIC metrics) const { return ::GetTextMetrics(m_hAttribDC, metrics); }
  // The grey pattern of half-tone lines.
  static CBrush* GetHalftoneBrush();

  // Receives output and most settings.
  HDC m_hDC;
  // Answers questions about measures; equals m_hDC after Attach.
  HDC m_hAttribDC;
  BOOL m_bPrinting = FALSE;

 private:
  // The handle type is converted unchecked, so it has to match the OBJ_ constant.
  template <class Handle>
  Handle current(UINT type) const {
    return Handle(::GetCurrentObject(m_hDC, type));
  }
  // Serves GDI functions that take two ints and report the former point. Those that report a SIZE
  // don't fit this signature and are written out above.
  template <auto Function>
  CPoint old(int x, int y) {
    CPoint before;
    Function(m_hDC, x, y, &before);
    return before;
  }
};

// The client area for as long as the object lives.
class CClientDC : public CDC {
  DECLARE_DYNAMIC(CClientDC)
 public:
  explicit CClientDC(CWnd* window);  // null: the whole screen
  ~CClientDC() override;

 protected:
  // Kept because ReleaseDC wants the window along with the context.
  HWND m_hWnd;
};

// The whole window with its frame.
class CWindowDC : public CDC {
  DECLARE_DYNAMIC(CWindowDC)
 public:
  // As for the client area, null stands for the whole screen.
  explicit CWindowDC(CWnd* window);
  ~CWindowDC() override;

 protected:
  HWND m_hWnd;
};

// Made in an answer to WM_PAINT; what was invalid is valid afterwards.
class CPaintDC : public CDC {
  DECLARE_DYNAMIC(CPaintDC)
 public:
  // Needs a real window. Use it in the answer to WM_PAINT alone; elsewhere take a CClientDC.
  explicit CPaintDC(CWnd* window);
  ~CPaintDC() override;

  // Filled by BeginPaint and needed unchanged by EndPaint. Its rcPaint tells a painter which part
  // needs drawing.
  PAINTSTRUCT m_ps{};

 protected:
  HWND m_hWnd;
};
