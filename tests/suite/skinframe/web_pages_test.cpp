// Web pages in the documents of a component, as a browser shows them.
#include "platform/html/html.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/suite/skinframe/shell.h"

using namespace platform;

namespace {

constexpr UINT kindOfPages = IDR_PEOPLE;

// The type of the VARIANT isn't checked: it must hold a string.
CString textOf(VARIANT* address) { return CString(bstrText(address->bstrVal)); }

// Document, frame and view are created by the template from their runtime classes, which is why
// all three are declared with DYNCREATE and none can be given arguments.
class PageDocument : public CBaseDocument {
  DECLARE_DYNCREATE(PageDocument)
};
IMPLEMENT_DYNCREATE(PageDocument, CBaseDocument)

class PageFrame : public CBaseMDIChildWnd {
  DECLARE_DYNCREATE(PageFrame)
};
IMPLEMENT_DYNCREATE(PageFrame, CBaseMDIChildWnd)

class PageView : public CBaseHtmlView {
  DECLARE_DYNCREATE(PageView)
 public:
  // Static because the template makes the view: it must be set before a document is opened. Empty
  // means that another page opens this window and the browser itself brings the address.
  static CString firstPage;
  // Counted from 1; with 0 no document closes, as a step is added before the comparison.
  static std::size_t lastStep;  // the document closes in it
  std::vector<std::string> steps;
  CString windowName;  // and what else the page's opener wanted, at its first step
  LONG toolBar = 1, width = 0;

  void OnInitialUpdate() override {
    CBaseHtmlView::OnInitialUpdate();
    SetRegisterAsBrowser(TRUE);
    // The extra header ends in a carriage return alone; the server must still receive its value as
    // 0123.
    if (!firstPage.IsEmpty()) Navigate2(firstPage, 0, nullptr, "QVABR50: 0123\r", nullptr);
  }
  BOOL PreTranslateMessage(MSG* message) override {
    // A page that closes itself ends up here. The message goes on to the frame, so that the whole
    // document closes, and TRUE keeps it from being dispatched to the view as well.
    if (message->message == WM_CLOSE) {
      GetParentFrame()->SendMessage(WM_CLOSE);
      return TRUE;
    }
    // For WM_CHAR the base class isn't asked, so it can't take a typed character for itself; FALSE
    // lets the message go its normal way to the page.
    return message->message != WM_CHAR && CBaseHtmlView::PreTranslateMessage(message);
  }
  BOOL OnAmbientProperty(CWnd* site, DISPID property, VARIANT* value) override {
    if (property != DISPID_AMBIENT_USERAGENT)
      return CBaseHtmlView::OnAmbientProperty(site, property, value);
    // The width goes into the agent's name so that the server's record tells how wide the browser
    // was when it made its first request. The caller takes over the string.
    CRect area;
    m_wndBrowser.GetClientRect(area);
    value->vt = VT_BSTR;
    value->bstrVal = newBstr("Suite/" + std::to_string(area.Width()));
    return TRUE;
  }
  void BeforeNavigate2(LPDISPATCH sender, VARIANT* address, VARIANT* flags, VARIANT* target,
                       VARIANT* postData, VARIANT* headers, BOOL* cancel) override {
    // After false the view no longer exists, so neither its members nor the base class may be
    // touched.
    if (note("before", sender))
      CBaseHtmlView::BeforeNavigate2(sender, address, flags, target, postData, headers, cancel);
  }
  void NavigateComplete2(LPDISPATCH sender, VARIANT*) override {
    // The order matters: note comes first, and if it closed the document, steps isn't read any
    // more. What follows runs only for the first page in a window that another page opened; steps
    // of inner frames carry a suffix and don't count.
    if (!note("shown", sender) || std::ranges::count(steps, "shown") > 1 || !firstPage.IsEmpty())
      return;
    m_pBrowserApp->get_ToolBar(&toolBar);
    m_pBrowserApp->get_Width(&width);
    CComPtr<IDispatch> document;
    // GetHtmlDocument hands over a reference. Attach takes it without adding another, which would
    // never be released.
    document.Attach(GetHtmlDocument());
    CComPtr<IHTMLWindow2> window;
    CComBSTR name;
    CComQIPtr<IHTMLDocument2>(document)->get_parentWindow(&window);
    window->get_name(&name);
    windowName = name.text().c_str();
    // The document was opened invisibly in OnNewWindow2 and appears only now, when its name, tool
    // bar and width are known.
    GetParentFrame()->ActivateFrame();
  }
  void DocumentComplete(LPDISPATCH sender, VARIANT* address) override {
    note("complete " + std::string(textOf(address)), sender);
  }
  void OnDownloadComplete() override { note(GetBusy() ? "busy" : "idle", m_pBrowserApp); }
  void OnTitleChange(LPCSTR title) override { GetDocument()->SetTitle(title); }
  void OnNewWindow2(LPDISPATCH* control, BOOL* cancel) override;

