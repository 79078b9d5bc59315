/*
 * Pins the caption height that GetSystemMetrics reports to 19 pixels.
 */
#include <gtest/gtest.h>

#include "platform/windows/manager/test.h"
#include "platform/windows/windows.h"

TEST(Frame, Placeholder) { EXPECT_EQ(19, GetSystemMetrics(SM_CYCAPTION)); }
