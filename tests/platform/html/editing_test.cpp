// Writing a page as a mail's author does.
#include <QClipboard>
#include <QDir>
#include <QGuiApplication>
#include <QMimeData>
#include <QTemporaryDir>
#include <QUrl>

#include "platform/windows/manager/host/screen.h"
#include "tests/platform/html/browser_host.h"
#include "tests/support/engine_processes.h"

using platform::bstrText;
using testing::HasSubstr;
using testing::Not;

namespace {

// A popup window with the edit control as its child. The tests drive the control through its
// interface and learn of its events through the sink map. open() has to succeed first: the other
// methods use editor without checking it.
class EditorHost : public CWnd {
 public:
  // The sink map finds the control by this number, so CreateControl and both ON_EVENT entries have
  // to use the same one.
  static constexpr UINT editorId = 9;
  CWnd window;
  CComPtr<IDHTMLEdit> editor;
  // Counts the display events. focus() compares it with an earlier value to learn that the page
  // has reacted, so it must not be set back in between.
  int changes = 0;
  bool isGone = false;

  // The outer window must exist before the control is created in it, and the control before its
  // interface can be asked for. False means that one of these steps failed, and the test has to
  // end there.
  bool open() {
    if (!CreateEx(0, nullptr, "Mail", WS_POPUP | WS_VISIBLE, CRect(0, 0, 500, 300), nullptr, 0) ||
        !window.CreateControl(CLSID_DHTMLEdit, "", WS_VISIBLE, CRect(0, 0, 500, 300), this,
                              editorId))
      return false;
    editor = CComQIPtr<IDHTMLEdit>(window.GetControlUnknown());
    return editor != nullptr;
  }
  bool write(const char* html) { return SUCCEEDED(editor->put_DocumentHTML(CComBSTR(html))); }
  // Gives the document as the control reports it at this moment. What is typed arrives there
  // later, so tests that send keys ask again and again within pumpUntil instead of reading once.
  std::string html() {
    CComBSTR text;
    editor->get_DocumentHTML(&text);
    return text.text();
  }
  // Makes a new range over the whole body with each call, so moving one range doesn't move
  // another. It needs a document that has a body, as none of the results on the way is looked at.
  CComPtr<IHTMLTxtRange> body() {
    CComPtr<IHTMLDocument2> document;
    CComPtr<IHTMLElement> element;
    CComPtr<IHTMLTxtRange> range;
    editor->get_DOM(&document);
    document->get_body(&element);
    CComQIPtr<IHTMLBodyElement>(element)->createTextRange(&range);
    return range;
  }
  // Selects the first occurrence.
  CComPtr<IHTMLTxtRange> select(const char* text) {
    CComPtr<IHTMLTxtRange> range = body();
    VARIANT_BOOL found = VARIANT_FALSE;
    // A match moves the range itself onto the found words, so select() and the caller get just
    // these. If nothing is found, the failure is recorded but the test goes on with the range as
    // it is.
    range->findText(CComBSTR(text), 0, 0, &found);
    EXPECT_EQ(found, VARIANT_TRUE) << text;
    range->select();
    return range;
  }
  // The page shows its caret a moment after it got the keyboard.
  bool focus() {
    // Taken before the keyboard is handed over, so that an event which arrives during SetFocus
    // counts too.
    const int before = changes;
    window.SetFocus();
    return platform::test::pumpUntil([&] { return changes > before; });
  }
  // A string or a number from the caller becomes a CComVariant on the way in, and commands without
  // an argument send an empty one. A refusal is recorded with the command's number and doesn't end
  // the test.
  void run(DHTMLEDITCMDID command, CComVariant value = {}) {
    EXPECT_EQ(editor->ExecCommand(command, OLECMDEXECOPT_DODEFAULT, &value, nullptr), S_OK)
        << command;
  }
  // The status must be equal, not just contain the wanted one: a command that is latched doesn't
  // pass for one that is merely enabled.
  bool waitFor(DHTMLEDITCMDID command, DWORD status) {
    return platform::test::pumpUntil([&] {
      // Begins at zero in each round, so a query that fails can't leave the status of an earlier
      // round behind.
      DHTMLEDITCMDF now{};
      editor->QueryStatus(command, &now);
      return now == status;
    });
  }

