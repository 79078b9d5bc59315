#include "suite/dialhub/windows/trace.h"

#include "suite/basekit/text.h"
#include "suite/dialhub/app.h"
#include "suite/dialhub/windows/trace_queue.h"

void traceLine(const char* source, const CString& text) {
  if (!TraceQueue::instance().isWanted()) return;
  constexpr int longest = 511;
  const CString line = source && *source ? CString(source) + ": " + text : text;
  TraceQueue::instance().add(cutToSize(line, longest));
  postToFrame(messageTrace, 1, 0);
}
