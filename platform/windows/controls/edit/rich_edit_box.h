// The object behind a window of class "RICHEDIT" or "RichEdit20A": an edit whose letters and
// paragraphs have formats. Formats are kept once each and named by their number.
#pragma once

#include "platform/windows/controls/edit/edit_box.h"
#include "platform/windows/controls/edit/rich_edit_rtf.h"

namespace platform {

// EditBox holds the text and calls the overrides below where formats matter. Runs of letters and
// of paragraphs refer to formats by number, so one format can serve many places.
class RichEditBox final : public EditBox {
 public:
  explicit RichEditBox(HWND window) : EditBox(window) {}
  ~RichEditBox() override;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  void tell(UINT code) override;
  bool mayChange(Range range) override;
  void selectionMoved() override;
  void textChanged(int from, int removed, int added) override;
  int formatForInsertion(int position) const override;
  HBRUSH ground(HDC context) override;
  bool isRich() const override { return true; }
  int letterClass(char32_t letter) const override;
  void addToClipboard(Range range) override;
  std::string formattedClipboard() override;
  // False asks for plain text to be pasted instead. True means the paste is settled, even where
  // the change was refused.
  bool pasteFormatted(const std::string& rtf) override;

  void start(const CREATESTRUCT& creation);
  LRESULT richMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT notify(UINT code, NMHDR& header);
  bool filtered(UINT message, WPARAM& wParam, LPARAM& lParam);

  // Formats
  int numberOf(const CHARFORMAT2& format);
  LetterFormat lettersFor(const CHARFORMAT2& format) const;
  const CHARFORMAT2& formatAt(int position) const;
  void setDefault(const CHARFORMAT2& format);
  void formatRange(Range range, const CHARFORMAT& change);
  LRESULT setLetterFormat(WPARAM where, const CHARFORMAT& change);
  LRESULT getLetterFormat(bool ofSelection, CHARFORMAT& format) const;
  int paragraphNumber(const PARAFORMAT& format);
  Range paragraphsOf(Range range) const;
  LRESULT setParagraphFormat(const PARAFORMAT& change);
  LRESULT getParagraphFormat(PARAFORMAT& format) const;
  void reformatted(Range range);

  // Text in and out
  RichText copyRich(Range range) const;
  // The parts of the text count their starts from its first byte, not from the start of the
  // control's text.
  void insertRich(Range range, const RichText& text);
  LRESULT streamIn(UINT format, EDITSTREAM& stream);
  LRESULT streamOut(UINT format, EDITSTREAM& stream);
  // Brings a caller's range within the text and puts its ends in order; the other methods rely on
  // both.
  Range rangeOf(const CHARRANGE& range) const;
  // Gives the position of the first byte found, or -1, also when the wanted text is empty.
  int findText(DWORD flags, const CHARRANGE& range, const std::string& wanted) const;
  bool isWholeWord(int from, int to) const;
  LRESULT findWordBreak(int code, int position) const;

  // Links
  int linkAt(POINT client) const;
  bool linkTakes(UINT message, WPARAM wParam, LPARAM lParam);
  void markAddresses(int from, int to);

  LRESULT options(UINT operation, DWORD value);
  void tellSize();

  bool second_ = false;  // "RichEdit20A", with many steps of undo
  // The index is the number that the runs in text_.letters hold, so entries must keep their
  // places. Entry 0 must exist: it is the plain format for RTF that is read in.
  std::vector<CHARFORMAT2> formats_;
  // Indexed in the same way by the runs in text_.paragraphs.
  std::vector<PARAFORMAT> paragraphFormats_;
  int typingFormat_ = -1;  // of what is typed next at the caret
  DWORD events_ = 0;
  COLORREF background_ = CLR_INVALID;
  HBRUSH brush_;
  HFONT givenFont_;
  bool findsAddresses_ = false;
  bool marking_ = false;
  int toldHeight_ = 0;
  UINT message_ = 0;  // being handled, for EN_PROTECTED
  WPARAM wParam_ = 0;
  LPARAM lParam_ = 0;
};

}  // namespace platform
