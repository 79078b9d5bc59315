// The windows of single messages, worked as a person does, and mails of all kinds to show.
#pragma once

#include "platform/html/html.h"
#include "suite/postview/message/message_ids.h"
#include "tests/suite/postview/mail_shell.h"
#include "tests/support/message_box.h"

// A red and a blue point.
constexpr char redPicture[] = "R0lGODlhAQABAIAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==";

// The headers passed in must each end with a line break. The one added here makes the empty line
// that separates them from the body, so "Subject: Sunday\r\n" is enough for a whole message.
inline CString mailOf(const CString& headers, const CString& body) {
  return "From: Bob Miller <bob@example.org>\r\nTo: Ann Lee <ann@example.org>\r\n"
         "Date: Mon, 14 May 2001 18:03:27 +0000\r\nMIME-Version: 1.0\r\n" +
         headers + "\r\n" + body;
}

// A page with what a message may contain: the picture comes from the second part, which "cid:rose"
// finds by its Content-ID; script and onload would change the title if they ran; and the links
// lead to the web, to a mail address, to a file and within the page. The tall paragraph pushes the
// end out of sight, so there is something to scroll.
inline CString newsletter() {
  return mailOf(
      "Subject: Ten roses for a small garden\r\nContent-Type: multipart/related; "
      "boundary=\"x\"\r\n",
      "--x\r\nContent-Type: text/html; charset=utf-8\r\nContent-Transfer-Encoding: 8bit\r\n\r\n"
      "<html><head><meta http-equiv='Content-Type' content='text/html; charset=utf-8'>"
      "<style>h1 { font-family: Georgia; color: #204A87 }</style></head>"
      "<body bgcolor='#EEEEEC' onload=\"document.title='ran'\"><script>document.title='ran'"
      "</script><table width=560 align=center bgcolor=white cellpadding=12><tr><td>"
      "<h1>The Garden Weekly</h1><img src='cid:rose' width=80 height=60 align=right>"
      "<p>Café Rosé – most of them flower until October “and beyond”. שלום 日本</p>"
      "<p><a id=web target=_blank href='http://garden.example/roses'>Read on</a> "
      "<a id=mail href='mailto:editor@garden.example?subject=Roses'>Write to us</a> "
      "<a id=file href='file:///C:/secret.txt'>Open a file</a> <a id=down href='#end'>Down</a></p>"
      "<p style='height:1200px'>Ten roses</p><p id=end>The end</p>"
      "</td></tr></table></body></html>\r\n"
      "--x\r\nContent-Type: image/gif\r\nContent-ID: <rose>\r\n"
      "Content-Transfer-Encoding: base64\r\n\r\n" +
          CString(redPicture) + "\r\n--x--\r\n");
}

// The text comes first, then the files in the order of the names, so row i of the list is
// names[i]. All hold the same small picture, whatever their names say. With more than ten the
// names repeat: file 10 is "sea.gif" again.
inline CString mailWithAttachments(int count) {
  CString parts =
      "--x\r\nContent-Type: text/plain\r\n\r\nHi Ann,\r\n\r\nhere they are.\r\n\r\nBob\r\n";
  const char* const names[] = {"sea.gif",
                               "report 2001.pdf",
                               "holiday plans.doc",
                               "run.vbs",
                               "notes.txt",
                               "table.xls",
                               "a rather long name of a file.zip",
                               "photo 12.jpg",
                               "tune.mid",
                               "list.txt"};
  for (int i = 0; i < count; ++i) {
    CString part;
    part.Format(
        "--x\r\nContent-Type: application/octet-stream\r\nContent-Disposition: attachment; "
        "filename=\"%s\"\r\nContent-Transfer-Encoding: base64\r\n\r\n%s\r\n",
        names[i % 10], redPicture);
    parts += part;
  }
  return mailOf("Subject: The pictures\r\nContent-Type: multipart/mixed; boundary=\"x\"\r\n",
                parts + "--x--\r\n");
}

// Makes 25 receivers for the Cc header. Each one after the first starts on a new line with a
// space, which marks it as a continuation of the same header.
inline CString mailToMany() {
  CString to = "Cc: ";
  for (int i = 1; i <= 25; ++i) {
    CString person;
    person.Format("%s\"Person Number %d\" <person%d@a-rather-long-domain.example.org>",
                  i > 1 ? ",\r\n " : "", i, i);
    to += person;
  }
  // The list has no line break at its end, so the next header begins with one.
  return mailOf(to +
                    "\r\nSubject: A subject that somebody wrote who had a lot to say, and who said "
                    "most of it here and not below, where there would have been room for it\r\n",
                "See above.\r\n");
}

class MessageWindow {
 public:
  // A missing window is recorded as a failure but does not end the test. The frame is then null,
  // and the methods that go through it must not be called.
  explicit MessageWindow(UINT kind) : frame(MailShell::windowOf(kind)) { EXPECT_TRUE(frame); }

