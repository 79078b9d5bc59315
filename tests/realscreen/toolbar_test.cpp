// The suite's toolbar, as a program of its own, at the edges of two monitors.
#include <gtest/gtest.h>

#include <fstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/realscreen/dragging.h"
#include "tests/realscreen/host_program.h"

namespace {

// Starts the toolbar as a separate process, drags and clicks it with a real pointer, and checks
// its place on the screen, the work area left to others, its stacking and what it stores in the
// registry. The place is read as text, such as "512,20 510x48" for the toolbar afloat; docked, it
// is 48 thick and runs along a whole edge. Starting doesn't wait for the window, so most tests
// first wait for a known place and then act. The window is looked up by this title, so the text
// must match the program's.
constexpr char title[] = "Quorvanta ToolBar";

// Cuts the path of the running test at its last backslash, so that C:\bin\test.exe leads to
// C:\bin\dockbar.exe.
std::string programFile() {
  char path[MAX_PATH] = "";
  GetModuleFileName(nullptr, path, sizeof path);
  return std::string(path, std::string(path).rfind('\\')) + "\\dockbar.exe";
}

// As other programs of the suite start it.
class ToolbarProgram {
 public:
  ToolbarProgram() {
    STARTUPINFO startup{};
    startup.cb = sizeof startup;
    // The quotes keep a path with spaces together as one program name.
    CreateProcess(nullptr, ("\"" + programFile() + "\"").c_str(), nullptr, nullptr, FALSE, 0,
                  nullptr, nullptr, &startup, &process_);
  }
  ~ToolbarProgram() { kill(); }
  ToolbarProgram(const ToolbarProgram&) = delete;
  ToolbarProgram& operator=(const ToolbarProgram&) = delete;
  // Ends the process without letting it tidy up, and waits until it is gone, so that the next test
  // doesn't meet it. The destructor may call it once more after a test has; the process is then
  // already over.
  void kill() {
    TerminateProcess(process_.hProcess, 9);
    WaitForSingleObject(process_.hProcess, patience);
  }

 private:
  PROCESS_INFORMATION process_{};
};

constexpr char toolBarKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\ToolBar";

std::string place() { return person::placeOf(title); }

// What window managers leave to other programs: "x, y, width, height".
std::string workArea() {
  // The property holds four numbers for each desktop. sed drops the name up to the equals sign,
  // and cut keeps the first desktop's four.
  return person::run("xprop -root _NET_WORKAREA | sed 's/.*= //' | cut -d, -f1-4");
}

}  // namespace

TEST(ToolbarProgram, DocksAtTheEdgesOfTwoMonitors) {
  // Splits the 1024 by 768 screen into two monitors, each 512 wide, the right one beginning at x
  // 512.
  person::run(
      "xrandr --setmonitor left 512/200x768/200+0+0 screen;"
      "xrandr --setmonitor right 512/200x768/200+512+0 none");
  ToolbarProgram toolbar;
  ASSERT_TRUE(person::waits([] { return place().ends_with(" 510x48"); })) << place();
  struct Case {
    POINT target;
    std::string place, workArea;
  };
  // Target, resulting place and work area left. At the bottom the toolbar begins at 768 - 48 =
  // 720, at the right at 1024 - 48 = 976. The work area is one rectangle for both monitors, so
  // docking at the top of one takes 48 from the full width of 1024.
  const Case cases[] = {
      {{200, 3}, "0,0 512x48", "0, 48, 1024, 720"},
      {{3, 400}, "0,0 48x768", "48, 0, 976, 768"},
      {{250, 764}, "0,720 512x48", "0, 0, 1024, 720"},
      {{800, 3}, "512,0 512x48", "0, 48, 1024, 720"},
      {{1020, 400}, "976,0 48x768", "0, 0, 976, 768"},
  };
  for (const Case& each : cases) {
    // Each drag begins where the last one ended, so the corner is read anew. 30 and 20 are both
    // below 48, so the grip lies inside the toolbar whether it is lying or upright.
    POINT corner{};
    std::sscanf(place().c_str(), "%d,%d", &corner.x, &corner.y);
    person::drags({corner.x + 30, corner.y + 20}, each.target);
    EXPECT_TRUE(person::waits([&] { return place() == each.place; }))
        << place() << " instead of " << each.place;
    EXPECT_TRUE(person::waits([&] { return workArea() == each.workArea; })) << workArea();
    person::looks("toolbar-" + std::to_string(each.target.x));
  }
  toolbar.kill();
  // The strip must be given back although the program had no chance to do it itself.
  EXPECT_TRUE(person::waits([] { return workArea() == "0, 0, 1024, 768"; })) << workArea();
}

