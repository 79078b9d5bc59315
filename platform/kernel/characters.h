// Characters as a person counts them: a letter with its accents, an emoji with its skin tone, a
// flag. Each can take many bytes.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// Where the character that holds the byte at `position` begins; the end for the end.
std::size_t characterStart(std::string_view text, std::size_t position);
std::size_t nextCharacter(std::string_view text, std::size_t position);
std::size_t previousCharacter(std::string_view text, std::size_t position);

// Whether a line may end at `position` without a blank: scripts like Chinese, Japanese and Thai
// have none.
bool breaksWithoutBlank(std::string_view text, std::size_t position);

// As much of the text as `size` bytes hold, cut between characters.
std::string_view cutToSize(std::string_view text, std::size_t size);
// Fills a buffer of `size` bytes with what it holds and a closing zero; gives the text's length.
std::size_t copyToBuffer(std::string_view text, char* buffer, std::size_t size);

// Puts letters together from the bytes that a keyboard brings one by one.
class TypedBytes {
 public:
  // What is complete now: nothing while bytes are missing.
  std::string add(char byte);

 private:
  std::string waiting_;
};

}  // namespace platform
