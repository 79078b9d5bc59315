// What a list view and a tree view have in common: how mouse and keyboard reach them, the field in
// which a label is changed, finding items by their first letters, boxes to check that the view
// draws itself, and the tip of the item below the mouse.
#pragma once

#include <memory>
#include <string>

#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/lists/item_tips.h"
#include "platform/windows/controls/lists/label_edit.h"

namespace platform {

class ItemView : public CommonControl, public std::enable_shared_from_this<ItemView> {
 public:
  explicit ItemView(HWND window) : CommonControl(window), label_(window) {}

 protected:
  ~ItemView() override;

  virtual void layOut() = 0;
  virtual void paintArea(HDC context, const RECT& area) = 0;
  void paint(HDC context) final { paintArea(context, clientArea()); }

  virtual void pressMouse(POINT point, bool left, bool twice) = 0;
  virtual void moveMouse(POINT point, WPARAM keys) = 0;
  virtual bool releaseMouse(POINT point, bool left) = 0;  // false: the default may go on
  virtual void leaveMouse() = 0;
  virtual void loseMouse() = 0;  // another window has captured it
  virtual bool pressKey(int key) = 0;
  virtual void typeLetter(char letter) = 0;
  virtual void scrollByCode(bool vertical, int code) = 0;
  virtual void turnWheel(int way) = 0;
  virtual void focusFirst() = 0;  // the window has the focus, and no item yet
  virtual void editWaiting() = 0;

  // A second click on a chosen label edits it, unless it becomes a double click.
  void editSoon();
  void stopWaiting();

  // Boxes of the view's own, until the program sets its pictures of states.
  void makeOwnChecks(int size, bool blankFirst);
  void dropOwnChecks();
  HIMAGELIST setStateImages(HIMAGELIST images);

  struct Tipped {
    UINT_PTR item = 0;  // never 0 for an item
    RECT area{};        // empty: no tip here
  };
  virtual Tipped tippedAt(POINT point) = 0;
  virtual std::string tipOf(UINT_PTR item) = 0;
  HWND tips();  // made when they are first wanted

  LRESULT answerView(UINT message, WPARAM wParam, LPARAM lParam);

  HIMAGELIST stateImages_;
  bool focused_ = false;
  TypedSearch search_;
  LabelEdit label_;
  ItemTips tips_;

 private:
  void followTips(UINT message, WPARAM wParam, LPARAM lParam);
  void changeFocus(bool focused);

  bool ownsStateImages_ = false;
  bool beginsBlank_ = false;
  std::string tip_;
};

}  // namespace platform
