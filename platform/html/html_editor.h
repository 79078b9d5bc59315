// The editing component: a page that the person writes, in a window of the class library made with
// CWnd::CreateControl(CLSID_DHTMLEdit, …). It runs no script and follows no link. Places in the
// text, words and the selection are those of its document, see IHTMLTxtRange.
//
//   CWnd editor;
//   editor.CreateControl(CLSID_DHTMLEdit, nullptr, WS_VISIBLE, area, this, id);
//   CComQIPtr<IDHTMLEdit> page(editor.GetControlUnknown());
//   page->put_DocumentHTML(CComBSTR(draft));
//   page->ExecCommand(DECMD_BOLD, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
#pragma once

#include "platform/html/html_document.h"
#include "platform/html/web_browser.h"

inline constexpr CLSID CLSID_DHTMLEdit = platform::guid("{2D360200-FFF5-11D1-8D03-00A0C959BC0A}");

// Commands; those that set something take it as `in`, those that tell something give it in `out`.
enum DHTMLEDITCMDID : DWORD {
  DECMD_BOLD = 5000,
  DECMD_COPY = 5002,
  DECMD_CUT = 5003,
  DECMD_DELETE = 5004,
  DECMD_FINDTEXT = 5008,  // asks the person
  DECMD_GETFONTNAME = 5013,
  DECMD_GETFONTSIZE = 5014,   // VT_I4, 1 to 7
  DECMD_GETFORECOLOR = 5015,  // VT_I4, a COLORREF
  DECMD_HYPERLINK = 5016,     // the address
  DECMD_IMAGE = 5017,         // the picture's file or address
  DECMD_INDENT = 5018,
  DECMD_ITALIC = 5023,
  DECMD_JUSTIFYCENTER = 5024,
  DECMD_JUSTIFYLEFT = 5025,
  DECMD_JUSTIFYRIGHT = 5026,
  DECMD_ORDERLIST = 5030,
  DECMD_OUTDENT = 5031,
  DECMD_PASTE = 5032,
  DECMD_REDO = 5033,
  DECMD_SELECTALL = 5035,
  DECMD_SETFONTNAME = 5044,
  DECMD_SETFONTSIZE = 5045,
  DECMD_SETFORECOLOR = 5046,
  DECMD_UNDERLINE = 5048,
  DECMD_UNDO = 5049,
  DECMD_UNORDERLIST = 5051,
};
enum DHTMLEDITCMDF : DWORD {
  DECMDF_NOTSUPPORTED = 0,
  DECMDF_DISABLED = 1,
  DECMDF_ENABLED = 3,
  DECMDF_LATCHED = 7,  // bold, for one, where the caret is
  DECMDF_NINCHED = 11,
};

// Event
inline constexpr DISPID DISPID_EDIT_DISPLAYCHANGED = 2;  // caret or text: ask the commands again
// The page has died and doesn't come back. Its text is still known.
inline constexpr DISPID DISPID_EDIT_GONE = 100;

struct IDHTMLEdit : IDispatch {
  static constexpr IID interfaceId = platform::guid("{CE04B591-2B1F-11D2-8D1E-00A0C959BC0A}");
  virtual HRESULT ExecCommand(DHTMLEDITCMDID command, OLECMDEXECOPT option, VARIANT* in,
                              VARIANT* out) = 0;
  virtual HRESULT QueryStatus(DHTMLEDITCMDID command, DHTMLEDITCMDF* status) = 0;
  // Waits until the page is there. An empty text begins a new one. Fails where no page can be
  // shown.
  virtual HRESULT put_DocumentHTML(BSTR html) = 0;
  // The finished page, with its head.
  virtual HRESULT get_DocumentHTML(BSTR* html) = 0;
  // Where relative addresses in the text begin: a folder or an address. For the next page.
  virtual HRESULT put_BaseURL(BSTR address) = 0;
  virtual HRESULT get_DOM(IHTMLDocument2** document) = 0;
  // Changed since it was loaded, or since this was set to VARIANT_FALSE.
  virtual HRESULT get_IsDirty(VARIANT_BOOL* changed) = 0;
  virtual HRESULT put_IsDirty(VARIANT_BOOL changed) = 0;
};
