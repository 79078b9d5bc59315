/*
 * Starts RegEdit on a .reg file whose path has blanks but no quotes, and checks that its value
 * arrives. The file writes below HKEY_LOCAL_MACHINE\SOFTWARE\Classes, and the test reads it
 * through HKEY_CLASSES_ROOT, which shows the same keys.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "platform/kernel/kernel.h"
#include "platform/registry/registry.h"
#include "platform/shell/shell.h"

namespace {

TEST(RegEdit, TakesASavedBrowserBackFromAFolderWithBlanks) {
  ASSERT_TRUE(CreateDirectory("C:\\Program Files\\Old Suite", nullptr));
  std::ofstream(platform::hostPath("C:\\Program Files\\Old Suite\\PrevBrowser.reg"))
      << "REGEDIT4\r\n\r\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\Classes\\http\\shell\\open\\command]\r\n"
         "@=\"\\\"C:\\\\Other\\\\web.exe\\\" %1\"\r\n";

  const HINSTANCE started =
      ShellExecute(nullptr, "open", "C:\\Windows\\RegEdit.exe",
                   "-s  C:\\Program Files\\Old Suite\\PrevBrowser.reg", nullptr, 0);
  // ShellExecute reports errors as values up to 32.
  ASSERT_GT(started.number(), 32u);

  const std::string wanted = "\"C:\\Other\\web.exe\" %1";
  std::string command;
  // RegEdit works on its own after the start, so the value is polled, for about 10 seconds at
  // most.
  for (int i = 0; i < 1000 && command != wanted; ++i) {
    Sleep(10);
    char text[300] = "";
    // Set afresh in each round, because the query overwrites it with the length found.
    LONG size = sizeof text;
    RegQueryValue(HKEY_CLASSES_ROOT, "http\\shell\\open\\command", text, &size);
    command = text;
  }
  EXPECT_EQ(wanted, command);
}

}  // namespace