TEST(ToolbarProgram, DocksAlsoByWayOfAnotherEdge) {
  ToolbarProgram toolbar;
  ASSERT_TRUE(person::waits([] { return place() == "512,20 510x48"; })) << place();
  // The pause after each move gives the toolbar time to follow before the next step.
  const auto goesTo = [](POINT place) { return person::at(place) + "sleep 0.3 "; };
  // The button stays down until the mouseup in the last call, so all three calls are one drag.
  person::does(goesTo({542, 45}) + "mousedown 1 " + goesTo({600, 4}));
  // Docked already before the button is released. The width of 1024 needs the screen as a single
  // monitor.
  EXPECT_TRUE(person::waits([] { return place() == "0,0 1024x48"; })) << place();
  person::does(goesTo({500, 300}));
  // Away from the edge it must take its floating size again.
  EXPECT_TRUE(person::waits([] { return place().ends_with(" 510x48"); })) << place();
  person::does(goesTo({4, 400}) + "mouseup 1");
  EXPECT_TRUE(person::waits([] { return place() == "0,0 48x768"; })) << place();
}

// Its program may ask for the keyboard, or a host may leave it where it was.
TEST(ToolbarProgram, StaysInHandWhenAnotherWindowComesForward) {
  TestWindow letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {300, 300, 700, 500});
  SetWindowText(letter, "Letter");
  ToolbarProgram toolbar;
  person::meanwhile([&] {
    ASSERT_TRUE(person::waits([] { return place() == "512,20 510x48"; })) << place();
    person::run("xdotool " + person::at({542, 45}) + "mousedown 1 " + person::at({600, 150}) +
                person::at({600, 200}));
    EXPECT_TRUE(person::waits([&] { return GetForegroundWindow() != letter.handle; }));
    // The other window comes forward in the middle of the drag, with the button still down.
    person::run("xdotool search --name '^Letter$' windowactivate --sync");
    EXPECT_TRUE(person::waits([&] { return GetForegroundWindow() == letter.handle; }));
    // Goes on with the same drag; the toolbar docks at the left only if it still follows the
    // pointer.
    person::run("xdotool " + person::at({300, 400}) + person::at({4, 400}) + "mouseup 1");
    EXPECT_TRUE(person::waits([] { return place() == "0,0 48x768"; })) << place();
  });
}

TEST(ToolbarProgram, ComesToTheFrontOnlyForThePerson) {
  // Wide enough to cover nearly all of the toolbar's starting place, so being in front makes a
  // difference.
  TestWindow letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {0, 0, 1000, 700});
  SetWindowText(letter, "Letter");
  // Clicking and typing make the letter the window the person used last, before the toolbar is
  // started again.
  const auto writes = [] {
    person::clicks({300, 400});
    EXPECT_TRUE(person::waits([] { return person::activeTitle() == "Letter"; }));
    person::types("Dear Anna");
  };
  const auto isInFront = [] {
    return person::activeTitle() == title && person::isAbove(title, "Letter");
  };
  const std::vector<std::string> fromMenu = {platform::hostPath(programFile())};
  person::meanwhile([&] {
    EXPECT_TRUE(person::waits([] { return person::activeTitle() == "Letter"; }));
    {
      ToolbarProgram toolbar;
      ASSERT_TRUE(person::waits([] { return place() == "512,20 510x48"; })) << place();
      // Started by another program, the toolbar appears but must leave the keyboard to the letter.
      EXPECT_EQ(person::activeTitle(), "Letter");
      writes();
      // Started by the host while the first one still runs: the toolbar must now come to the
      // front.
      const HostProgram second(fromMenu);
      EXPECT_TRUE(person::waits(isInFront)) << person::activeTitle();
    }
    writes();
    // The same start with no toolbar running, since the block above has ended both.
    const HostProgram toolbar(fromMenu);
    EXPECT_TRUE(person::waits(isInFront)) << person::activeTitle();
  });
}

