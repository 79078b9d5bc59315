#include "suite/pathkit/log_trace.h"

#include <thread>

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"

namespace {

CString logFile() {
  CString path;
  GetWindowsTempDir(path);
  QvaPathAppend(path, "Quorvanta.log");
  return path;
}

void switchOn(DWORD priority) {
  CRegistry settings;
  settings.Connect(HKEY_LOCAL_MACHINE);
  settings.CreateKey("SOFTWARE\\Quorvanta Network\\5.0");
  settings.SetValue("Write To Log", DWORD{1});
  settings.SetValue("Log Priority", priority);
}

TEST(LogTrace, IsOffByItself) {
  CLogTrace::Trace(9, "Nobody asked");
  EXPECT_FALSE(FileExists(logFile()));
  EXPECT_FALSE(CLogTrace::TruncateLog(0, 0, "\n"));
}

TEST(LogTrace, WritesImportantLines) {
  switchOn(2);
  CLogTrace::Trace(1, "Not important");
  CLogTrace::Trace(2, "Two\r\nlines\n");
  CLogTrace::sTrace(3, "%d of %s", 5, "ten");
  CString expected;
  expected.Format("[%lu]:\tTwo lines\r\n[%lu]:\t5 of ten\r\n", GetCurrentThreadId(),
                  GetCurrentThreadId());
  EXPECT_STREQ(readFileContent(logFile()), expected);
}

TEST(LogTrace, LosesNoLineOfTwoThreads) {
  switchOn(0);
  const auto write = [] {
    for (int i = 0; i < 50; ++i) CLogTrace::Trace(0, "line");
  };
  std::thread other(write);
  write();
  other.join();
  CString content = readFileContent(logFile());
  EXPECT_EQ(content.Replace("]:\tline\r\n", ""), 100);
}

TEST(LogTrace, KeepsTheEndOfALongLog) {
  constexpr struct {
    DWORD limit, keep;
    const char* marker;
    BOOL cut;
    const char* left;
  } cases[] = {{20, 9, "\n", FALSE, "one\r\ntwo\r\nstart\r\nend"},
               {10, 12, "\n", TRUE, "start\r\nend"},
               {10, 12, "art", TRUE, "art\r\nend"},
               {10, 12, "missing", TRUE, "start\r\nend"},
               {10, 2, "\n", TRUE, "nd"},
               {10, 100, "two", TRUE, "two\r\nstart\r\nend"}};
  for (const auto& [limit, keep, marker, cut, left] : cases) {
    RewriteFile(logFile(), "one\r\ntwo\r\nstart\r\nend");
    EXPECT_EQ(CLogTrace::TruncateLog(limit, keep, marker), cut) << keep << marker;
    EXPECT_STREQ(readFileContent(logFile()), left) << keep << marker;
  }
}

}  // namespace
