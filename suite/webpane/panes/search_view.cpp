#include "suite/webpane/panes/search_view.h"

#include "suite/basekit/basekit.h"
#include "suite/provider/provider.h"
#include "suite/webpane/local_pages.h"

IMPLEMENT_DYNCREATE(CSearchView, CRedirectedHtmlView)

namespace {

template <class Link>
bool readLink(IDispatch* element, CString& address, CString& target) {
  const CComQIPtr<Link> link(element);
  if (!link) return false;
  CComBSTR text, name;
  link->get_href(&text);
  link->get_target(&name);
  address = CString(text.text());
  target = CString(name.text());
  return true;
}

}  // namespace

CSearchView::CSearchView() {
  m_strStartURL = CProfileReg().GetProfileString("", "Search", "");
  if (m_strStartURL.IsEmpty()) m_strStartURL = provider::searchPage;
  m_strBlankPage = localPagePath(searchPage);
}

// Links of the page leave it, unless they name a frame. Forms and scripts belong to the search.
CSearchView::Place CSearchView::PlaceFor(IDispatch* frame, CString& address) {
  CComPtr<IDispatch> page;
  CComPtr<IHTMLElementCollection> links;
  const CComQIPtr<IWebBrowser2> browser(frame);
  if (address.Left(11).CompareNoCase("javascript:") == 0 || !browser) return Place::pane;
  browser->get_Document(&page);
  const CComQIPtr<IHTMLDocument2> document(page);
  if (!document || FAILED(document->get_links(&links))) return Place::pane;
  LONG count = 0;
  links->get_length(&count);
  for (LONG i = 0; i < count; ++i) {
    CComPtr<IDispatch> element;
    CString known, target;
    if (FAILED(links->item(CComVariant(i), CComVariant(), &element))) continue;
    if (!readLink<IHTMLAnchorElement>(element, known, target) &&
        !readLink<IHTMLAreaElement>(element, known, target))
      continue;
    if (known.CompareNoCase(address) != 0) continue;
    if (target.CompareNoCase("_blank") == 0) return Place::newBrowserWindow;
    if (target.IsEmpty() || target.CompareNoCase("_main") == 0) return Place::browserWindow;
  }
  return Place::pane;
}
