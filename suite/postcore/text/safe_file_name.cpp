#include "suite/postcore/text/safe_file_name.h"

#include <algorithm>
#include <string>

#include "platform/kernel/files/paths.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/unicode.h"
#include "suite/basekit/text.h"
#include "suite/pathkit/pathkit.h"

namespace {

constexpr int longestName = 240, endOfName = 40;  // bytes; a disk holds 255

struct TRange {
  WCHAR m_first;
  WCHAR m_last;
};

template <std::size_t count>
BOOL isIn(const TRange (&ranges)[count], WCHAR letter) {
  return std::ranges::any_of(ranges, [letter](const TRange& range) {
    return letter >= range.m_first && letter <= range.m_last;
  });
}

// "report.pdf" and hundreds of these before ".exe" would push the end out of sight.
constexpr TRange blanks[] = {{0x09, 0x0D},     {0x20, 0x20},     {0x85, 0x85},     {0xA0, 0xA0},
                             {0x1680, 0x1680}, {0x2000, 0x200A}, {0x2028, 0x2029}, {0x202F, 0x202F},
                             {0x205F, 0x205F}, {0x3000, 0x3000}};
// Control characters, and marks that turn the direction: "gpj.exe" would be seen as "exe.jpg".
constexpr TRange unseen[] = {
    {0x00, 0x1F},     {0x7F, 0x9F},     {0xAD, 0xAD},     {0x034F, 0x034F},
    {0x061C, 0x061C}, {0x115F, 0x1160}, {0x17B4, 0x17B5}, {0x180B, 0x180E},
    {0x200B, 0x200B}, {0x200E, 0x200F}, {0x202A, 0x202E}, {0x2060, 0x206F},
    {0x3164, 0x3164}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFB}};

// The beginning is what people know a file by, the end tells what it is.
CString shortened(const CString& name) {
  constexpr char gap[] = "...";
  if (name.GetLength() <= longestName) return name;
  return cutToSize(name, longestName - endOfName - static_cast<int>(sizeof gap)) + gap +
         cutFromEnd(name, endOfName);
}

// A file whose name begins with a dot would be hidden, and dots at the end don't count.
std::string_view withoutOuterDots(std::string_view name) {
  const std::size_t begin = name.find_first_not_of(" .");
  if (begin == std::string_view::npos) return {};
  return name.substr(begin, name.find_last_not_of(" .") + 1 - begin);
}

std::u16string seenLetters(std::u16string_view text) {
  std::u16string clean;
  for (const WCHAR letter : text) {
    if (isIn(blanks, letter)) {
      if (!clean.ends_with(u' ')) clean += u' ';
    } else if (!isIn(unseen, letter)) {
      clean += letter;
    }
  }
  return clean;
}

}  // namespace

CString withoutTricks(const CString& text) {
  return CString(platform::fromUtf16(seenLetters(platform::toUtf16(text.view()))));
}

CString makeSafeFileName(const CString& text) {
  std::string allowed(text.view());
  CFileSystem::RemoveInvalidFileNameCharacters(allowed.data());
  const CString clean = shortened(withoutTricks(allowed.c_str()));
  const CString name(withoutOuterDots(clean.view()));
  // "aux.c" and "CON.txt" are no files, whatever stands behind the dot.
  return platform::isDeviceName(name.view()) ? "_" + name : name;
}