 private:
  // False: the view has gone.
  bool note(const std::string& step, IDispatch* sender) {
    // Events of an inner frame come with another sender than the view's own browser, and their
    // steps are marked with a suffix.
    steps.push_back(sender == static_cast<IDispatch*>(m_pBrowserApp.p) ? step : step + " (frame)");
    if (steps.size() != lastStep) return true;
    // SendMessage returns only after the frame has handled the close, so the view is gone by then
    // and the caller must stop.
    GetParentFrame()->SendMessage(WM_CLOSE);
    return false;
  }
};
IMPLEMENT_DYNCREATE(PageView, CBaseHtmlView)
CString PageView::firstPage;
std::size_t PageView::lastStep = 0;

PageView* viewOf(CDocument* document) {
  return dynamic_cast<PageView*>(
      dynamic_cast<CBaseDocument*>(document)->GetView(RUNTIME_CLASS(PageView)));
}

// The first page is emptied so that the new view doesn't navigate by itself. The document opens
// hidden, and its browser is handed back for the requested page to load in. If no document could
// be opened, the request is cancelled.
void PageView::OnNewWindow2(LPDISPATCH* control, BOOL* cancel) {
  firstPage.Empty();
  CDocument* const opened = GetDocument()->GetDocTemplate()->OpenDocumentFile(nullptr, FALSE);
  *cancel = !opened;
  if (opened) *control = viewOf(opened)->GetApplication();
}

class Browser : public Shell {
 public:
  // The template belongs to the application once it is added; template_ only points to it.
  Browser() {
    auto* const pages =
        new CBaseMultiDocTemplate(kindOfPages, RUNTIME_CLASS(PageDocument),
                                  RUNTIME_CLASS(PageFrame), RUNTIME_CLASS(PageView));
    pages->SetInstanceHandle(GetModuleHandle("notebook.dll"));
    pages->SetOpenMultipleInstance(TRUE);
    pages->SetDocumentTemplateName("WEB");
    AddDocTemplate(pages);
    template_ = pages;
    Open();
  }
  // The address is set before the document opens, because the view reads it during its first
  // update. If the page isn't complete in time, the steps so far are printed and the view is
  // returned all the same.
  PageView& Show(const std::string& address) {
    PageView::firstPage = address.c_str();
    PageView& view = *viewOf(template_->OpenDocumentFile(nullptr));
    EXPECT_TRUE(IdleUntil([&] { return isComplete(view, address); }))
        << testing::PrintToString(view.steps);
    return view;
  }
  // Only the exact text counts, so a frame's completion with its suffix isn't taken for the
  // page's.
  static bool isComplete(const PageView& view, const std::string& address) {
    return std::ranges::find(view.steps, "complete " + address) != view.steps.end();
  }
  std::vector<PageView*> Views() const {
    std::vector<PageView*> views;
    // GetNextDoc moves place on and makes it null after the last document. Documents come in the
    // order of their opening, so back() of the result is the newest.
    for (POSITION place = template_->GetFirstDocPosition(); place;)
      views.push_back(viewOf(template_->GetNextDoc(place)));
    return views;
  }

 private:
  CBaseMultiDocTemplate* template_;
};

// This is called again and again while a page loads. It therefore gives "no page" without a
// document, and an empty text for an element that isn't there yet.
std::string valueOf(PageView& view, const char* id) {
  CComPtr<IDispatch> document, element;
  document.Attach(view.GetHtmlDocument());
  CComPtr<IHTMLElementCollection> all;
  const CComQIPtr<IHTMLDocument2> page(document);
  if (!page || FAILED(page->get_all(&all))) return "no page";
  all->item(CComVariant(id), CComVariant(), &element);
  CComBSTR text;
  if (element) CComQIPtr<IHTMLElement>(element)->get_innerText(&text);
  return text.text();
}

}  // namespace