 protected:
  void onChange() { ++changes; }
  void onGone() { isGone = true; }
  DECLARE_EVENTSINK_MAP()
};
// Without these entries the two handlers would not be called: changes would stay 0, focus() could
// not succeed and isGone would stay false.
BEGIN_EVENTSINK_MAP(EditorHost, CWnd)
ON_EVENT(EditorHost, editorId, DISPID_EDIT_DISPLAYCHANGED, &EditorHost::onChange)
ON_EVENT(EditorHost, editorId, DISPID_EDIT_GONE, &EditorHost::onGone)
END_EVENTSINK_MAP()

// The engine asks nobody before it leaves for an empty page.
TEST(Editing, NoTextSaysWhereToGo) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  const std::string charset =
      R"(<meta content="text/html; charset=utf-8" http-equiv="Content-Type">)";
  // The same order to leave is given in three spellings: with mixed case, inside a noscript with a
  // slash in place of the blank, and with a charset added as if it were the harmless kind. The
  // real charset line stands first and has to stay.
  ASSERT_TRUE(host.write(
      (charset + "<MeTa http-equiv=refresh content='0;url=about:blank'><noscript><meta/"
                 "http-equiv=refresh content='0;url=about:blank'></noscript><meta http-equiv="
                 "refresh content='0;url=about:blank' charset=utf-8><p>Dear Bob</p>")
          .c_str()));
  const std::string html = host.html();
  EXPECT_THAT(html, HasSubstr(charset));
  // The first and the last place are the same only if there is a single meta element. The line
  // before has shown that it is the one with the charset.
  EXPECT_EQ(html.find("<meta"), html.rfind("<meta"));
  EXPECT_THAT(html, HasSubstr("Dear Bob"));
}

TEST(Editing, TypedAndMarkedTextBecomesThePage) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(
      host.write("<html><head><title>Mail</title></head><body><p>Dear Anne,</p></body></html>"));
  // Begins with the value that would fail, so the check passes only if the control itself writes
  // the answer. A page that was just set counts as unchanged.
  VARIANT_BOOL changed = VARIANT_TRUE;
  host.editor->get_IsDirty(&changed);
  EXPECT_EQ(changed, VARIANT_FALSE);

  ASSERT_TRUE(host.focus());
  // The caret stands at the beginning of the text, so the letters land before "Dear" and give "Hi!
  // Dear".
  platform::test::type("Hi! ");
  ASSERT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("Hi! Dear") != std::string::npos;
  })) << host.html();
  host.editor->get_IsDirty(&changed);
  EXPECT_EQ(changed, VARIANT_TRUE);

  // The selection stays on this word for the next four commands, so weight, colour, font and size
  // all go to "Anne". Only then does the selection move to "Dear" for the link.
  host.select("Anne");
  host.run(DECMD_BOLD);
  EXPECT_TRUE(host.waitFor(DECMD_BOLD, DECMDF_LATCHED));
  // RGB(255, 0, 0) is the number 255, since red lies in the lowest byte. HTML writes red first, so
  // the same colour has to appear there as #ff0000, and the question further down has to give 255
  // again.
  host.run(DECMD_SETFORECOLOR, CComVariant(LONG{RGB(255, 0, 0)}));
  host.run(DECMD_SETFONTNAME, "Arial");
  host.run(DECMD_SETFONTSIZE, LONG{5});
  host.select("Dear");
  host.run(DECMD_HYPERLINK, "http://example.org/");
  // The title lies in the head, outside of what is edited, and must still be there after the body
  // has changed.
  EXPECT_THAT(host.html(), HasSubstr("<title>Mail</title>"));
  EXPECT_THAT(host.html(), HasSubstr("<a href=\"http://example.org/\">Dear</a>"));
  EXPECT_THAT(host.html(), HasSubstr("<b>"));
  EXPECT_THAT(host.html(), HasSubstr("color=\"#ff0000\""));

  host.select("Anne");
  CComVariant look;
  // The selection has just come back from another word, so the font is asked for until the answer
  // belongs to "Anne". After that, colour and size are read once.
  ASSERT_TRUE(platform::test::pumpUntil([&] {
    host.editor->ExecCommand(DECMD_GETFONTNAME, OLECMDEXECOPT_DODEFAULT, nullptr, &look);
    // The type is looked at first because the variant is empty until an answer has come, and
    // bstrVal has a meaning only for a string.
    return look.vt == VT_BSTR && bstrText(look.bstrVal) == "Arial";
  }));
  host.editor->ExecCommand(DECMD_GETFORECOLOR, OLECMDEXECOPT_DODEFAULT, nullptr, &look);
  EXPECT_EQ(look.lVal, static_cast<LONG>(RGB(255, 0, 0)));
  host.editor->ExecCommand(DECMD_GETFONTSIZE, OLECMDEXECOPT_DODEFAULT, nullptr, &look);
  EXPECT_EQ(look.lVal, 5);
  EXPECT_GT(host.changes, 2);
}

