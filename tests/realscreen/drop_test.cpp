// Files that come from the host's file manager.
#include <gtest/gtest.h>

#include <fstream>

#include "tests/realscreen/dragging.h"

using platform::test::pumpUntil;

// Whichever way the pointer takes to it.
TEST(Drop, OnlyThePlaceUnderThePointerDecides) {
  TestWindow letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {400, 100, 900, 400});
  TestWindow header(WS_CHILD | WS_VISIBLE, {0, 0, 480, 100}, letter);
  TestWindow body(WS_CHILD | WS_VISIBLE, {0, 100, 480, 260}, letter);
  DragAcceptFiles(body, TRUE);
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == "Quorvanta Mail"; }));
  const POINT above = center(header), target = center(body);
  const std::string notes = std::string(getenv("HOME")) + "/notes.txt", file = "file://" + notes;
  std::ofstream(notes) << "Notes";
  person::meanwhile([&] { person::dragsFrom(file, {target, above}, false); });
  EXPECT_FALSE(body.count(WM_DROPFILES) || header.count(WM_DROPFILES));
  person::meanwhile([&] { person::dragsFrom(file, {above, target}); });
  EXPECT_TRUE(pumpUntil([&] { return body.count(WM_DROPFILES) == 1; }));
}
