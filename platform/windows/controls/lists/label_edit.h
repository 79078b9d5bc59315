// The field in which a person changes the label of an item in place: a real "Edit", child 1 of the
// list or tree, that programs get, fill and subclass. Enter and the loss of the focus take the
// text, Escape doesn't.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/windows/controls/common_control.h"

namespace platform {

class LabelEdit {
 public:
  // The new text, or none when the person gave up.
  using Ended = std::function<void(std::optional<std::string> text)>;

  explicit LabelEdit(HWND owner) : owner_(owner) {}
  ~LabelEdit();
  LabelEdit(const LabelEdit&) = delete;
  LabelEdit& operator=(const LabelEdit&) = delete;

  // Makes the field, still hidden, so that the parent can fill it before it allows the edit.
  HWND prepare(const std::string& text, HFONT font, Ended ended);
  void drop();                   // the parent refused
  void show(const RECT& label);  // in the owner's coordinates
  void end(bool take);
  HWND window() const { return edit_; }
  bool isOpen() const { return edit_ != nullptr; }

 private:
  static LRESULT CALLBACK procedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam);
  void fit();

  HWND owner_;
  HWND edit_;
  RECT label_{};
  Ended ended_;
  bool ending_ = false;
};

}  // namespace platform