TEST(Editing, AnEmptyPageTakesLetters) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write(""));
  ASSERT_TRUE(host.focus());
  // The return key is sent as \r. The first line stays bare text in the body, and only the second
  // gets a div of its own, which gives "Hi!<div>Anne</div>".
  platform::test::type("Hi!\rAnne");
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("Hi!<div>Anne</div>") != std::string::npos;
  })) << host.html();
}

TEST(Editing, WhatIsSelectedByKeysCanBeCutAtOnce) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body>one two three</body>"));
  ASSERT_TRUE(host.focus());
  // Nothing is selected yet, so there is nothing to cut. Waiting for this state shows that the
  // enabled state further down comes from the keys.
  EXPECT_TRUE(host.waitFor(DECMD_CUT, DECMDF_DISABLED));
  platform::test::pressKey('A', platform::test::control);
  // Messages are handled just once and the status is then read directly, not with waitFor: a
  // person who presses Ctrl+A and cuts right away must not find the command still disabled.
  platform::test::pump();
  DHTMLEDITCMDF status{};
  host.editor->QueryStatus(DECMD_CUT, &status);
  EXPECT_EQ(status, DECMDF_ENABLED);
  host.run(DECMD_CUT);
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("three") == std::string::npos;
  })) << host.html();
}

TEST(Editing, StepsAreUndoneOneByOne) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body>one two three</body>"));
  // Two changes by two different methods, which must become two steps to undo. Each select()
  // searches anew, so the second word is found after the first was replaced.
  host.select("two")->put_text(CComBSTR("2"));
  host.select("three")->pasteHTML(CComBSTR("<i>3</i>"));
  // The blank before the pasted part becomes a non-breaking one. After the first undo an ordinary
  // blank is expected again, as in "one 2 three".
  EXPECT_THAT(host.html(), HasSubstr("one 2&nbsp;<i>3</i>"));
  ASSERT_TRUE(host.waitFor(DECMD_UNDO, DECMDF_ENABLED));
  // Takes back the latest change only: "three" returns while the "2" stays. The second undo then
  // brings back "two".
  host.run(DECMD_UNDO);
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("one 2 three") != std::string::npos;
  })) << host.html();
  host.run(DECMD_UNDO);
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("one two three") != std::string::npos;
  })) << host.html();
  // Redo has something to do only after an undo, so its status shows that the steps taken back are
  // still known.
  ASSERT_TRUE(host.waitFor(DECMD_REDO, DECMDF_ENABLED));
}

