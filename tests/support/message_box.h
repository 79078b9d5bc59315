// Answers to the suite's own message boxes.
#pragma once

#include <gmock/gmock.h>

#include "platform/windows/manager/test.h"
#include "suite/skinframe/resource.h"

// Answers the suite's next message box, which must hold such a text, with one of its buttons.
inline void answerBox(const std::string& text, int button = 0) {
  platform::test::answer(IDD_MESSAGE_BOX, [=](HWND box) {
    char said[1000] = {};
    GetDlgItemText(box, IDC_MESSAGE_TEXT, said, sizeof said);
    EXPECT_THAT(said, testing::HasSubstr(text));
    SendMessage(box, WM_COMMAND, static_cast<WPARAM>(IDC_MESSAGE_BUTTON + button), 0);
  });
}
