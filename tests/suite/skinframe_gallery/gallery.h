// The ground of all pictures: a program with a theme.
#pragma once

#include <string>

#include "tests/platform/windows/test_window.h"
#include "tests/suite/skinframe/program.h"
#include "tests/support/dialog_layout.h"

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