// As the spelling check walks through a mail.
TEST(Editing, WordsAreFoundReplacedAndSkipped) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body><p>The <b>cta</b> sat. Scatta!</p><p>cta Cta cta</p></body>"));
  // A single range wanders through the whole text: findText sets it on a match, and collapse puts
  // it behind that match for the next round.
  const CComPtr<IHTMLTxtRange> search = host.body();
  const CComBSTR wanted("cta");
  // Whole words leave out the letters inside "Scatta", and matching case leaves out "Cta". Of the
  // five places where these letters stand together, three remain.
  constexpr LONG wholeWord = findWholeWords | findMatchCase;
  std::vector<std::string> before;
  for (;;) {
    VARIANT_BOOL found = VARIANT_FALSE;
    search->findText(wanted, 9999999, wholeWord, &found);
    if (!found) break;
    CComPtr<IHTMLTxtRange> left;
    // A copy, because the next step moves its start. Moving search itself would change what
    // put_text replaces and where the next search begins.
    search->duplicate(&left);
    LONG moved;
    // Takes in up to four characters before the match, enough to tell the matches apart. The
    // second one starts a paragraph, so its four are "ta!" and the line break, which gives
    // "ta!\ncta".
    left->moveStart(CComBSTR("character"), -4, &moved);
    CComBSTR text;
    left->get_text(&text);
    before.push_back(text.text());
    // Replaces only the second match, the first word of the second paragraph: "cta Cta cta"
    // becomes "cat Cta cta". The search has to go on correctly behind a changed word and still
    // find the last one.
    if (before.size() == 2) search->put_text(CComBSTR("cat"));
    // VARIANT_FALSE means the end of the range. The next round then searches what follows the
    // match instead of beginning at the match again.
    search->collapse(VARIANT_FALSE);
  }
  EXPECT_THAT(before, testing::ElementsAre("The cta", "ta!\ncta", "Cta cta"));
  EXPECT_THAT(host.html(), HasSubstr("<p>cat Cta cta</p>"));
}

TEST(Editing, PicturesListsAndForeignLettersArriveInTheHtml) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body>one</body>"));
  // Nothing was selected, so the command takes the line with the caret, and the whole text becomes
  // one item.
  host.run(DECMD_UNORDERLIST);
  EXPECT_THAT(host.html(), HasSubstr("<ul><li>one</li></ul>"));
  EXPECT_TRUE(host.waitFor(DECMD_UNORDERLIST, DECMDF_LATCHED));
  host.run(DECMD_IMAGE, "C:\\Pictures\\cat.gif");
  EXPECT_THAT(host.html(), HasSubstr("src=\"C:\\Pictures\\cat.gif\""));
  // The letters go in as UTF-16 and are compared with the UTF-8 of this file, so the way through
  // the page must lose neither the euro sign nor the alpha.
  host.select("one")->put_text(CComBSTR(u"\u20AC \u03B1"));
  EXPECT_THAT(host.html(), HasSubstr("€ α"));
}

// The kernel ends it first when memory runs short.
TEST(Editing, GoesOnWhereItWasWhenTheProcessOfThePageDies) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body><div>Dear Anne,</div><div><br></div><div>Bob</div></body>"));
  ASSERT_TRUE(host.focus());
  const auto shows = [&](const std::string& text) {
    return platform::test::pumpUntil([&] { return host.html().find(text) != std::string::npos; });
  };
  // Moves the caret from the first line to the empty one in the middle. All the typing happens
  // there, and the expected HTML always has "Bob" directly behind it.
  platform::test::pressKey(VK_DOWN);
  std::string written;
  for (const char* const text : {"I write", " to you", " again"}) {
    platform::test::type(text);
    written += text;
    ASSERT_TRUE(shows("<div>" + written + "</div><div>Bob")) << host.html();
    // Ends only the processes that draw pages. The rest of the engine goes on and can start
    // another one.
    for (const EngineProcess& process : engineProcesses())
      if (process.drawsPages) ::kill(process.number, SIGKILL);
    // The order matters: first the command must be seen to go, then to come back. Waiting only for
    // the enabled state could succeed with the status from before the page died.
    ASSERT_TRUE(host.waitFor(DECMD_BOLD, DECMDF_DISABLED));
    ASSERT_TRUE(host.waitFor(DECMD_BOLD, DECMDF_ENABLED));
    EXPECT_TRUE(shows(written)) << "what the program had heard of";
  }
  VARIANT_BOOL changed = VARIANT_FALSE;
  host.editor->get_IsDirty(&changed);
  EXPECT_EQ(changed, VARIANT_TRUE);
}

