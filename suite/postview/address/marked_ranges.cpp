/*
 * Keeps the marked ranges sorted by their start and in step with the text around them. Lookups and
 * Fit rely on that order, which Add keeps up.
 */
#include "suite/postview/address/marked_ranges.h"

#include <algorithm>

const TMarkedRange* CMarkedRanges::FindAt(int start) const {
  const auto found = std::ranges::lower_bound(m_ranges, start, {}, &TMarkedRange::m_nStart);
  return found == m_ranges.end() || found->m_nStart != start ? nullptr : &*found;
}

const TMarkedRange* CMarkedRanges::FindExactly(TSpan span) const {
  const TMarkedRange* const range = FindAt(span.m_nStart);
  return range && range->m_nEnd == span.m_nEnd ? range : nullptr;
}

void CMarkedRanges::Add(const TMarkedRange& range) {
  m_ranges.insert(std::ranges::upper_bound(m_ranges, range.m_nStart, {}, &TMarkedRange::m_nStart),
                  range);
}

// With a range at {0, 4}, the span {2, 6} expands to {0, 6} and shrinks to {4, 6}. A caret at 2
// shrinks to {4, 0}, which counts as empty.
TSpan CMarkedRanges::Fit(TSpan span, BOOL expand) const {
  for (const TMarkedRange& range : m_ranges) {
    if (range.m_nStart > span.m_nEnd) break;
    if (range.m_nStart < span.m_nStart && span.m_nStart < range.m_nEnd)
      span.m_nStart = expand ? range.m_nStart : range.m_nEnd;
    if (range.m_nStart < span.m_nEnd && span.m_nEnd < range.m_nEnd) {
      span.m_nEnd = expand ? range.m_nEnd : range.m_nStart;
      break;
    }
  }
  return span;
}

void CMarkedRanges::TextInserted(int position, int length) {
  for (TMarkedRange& range : m_ranges) {
    // Text put in exactly at a range's start pushes the range on. A position within a range would
    // leave its end wrong, so callers must not insert there.
    if (range.m_nStart < position) continue;
    range.m_nStart += length;
    range.m_nEnd += length;
  }
}

void CMarkedRanges::TextDeleted(TSpan span) {
  std::erase_if(m_ranges, [=](const TMarkedRange& range) {
    return range.m_nStart >= span.m_nStart && range.m_nEnd <= span.m_nEnd;
  });
  for (TMarkedRange& range : m_ranges) {
    // Deleting {2, 5} moves a range from {10, 14} to {7, 11}. The span must not cut through a
    // range.
    if (range.m_nStart < span.m_nEnd) continue;
    range.m_nStart -= span.m_nEnd - span.m_nStart;
    range.m_nEnd -= span.m_nEnd - span.m_nStart;
  }
}
