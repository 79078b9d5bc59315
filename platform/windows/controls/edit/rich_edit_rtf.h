// Text with formats as a rich edit hands it out and takes it in, and its form as RTF.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/controls/edit/rich_edit.h"

namespace platform {

struct RichText {
  template <class Format>
  struct Part {
    int start;  // valid up to the next part
    Format format;
  };
  std::string bytes;  // paragraphs end in CR LF
  std::vector<Part<CHARFORMAT2>> letters;
  std::vector<Part<PARAFORMAT>> paragraphs;
};

std::string writeRtf(const RichText& text);
// What isn't understood is left out; broken input gives what could be read of it.
RichText readRtf(std::string_view rtf, const CHARFORMAT2& plain);
bool looksLikeRtf(std::string_view text);

}  // namespace platform