// No page can be shown any more.
TEST(Editing, KnowsTheTextWhenAllProcessesHaveDied) {
  // The second control is opened while the engine still runs and gets no text before everything
  // ends. It shows that a later write is refused, while the first one shows what becomes of a text
  // already there.
  EditorHost host, next;
  ASSERT_TRUE(host.open() && next.open());
  ASSERT_TRUE(host.write("<body><div>Dear Anne,</div></body>"));
  for (const EngineProcess& process : engineProcesses()) ::kill(process.number, SIGKILL);
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.isGone; }));
  // No process is left that could be asked, so this answer has to come from what the control keeps
  // itself.
  EXPECT_THAT(host.html(), HasSubstr("Dear Anne,"));
  EXPECT_FALSE(next.write(""));
}

TEST(Editing, TheTextsOwnScriptsNeverRun) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  // Three ways to start a script: the body's event, a script element and a picture that fails to
  // load. Each would add "ran" to the body, so the text must be exactly "Text".
  ASSERT_TRUE(host.write(
      "<body onload=\"document.body.append('ran')\"><script>document.body.append('ran')</script>"
      "<img src=x onerror=\"document.body.append('ran')\">Text</body>"));
  CComBSTR text;
  host.body()->get_text(&text);
  EXPECT_EQ(text.text(), "Text");
}

// The lambda copies only the pointer, and one caller passes the text of a temporary string.
// callScreen therefore has to be done with it before this function returns.
void copyFromOtherProgram(const char* html) {
  platform::callScreen([=] {
    auto data = std::make_unique<QMimeData>();
    data->setHtml(html);
    // Offered beside the HTML, as other programs do. A paste that took this instead would lack the
    // markup that the tests look for.
    data->setText("As plain text");
    // The clipboard takes over the object, so the unique_ptr must let go of it here, or it would
    // be deleted twice.
    QGuiApplication::clipboard()->setMimeData(data.release());
  });
}

// As office programs and browsers hand it over.
constexpr char writtenLetter[] =
    "<!DOCTYPE html><html><head><meta name=\"generator\" content=\"LibreOffice 7.4 (Linux)\"/>"
    "<style type=\"text/css\">@page { size: 8.27in 11.69in; margin: 0.79in }\n"
    "h1.western { font-family: \"Liberation Sans\"; font-size: 18pt }\n"
    "p { line-height: 115%; margin-bottom: 0.1in; background: transparent }</style></head>"
    "<body lang=\"en-US\" dir=\"ltr\"><h1 class=\"western\">\nGarden party</h1>\n"
    "<p>We meet on <font color=\"#c9211e\"><b>Sunday</b></font> at the\n"
    "<font size=\"4\" style=\"font-size: 16pt\"><span style=\"background: #ffff00\">mill</span>"
    "</font>.</p>\n<ul>\n\t<li><p style=\"line-height: 100%; margin-bottom: 0in\">bread</p>\n"
    "\t<li><p style=\"line-height: 100%; margin-bottom: 0in\">cheese</p>\n</ul>\n"
    "<table width=\"100%\"><tr><td style=\"border: 1px solid #000000\"><p>Ann</p></td></tr></table>"
    "</body></html>";
// Only what stands between the two fragment marks was copied. The look of the paragraph comes from
// a style rule outside of them, so it has to be carried over although "not copied" is left behind.
constexpr char wordLikeLetter[] =
    "<html xmlns:o=\"urn:schemas-microsoft-com:office:office\"><head><style><!--\n"
    "p.MsoNormal {margin:0in; line-height:107%; font-size:11.0pt; font-family:\"Calibri\";}\n"
    "--></style></head><body><p>not copied</p><!--StartFragment--><p class=MsoNormal>The price is "
    "<span style='color:red;mso-themecolor:accent1'>100</span>.<o:p></o:p></p><!--EndFragment-->"
    "</body></html>";
