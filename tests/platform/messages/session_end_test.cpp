// Restarting Windows while other programs run.
#include "platform/kernel/processes/processes.h"
#include "tests/platform/messages/support.h"
#include "tests/support/second_program.h"

namespace {

// Agrees or refuses to end; its title tells what it heard.
class Editor {
 public:
  explicit Editor(bool agrees)
      : program_([agrees](const SecondProgram::Tell& tell) {
          const TestWindow frame(
              [agrees](HWND own, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                if (message == WM_QUERYENDSESSION) return agrees;
                // WM_ENDSESSION also comes when the end was called off; wParam tells which of the
                // two it is.
                if (message == WM_ENDSESSION) SetWindowText(own, wParam ? "ending" : "going on");
                return {};
              },
              WS_OVERLAPPEDWINDOW);
          tell(HWND(frame).number());
          MSG message;
          while (GetMessage(&message, {}, 0, 0) > 0) DispatchMessage(&message);
        }),
        window(program_.told()) {}
  void waitForEnd() { program_.end(); }

 private:
  // This stands before window, which is initialized with the number the program tells.
  SecondProgram program_;

 public:
  HWND window;
};

TEST(SessionEnd, EndsEveryProgramUnlessOneRefuses) {
  Editor editor(true);
  ASSERT_TRUE(IsWindow(editor.window));
  {
    Editor unsaved(false);
    ASSERT_TRUE(IsWindow(unsaved.window));
    // One refusal is enough: no restart is noted, and even the editor that agreed keeps its
    // window.
    EXPECT_FALSE(ExitWindowsEx(EWX_REBOOT, 0));
    EXPECT_FALSE(platform::restartRequest().requested);
    char title[32];
    GetWindowText(unsaved.window, title, sizeof title);
    EXPECT_STREQ(title, "going on");
    EXPECT_TRUE(IsWindow(editor.window));
  }
  // The refusing editor went with the block, so the one that agrees decides alone.
  EXPECT_TRUE(ExitWindowsEx(EWX_REBOOT, 0));
  EXPECT_TRUE(platform::restartRequest().requested);
  // The program ends on its own time, so the window is looked for only after that.
  editor.waitForEnd();
  EXPECT_FALSE(IsWindow(editor.window));
}

}  // namespace
