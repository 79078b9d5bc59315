// The ground of all pictures: a program with a theme.
#pragma once

#include <string>

#include "tests/skinframe/program.h"
#include "tests/support/dialog_layout.h"
#include "tests/windows/test_window.h"

// One run for each theme.
class Gallery : public testing::TestWithParam<const char*> {
 protected:
  static void keep(HWND window, const std::string& name) {
    platform::test::pump();
    savePicture(window, std::string(GetParam(), 5) + " " + name);
  }

 private:
  SkinnedProgram program_{GetParam()};
};
