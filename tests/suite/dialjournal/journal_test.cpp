/*
 * Logs dial attempts and checks what lands in the journal file and what comes back from it.
 * attempt() builds a finished entry, LogEvent writes it, and the tests read the result either as
 * raw text or entry by entry through CLogFile::Read. SetUp runs before each test and gives a known
 * folder, an emptied journal and a fixed clock, on which the expected numbers and dates depend.
 */
#include "platform/kernel/kernel.h"
#include "suite/accessbook/access_number.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialjournal/dialjournal.h"

namespace {

// Lies in the folder that SetUp writes as InstallDir, so the two literals change together.
constexpr char journal[] = "C:\\Suite\\RasEvent.log";

class Journal : public testing::Test {
 protected:
  void SetUp() override {
    CreateDirectory("C:\\Suite", nullptr);
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        CString("C:\\Suite"));
    // Entry numbers go on from what the journal holds; without this the first dial wouldn't be
    // number 1.
    CLogFile().Reset();
    // SYSTEMTIME puts the day of the week before the day: this is Monday, 14 May 2001, 18:03:27.
    platform::setSystemTime({2001, 5, 1, 14, 18, 3, 27, 0});
  }
};

CLogEntry attempt(LONG error, const char* text, const char* user = "ann@isp.example") {
  CPhoneNumber number;
  number.Set("404", "555", "1212", "Atlanta", "GA", 1, 1, 0, FALSE, FALSE);
  number.m_dwID = 77;
  CLogEntry entry;
  entry.SetUserName(user);
  entry.SetDialInfo(number);
  entry.SetDeviceType("modem");
  entry.StartTimer();
  entry.SetResult(error, 0, text);
  return entry;
}

std::string contentOf(LPCSTR path) {
  CFile file(path, CFile::modeRead);
  std::string text(file.GetLength(), '\0');
  file.Read(text.data(), static_cast<UINT>(text.size()));
  return text;
}

TEST_F(Journal, HoldsEachAttemptInALine) {
  // The text holds the file's own separators. CR, LF and the bar each become one space, so the
  // line stays one record.
  CLogEntry busy = attempt(676, "The phone line\r\nis | busy.");
  CLogEntry connected = attempt(0, nullptr);
  // TRUE begins a new dial and FALSE adds an attempt to it, so both entries get number 1.
  ASSERT_EQ(LogEvent(busy, TRUE), 0);
  ASSERT_EQ(LogEvent(connected, FALSE), 0);
  const std::string text = contentOf(journal);
  // The last digit of the seconds is left open because the clock may run on from 27.
  EXPECT_TRUE(text.starts_with("VERSION=1|COUNT=2|OLDTIME=2001:05:14:18:03:2")) << text;
  EXPECT_NE(text.find("|0|ann@isp.example|404-555-1212|676|0|The phone line  is   busy.|modem|"
                      "Atlanta|2001:05:14:18:03:2"),
            std::string::npos)
      << text;
  EXPECT_TRUE(text.ends_with("|77|1|0\r\n")) << text;

  EXPECT_EQ(contentOf("C:\\Suite\\DIALER.ILG"), "2,C:\\Suite\\RasEvent.log\r\n");

  CLogFile file;
  CLogEntry entry;
  ASSERT_TRUE(file.Read(entry));
  EXPECT_EQ(entry.GetItemNo(), 1);
  EXPECT_EQ(entry.GetError(), 676);
  EXPECT_STREQ(entry.GetDateString("%d.%m.%Y %H", 0), "14.05.2001 18");
  ASSERT_TRUE(file.Read(entry));
  EXPECT_EQ(entry.GetItemNo(), 1) << "the same dial";
  EXPECT_FALSE(file.Read(entry));

  CLogEntry next = attempt(0, nullptr);
  ASSERT_EQ(LogEvent(next, TRUE), 0);
  EXPECT_EQ(next.GetItemNo(), 2);
  EXPECT_EQ(file.Reset(), 0);
  // Resetting a journal that is already empty succeeds too.
  EXPECT_EQ(file.Reset(), 0);
  EXPECT_FALSE(file.Read(entry));
}

TEST_F(Journal, TakesTheOldestDialsOutFirst) {
  std::string text = "VE\x01\x02|damaged\r\ndamaged|line\r\n";
  // Two lines for each dial: i = 0 and 1 give number 1, i = 498 and 499 give 250, so the next dial
  // is 251.
  for (int i = 0; i < 500; ++i) {
    text += std::to_string(1 + i / 2) +
            "|2001:05:14:18:03:27|21|ann|404|0|0||modem|Atlanta|2001:05:14:18:03:48|77|1|0\r\n";
  }
  // The temporary closes the file at the end of the statement, before LogEvent opens it.
  CFile(journal, CFile::modeCreate | CFile::modeWrite)
      .Write(text.data(), static_cast<UINT>(text.size()));
  CLogEntry entry = attempt(0, nullptr);
  ASSERT_EQ(LogEvent(entry, TRUE), 0);
  EXPECT_EQ(entry.GetItemNo(), 251);
  CLogFile file;
  int count = 0;
  LONG first = 0;
  while (file.Read(entry))
    if (count++ == 0) first = entry.GetItemNo();
  EXPECT_EQ(first, 2);
  // Dial 1 went with both its lines and one line was added: 500 - 2 + 1. The damaged lines aren't
  // counted.
  EXPECT_EQ(count, 499);
}

// One entry serves all attempts of a dial; the user may cancel before the next one starts.
TEST_F(Journal, CountsNoTimeForAnAttemptThatNeverStarted) {
  platform::setTickCount(1000);
  CLogEntry entry;
  entry.StartTimer();
  platform::setTickCount(22500);
  entry.SetResult(676, 0, "busy");
  // 22500 - 1000 = 21500 ms, cut to whole seconds. The result uses up the start time, so the next
  // one without StartTimer gives 0.
  EXPECT_EQ(entry.GetSecondsToConnect(), 21);
  entry.SetResult(631, 0, "cancelled");
  EXPECT_EQ(entry.GetSecondsToConnect(), 0);
}

TEST_F(Journal, IsSwitchedOffByTheUser) {
  EXPECT_TRUE(GetLogEvents());
  EXPECT_FALSE(GetSendLogEnabled());
  SetLogEvents(FALSE);
  EXPECT_FALSE(GetLogEvents());
  CLogEntry entry = attempt(0, nullptr);
  // Being switched off is no error: the call returns 0 and writes nothing.
  EXPECT_EQ(LogEvent(entry, TRUE), 0);
  EXPECT_FALSE(CLogFile().Read(entry));
}

}  // namespace
