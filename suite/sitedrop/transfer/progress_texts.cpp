/*
 * Turns byte counts, seconds and rates into the short English texts that the progress window and
 * the questions of a transfer show.
 */
#include "suite/sitedrop/transfer/progress_texts.h"

namespace {

CString counted(ULONGLONG number, const char* unit) {
  CString text;
  text.Format("%llu %s%s", static_cast<unsigned long long>(number), unit, number > 1 ? "s" : "");
  return text;
}

}  // namespace

CString FormatTransferSize(ULONGLONG bytes) {
  static constexpr struct {
    ULONGLONG size;
    const char* unit;
  } units[] = {{ULONGLONG{1} << 30, "GB"}, {ULONGLONG{1} << 20, "MB"}, {ULONGLONG{1} << 10, "KB"}};
  CString text;
  // The units run from large to small, so the first one exceeded is taken; exactly 1024 bytes are
  // still told in bytes.
  for (const auto& [size, unit] : units) {
    if (bytes <= size) continue;
    text.Format("%6.2f %s", static_cast<double>(bytes / size), unit);
    return text;
  }
  text.Format("%llu bytes ", static_cast<unsigned long long>(bytes));
  return text;
}

CString formatRemainingTime(ULONGLONG seconds) {
  // The seconds are always told, also after hours: 3725 becomes "1 hr 2 mins 5 secs".
  const CString last = counted(seconds % 60, "sec");
  if (seconds < 60) return last;
  const CString minutes = counted(seconds / 60 % 60, "min") + " " + last;
  return seconds < 3600 ? minutes : counted(seconds / 3600 % 24, "hr") + " " + minutes;
}

CString formatTransferRate(ULONGLONG bytesPerSecond) {
  CString text;
  text.Format("%3.2f kb/sec", static_cast<double>(bytesPerSecond) / 1024);
  return text;
}
