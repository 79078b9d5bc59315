// Writing a page as a mail's author does.
#include "tests/platform/html/browser_host.h"

using platform::bstrText;
using testing::HasSubstr;

namespace {

class EditorHost : public CWnd {
 public:
  static constexpr UINT editorId = 9;
  CWnd window;
  CComPtr<IDHTMLEdit> editor;
  int changes = 0;

  bool open() {
    if (!CreateEx(0, nullptr, "Mail", WS_POPUP | WS_VISIBLE, CRect(0, 0, 500, 300), nullptr, 0) ||
        !window.CreateControl(CLSID_DHTMLEdit, "", WS_VISIBLE, CRect(0, 0, 500, 300), this,
                              editorId))
      return false;
    editor = CComQIPtr<IDHTMLEdit>(window.GetControlUnknown());
    return editor != nullptr;
  }
  bool write(const char* html) { return SUCCEEDED(editor->put_DocumentHTML(CComBSTR(html))); }
  std::string html() {
    CComBSTR text;
    editor->get_DocumentHTML(&text);
    return text.text();
  }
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
    range->findText(CComBSTR(text), 0, 0, &found);
    EXPECT_EQ(found, VARIANT_TRUE) << text;
    range->select();
    return range;
  }
  // The page shows its caret a moment after it got the keyboard.
  bool focus() {
    const int before = changes;
    window.SetFocus();
    return platform::test::pumpUntil([&] { return changes > before; });
  }
  void run(DHTMLEDITCMDID command, CComVariant value = {}) {
    EXPECT_EQ(editor->ExecCommand(command, OLECMDEXECOPT_DODEFAULT, &value, nullptr), S_OK)
        << command;
  }
  bool waitFor(DHTMLEDITCMDID command, DWORD status) {
    return platform::test::pumpUntil([&] {
      DHTMLEDITCMDF now{};
      editor->QueryStatus(command, &now);
      return now == status;
    });
  }

 protected:
  void onChange() { ++changes; }
  DECLARE_EVENTSINK_MAP()
};
BEGIN_EVENTSINK_MAP(EditorHost, CWnd)
ON_EVENT(EditorHost, editorId, DISPID_EDIT_DISPLAYCHANGED, &EditorHost::onChange)
END_EVENTSINK_MAP()

TEST(Editing, TypedAndMarkedTextBecomesThePage) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(
      host.write("<html><head><title>Mail</title></head><body><p>Dear Anne,</p></body></html>"));
  VARIANT_BOOL changed = VARIANT_TRUE;
  host.editor->get_IsDirty(&changed);
  EXPECT_EQ(changed, VARIANT_FALSE);

  ASSERT_TRUE(host.focus());
  platform::test::type("Hi! ");
  ASSERT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("Hi! Dear") != std::string::npos;
  })) << host.html();
  host.editor->get_IsDirty(&changed);
  EXPECT_EQ(changed, VARIANT_TRUE);

  host.select("Anne");
  host.run(DECMD_BOLD);
  EXPECT_TRUE(host.waitFor(DECMD_BOLD, DECMDF_LATCHED));
  host.run(DECMD_SETFORECOLOR, CComVariant(LONG{RGB(255, 0, 0)}));
  host.run(DECMD_SETFONTNAME, "Arial");
  host.run(DECMD_SETFONTSIZE, LONG{5});
  host.select("Dear");
  host.run(DECMD_HYPERLINK, "http://example.org/");
  EXPECT_THAT(host.html(), HasSubstr("<title>Mail</title>"));
  EXPECT_THAT(host.html(), HasSubstr("<a href=\"http://example.org/\">Dear</a>"));
  EXPECT_THAT(host.html(), HasSubstr("<b>"));
  EXPECT_THAT(host.html(), HasSubstr("color=\"#ff0000\""));

  host.select("Anne");
  CComVariant look;
  ASSERT_TRUE(platform::test::pumpUntil([&] {
    host.editor->ExecCommand(DECMD_GETFONTNAME, OLECMDEXECOPT_DODEFAULT, nullptr, &look);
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
  EXPECT_TRUE(host.waitFor(DECMD_CUT, DECMDF_DISABLED));
  platform::test::pressKey('A', platform::test::control);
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
  host.select("two")->put_text(CComBSTR("2"));
  host.select("three")->pasteHTML(CComBSTR("<i>3</i>"));
  EXPECT_THAT(host.html(), HasSubstr("one 2&nbsp;<i>3</i>"));
  ASSERT_TRUE(host.waitFor(DECMD_UNDO, DECMDF_ENABLED));
  host.run(DECMD_UNDO);
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("one 2 three") != std::string::npos;
  })) << host.html();
  host.run(DECMD_UNDO);
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.html().find("one two three") != std::string::npos;
  })) << host.html();
  ASSERT_TRUE(host.waitFor(DECMD_REDO, DECMDF_ENABLED));
}

// As the spelling check walks through a mail.
TEST(Editing, WordsAreFoundReplacedAndSkipped) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body><p>The <b>cta</b> sat. Scatta!</p><p>cta Cta cta</p></body>"));
  const CComPtr<IHTMLTxtRange> search = host.body();
  const CComBSTR wanted("cta");
  constexpr LONG wholeWord = findWholeWords | findMatchCase;
  std::vector<std::string> before;
  for (;;) {
    VARIANT_BOOL found = VARIANT_FALSE;
    search->findText(wanted, 9999999, wholeWord, &found);
    if (!found) break;
    CComPtr<IHTMLTxtRange> left;
    search->duplicate(&left);
    LONG moved;
    left->moveStart(CComBSTR("character"), -4, &moved);
    CComBSTR text;
    left->get_text(&text);
    before.push_back(text.text());
    if (before.size() == 2) search->put_text(CComBSTR("cat"));
    search->collapse(VARIANT_FALSE);
  }
  EXPECT_THAT(before, testing::ElementsAre("The cta", "ta!\ncta", "Cta cta"));
  EXPECT_THAT(host.html(), HasSubstr("<p>cat Cta cta</p>"));
}

TEST(Editing, PicturesListsAndForeignLettersArriveInTheHtml) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write("<body>one</body>"));
  host.run(DECMD_UNORDERLIST);
  EXPECT_THAT(host.html(), HasSubstr("<ul><li>one</li></ul>"));
  EXPECT_TRUE(host.waitFor(DECMD_UNORDERLIST, DECMDF_LATCHED));
  host.run(DECMD_IMAGE, "C:\\Pictures\\cat.gif");
  EXPECT_THAT(host.html(), HasSubstr("src=\"C:\\Pictures\\cat.gif\""));
  host.select("one")->put_text(CComBSTR(u"\u20AC \u03B1"));
  EXPECT_THAT(host.html(), HasSubstr("€ α"));
}

TEST(Editing, TheTextsOwnScriptsNeverRun) {
  EditorHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.write(
      "<body onload=\"document.body.append('ran')\"><script>document.body.append('ran')</script>"
      "<img src=x onerror=\"document.body.append('ran')\">Text</body>"));
  CComBSTR text;
  host.body()->get_text(&text);
  EXPECT_EQ(text.text(), "Text");
}

}  // namespace
