// The pictures of a page that is being written come onto this computer.
#include "suite/postcore/messages/html_document_localizer.h"

#include <set>

#include "platform/html/html.h"
#include "platform/kernel/processes/pace.h"
#include "platform/windows/manager/test.h"
#include "tests/servers/web_server/web_server.h"

using platform::bstrText;

namespace {

// GetTempPath ends the path with a backslash, so the tests can put a file name straight behind it.
CString temporaryFolder() {
  char folder[MAX_PATH] = "";
  GetTempPath(sizeof folder, folder);
  return folder;
}

// A visible window with the DHTML editing control in it, as a letter being written has. Write()
// hands out the live document, the localizer changes that document in place, and Html() reads back
// what has become of it.
class Draft : public CWnd {
 public:
  Draft() {
    CreateEx(0, nullptr, "Mail", WS_POPUP | WS_VISIBLE, CRect(0, 0, 500, 300), nullptr, 0);
    EXPECT_TRUE(
        m_editor.CreateControl(CLSID_DHTMLEdit, "", WS_VISIBLE, CRect(0, 0, 500, 300), this, 1));
    m_page = CComQIPtr<IDHTMLEdit>(m_editor.GetControlUnknown());
    m_page->put_BaseURL(CComBSTR(temporaryFolder()));  // where a draft's text lies
  }
  CComPtr<IHTMLDocument2> Write(const std::string& html) {
    EXPECT_EQ(m_page->put_DocumentHTML(CComBSTR(html.c_str())), S_OK);
    CComPtr<IHTMLDocument2> document;
    m_page->get_DOM(&document);
    return document;
  }
  std::string Html() {
    CComBSTR text;
    m_page->get_DocumentHTML(&text);
    return text.text();
  }

 private:
  // The order matters: members are destroyed from the last to the first, so the interface is
  // released before the window that holds the control goes.
  CWnd m_editor;
  CComPtr<IDHTMLEdit> m_page;
};

}  // namespace

// The picture has zero bytes inside, so its length must always be given. It is sizeof gif - 1,
// without the zero that ends the literal.
constexpr char gif[] = "GIF89a\1\0\1\0\x80\0\0\0\0\0\xff\xff\xff,\0\0\0\0\1\0\1\0\0\2\2D\1\0;";

TEST(HtmlDocumentLocalizer, FetchesThePicturesOfALivePage) {
  WebServer server;
  server.joinWeb();
  for (const char* const name :
       {"shop/list/a.gif", "b.gif", "shop/c.gif", "my d.gif", "shop/list/e.gif"})
    server.write(name, std::string(gif, sizeof gif - 1));
  Draft draft;
  // Each source is written in another way: relative with a query, from the root, through the
  // parent folder, and as a full address with a space. An input element, a file of this computer
  // and a picture the server doesn't have follow.
  const auto page = draft.Write(
      "<body><img id=a src='a.gif?x=1&amp;y=2'><img src='/b.gif'><img src='../c.gif'><img src='" +
      server.address("/my d.gif") +
      "'><input type=image src='e.gif'><img src='C:\\Own\\f.gif'><img src='gone.gif'><p>Text</p>");
  CAttachmentList pictures;
  // Relative sources are resolved against this address: a.gif becomes /shop/list/a.gif, and
  // ../c.gif becomes /shop/c.gif.
  EXPECT_EQ(CHtmlDocumentLocalizer().NormalizeHTMLToLocalFile(
                server.address("/shop/list/index.htm").c_str(), page, temporaryFolder(), &pictures),
            1);
  // A set, because the page and the localizer may both ask for the same picture. Only answers with
  // status 200 count, which leaves out gone.gif.
  std::set<std::string> asked;  // the page itself shows some of them
  for (const auto& request : server.requests())
    if (request.status == 200) asked.insert(request.path);
  EXPECT_THAT(asked,
              testing::UnorderedElementsAre("/shop/list/a.gif?x=1&y=2", "/b.gif", "/shop/c.gif",
                                            "/my%20d.gif", "/shop/list/e.gif"));
  const std::string html = draft.Html();
  const std::string folder(temporaryFolder().view());
  // Seven sources give five attachments. The person's own file and the missing picture are not
  // among them and must keep their sources, as the last two checks show.
  EXPECT_EQ(pictures.GetCount(), 5);
  while (!pictures.IsEmpty()) {
    const std::unique_ptr<CAttachmentInfo> picture(pictures.RemoveHead());
    // An attachment carries only its file name, while the page must name the full path in the
    // temporary folder.
    const std::string path = folder + picture->GetFileName().GetString();
    EXPECT_NE(html.find("src=\"" + path + "\""), std::string::npos) << path << " in " << html;
  }
  EXPECT_NE(html.find("src=\"C:\\Own\\f.gif\""), std::string::npos) << html;
  EXPECT_NE(html.find("src=\"gone.gif\""), std::string::npos) << html;
}