// The line break between the words counts as a blank because white-space is normal. The test
// expects "two words" on one line, so the break itself may not survive.
constexpr char browserText[] =
    "<meta charset=\"utf-8\"><span style=\"color: rgb(32, 33, 34); font-size: 14px; line-height: "
    "22px; white-space: normal; display: inline !important; float: none;\">two\nwords</span>";

TEST(Editing, TextOfOtherProgramsKeepsItsLookAndCanBeRead) {
  // The last entry of kept is also the sign that the paste has arrived, so it should be something
  // that appears only with the finished text.
  const struct {
    const char* copied;
    std::vector<const char*> kept;
  } cases[] = {
      {writtenLetter,
       {"font-size: 18pt;\">Garden party</h1>", "color=\"#c9211e\"><b>Sunday</b>",
        "font-size: 16pt", "background-color: rgb(255, 255, 0)", "<li>", "border-width: 1px"}},
      {wordLikeLetter, {"Calibri", "font-size: 11pt", "color: red", "100</span>.</p>"}},
      {browserText, {"color: rgb(32, 33, 34)", "two words</span>"}}};
  for (const auto& each : cases) {
    EditorHost host;
    ASSERT_TRUE(host.open());
    // The caret begins in the empty first line, so the copied text lands above "Ann" and not
    // within it.
    ASSERT_TRUE(host.write("<body><div><br></div><div>Ann</div></body>"));
    copyFromOtherProgram(each.copied);
    ASSERT_TRUE(host.focus());
    host.run(DECMD_PASTE);
    ASSERT_TRUE(platform::test::pumpUntil([&] {
      return host.html().find(each.kept.back()) != std::string::npos;
    })) << host.html();
    for (const char* const part : each.kept) EXPECT_THAT(host.html(), HasSubstr(part));
    // What must not get into the letter: line heights, the marks of the office programs, classes
    // whose rules stay behind, and the text outside of the fragment. The look has to stand in the
    // elements themselves instead.
    for (const char* const gone : {"line-height", "Mso", "mso", "<o:p>", "not copied", "class="})
      EXPECT_THAT(host.html(), Not(HasSubstr(gone)));
  }
}

// A copied table's last cell, or the dark ground of copied code, would take the rest of the letter.
TEST(Editing, WhatIsWrittenNextStandsBelowACopiedTable) {
  for (const char* const copied :
       {"<table border=1><tr><td>Apples</td><td>end</td></tr></table>\n",
        "<div style=\"color: #d4d4d4; background-color: #1e1e1e\"><div>end</div></div>"}) {
    EditorHost host;
    ASSERT_TRUE(host.open());
    ASSERT_TRUE(host.write("<body><div><br></div><div>Ann</div></body>"));
    copyFromOtherProgram(copied);
    ASSERT_TRUE(host.focus());
    host.run(DECMD_PASTE);
    ASSERT_TRUE(
        platform::test::pumpUntil([&] { return host.html().find("end") != std::string::npos; }));
    // Typed where the paste has left the caret. No key or click in between moves it, so the place
    // of these letters shows where a person would go on writing.
    platform::test::type("And");
    EXPECT_TRUE(platform::test::pumpUntil([&] {
      return host.html().find("<div>And</div></div>") != std::string::npos;
    })) << host.html();
  }
}