  HWND find(int id) const { return findIn(frame->m_hWnd, id); }
  // Goes through the children in depth, each with all below it before its next sibling, and gives
  // the first with that number or null. GetDlgItem would look at direct children only, while the
  // controls may lie deeper in the frame.
  static HWND findIn(HWND parent, int id) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
      if (GetDlgCtrlID(child) == id) return child;
      if (const HWND below = findIn(child, id)) return below;
    }
    return {};
  }
  std::string text(int id) const {
    // Longer texts are cut after 4999 characters. The buffer starts empty, so a control without
    // text gives an empty string.
    char buffer[5000] = "";
    GetWindowText(find(id), buffer, sizeof buffer);
    return buffer;
  }
  // SendMessage returns when the command has been handled, so dialogs opened by it must have their
  // answers beforehand. The shell then gets time for what the command left to do.
  void command(UINT id) const {
    frame->SendMessage(WM_COMMAND, id);
    MailShell::idle();
  }
  // Asks by the handle kept from the start, because the frame object may be gone once its window
  // is closed.
  bool isOpen() const { return IsWindow(window); }

  // A page in it, once it is all there.
  CComQIPtr<IHTMLDocument2> page(int id) const {
    // The control is either a browser, for reading, or an editor, for writing. Each query gives
    // null when the control is not of that kind, so at most the fitting branch fills the document;
    // with neither, the result is empty.
    CWnd* const control = CWnd::FromHandlePermanent(find(id));
    CComPtr<IDispatch> document;
    if (!control) return {};
    if (const CComQIPtr<IWebBrowser2> browser(control->GetControlUnknown()); browser)
      browser->get_Document(&document);
    if (const CComQIPtr<IDHTMLEdit> editor(control->GetControlUnknown()); editor) {
      CComPtr<IHTMLDocument2> edited;
      editor->get_DOM(&edited);
      document = edited.p;
    }
    return document.p;
  }
  // Empty as long as the document or its body is missing, so it can be asked again and again while
  // a page loads.
  CComBSTR pageLetters(int id) const {
    const CComQIPtr<IHTMLDocument2> document = page(id);
    CComPtr<IHTMLElement> body;
    CComBSTR text;
    if (document && SUCCEEDED(document->get_body(&body)) && body) body->get_innerText(&text);
    return text;
  }
  std::string pageText(int id) const { return pageLetters(id).text(); }
  // Records a failure with the text that was there instead, and also returns the result, so a test
  // can stop when the rest makes no sense without the text.
  bool waitForText(int id, const std::string& text) const {
    const bool came =
        MailShell::idleUntil([&] { return pageText(id).find(text) != std::string::npos; });
    EXPECT_TRUE(came) << pageText(id);
    return came;
  }
  // What the page has to show is on the screen.
  void waitForPicture(int id) const {
    // The text can be in the document before it is painted, so this looks at the screen itself.
    // One dark point is enough, with a gray below 100 of 255, among every third point both ways.
    // The 30 columns at the right are left out, so a scroll bar there does not count: at a width
    // of 200 the last column looked at is 168.
    const HWND control = find(id);
    EXPECT_TRUE(MailShell::idleUntil([&] {
      const QImage picture = platform::test::screenshot(control);
      for (int y = 0; y < picture.height(); y += 3)
        for (int x = 0; x < picture.width() - 30; x += 3)
          if (qGray(picture.pixel(x, y)) < 100) return true;
      return false;
    }));
  }
  // Of the first occurrence of a text, which is in sight then; empty when there is none.
  CRect placeOf(int id, const char* text) const {
    const CComQIPtr<IHTMLDocument2> document = page(id);
    CComPtr<IHTMLElement> body;
    CComPtr<IHTMLTxtRange> range;
    VARIANT_BOOL found = VARIANT_FALSE;
    CRect area;
    // Each way to fail returns the empty rectangle, which click() reports.
    if (!document || FAILED(document->get_body(&body)) || !body) return area;
    CComQIPtr<IHTMLBodyElement>(body)->createTextRange(&range);
    if (!range || FAILED(range->findText(CComBSTR(text), 0, 0, &found)) || !found) return area;
    // Scrolling comes first, because the rectangle is measured from the visible part of the page
    // and would be out of date afterwards.
    range->scrollIntoView(VARIANT_TRUE);
    range->getBoundingClientRect(&area);
    return area;
  }
  void click(int id, const char* text) const {
    const CRect area = placeOf(id, text);
    // Ends only this method when the text is not found; the test that called it goes on.
    ASSERT_FALSE(area.IsRectEmpty()) << text;
    // The middle of the text: from 10 to 50 it is 30. It is relative to the control and must be
    // turned into a screen position for the click.
    POINT place{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    ClientToScreen(find(id), &place);
    platform::test::click(place);
    MailShell::idle();
  }

  CBaseMDIChildWnd* const frame;
  // Initialized from the frame, so it has to be declared after it. It stays null when there was no
  // window.
  const HWND window = frame ? frame->m_hWnd : HWND();
};

constexpr int readBody = 7008, writtenPage = 7011, writtenText = 7058, toField = 7014,
              subjectField = 7018, attachmentList = 7005, addressBookList = 7057;

// As a file that the person opens.
inline MessageWindow openMail(const CString& mail) {
  // Each call writes the same file anew, so it holds the latest message only.
  RewriteFile("C:\\mail.eml", mail);
  // Takes the way of a file given on the command line, through a function of the shell that is
  // looked up by its name.
  EXPECT_TRUE(
      MailShell::entry<BOOL(const char*)>("ProcessCommandLineArgument")("/eml:C:\\mail.eml"));
  MailShell::idle();
  // Finds the window by its kind after the shell has had time to open it, and records a failure
  // when there is none.
  return MessageWindow(IDR_READ_MAIL);
}

// Starts an empty message through the program's own command, and needs a running shell just as
// openMail() does.
inline MessageWindow writeMail() {
  EXPECT_TRUE(MailShell::entry<BOOL(UINT)>("ProcessCommandID")(ID_NEW_MESSAGE));
  MailShell::idle();
  return MessageWindow(IDR_WRITE_MAIL);
}
