// For tests of what this computer's kernel may lack, such as PPP: they run in one that has it.
#pragma once

#include <gtest/gtest.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/wait.h>

#include <filesystem>
#include <string>

inline bool isInOtherKernel() { return getenv("QUORVANTA_OTHER_KERNEL") != nullptr; }

// Runs the present test there, and takes over what it says. Skips it where none can start.
inline void runInOtherKernel() {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
  GTEST_SKIP() << "the other kernel has too little memory for a checker";
#endif
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  const std::string name = std::string(test.test_suite_name()) + '.' + test.name();
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  const std::string command =
      "QUORVANTA_OTHER_KERNEL=1 QUORVANTA_TEST_DESKTOP=/run/desktop '" OTHER_KERNEL "' '" +
      program + "' '--gtest_filter=" + name + "' 2>&1";
  FILE* const output = popen(command.c_str(), "r");
  ASSERT_NE(output, nullptr);
  std::string text;
  char part[4096];
  while (const std::size_t size = fread(part, 1, sizeof part, output)) text.append(part, size);
  const int status = pclose(output);
  constexpr int noKernel = 125;
  if (WIFEXITED(status) && WEXITSTATUS(status) == noKernel)
    GTEST_SKIP() << "no other kernel can start here: " << text;
  EXPECT_EQ(status, 0) << text;
  if (text.find("[  SKIPPED ]") != text.npos) GTEST_SKIP() << text;
}

// The first line of such a test.
#define IN_OTHER_KERNEL() \
  if (!isInOtherKernel()) return runInOtherKernel()