// Office programs put their pictures into a folder that goes with them. A page of the web could
// name any other file.
TEST(Editing, PicturesOfAnOfficeProgramComeAlongAndOtherFilesDont) {
  // Qt replaces the six X, so the first folder gets a name like the office program's own, directly
  // in the folder for temporary files. The second one has Qt's usual name and stands for any other
  // place.
  QTemporaryDir office(QDir::tempPath() + "/luXXXXXX.tmp"), other;
  // The first text begins with the signature of a GIF, the second doesn't. With the two folders
  // this makes three cases: a picture in the right folder, something else in it, and a picture
  // elsewhere.
  const std::string picture = "GIF89a-sea", text = "Secret";
  // Writes the file and returns the element that names it. The name is also the alt text, by which
  // the test finds each picture again after its address has changed. The file is closed on return,
  // before anything is pasted.
  const auto image = [](const QTemporaryDir& folder, const char* name, const std::string& content) {
    QFile file(folder.filePath(name));
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(QByteArray::fromStdString(content));
    return "<img alt=\"" + std::string(name) + "\" src=\"" +
           QUrl::fromLocalFile(file.fileName()).toString().toStdString() + "\">";
  };
  const std::string copied = "<p>" + image(office, "sea.gif", picture) +
                             image(office, "text.gif", text) + image(other, "own.gif", picture) +
                             "The sea</p>";
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write(""));
  copyFromOtherProgram(copied.c_str());
  ASSERT_TRUE(host.focus());
  host.run(DECMD_PASTE);
  ASSERT_TRUE(
      platform::test::pumpUntil([&] { return host.html().find("The sea") != std::string::npos; }));
  // R0lGOD is how base64 begins for the signature of a GIF: "GIF" becomes R0lG, and OD begins the
  // rest. The content itself has thus moved into the letter. The other two pictures keep their
  // element but lose the address.
  EXPECT_THAT(host.html(), HasSubstr("alt=\"sea.gif\" src=\"data:image/gif;base64,R0lGOD"));
  EXPECT_THAT(host.html(), HasSubstr("alt=\"text.gif\" src=\"about:blank\""));
  EXPECT_THAT(host.html(), HasSubstr("alt=\"own.gif\" src=\"about:blank\""));
}

// Drawings and the web's newer kinds would stay behind: many mail programs don't know them.
TEST(Editing, PicturesOfNewerKindsBecomeOnesThatEverybodySees) {
  constexpr const char* pictures[] = {
      "data:image/webp;base64,UklGRhwAAABXRUJQVlA4TA8AAAAvAUAAAAcQ0f/+ByKi/wEA",
      "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/%3E"};
  // Each picture becomes a std::string here, so that it can be joined with the text around it.
  for (const std::string picture : pictures) {
    EditorHost host;
    ASSERT_TRUE(host.open());
    ASSERT_TRUE(host.write(""));
    copyFromOtherProgram(("<p>The sea<img src=\"" + picture + "\"></p>").c_str());
    ASSERT_TRUE(host.focus());
    host.run(DECMD_PASTE);
    EXPECT_TRUE(platform::test::pumpUntil([&] {
      return host.html().find("src=\"data:image/png;base64,") != std::string::npos;
    })) << host.html();
  }
}

TEST(Editing, LinesOfAnOfficeProgramLieBelowEachOther) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write(""));
  copyFromOtherProgram(writtenLetter);
  ASSERT_TRUE(host.focus());
  host.run(DECMD_PASTE);
  ASSERT_TRUE(
      platform::test::pumpUntil([&] { return host.html().find("cheese") != std::string::npos; }));
  RECT above{}, below{};
  // select() serves here to get a range that covers just this word, whose place on the screen is
  // then measured.
  host.select("bread")->getBoundingClientRect(&above);
  host.select("cheese")->getBoundingClientRect(&below);
  // The copied items hold paragraphs of their own, which must not end up on one line. Two pixels
  // of overlap are allowed: if the first word ends at 100, the second may begin at 98.
  EXPECT_GE(below.top, above.bottom - 2);
}

TEST(Editing, WhatIsChosenBeforeTypingHoldsForTheNextLetters) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body><div>one</div></body>"));
  host.select("one")->collapse(VARIANT_FALSE);
  CWnd list;  // the font is chosen from it, and it has the keyboard
  list.CreateEx(0, "Edit", "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 5, 5), &host, 5);
  ASSERT_TRUE(host.focus());
  // Puts the caret behind "one" and ends the selection that select() has left in the page.
  // Otherwise the typed letters would replace the word.
  platform::test::pressKey(VK_END, platform::test::control);
  list.SetFocus();
  platform::test::pump();
  // Nothing is selected and the keyboard is elsewhere, so both choices have to be kept until the
  // page has the keyboard again and the next letters come.
  host.run(DECMD_SETFONTNAME, "Impact");
  host.run(DECMD_SETFONTSIZE, LONG{6});
  ASSERT_TRUE(host.focus());
  platform::test::type(" two");
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("two</font>") != std::string::npos;
  })) << host.html();
  EXPECT_THAT(host.html(), HasSubstr("face=\"Impact\""));
  EXPECT_THAT(host.html(), HasSubstr("size=\"6\""));
}

