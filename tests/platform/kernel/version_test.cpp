/*
 * Builds version resources byte by byte, wraps them in a tiny Windows program and in a tiny ELF
 * module, and reads them back through the version calls of the Win32 API. The tree is made from
 * the inside out: node joins the finished nodes below it into its own bytes, and put fills in
 * numbers at fixed offsets. load fetches the whole block of a file, and value asks it for one
 * entry. Further tests read a library made by real tools, and files with damage at many places,
 * which must not bring the reader down.
 */
#include <elf.h>

#include <cstdlib>

#include "platform/kernel/unicode.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

// Grows the text with zeros when the number would reach past its end, so fields can be written in
// any order and gaps stay zero. The bytes are those of the host, which has to be little-endian as
// the format is.
template <class Number>
void put(std::string& text, std::size_t at, Number number) {
  if (text.size() < at + sizeof number) text.resize(at + sizeof number);
  std::memcpy(text.data() + at, &number, sizeof number);
}

// Gives UTF-16 with the low byte first and a terminator of two bytes: "Züg" becomes 8 bytes.
std::string wide(const std::string& text) {
  std::string result;
  for (const char16_t unit : platform::toUtf16(text))
    result += {static_cast<char>(unit & 0xFF), static_cast<char>(unit >> 8)};
  return result + std::string(2, '\0');
}

// One node of a version resource: sizes, name, value and the nodes below.
std::string node(const std::string& name, WORD valueSize, WORD kind, const std::string& value,
                 const std::string& below = "") {
  // Rounds up to a multiple of four, so 30 becomes 32 and 32 stays.
  const auto pad = [](std::string& text) { text.resize((text.size() + 3) / 4 * 4); };
  // Room for three words, length, value size and kind, which are written last because the length
  // is known only then.
  std::string result(6, '\0');
  result += wide(name);
  pad(result);
  result += value;
  if (!below.empty()) pad(result);
  result += below;
  // The length is taken before the last padding. That padding belongs to no node and only brings
  // the next one to a multiple of four.
  put(result, 0, WORD(result.size()));
  put(result, 2, valueSize);
  put(result, 4, kind);
  pad(result);
  return result;
}

std::string versionRecord() {
  // The version is split over two numbers of two halves each: 0x50006 and 0x80001 are 5.6 and 8.1,
  // together 5.6.8.1.
  const VS_FIXEDFILEINFO fixed{0xFEEF04BD, 0x10000, 0x50006, 0x80001, 0x50006, 0x80001, 0,
                               0,          0x40004, 1,       0,       0,       0};
  // The size of a text counts UTF-16 units with the terminator, so "Züg" has 4. Values of kind 0,
  // such as Translation, count bytes.
  const std::string company = node("CompanyName", 4, 1, wide("Züg"));
  const std::string version = node("FileVersion", 8, 1, wide("5.06.8b"));
  const std::string table = node("040904b0", 0, 1, "", company + version);
  const std::string texts = node("StringFileInfo", 0, 1, "", table);
  // Two little-endian words, 0x0409 and 0x04B0, the language and code page that the name of the
  // table spells out as 040904b0.
  const std::string language = node("Translation", 4, 0, std::string("\x09\x04\xB0\x04", 4));
  return node("VS_VERSION_INFO", sizeof fixed, 0,
              std::string(reinterpret_cast<const char*>(&fixed), sizeof fixed),
              texts + node("VarFileInfo", 0, 1, "", language));
}

