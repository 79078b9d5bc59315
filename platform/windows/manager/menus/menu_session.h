// One visit to menus: popups and perhaps a bar, from the first opening to the last closing. Its
// loop runs on the owner's thread; what the keyboard does lies in menu_keys.cpp, what a test picks
// in menu_choice.cpp.
#pragma once

#include <memory>
#include <optional>

#include "platform/kernel/characters.h"
#include "platform/windows/manager/menus/popup_menu.h"

namespace platform {

class MenuSession {
 public:
  struct Result {
    UINT command = 0;
    bool chosen = false;
    bool system = false;
  };

  MenuSession(HWND owner, UINT flags);
  ~MenuSession();
  MenuSession(const MenuSession&) = delete;
  MenuSession& operator=(const MenuSession&) = delete;

  static MenuSession* current();  // the innermost of this thread
  static bool isAnyOpen();        // in the program

  Result trackPopup(HMENU menu, POINT place, const RECT* exclude, bool system);
  Result trackBar(POINT press);
  Result trackBarByKey(char key);  // 0: just the first item
  void stop();
  bool itemRect(HMENU menu, UINT position, RECT& area) const;

 private:
  bool tells() const { return !(flags_ & TPM_NONOTIFY); }
  void begin(HMENU menu);
  Result run();
  bool step();
  void handle(const MSG& message);

  OpenPopup* lastPopup() const { return popups_.empty() ? nullptr : popups_.back().get(); }
  OpenPopup* popupAt(POINT screen) const;
  int barAt(POINT screen) const;
  void hover(POINT screen);
  void cross(int item);
  void endCrossing();
  void press(const MSG& message);
  void release(POINT screen);

  bool key(int code);
  void moveSelection(OpenPopup& popup, int from, int direction);
  void selectFirst();
  void chooseByKey(OpenPopup& popup, int item);
  void moveBar(int direction);
  void character(char typed);
  void askForCharacter(char typed);

  void report(HMENU menu, const MenuItem& item, int index, bool byMouse, bool system);
  void select(OpenPopup& popup, int item, bool open, bool byMouse);
  void openSelected(OpenPopup& popup);
  void openPopup(HMENU menu, POINT place, const RECT* beside, bool system, int position);
  POINT cornerFor(SIZE size, POINT place, const RECT* beside) const;
  void closeLast();
  void selectBar(int item, bool open);
  void markBar(int item, bool marked);
  void choose(OpenPopup& popup, size_t index);
  void chooseBar(int index);

  void chooseForTest();
  void choosePath(const std::string& path);
  bool chooseCommand(UINT command);

  HWND owner_;
  UINT flags_;
  MenuSession* before_ = nullptr;
  HMENU bar_;
  int barSelected_ = noMenuItem;
  std::vector<std::unique_ptr<OpenPopup>> popups_;
  POINT opened_{};
  bool openedByPress_ = false;
  bool wasMoved_ = false;
  UINT_PTR crossing_ = 0;  // timer
  int crossed_ = noMenuItem;
  bool done_ = false;
  RECT opener_{};
  std::optional<MSG> pressOutside_;
  TypedBytes typed_;
  Result result_;
};

}  // namespace platform
