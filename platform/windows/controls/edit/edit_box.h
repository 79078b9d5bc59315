// The object behind a window of class "Edit", and the core of rich edits: the text, its selection
// and scrolling, what keys and mouse do. The window's styles are read at every use, since programs
// change them while the edit lives.
#pragma once

#include <optional>

#include "platform/kernel/characters.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/edit/edit_history.h"
#include "platform/windows/controls/edit/edit_layout.h"
#include "platform/windows/manager/paint.h"

namespace platform {

class EditBox {
 public:
  explicit EditBox(HWND window) : window_(window) {}
  virtual ~EditBox() = default;
  EditBox(const EditBox&) = delete;
  EditBox& operator=(const EditBox&) = delete;

  virtual LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 protected:
  struct Range {
    int from;
    int to;
    bool empty() const { return from == to; }
  };
  // Who changes the text: typing and pasting end where the edit is full, a message at the limit.
  enum class Source { typing, pasting, message, program };

  // What a rich edit does in its own way.
  virtual void tell(UINT code);
  virtual bool mayChange(Range) { return true; }
  virtual void selectionMoved() {}
  virtual void textChanged(int /*from*/, int /*removed*/, int /*added*/) {}
  virtual int formatForInsertion(int position) const;
  virtual HBRUSH ground(HDC context);
  virtual bool isRich() const { return false; }
  virtual int letterClass(char32_t letter) const;  // 0: blank, others: letters that form words
  virtual void showMenu(LPARAM place);
  // With the clipboard open: formats beyond plain text.
  virtual void addToClipboard(Range) {}
  virtual std::string formattedClipboard() { return {}; }
  virtual bool pasteFormatted(const std::string&) { return false; }

  DWORD style() const { return static_cast<DWORD>(GetWindowLong(window_, GWL_STYLE)); }
  bool isMultiline() const { return style() & ES_MULTILINE; }
  bool isReadOnly() const { return style() & ES_READONLY; }
  bool wraps() const;
  int size() const { return text_.size(); }
  Range selection() const { return {std::min(anchor_, caret_), std::max(anchor_, caret_)}; }

  // The text
  void setText(const std::string& text, bool tells);
  // False: refused. `Source` decides what limits hold.
  bool replace(Range range, std::string text, Source source, int format = -1);
  void replaceSelection(const std::string& text, Source source);
  void apply(Range range, const std::string& text, int format);
  void swap(const EditChange& change, EditChange& inverse);
  void tellRestored();  // the text as it was before or after
  bool undo();
  bool redo();
  std::string textToGive() const;

  // Selection and places
  void select(int anchor, int caret, bool show = true);
  void moveCaret(int position, bool extend);
  int wordLeft(int position) const;
  int wordRight(int position) const;
  Range wordAt(int position) const;
  int stepLeft(int position) const;  // over a line break as a whole
  int stepRight(int position) const;
  int wholeLetter(int position) const;  // `position`, or the beginning of the letter that holds it
  int classBefore(int position) const;  // -1: a line break
  int classBehind(int position) const;
  int positionAt(POINT client) const;
  POINT placeOf(int position) const;  // client coordinates of a letter's upper left corner

  // Layout and scrolling
  RECT textArea() const;
  void setFont(HFONT font);
  void layOut();
  void updateBars();
  void setBar(int bar, int maximum, int page, int position);
  void paste(bool formatted = true);
  void showCaret(bool scroll);
  int visibleLines() const;  // whole lines from the first on
  int lastTopLine() const;
  void scrollTo(int line, int x);
  void scrollBar(bool vertical, int code);
  LRESULT scrollBy(int code);

  void invalidateLines(int first, int end);
  void invalidateText(Range range);
  void invalidate();
  void paint(HDC context, const RECT& area);
  bool showsSelection() const;
  bool hasFocus() const { return focused_; }

  HWND window_;
  FormattedText text_;
  TextLayout layout_{text_};
  EditHistory history_;
  int anchor_ = 0;
  int caret_ = 0;
  int topLine_ = 0;
  int scrollX_ = 0;
  UINT limit_ = 30000;
  bool modified_ = false;
  bool hideSelection_ = false;
  bool wrapOff_ = false;
  DWORD wantedBars_ = 0;  // WS_VSCROLL and WS_HSCROLL as given, since idle bars of rich edits go

 private:
  void begin(const CREATESTRUCT& creation);
  LRESULT getText(char* target, std::size_t room) const;
  bool fits() const;
  bool pressKey(int key);
  void typeLetter(char letter);
  void deleteBeside(bool forward, bool word);
  void moveByLines(int lines, bool extend);
  void leaveForDialog(int key);
  void pressMouse(POINT place, bool extend);
  void pressOnWord(POINT place);
  bool isThirdPress(POINT place) const;
  void pressOnParagraph(POINT place);
  void noteSelected() const;
  void pasteSelection(POINT place);
  void dragMouse(POINT place);
  void dragOutside();
  void releaseMouse();
  bool copy();
  void clear();
  void makeCaret();
  LRESULT editMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT setSelection(int from, int to);
  LRESULT getSelection(WPARAM wParam, LPARAM lParam) const;
  LRESULT lineLength(int position) const;
  LRESULT getLine(int line, char* buffer) const;
  void setMargins(UINT which, int left, int right);
  void setTabs(int count, const int* stops);

  std::optional<RECT> ownArea_;
  int leftMargin_ = 1;
  int rightMargin_ = 1;
  int tabUnits_ = 32;
  char password_ = 0;
  TypedBytes typed_;
  EDITWORDBREAKPROC wordBreak_ = nullptr;
  int wantedX_ = -1;  // keeps the column while the caret moves over short lines
  int caretHeight_ = 0;
  bool focused_ = false;
  bool isKnown_ = false;  // has had the focus
  bool dragging_ = false;
  bool inDialog_ = false;
  bool formatsLines_ = false;
  bool updatingBars_ = false;
  bool telling_ = false;  // EN_CHANGE, of what a person wrote
  SCROLLINFO shownBars_[2]{};
  bool wordSelection_ = false;
  Range firstWord_{0, 0};
  DWORD wordTime_ = 0;  // of the last double click
  POINT wordPlace_{};
};

// With the clipboard open.
void giveToClipboard(UINT format, const std::string& bytes);
std::string takeFromClipboard(UINT format);

void registerEdit();
void registerRichEdit();

}  // namespace platform