TEST(WebPages, FillTheDocumentsWindowAndTellItsSteps) {
  WebServer server;
  // Every 20 milliseconds the script writes the window's width and the contents of both fields
  // into the paragraph. At a width of 600 it reads 600[][] at first and 600[an][n] after typing.
  server.write("a.htm",
               "<title>Garden</title><body style='margin:0'><input id=i style='width:99%'>"
               "<input><p id=p></p><iframe src=f.htm></iframe><script>"
               "setInterval(() => p.innerText = innerWidth + [...document.querySelectorAll("
               "'input')].map(each => '[' + each.value + ']').join(''), 20)</script>");
  server.write("f.htm", "Frame");
  Browser browser;
  PageView& view = browser.Show(server.address("/a.htm"));
  EXPECT_THAT(view.steps, testing::ElementsAre("before", "shown", "before (frame)", "shown (frame)",
                                               "complete " + server.address("/f.htm") + " (frame)",
                                               "idle", "complete " + server.address("/a.htm")));
  EXPECT_EQ(view.GetDocument()->GetTitle(), "Garden");
  EXPECT_EQ(server.requests()[0].clientHeader, "0123");
  CRect area;
  view.GetClientRect(area);
  EXPECT_EQ(server.requests()[0].agent, "Suite/" + std::to_string(area.Width()));

  // The page follows the window, and gets all keys.
  browser.Frame().SetWindowPos(nullptr, 0, 0, 640, 480, SWP_NOMOVE | SWP_NOZORDER);
  view.GetClientRect(area);
  // The page has no margin, so this point lies in the first field, and the click gives it the
  // focus.
  CPoint field(20, 10);
  view.ClientToScreen(&field);
  platform::test::click(field);
  const std::string width = std::to_string(area.Width());
  ASSERT_TRUE(browser.IdleUntil([&] { return valueOf(view, "p") == width + "[][]"; }))
      << valueOf(view, "p") << " in " << width;
  // The Tab must reach the page and move to the second field; the n after it shows whether it did.
  platform::test::type("an\tn");
  EXPECT_TRUE(browser.IdleUntil([&] { return valueOf(view, "p") == width + "[an][n]"; }))
      << valueOf(view, "p");
  savePicture(browser.Frame(), "web_page");
}

TEST(WebPages, AnotherWindowIsShownOnceItIsKnownWhatItIs) {
  WebServer server;
  server.write("a.htm", "<body onclick=\"open('b.htm','Help','width=300,height=200')\">Open");
  server.write("b.htm", "<title>Help</title><body onclick='window.close()'>Close");
  Browser browser;
  PageView& view = browser.Show(server.address("/a.htm"));
  platform::test::click(view.m_wndBrowser);
  ASSERT_TRUE(browser.IdleUntil([&] {
    // The count is checked first, as back() must not be called on an empty list.
    return browser.Views().size() == 2 &&
           Browser::isComplete(*browser.Views().back(), server.address("/b.htm"));
  }));
  PageView& opened = *browser.Views().back();
  EXPECT_EQ(opened.windowName, "Help");
  EXPECT_EQ(opened.toolBar, 0);
  EXPECT_EQ(opened.width, 300);
  EXPECT_TRUE(opened.GetParentFrame()->IsWindowVisible());
  browser.Idle();
  savePicture(browser.Frame(), "web_window");
  // The page's own wish to close closes the document.
  platform::test::click(opened.m_wndBrowser);
  EXPECT_TRUE(browser.IdleUntil([&] { return browser.Views().size() == 1; }));
}

TEST(WebPages, ADocumentMayCloseInEachStepOfItsLoad) {
  WebServer server;
  server.write("a.htm", "<title>A</title><iframe src=f.htm></iframe>");
  server.write("f.htm", "Frame");
  Browser browser;
  PageView::firstPage = server.address("/a.htm").c_str();
  // Seven is the number of steps that the first test lists for a page with one frame. Each round
  // closes the document one step later than the round before.
  for (std::size_t step = 1; step <= 7; ++step) {
    PageView::lastStep = step;
    browser.OpenDocument(kindOfPages);
    EXPECT_TRUE(browser.IdleUntil([&] { return browser.Views().empty(); })) << step;
  }
  // The value is static and would close the documents of later tests too. The last page shows that
  // a normal load still works after all the closing.
  PageView::lastStep = 0;
  browser.Show(server.address("/a.htm"));
}