TEST(ToolbarProgram, KnowsWhereItFloats) {
  ToolbarProgram toolbar;
  ASSERT_TRUE(person::waits([] { return place() == "512,20 510x48"; })) << place();
  // Else it would take clicks for clicks elsewhere.
  person::does(person::at({550, 45}) + "click 3");
  // The toolbar ends at y 68, so the menu's color at y 105 shows that the menu is open.
  EXPECT_TRUE(person::waits([] { return person::colorAt({690, 105}) == person::menuColor; }));
  person::looks("toolbar-menu");
  person::presses("Escape");
  EXPECT_TRUE(person::waits([] { return person::colorAt({690, 105}) != person::menuColor; }));

  // More than one window may bear the title; this goes on to the first visible one, or to null.
  HWND window = FindWindow(nullptr, title);
  while (window && !IsWindowVisible(window)) window = FindWindowEx(nullptr, window, nullptr, title);
  RECT area{};
  EXPECT_TRUE(GetWindowRect(window, &area));
  // place() tells where the host shows the window, GetWindowRect where the program's side believes
  // it to be. Both must agree.
  EXPECT_EQ(std::to_string(area.left) + "," + std::to_string(area.top), "512,20");
}

// Also when the computer is switched off afterwards.
TEST(ToolbarProgram, ComesBackWhereItWasDragged) {
  {
    ToolbarProgram toolbar;
    ASSERT_TRUE(person::waits([] { return place() == "512,20 510x48"; })) << place();
    // The pointer moves by -212 and 380, which takes the corner from 512,20 to 300,400.
    person::drags({542, 45}, {330, 425});
    EXPECT_TRUE(person::waits([] { return place() == "300,400 510x48"; })) << place();
    // The position must be stored while the program runs, since the end of this block kills it.
    // MAKELONG puts x in the low and y in the high word.
    EXPECT_TRUE(person::waits([] {
      return basekit::readNumber(CString(toolBarKey) + "\\Status", "Position") ==
             MAKELONG(300, 400);
    }));
  }
  const ToolbarProgram again;
  EXPECT_TRUE(person::waits([] { return place() == "300,400 510x48"; })) << place();
}

TEST(ToolbarProgram, TakesFilesAndLinksFromOtherPrograms) {
  const std::string home = getenv("HOME");
  std::ofstream(home + "/my notes.txt") << "Notes";
  ToolbarProgram toolbar;
  ASSERT_TRUE(person::waits([] { return place() == "512,20 510x48"; })) << place();
  person::dragsFrom("file://" + home + "/my notes.txt", {{800, 45}});
  // Now only 174 wide, it ends at x 686, so the next drop aims at 550 instead of 800. The second
  // link adds 42, giving 216.
  EXPECT_TRUE(person::waits([] { return place() == "512,20 174x48"; })) << place();
  person::dragsFrom("http://news.example/today", {{550, 45}});
  EXPECT_TRUE(person::waits([] { return place() == "512,20 216x48"; })) << place();
  const auto record = [](LPCSTR name) {
    return std::string(basekit::readText(HKEY_LOCAL_MACHINE, toolBarKey, name));
  };
  // Link1 is dropped last, so once it is there, Link0 can be read without waiting.
  EXPECT_TRUE(person::waits([&] { return !record("Link1").empty(); }));
  EXPECT_TRUE(record("Link0").starts_with("1,my notes,H:\\"));
  EXPECT_TRUE(record("Link1").starts_with("2,news.example,http://news.example/today,"));
}