TEST(Editing, TheCaretStaysBehindItsLetterWhenLinesBecomeAList) {
  for (const auto command : {DECMD_UNORDERLIST, DECMD_ORDERLIST, DECMD_INDENT}) {
    EditorHost host;
    ASSERT_TRUE(host.open());
    ASSERT_TRUE(host.write(""));
    ASSERT_TRUE(host.focus());
    platform::test::type("one");
    // The command may come only when the letters are in the page. Otherwise it could work on a
    // line that is still empty.
    ASSERT_TRUE(
        platform::test::pumpUntil([&] { return host.html().find("one") != std::string::npos; }));
    host.run(command);
    // Follows the command at once. If the caret had gone to the beginning of the new item, the
    // result would be "twoone" instead of "onetwo".
    platform::test::type("two");
    EXPECT_TRUE(platform::test::pumpUntil([&] {
      return host.html().find("onetwo") != std::string::npos;
    })) << host.html();
  }
}

TEST(Editing, TypedAddressesAreLinksInThePage) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  // The bracket belongs to the first address, but the comma, the full stop and the exclamation
  // mark after the addresses don't. The last one is a link already and must not get a second one
  // inside it.
  ASSERT_TRUE(
      host.write("<body><div>See www.mill.example/way_(north), http://a.example/?b=1&amp;c=2."
                 "</div><div>Or ask anne@mill.example! <a href='http://b.example/'>"
                 "www.b.example</a></div></body>"));
  const std::string html = host.html();
  for (const char* const link :
       {"<a href=\"http://www.mill.example/way_(north)\">www.mill.example/way_(north)</a>, ",
        "<a href=\"http://a.example/?b=1&amp;c=2\">http://a.example/?b=1&amp;c=2</a>.",
        "<a href=\"mailto:anne@mill.example\">anne@mill.example</a>!",
        "<a href=\"http://b.example/\">www.b.example</a></div>"})
    EXPECT_THAT(html, HasSubstr(link));
}

TEST(Editing, SelectedTextIsDraggedToAnotherPlaceAndBack) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body><div>one <b>two</b> three</div><div>four five</div></body>"));
  ASSERT_TRUE(host.focus());
  RECT from{}, to{};
  host.select("five")->getBoundingClientRect(&to);
  // Selected last, since this word is to be dragged, while "five" was selected only to learn its
  // place.
  host.select("two")->getBoundingClientRect(&from);
  // Gives a point at half the height of the area, on the screen. With a top of 10 and a bottom of
  // 30 the height is 20, to which ClientToScreen adds the place of the control.
  const auto at = [&](LONG x, const RECT& area) {
    POINT place{x, (area.top + area.bottom) / 2};
    ClientToScreen(host.window, &place);
    return place;
  };
  // The button goes down inside the selection, which makes it a drag and not a new selection. The
  // first move leaves the word so that the drag begins, the second ends just inside the left edge
  // of "five", so the text lands before it.
  platform::test::moveMouse(at((from.left + from.right) / 2, from));
  platform::test::pressMouse();
  platform::test::moveMouse(at(from.right + 10, from));
  platform::test::moveMouse(at(to.left + 1, to));
  // Lets the page handle the moves before the button is released, so that the drop happens at the
  // last place.
  platform::test::pump();
  platform::test::releaseMouse();
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("<b>two</b>five") != std::string::npos;
  })) << host.html();
  // A single undo must take back both halves of the move, the insertion at the new place and the
  // removal at the old one.
  host.run(DECMD_UNDO);
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("one <b>two</b> three") != std::string::npos;
  })) << host.html();
}

}  // namespace
