// The page in a WebBrowser control, as its host reads and changes it: IWebBrowser2::get_Document
// gives the document, which also is an IOleCommandTarget, an IOleWindow and an ICustomDoc.
//
// Reading `all` takes one picture of the page; its elements then answer from it, while what is
// written goes to the page. A document whose page is gone answers E_FAIL.
#pragma once

#include "platform/com/com.h"

struct IDocHostUIHandler;
struct IHTMLDocument2;
struct IHTMLElementCollection;
struct IHTMLTxtRange;

struct IHTMLElement : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F1FF-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_tagName(BSTR* name) = 0;  // in capitals
  virtual HRESULT get_innerText(BSTR* text) = 0;
  virtual HRESULT get_outerHTML(BSTR* html) = 0;
};

struct IHTMLElement2 : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F434-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_scrollTop(LONG* position) = 0;
  virtual HRESULT get_clientHeight(LONG* height) = 0;
  virtual HRESULT doScroll(VARIANT part) = 0;  // "pageDown", "pageUp", "down", "up"
};

struct IHTMLBodyElement : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F1D8-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT createTextRange(IHTMLTxtRange** range) = 0;  // all of its text
};

struct IHTMLAnchorElement : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F1DA-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_href(BSTR* address) = 0;  // complete
  virtual HRESULT get_target(BSTR* target) = 0;
};

struct IHTMLAreaElement : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F265-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_href(BSTR* address) = 0;
  virtual HRESULT get_target(BSTR* target) = 0;
};

struct IHTMLImgElement : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F240-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_href(BSTR* address) = 0;  // complete
  virtual HRESULT put_src(BSTR address) = 0;
};

struct IHTMLInputImage : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F2C2-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_src(BSTR* address) = 0;
  virtual HRESULT put_src(BSTR address) = 0;
};

struct IHTMLElementCollection : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F21F-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_length(LONG* length) = 0;
  // By number, or by id or name. S_OK and null: there is none.
  virtual HRESULT item(VARIANT name, VARIANT index, IDispatch** element) = 0;
};

inline constexpr LONG findWholeWords = 2;
inline constexpr LONG findMatchCase = 4;

// A stretch of the page's text between two places. It stays on its text while the page changes.
struct IHTMLTxtRange : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F220-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT get_text(BSTR* text) = 0;
  virtual HRESULT put_text(BSTR text) = 0;  // one step for undo, as pasteHTML
  virtual HRESULT get_htmlText(BSTR* html) = 0;
  virtual HRESULT duplicate(IHTMLTxtRange** copy) = 0;
  virtual HRESULT collapse(VARIANT_BOOL toStart) = 0;
  virtual HRESULT moveStart(BSTR unit, LONG count, LONG* moved) = 0;  // "character"
  // To a place so far behind its start; it is empty then.
  virtual HRESULT move(BSTR unit, LONG count, LONG* moved) = 0;
  virtual HRESULT setEndPoint(BSTR how, IHTMLTxtRange* other) = 0;  // "StartToEnd" …
  virtual HRESULT select() = 0;
  virtual HRESULT scrollIntoView(VARIANT_BOOL atTop) = 0;
  virtual HRESULT pasteHTML(BSTR html) = 0;
  // Looks in at most `count` characters from the range's start; a hit becomes the range.
  virtual HRESULT findText(BSTR text, LONG count, LONG flags, VARIANT_BOOL* found) = 0;
  // In pixels of the control's window.
  virtual HRESULT getBoundingClientRect(RECT* area) = 0;
};

struct IHTMLSelectionObject : IDispatch {
  static constexpr IID interfaceId = platform::guid("{3050F25A-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT createRange(IDispatch** range) = 0;  // the caret: an empty one
  virtual HRESULT empty() = 0;
};

struct IHTMLWindow2 : IDispatch {
  static constexpr IID interfaceId = platform::guid("{332C4427-26CB-11D0-B483-00C04FD90119}");
  virtual HRESULT get_name(BSTR* name) = 0;
};

struct IHTMLDocument2 : IDispatch {
  static constexpr IID interfaceId = platform::guid("{332C4425-26CB-11D0-B483-00C04FD90119}");
  virtual HRESULT get_all(IHTMLElementCollection** elements) = 0;
  virtual HRESULT get_links(IHTMLElementCollection** elements) = 0;
  virtual HRESULT get_images(IHTMLElementCollection** elements) = 0;
  virtual HRESULT get_body(IHTMLElement** body) = 0;
  virtual HRESULT get_URL(BSTR* address) = 0;
  virtual HRESULT get_parentWindow(IHTMLWindow2** window) = 0;
  virtual HRESULT get_selection(IHTMLSelectionObject** selection) = 0;
  // "Cut", "Copy", "Paste", "Undo", "Redo"
  virtual HRESULT execCommand(BSTR command, VARIANT_BOOL showUi, VARIANT value,
                              VARIANT_BOOL* done) = 0;
  virtual HRESULT queryCommandEnabled(BSTR command, VARIANT_BOOL* enabled) = 0;
};

// Hands a host's handler to the page; it holds for this page only.
struct ICustomDoc : IUnknown {
  static constexpr IID interfaceId = platform::guid("{3050F3F0-98B5-11CF-BB82-00AA00BDCE0B}");
  virtual HRESULT SetUIHandler(IDocHostUIHandler* handler) = 0;
};

inline constexpr IID IID_IHTMLBodyElement = IHTMLBodyElement::interfaceId;
inline constexpr IID IID_IHTMLAnchorElement = IHTMLAnchorElement::interfaceId;
inline constexpr IID IID_IHTMLAreaElement = IHTMLAreaElement::interfaceId;
inline constexpr IID IID_IHTMLImgElement = IHTMLImgElement::interfaceId;
inline constexpr IID IID_IHTMLInputImage = IHTMLInputImage::interfaceId;

// WM_COMMAND to the document's own window (IOleWindow) saves the picture under the last context
// menu.
inline constexpr UINT IDM_SAVEPICTURE = 2270;