// As pages are: with scripts that make pictures, pictures in the page itself, and dead servers.
TEST(HtmlDocumentLocalizer, LeavesWhatItCannotFetchInAMessyPage) {
  WebServer server;
  server.joinWeb();
  for (const char* const name : {"img/dot", "img/a.gif", "img/b.gif"})
    server.write(name, std::string(gif, sizeof gif - 1));
  // These two are HTML, one of them under a picture's name. Neither may become an attachment, so
  // the name alone must not decide.
  server.write("img/sorry.php", "<html>Not here</html>");
  server.write("img/account.gif", "<html>Your balance is 12</html>");
  // Without "http:" the source begins with two slashes and takes its scheme from the base address.
  const std::string host = server.address("").substr(5);  // "//127.0.0.1:…"
  Draft draft;
  // The base element leads to /img/ on the living server, while the address given to the localizer
  // below belongs to a dead one. The relative pictures can be found only if the base element wins.
  const auto page = draft.Write(
      "<html><head><base href='" + server.address("/img/") +
      "'><style>body { background: url(x.gif) }</style></head><body>"
      "<img src='dot?id=1&amp;next=http://x.org/'><img src='dot?id=1&amp;next=http://x.org/'>"
      "<img src='" +
      host +
      "/img/a.gif#top'><img src='.\\b.gif'>"
      "<img src='sorry.php'><img src='/moved/img/account.gif'><img "
      "src='data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw=='>"
      "<img src='cid:1@x'><img src='file:///C:/secret.gif'><img src='http://127.0.0.1:1/c.gif'>"
      "<img src='http://127.0.0.1:1/d.gif'><img alt='no source'><iframe src='a.htm'></iframe>");
  CAttachmentList pictures;
  CHtmlDocumentLocalizer().NormalizeHTMLToLocalFile("http://127.0.0.1:1/list.php?a=/b", page,
                                                    temporaryFolder(), &pictures);
  std::string names;
  while (!pictures.IsEmpty()) {
    const std::unique_ptr<CAttachmentInfo> picture(pictures.RemoveHead());
    names += picture->GetFileName() + " ";
  }
  // Of all the sources just three files come. The dot is in the page twice but fetched into one
  // file, and it gets the ending .gif that its address lacks. The fragment #top does not become
  // part of a name.
  EXPECT_EQ(names, "dot.gif a.gif b.gif ");
  const std::string html = draft.Html();
  // Only the beginning of each source is compared, with no closing quote, so the long data address
  // needn't be repeated here.
  for (const char* const left :
       {"sorry.php", "/moved/img/account.gif", "data:image/gif;", "cid:1@x",
        "file:///C:/secret.gif", "http://127.0.0.1:1/c.gif", "http://127.0.0.1:1/d.gif"})
    EXPECT_NE(html.find("src=\"" + std::string(left)), std::string::npos) << left << " in " << html;
}

// The person waits for his letter to be sent, and others for it to come.
TEST(HtmlDocumentLocalizer, EndsAfterSomeTimeAndSize) {
  platform::hurryTime(10);
  WebServer server;
  server.joinWeb();
  server.write("small.gif", std::string(gif, sizeof gif - 1));
  server.write("huge.gif", std::string(gif, sizeof gif - 1) + std::string(6'000'000, 'x'));
  // Only the second of the four may come. The first is over 6 million bytes. The last is the same
  // small file again, but it stands behind /hang and must be left out because the time is used up
  // by then.
  const std::string html =
      "<img src='/huge.gif'><img src='/small.gif'><img src='/hang'>"
      "<img src='/small.gif?late'>";
  CAttachmentList pictures;
  CString result;
  // This class takes the page as text and gives back a new text, so no window or live document is
  // needed.
  CHTMLLocalizer().NormalizeHTMLToLocalFile(server.address("").c_str(), html.c_str(), result,
                                            temporaryFolder(), &pictures);
  // The test must stop here if nothing came, since the next line takes the head of the list.
  ASSERT_EQ(pictures.GetCount(), 1);
  const std::unique_ptr<CAttachmentInfo> picture(pictures.RemoveHead());
  EXPECT_EQ(picture->GetFileName(), "small.gif");
}