// The smallest program that has nothing but a version resource, at address 0x3000.
std::string windowsProgram() {
  std::string file = "MZ";
  // The number at 0x3C tells where the PE header begins. All later offsets up to the section
  // follow from 0x80.
  put(file, 0x3C, DWORD{0x80});
  put(file, 0x80, DWORD{0x4550});
  put(file, 0x84, WORD{0x14C});
  put(file, 0x86, WORD{1});    // sections
  put(file, 0x94, WORD{224});  // optional header
  put(file, 0x98, WORD{0x10B});
  put(file, 0x98 + 92, DWORD{16});  // data directories
  // Entry 2 of the data directories, 8 bytes each, is the one for resources.
  put(file, 0x98 + 96 + 16, DWORD{0x3000});
  const std::size_t section = 0x98 + 224;
  put(file, section + 8, DWORD{0x1000});
  put(file, section + 12, DWORD{0x3000});
  put(file, section + 16, DWORD{0x1000});
  // The section lies at 0x400 in the file and at 0x3000 in memory, so an address becomes an offset
  // by subtracting 0x2C00: 0x3060 is found at 0x460.
  put(file, section + 20, DWORD{0x400});
  // A resource directory is 16 bytes, with the number of its numbered entries at 14, followed here
  // by a single entry of 8 bytes. That makes 0x18 for each level.
  const auto directory = [&](std::size_t at, DWORD name, DWORD offset) {
    put(file, 0x400 + at + 14, WORD{1});
    put(file, 0x400 + at + 16, name);
    put(file, 0x400 + at + 20, offset);
  };
  // The levels are type, name and language; type 16 is a version. The top bit of an offset leads
  // to another directory, and without it the offset leads to the data entry, at 0x48.
  directory(0, 16, 0x80000018);
  directory(0x18, 1, 0x80000030);
  directory(0x30, 0x409, 0x48);
  // The data entry holds an address in memory, not an offset within the section.
  put(file, 0x448, DWORD{0x3060});
  put(file, 0x44C, DWORD(versionRecord().size()));
  file.resize(0x460);
  file += versionRecord();
  file.resize(0x1400);
  return file;
}

std::string ownModule() {
  // The length is given because the text contains zeros. Names are found by their offset:
  // .shstrtab at 1 and .qv.version at 11.
  const std::string names("\0.shstrtab\0.qv.version\0", 23);
  Elf64_Ehdr header{};
  std::memcpy(header.e_ident, ELFMAG, SELFMAG);
  header.e_ident[EI_CLASS] = ELFCLASS64;
  header.e_shoff = sizeof header;
  header.e_shentsize = sizeof(Elf64_Shdr);
  header.e_shnum = 3;
  header.e_shstrndx = 1;
  const std::size_t content = sizeof header + 3 * sizeof(Elf64_Shdr);
  // Section 0 stays empty, as ELF demands.
  Elf64_Shdr sections[3] = {};
  sections[1].sh_name = 1;
  sections[1].sh_offset = content;
  sections[1].sh_size = names.size();
  sections[2].sh_name = 11;
  // Header and table take 64 + 3 * 64 = 256 bytes and the names 23, so the record starts at 279.
  // The reader can't count on its being aligned within the file.
  sections[2].sh_offset = content + names.size();
  sections[2].sh_size = versionRecord().size();
  std::string file(reinterpret_cast<const char*>(&header), sizeof header);
  file.append(reinterpret_cast<const char*>(sections), sizeof sections);
  return file + names + versionRecord();
}

// Returns exactly the bytes that the query reports, with the terminator of a text, so the expected
// strings need explicit lengths.
std::string value(const std::vector<std::uint64_t>& block, const char* query) {
  void* place = nullptr;
  UINT size = 0;
  if (!VerQueryValue(block.data(), query, &place, &size)) return "none";
  return std::string(static_cast<const char*>(place), size);
}

std::vector<std::uint64_t> load(const std::string& path) {
  const DWORD size = GetFileVersionInfoSize(path.c_str(), nullptr);
  // Whole 64-bit numbers keep the block aligned for the structures in it, and the extra one keeps
  // data() usable when the size is 0.
  std::vector<std::uint64_t> block(size / 8 + 1);
  // Reading must succeed exactly when a size was reported, for damaged files too.
  EXPECT_EQ(GetFileVersionInfo(path.c_str(), 0, size, block.data()), size > 0);
  return block;
}

