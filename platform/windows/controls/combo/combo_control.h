// The object behind a window of class "ComboBox". Its field of writing and its list are windows;
// the list of a drop-down combo box is a popup window that has the mouse for itself while open.
#pragma once

#include <string>

#include "platform/windows/controls/combo/combo_box.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/manager/paint.h"

namespace platform {

class ComboBox {
 public:
  explicit ComboBox(HWND window) : window_(window) {}
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);
  void describe(COMBOBOXINFO& info) const;
  // Room before the field's text for a picture, which WM_DRAWITEM then asks to draw.
  void setPictureRoom(int width);
  // True: a key of the field that means the list.
  bool useKey(UINT message, WPARAM key);
  bool isOpen() const { return open_; }

 private:
  enum class Kind { simple = 1, dropDown = 2, list = 3 };
  DWORD style() const { return static_cast<DWORD>(GetWindowLong(window_, GWL_STYLE)); }
  Kind kind() const { return static_cast<Kind>(style() & 3); }
  bool isOwnerDrawn() const { return style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }

  LRESULT create(const CREATESTRUCT& creation);
  void createEdit();
  void createList();
  void measureField();
  int closedHeight() const;
  RECT buttonArea() const;
  RECT fieldArea() const;
  void arrange();
  void keepClosedHeight(WINDOWPOS& position);

  void open();
  void close(bool chosen);
  RECT openArea() const;
  void choiceChanged();  // by a person
  void showChoice();     // in the field
  void setEditText(const std::string& text);
  std::string text(int index) const;
  LRESULT find(UINT message, const std::string& wanted) const;
  int current() const { return static_cast<int>(ask(LB_GETCURSEL)); }
  int shown() const { return open_ ? passed_ : current(); }
  LRESULT ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return SendMessage(list_, message, wParam, lParam);
  }
  LRESULT setCurrent(int index);
  LRESULT setItemHeight(int index, int height);
  void followItems(int index, bool added);

  void tell(int code);
  LRESULT command(int code, HWND control);
  void focusChanged(bool has);
  void press(POINT place);
  void followTyping();

  void paint(HDC context);
  void paintField(HDC context);
  void invalidate();
  LRESULT textMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT comboMessage(UINT message, WPARAM wParam, LPARAM lParam);

  HWND window_;
  HWND edit_;
  HWND list_;
  HFONT font_;
  DWORD listBars_ = 0;
  int fieldHeight_ = 15;
  int openHeight_ = 0;  // with the field
  int openWidth_ = 0;
  int pictureRoom_ = 0;
  int before_ = -1;  // the choice when the list was opened
  int passed_ = -1;  // where keys have led in the open list; the mouse only marks items
  bool open_ = false;
  bool pushed_ = false;
  bool focused_ = false;
  bool extended_ = false;
  bool ownHeight_ = false;  // the field's, set by the program
  bool quiet_ = false;      // the edit changes by our own doing
};

// The procedure of the field's edit, for who puts its own in front.
LRESULT CALLBACK comboFieldProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam);

void registerComboBox();
void registerComboBoxEx();

}  // namespace platform
