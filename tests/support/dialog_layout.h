// What is wrong with the layout of a window that shows: texts that don't fit, controls that cover
// each other or hang over the edge, letters that two controls share. A test expects an empty list:
//   EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
#pragma once

#include <algorithm>
#include <cctype>
#include <map>
#include <string>
#include <vector>

#include "platform/windows/windows.h"

// Walks the visible children of a window and collects one line of text for each fault it finds.
// The constructor does the whole walk, so the list is complete as soon as the object exists. Each
// child is first copied into a Control, a snapshot of its class, text, place and style, and the
// checks compare these snapshots in screen coordinates. A dialog inside the window is walked in
// the same way: its faults go to the same list, but its letters are compared only among
// themselves.
class LayoutCheck {
 public:
  LayoutCheck(HWND window, bool measured) : measured_(measured) { checkChildrenOf(window); }
  const std::vector<std::string>& faults() const { return faults_; }

 private:
  struct Control {
    HWND window;
    std::string kind, text;
    RECT place;
    DWORD style = 0;

    explicit Control(HWND handle) : window(handle) {
      char name[64] = "", title[1024] = "";
      GetClassName(handle, name, sizeof name);
      GetWindowText(handle, title, sizeof title);
      kind = name;
      // Class names ignore case in Windows; the comparisons below expect small letters.
      std::transform(kind.begin(), kind.end(), kind.begin(),
                     [](unsigned char letter) { return std::tolower(letter); });
      text = title;
      GetWindowRect(handle, &place);
      style = static_cast<DWORD>(GetWindowLong(handle, GWL_STYLE));
    }
    int width() const { return place.right - place.left; }
    int height() const { return place.bottom - place.top; }
    // The type is a number in the low bits, not a set of flags: a group box is 7, and testing its
    // bits one by one would also hit a check box, which is 2.
    bool isGroupBox() const { return kind == "button" && (style & BS_TYPEMASK) == BS_GROUPBOX; }
    // What lies below others on purpose.
    bool isBackground() const {
      return isGroupBox() || kind == "systabcontrol32" || (kind == "static" && text.empty());
    }
    std::string name() const {
      return "\"" + text + "\" (" + std::to_string(GetDlgCtrlID(window)) + ", " + kind + ")";
    }
  };

  void report(const std::string& what) { faults_.push_back(what); }

  void checkChildrenOf(HWND parent) {
    std::vector<Control> controls;
    // IsWindowVisible asks the parents too, so a window that isn't shown yet gives no controls,
    // and with them an empty list of faults.
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
      if (IsWindowVisible(child)) controls.emplace_back(child);
    RECT client;
    GetClientRect(parent, &client);
    // To the screen's coordinates, in which GetWindowRect gave the places of the controls.
    MapWindowPoints(parent, nullptr, reinterpret_cast<POINT*>(&client), 2);
    std::map<char, std::string> letters;
    for (std::size_t i = 0; i < controls.size(); ++i) {
      const Control& control = controls[i];
      if (control.width() <= 0 || control.height() <= 0) continue;
      if (control.place.left < client.left || control.place.top < client.top ||
          control.place.right > client.right || control.place.bottom > client.bottom)
        report(control.name() + " hangs over the edge");
      checkText(control);
      checkLetter(control, letters);
      // Compares each pair once. Controls without a size are still among the earlier ones, so
      // checkOverlap has to look at the size of the other.
      for (std::size_t j = 0; j < i; ++j) checkOverlap(control, controls[j]);
      // Dialogs inside dialogs; the inner windows of controls are their own business.
      if (control.kind == "#32770") checkChildrenOf(control.window);
    }
  }

  void checkOverlap(const Control& one, const Control& other) {
    RECT common;
    if (!one.isBackground() && !other.isBackground() && other.width() > 0 && other.height() > 0 &&
        one.kind != "#32770" && other.kind != "#32770" &&
        IntersectRect(&common, &one.place, &other.place))
      report(one.name() + " covers " + other.name());
  }

  void checkLetter(const Control& control, std::map<char, std::string>& letters) {
    if (control.kind == "edit" || control.kind == "combobox" ||
        (control.kind == "static" && (control.style & SS_NOPREFIX)))
      return;
    // Two signs in a row stand for a plain "&", so both are stepped over: "R&&D &Save" goes on
    // behind position 2 and finds the "s" at 6.
    for (std::size_t at = control.text.find('&'); at != control.text.npos;
         at = control.text.find('&', at + 2)) {
      if (at + 1 >= control.text.size() || control.text[at + 1] == '&') continue;
      const char letter =
          static_cast<char>(std::tolower(static_cast<unsigned char>(control.text[at + 1])));
      // The first control keeps the letter, so each later one is reported against it.
      const auto [before, isNew] = letters.emplace(letter, control.name());
      if (!isNew) report(control.name() + " has the letter of " + before->second);
      return;
    }
  }

  // A tenth of the width has to stay free, for other fonts, unless the control was made to measure.
  void checkText(const Control& control) {
    // Left, centered and right are the types 0 to 2; pictures and frames have higher ones.
    const bool isLabel = control.kind == "static" && (control.style & SS_TYPEMASK) <= SS_RIGHT;
    const bool isButton = control.kind == "button" && !control.isGroupBox();
    if ((!isLabel && !isButton) || control.text.empty()) return;
    const HDC dc = GetDC(control.window);
    const HGDIOBJ before = SelectObject(
        dc, HGDIOBJ(static_cast<DWORD>(SendMessage(control.window, WM_GETFONT, 0, 0))));
    const bool hasLines = isLabel || (control.style & BS_MULTILINE);
    const int mark = isLabel                              ? 0
                     : control.height() > 18 && !hasLines ? 4
                                                          : 19;  // a rim, or a check box
    // Only measures, without drawing. With word breaks a long text grows in height, and in width
    // only when a single word is too long.
    UINT format = DT_CALCRECT | (hasLines ? UINT{DT_WORDBREAK} : UINT{DT_SINGLELINE});
    if (isLabel && (control.style & SS_NOPREFIX)) format |= DT_NOPREFIX;
    const auto measure = [&](int width) {
      RECT needed{0, 0, width, 0};
      DrawText(dc, control.text.c_str(), -1, &needed, format);
      return SIZE{needed.right, needed.bottom};
    };
    // A label of 80 whose text takes exactly 80 counts as made to measure and keeps its full room;
    // otherwise it would have 80 * 10 / 11 = 72.
    const bool isMeasured = measured_ || measure(control.width()).cx == control.width();
    const int room = isMeasured ? control.width() - mark : (control.width() - mark) * 10 / 11;
    const SIZE needed = measure(room);
    SelectObject(dc, before);
    ReleaseDC(control.window, dc);
    // A button of 75 x 23 has a mark of 4 and a room of 64. A text of 66 is reported as needing 66
    // * 11 / 10 + 4 = 76.
    if (needed.cx > room || needed.cy > control.height())
      report(control.name() + " needs " + std::to_string(needed.cx * 11 / 10 + mark) + " x " +
             std::to_string(needed.cy) + " and has " + std::to_string(control.width()) + " x " +
             std::to_string(control.height()));
  }

  bool measured_;
  std::vector<std::string> faults_;
};

// `measured`: the window gives its controls the sizes that their texts need.
inline std::vector<std::string> layoutFaults(HWND window, bool measured = false) {
  // The list is copied before the temporary object that owns it goes.
  return LayoutCheck(window, measured).faults();
}
