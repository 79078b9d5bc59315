// The pieces of an address field's text that stand for a known person each. They keep their order
// and never overlap; a name is selected, passed and deleted as a whole.
#pragma once

#include <vector>

#include "suite/postcore/store/message_info.h"

struct TSpan {
  int m_nStart = 0;
  int m_nEnd = 0;  // behind the last character
  bool IsEmpty() const { return m_nStart >= m_nEnd; }
  bool operator==(const TSpan&) const = default;
};

struct TMarkedRange : TSpan {
  TMarkedRange(int start, int end, const TAddress& address)
      : TSpan{start, end}, m_address(address) {}
  TAddress m_address;
};

class CMarkedRanges {
 public:
  const std::vector<TMarkedRange>& GetAll() const { return m_ranges; }
  const TMarkedRange* FindAt(int start) const;        // null: none starts there
  const TMarkedRange* FindExactly(TSpan span) const;  // null: there is no such range
  void Clear() { m_ranges.clear(); }
  void Add(const TMarkedRange& range);

  // A span that doesn't end within a range.
  TSpan Expand(TSpan span) const { return Fit(span, TRUE); }
  TSpan Shrink(TSpan span) const { return Fit(span, FALSE); }

  void TextInserted(int position, int length);
  void TextDeleted(TSpan span);  // with the ranges in it

 private:
  TSpan Fit(TSpan span, BOOL expand) const;

  std::vector<TMarkedRange> m_ranges;
};