TEST(Version, OfWindowsProgramsAndOurModules) {
  for (const std::string& content : {windowsProgram(), ownModule()}) {
    writeText("C:\\Temp\\x.dll", content);
    // Written as x.dll and read as X.DLL: file names must match in either case, as must the names
    // in the queries below.
    const auto block = load("C:\\Temp\\X.DLL");
    VS_FIXEDFILEINFO fixed{};
    const std::string root = value(block, "\\");
    ASSERT_EQ(root.size(), sizeof fixed);
    std::memcpy(&fixed, root.data(), sizeof fixed);
    EXPECT_EQ(fixed.dwFileVersionMS, 0x50006u);
    EXPECT_EQ(fixed.dwFileVersionLS, 0x80001u);
    EXPECT_EQ(value(block, "\\StringFileInfo\\040904B0\\FileVersion"), std::string("5.06.8b\0", 8));
    // Five bytes, because the ü takes two in UTF-8 and the terminator counts.
    EXPECT_EQ(value(block, "\\StringFileInfo\\040904B0\\companyname"), std::string("Züg\0", 5));
    EXPECT_EQ(value(block, "\\VarFileInfo\\Translation"), std::string("\x09\x04\xB0\x04", 4));
    EXPECT_EQ(value(block, "\\StringFileInfo\\040704B0\\FileVersion"), "none");
  }
}

TEST(Version, OfARealWindowsLibrary) {
  const std::string folder = platform::hostPath("C:\\Temp");
  // The stream is a temporary, so the script is flushed and closed before the command below reads
  // it.
  std::ofstream(folder + "/phone.rc") << R"(
1 VERSIONINFO
FILEVERSION 5,6,8,1
PRODUCTVERSION 5,6,0,0
BEGIN
  BLOCK "StringFileInfo"
  BEGIN
    BLOCK "040904E4"
    BEGIN
      VALUE "CompanyName", "Zug Telecom"
      VALUE "FileVersion", "5.06.8b"
    END
  END
  BLOCK "VarFileInfo"
  BEGIN
    VALUE "Translation", 0x409, 1252
  END
END
)";
  const std::string make = "cd '" + folder +
                           "' && i686-w64-mingw32-windres --preprocessor=cat phone.rc phone.o && "
                           "i686-w64-mingw32-ld -shared -o phone.dll phone.o";
  ASSERT_EQ(std::system(make.c_str()), 0);
  const auto block = load("C:\\Temp\\PHONE.DLL");
  VS_FIXEDFILEINFO fixed{};
  const std::string root = value(block, "\\");
  ASSERT_EQ(root.size(), sizeof fixed);
  std::memcpy(&fixed, root.data(), sizeof fixed);
  EXPECT_EQ(fixed.dwFileVersionMS, 0x50006u);
  EXPECT_EQ(fixed.dwFileVersionLS, 0x80001u);
  EXPECT_STREQ(value(block, "\\StringFileInfo\\040904e4\\CompanyName").c_str(), "Zug Telecom");
  EXPECT_STREQ(value(block, "\\StringFileInfo\\040904e4\\FileVersion").c_str(), "5.06.8b");
  // Code page 1252 is 0x04E4, stored low byte first.
  EXPECT_EQ(value(block, "\\VarFileInfo\\Translation"), std::string("\x09\x04\xE4\x04", 4));
}

TEST(Version, DamagedFilesHaveNoneOrALesserOne) {
  EXPECT_EQ(GetFileVersionInfoSize("C:\\Temp\\missing", nullptr), 0u);
  EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
  writeText("C:\\Temp\\x", "no program");
  EXPECT_EQ(GetFileVersionInfoSize("C:\\Temp\\x", nullptr), 0u);
  for (const std::string& content : {windowsProgram(), ownModule()}) {
    // The step of 13 makes odd and even offsets alternate. The limit of 0x600 still covers the
    // headers and the whole record, which ends at 0x594 in the Windows program.
    for (std::size_t at = 0; at < content.size() && at < 0x600; at += 13) {
      std::string damaged = content;
      put(damaged, at, DWORD{0xFFFFFFFF});
      // At odd offsets the file also ends right after the damage, so that sizes and offsets point
      // past its end.
      if (at % 2) damaged.resize(at + 4);
      writeText("C:\\Temp\\x", damaged);
      const auto block = load("C:\\Temp\\x");
      // The results don't matter here, only that reading a broken tree comes back.
      value(block, "\\");
      value(block, "\\StringFileInfo\\040904B0\\FileVersion");
    }
  }
}

}  // namespace
