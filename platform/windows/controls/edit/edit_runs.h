// Which format holds for which part of a text: numbers of formats, each valid from its place to
// the next one's. A text always has at least one.
#pragma once

#include <vector>

namespace platform {

class FormatRuns {
 public:
  struct Run {
    int start;
    int format;
    friend bool operator==(const Run&, const Run&) = default;
  };

  int at(int position) const { return runs_[indexOf(position)].format; }
  int endOf(int position, int textSize) const;  // where another format begins
  void set(int from, int to, int format, int textSize);
  // The text from `from` on lost `removed` bytes and got `added` ones with this format.
  void replaced(int from, int removed, int added, int format, int newSize);
  // The runs of a part, counted from its beginning; and their return.
  std::vector<Run> copy(int from, int to) const;
  void paste(int at, int length, const std::vector<Run>& runs, int textSize);
  const std::vector<Run>& all() const { return runs_; }

 private:
  std::size_t indexOf(int position) const;
  std::size_t split(int position);
  void merge();

  std::vector<Run> runs_{{0, 0}};
};

}  // namespace platform
