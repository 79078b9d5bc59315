// The object behind a window of class "ToolbarWindow32": its buttons, where they are, how they look
// and what mouse and keyboard do with them.
#pragma once

#include <string>
#include <vector>

#include "platform/windows/controls/bars/tool_bar.h"
#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/tooltips.h"

namespace platform {

class Toolbar : public CommonControl {
 public:
  using CommonControl::CommonControl;
  ~Toolbar();
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  struct Button {
    TBBUTTON data{};
    std::string text;
    int width = 0;  // 0: as wide as its contents or the others
    RECT area{};
    bool wraps = false;  // the row ends behind it
    bool is(BYTE style) const { return (data.fsStyle & style) == style; }
    bool in(BYTE state) const { return data.fsState & state; }
    bool isSeparator() const { return data.fsStyle & TBSTYLE_SEP; }
  };

  // Buttons (tool_bar.cpp)
  int count() const { return static_cast<int>(buttons_.size()); }
  Button* at(int index);
  int indexOf(int command) const;
  Button* byCommand(int command) { return at(indexOf(command)); }
  bool insert(int index, const TBBUTTON& button);
  bool remove(int index);
  bool move(int from, int to);
  bool findMnemonic(char letter, UINT& command) const;
  void setRows(int rows);
  void createTips();
  void askTip(NMTTDISPINFO& ask) const;
  std::string textFor(INT_PTR string) const;
  TBBUTTON dataOf(const Button& button) const;
  int addStrings(HINSTANCE module, LPARAM text);
  int addBitmap(int images, const TBADDBITMAP& bitmap);
  bool setState(int command, BYTE state, bool on);
  void setChecked(Button& button, bool checked);
  LRESULT getInfo(int which, TBBUTTONINFO& info);
  bool setInfo(int which, const TBBUTTONINFO& info);
  LRESULT buttonMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT barMessage(UINT message, WPARAM wParam, LPARAM lParam);

  // Places and looks (tool_bar_look.cpp)
  bool isFlat() const { return style() & (TBSTYLE_FLAT | TBSTYLE_TRANSPARENT); }
  bool showsText(const Button& button) const;
  bool hasArrow(const Button& button) const;
  int top() const;
  SIZE usualSize() const;
  int widthFor(const Button& button, const SIZE& usual) const;
  void layOut();
  void resize();
  bool isClipped(const Button& button) const;
  RECT moreArea() const;  // opens the menu of buttons without room; empty while all have it
  int hit(POINT point);
  void updateTips();
  void paint(HDC context) override;
  // How a button stands while it is painted, and what the program answered to that.
  struct ButtonLook {
    int index = 0;
    RECT area{};
    bool enabled = false;
    bool pressed = false;
    bool checked = false;
    bool hot = false;
    LRESULT answer = CDRF_DODEFAULT;  // with TBCDRF_*
    NMTBCUSTOMDRAW colors{};
    bool down() const { return pressed || checked; }
  };
  ButtonLook lookOf(int index) const;
  void paintButton(HDC context, int index, LRESULT whole);
  void paintFace(HDC context, const ButtonLook& look, const RECT& face) const;
  void paintContent(HDC context, const Button& button, const ButtonLook& look, const RECT& face);
  void paintText(HDC context, const Button& button, const ButtonLook& look, RECT area) const;
  void paintArrow(HDC context, const ButtonLook& look, bool split) const;
  void drawImage(HDC context, const Button& button, POINT at, bool hot, bool etched);
  void drawSeparator(HDC context, RECT area) const;
  void drawMore(HDC context) const;
  void erase(HDC context) const;

  // Mouse and keyboard (tool_bar_input.cpp)
  void setHot(int index, DWORD reason);
  void press(POINT point);
  void follow(POINT point);
  void release(POINT point);
  void click(int index);
  bool dropDown(int index);
  void showMore();
  std::string nameOf(const Button& button);
  bool pressKey(int key);
  int nextHot(int from, int direction);
  void relay(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT notifyMouse(UINT code, const Button* button, POINT point) const;

  std::vector<Button> buttons_;
  std::vector<std::string> strings_;
  HIMAGELIST images_;
  HIMAGELIST hotImages_;
  HIMAGELIST disabledImages_;
  HIMAGELIST ownImages_;     // made of bitmaps that were added
  SIZE bitmap_{16, 15};      // the room for a picture
  SIZE asked_{0, 0};         // TB_SETBUTTONSIZE
  bool askedHolds_ = false;  // until there is something new to show
  SIZE padding_{7, 6};
  int leastWidth_ = 0;
  int mostWidth_ = 0;
  int textRows_ = 1;
  int indent_ = 0;
  UINT textFormat_ = 0;
  DWORD extended_ = 0;
  bool layoutWaits_ = true;
  bool tipsWait_ = true;
  int rows_ = 1;
  int height_ = 0;

  int hot_ = -1;
  int pressed_ = -1;
  bool inside_ = false;
  bool onArrow_ = false;
  bool anchored_ = false;
  HWND tips_;
  bool ownsTips_ = false;
};

}  // namespace platform
