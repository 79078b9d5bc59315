// Rich edits: positions that count bytes, formats, events that can refuse, streams.
#include "tests/platform/controls/form.h"

namespace {

// Drives rich edit controls with messages and keys and checks positions, formats, notifications,
// streams, links, pasting and undo. Rich creates a multiline control on a Form and wraps the
// messages that need a structure. Ranges run from the first position to the one behind the last.
// choose() sets the selection on which format(), setEffect(), typing and pasting then work, so it
// has to come before them. Most notifications come only after EM_SETEVENTMASK has asked for them.
constexpr DWORD usual = ES_MULTILINE | ES_AUTOVSCROLL | WS_VSCROLL;

struct Rich : Form {
  explicit Rich(LPCSTR text = "", LPCSTR kind = RICHEDIT_CLASS10, TestWindow::Handler handler = {})
      : Form(kind, usual, 300, 150, text, std::move(handler)) {}
  std::string range(LONG from, LONG to) {
    std::string text(1000, '\0');
    TEXTRANGE wanted{{from, to}, text.data()};
    // The message returns how many characters it copied, without the ending zero, and the string
    // is cut to that. The range has to fit into the 1000 bytes together with this zero.
    text.resize(
        static_cast<std::size_t>(send(EM_GETTEXTRANGE, 0, reinterpret_cast<LPARAM>(&wanted))));
    return text;
  }
  // With false this asks for the default format instead of that of the selection.
  CHARFORMAT format(bool selection = true) {
    CHARFORMAT format{};
    format.cbSize = sizeof format;
    send(EM_GETCHARFORMAT, selection, reinterpret_cast<LPARAM>(&format));
    return format;
  }
  void setEffect(DWORD mask, DWORD effects, WPARAM where = SCF_SELECTION) {
    CHARFORMAT format{};
    format.cbSize = sizeof format;
    // The mask names the effects to change and dwEffects their new values. An effect in the mask
    // but not in dwEffects is switched off.
    format.dwMask = mask;
    format.dwEffects = effects;
    send(EM_SETCHARFORMAT, where, reinterpret_cast<LPARAM>(&format));
  }
  void choose(LONG from, LONG to) {
    // A to of -1 means the end of the text, so 0 and -1 select everything.
    CHARRANGE range{from, to};
    send(EM_EXSETSEL, 0, reinterpret_cast<LPARAM>(&range));
  }
};

TEST(RichEdit, PositionsCountBytesAndALineBreakIsTwo) {
  const char* text = "Dear Ann,\r\n\r\nsee you soon";
  Rich rich(text);
  EXPECT_EQ(windowText(rich.control), text);
  // "Dear Ann," takes 9 bytes, so 9 to 13 are the two line breaks and 13 to 15 the "se".
  EXPECT_EQ(rich.range(9, 15), "\r\n\r\nse");
  rich.choose(13, -1);
  // The last line begins at 13 and has 12 letters, so the end is 25.
  EXPECT_EQ(rich.selection(), std::pair(13, 25));
  EXPECT_EQ(rich.send(EM_EXLINEFROMCHAR, 0, LPARAM{13}), 2);
  FINDTEXT find{{0, -1}, "SOON"};
  // "soon" stands 8 letters into the last line: 13 + 8 = 21. Without FR_MATCHCASE capitals make no
  // difference.
  EXPECT_EQ(rich.send(EM_FINDTEXT, 0, reinterpret_cast<LPARAM>(&find)), 21);
  EXPECT_EQ(rich.send(EM_FINDTEXT, FR_MATCHCASE, reinterpret_cast<LPARAM>(&find)), -1);
}

TEST(RichEdit, FormatsBelongToLettersAndToTheCaret) {
  Rich rich("plain bold");
  rich.choose(6, 10);
  rich.setEffect(CFM_BOLD, CFE_BOLD);
  EXPECT_TRUE(rich.format().dwEffects & CFE_BOLD);
  rich.choose(0, 10);
  // A bit missing from the mask means that the selection has no single value for this effect.
  EXPECT_FALSE(rich.format().dwMask & CFM_BOLD) << "differs within the selection";
  rich.choose(5, 5);
  // Nothing is selected here, so the format waits at the caret for the next letter typed. The
  // letters before it stay as they are.
  rich.setEffect(CFM_ITALIC, CFE_ITALIC);
  rich.type("x");
  rich.choose(5, 6);
  EXPECT_TRUE(rich.format().dwEffects & CFE_ITALIC);
  rich.choose(0, 5);
  EXPECT_FALSE(rich.format().dwEffects & CFE_ITALIC);
}

TEST(RichEdit, TellsOnlyWhatWasAskedFor) {
  std::vector<UINT> notices;
  Rich rich("some text", RICHEDIT_CLASS10,
            [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
              // An empty result leaves the message to the usual handling. The 1 returned for
              // notifications matters for EN_PROTECTED, where nonzero refuses the change.
              if (message != WM_NOTIFY) return {};
              notices.push_back(reinterpret_cast<const NMHDR*>(lParam)->code);
              return 1;
            });
  rich.choose(0, 2);
  rich.type("a");
  EXPECT_TRUE(notices.empty());
  EXPECT_TRUE(rich.takeCodes().empty());
  rich.send(EM_SETEVENTMASK, 0, LPARAM{ENM_CHANGE | ENM_SELCHANGE | ENM_PROTECTED});
  // Moves the caret without touching the text, so only the selection change may be told.
  rich.press(VK_RIGHT);
  EXPECT_EQ(notices, std::vector<UINT>{EN_SELCHANGE});
  rich.type("b");
  // EN_CHANGE is read from takeCodes() and not from notices, because it comes as WM_COMMAND and
  // not as WM_NOTIFY.
  EXPECT_EQ(rich.takeCodes(), std::vector<int>{EN_CHANGE});
  rich.setEffect(CFM_PROTECTED, CFE_PROTECTED, SCF_ALL);
  // Drops what typing and formatting have told so far, so that only the refused key counts.
  notices.clear();
  const std::string before = windowText(rich.control);
  rich.type("c");
  EXPECT_EQ(notices, std::vector<UINT>{EN_PROTECTED});
  EXPECT_EQ(windowText(rich.control), before);
}

TEST(RichEdit, StreamsTextWithFormats) {
  // Braces and backslashes are control characters in RTF, so they survive only if they are escaped
  // on the way out and read back properly.
  Rich rich("Price: 5 {EUR}\r\nnext\\line ü");
  rich.choose(0, 5);
  rich.setEffect(CFM_BOLD, CFE_BOLD);
  std::string rtf;
  // The first field is handed to the callback as its cookie. It carries the address of the string,
  // as the callback can capture nothing.
  EDITSTREAM out{reinterpret_cast<DWORD_PTR>(&rtf), 0,
                 [](DWORD_PTR cookie, LPBYTE buffer, LONG size, LONG* done) -> DWORD {
                   reinterpret_cast<std::string*>(cookie)->append(reinterpret_cast<char*>(buffer),
                                                                  static_cast<std::size_t>(size));
                   *done = size;
                   return 0;
                 }};
  rich.send(EM_STREAMOUT, SF_RTF, reinterpret_cast<LPARAM>(&out));
  Rich copy;
  std::string_view rest = rtf;
  EDITSTREAM in{reinterpret_cast<DWORD_PTR>(&rest), 0,
                [](DWORD_PTR cookie, LPBYTE buffer, LONG size, LONG* done) -> DWORD {
                  // Hands out at most 7 bytes a call, so the reader has to cope with words of the
                  // format that are split between two calls. When nothing is left, done becomes 0
                  // and the stream ends.
                  auto& left = *reinterpret_cast<std::string_view*>(cookie);
                  *done = static_cast<LONG>(left.copy(reinterpret_cast<char*>(buffer),
                                                      static_cast<std::size_t>(std::min(size, 7))));
                  left.remove_prefix(static_cast<std::size_t>(*done));
                  return 0;
                }};
  copy.send(EM_STREAMIN, SF_RTF, reinterpret_cast<LPARAM>(&in));
  EXPECT_EQ(in.dwError, 0u);
  EXPECT_EQ(windowText(copy.control), windowText(rich.control));
  copy.choose(0, 5);
  EXPECT_TRUE(copy.format().dwEffects & CFE_BOLD);
  copy.choose(5, 7);
  EXPECT_FALSE(copy.format().dwEffects & CFE_BOLD);
}

TEST(RichEdit, AnAddressBecomesALinkThatTellsItsPlace) {
  CHARRANGE clicked{};
  Rich rich("", RICHEDIT_CLASS, [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
    if (message != WM_NOTIFY) return {};
    const auto& link = *reinterpret_cast<const ENLINK*>(lParam);
    // The code is tested first, because the fields behind the header belong to an ENLINK only when
    // it is EN_LINK.
    if (link.nmhdr.code == EN_LINK && link.msg == WM_LBUTTONUP) clicked = link.chrg;
    return 0;
  });
  // Detection and event mask are both set before typing, as the address is to be recognised while
  // it is written.
  rich.send(EM_AUTOURLDETECT, TRUE);
  rich.send(EM_SETEVENTMASK, 0, LPARAM{ENM_LINK});
  rich.type("see www.quorvanta.example.");
  POINT place{};
  // Position 10 lies inside the address. The control writes the place of that letter into the
  // point, and the click goes a little right of and below it.
  rich.send(EM_POSFROMCHAR, reinterpret_cast<WPARAM>(&place), LPARAM{10});
  rich.click({place.x + 2, place.y + 5});
  EXPECT_EQ(clicked.cpMin, 4);
  // The address begins behind "see " at 4 and has 21 letters, so it ends at 25. The full stop
  // after it does not belong to the link.
  EXPECT_EQ(clicked.cpMax, 25);
}

TEST(RichEdit, PastesWithFormatsOrAsPlainText) {
  Rich rich("bold");
  rich.setEffect(CFM_BOLD, CFE_BOLD, SCF_ALL);
  rich.choose(0, -1);
  rich.send(WM_COPY);
  Rich other("x\r\n");
  other.choose(0, 0);
  other.send(WM_PASTE);
  EXPECT_EQ(windowText(other.control), "boldx\r\n");
  other.choose(0, 4);
  EXPECT_TRUE(other.format().dwEffects & CFE_BOLD);
  // "boldx" and the line break make 7 bytes, so this is the end of the text.
  other.choose(7, 7);
  EXPECT_TRUE(other.send(EM_CANPASTE));
  // Asking for CF_TEXT leaves the bold format behind, although the same clipboard pasted it
  // before.
  other.send(EM_PASTESPECIAL, CF_TEXT);
  other.choose(7, 11);
  EXPECT_EQ(other.range(7, 11), "bold");
  EXPECT_FALSE(other.format().dwEffects & CFE_BOLD);
}

TEST(RichEdit, TakesBackAndDoesAgain) {
  Rich rich("", RICHEDIT_CLASS);
  rich.type("one");
  // Moving the caret ends the first run of typing, so "one" and "two " are taken back separately,
  // the later one first.
  rich.press(VK_HOME);
  rich.type("two ");
  rich.send(EM_UNDO);
  EXPECT_EQ(windowText(rich.control), "one");
  rich.send(EM_UNDO);
  EXPECT_EQ(windowText(rich.control), "");
  rich.send(EM_REDO);
  rich.send(EM_REDO);
  EXPECT_EQ(windowText(rich.control), "two one");
}

}  // namespace
