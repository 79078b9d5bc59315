/*
 * Reads dialogs, menus, accelerators, strings, bitmaps, raw data and version blocks from test
 * libraries and compares them with the values expected there. Most tests use the library from
 * paint, loaded with its code, while the theme library is opened as data only. Raw access goes
 * through FindResource, LoadResource and LockResource in that order; the template functions return
 * decoded structures instead. The last test feeds shortened and altered bytes to the same readers.
 */
#include "platform/kernel/modules/resources.h"

#include <gmock/gmock.h>

#include <fstream>
#include <random>

#include "platform/kernel/kernel.h"
#include "platform/kernel/modules/resource_format.h"

using namespace platform;
using testing::ElementsAre;

namespace {

// Loaded at the first call and never freed, so handles and pointers into it stay valid from test
// to test.
HMODULE paint() {
  static const HMODULE module = LoadLibrary("test-paint.dll");
  return module;
}

std::string asText(std::span<const BYTE> bytes) { return {bytes.begin(), bytes.end()}; }

std::string readFile(const std::string& hostFile) {
  std::ifstream in(hostFile, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

std::string themeFile() {
  char folder[MAX_PATH];
  GetModuleFileName(nullptr, folder, MAX_PATH);
  return std::string(folder, std::strrchr(folder, '\\') + 1) + "TEST-THEME.DLL";
}

}  // namespace

TEST(Resources, DialogsComeAsWritten) {
  const auto dialog = loadDialogTemplate(paint(), 2100);
  ASSERT_TRUE(dialog);
  EXPECT_EQ("Sign On", dialog->caption);
  EXPECT_EQ(0x80C800C0, dialog->style);
  EXPECT_EQ(77u, dialog->helpId);
  EXPECT_EQ("MS Sans Serif", dialog->fontName);
  EXPECT_EQ(186, dialog->width);
  // A control can carry the number of a resource in place of a text, as the one with 301 does; the
  // others have 0 there. The id -1 shows that the sign must survive reading.
  const struct {
    const char* className;
    int id;
    DWORD style;
    const char* text;
    int picture;
  } expected[] = {
      {"Static", -1, 0x50020000, "&Name:", 0}, {"Edit", 2101, 0x50810080, "", 0},
      {"Edit", 2102, 0x50800020, "", 0},       {"SysListView32", 2103, 0x50010001, "", 0},
      {"Static", 2104, 0x5000000E, "", 301},   {"ComboBox", 2105, 0x50210002, "", 0},
      {"Button", 1, 0x50010001, "OK", 0}};
  // The loop below indexes the items, so a wrong count has to stop the test here.
  ASSERT_EQ(std::size(expected), dialog->items.size());
  for (std::size_t index = 0; index < std::size(expected); ++index) {
    const DialogItem& item = dialog->items[index];
    EXPECT_EQ(expected[index].className, item.className) << index;
    EXPECT_EQ(expected[index].id, item.id) << index;
    EXPECT_EQ(expected[index].style, item.style) << std::hex << item.style << " at " << index;
    EXPECT_EQ(expected[index].text, item.text) << index;
    EXPECT_EQ(expected[index].picture, item.textResource) << index;
  }
  EXPECT_EQ(0x200u, dialog->items[1].exStyle);
  EXPECT_FALSE(loadDialogTemplate(paint(), 2101));
  EXPECT_EQ(ERROR_RESOURCE_NAME_NOT_FOUND, GetLastError());
}

TEST(Resources, MenusAndAcceleratorsComeAsWritten) {
  const auto menu = loadMenuTemplate(paint(), 500);
  ASSERT_TRUE(menu);
  ASSERT_EQ(2u, menu->items.size());
  const auto& file = menu->items[0].popup;
  ASSERT_EQ(3u, file.size());
  EXPECT_EQ("&Open...\tCtrl+O", file[0].text);
  EXPECT_EQ(57601u, file[0].id);
  EXPECT_EQ(0x800u, file[1].type);
  EXPECT_EQ(3u, file[2].state);
  // Here at() throws if the popup is empty, so the plain index on the next line is only reached
  // with an item present.
  EXPECT_EQ("a \"quoted\" name", file[2].popup.at(0).text);
  EXPECT_EQ(8u, file[2].popup[0].state);

  const auto keys = loadAcceleratorTemplate(paint(), 500);
  ASSERT_EQ(3u, keys.size());
  // The extra parentheses keep the macro from taking the commas inside the braces as its own.
  EXPECT_THAT((std::vector<int>{keys[0].flags, keys[0].key, keys[0].command}),
              ElementsAre(11, 'O', 57601));
  EXPECT_THAT((std::vector<int>{keys[1].flags, keys[1].key, keys[1].command}),
              ElementsAre(1, 118, 6567));
  EXPECT_EQ(3, keys[2].key);
}

TEST(Resources, StringsAreCutToTheBuffer) {
  char buffer[100];
  EXPECT_EQ(14, LoadString(paint(), 300, buffer, sizeof buffer));
  EXPECT_STREQ("Grüße\n\tto %s", buffer);
  // Lengths count bytes. Six bytes leave five for text: G, r and the two of ü make four, and ß
  // would need two more, so the cut comes before it instead of splitting it.
  EXPECT_EQ(4, LoadString(paint(), 300, buffer, 6));
  EXPECT_STREQ("Grü", buffer);
  LoadString(paint(), 310, buffer, sizeof buffer);
  EXPECT_STREQ("two parts, one text", buffer);
  // The buffer still holds the previous text, so this shows that a missing string empties it.
  EXPECT_EQ(0, LoadString(paint(), 311, buffer, sizeof buffer));
  EXPECT_STREQ("", buffer);
}

TEST(Resources, FilesAndRawDataStayAsTheyAre) {
  const HRSRC found = FindResource(paint(), "idi_dot_raw", "Dot_File");
  ASSERT_TRUE(found);
  EXPECT_EQ(70u, SizeofResource(paint(), found));
  const auto* bytes = static_cast<const char*>(LockResource(LoadResource(paint(), found)));
  EXPECT_EQ("BM", std::string(bytes, 2));
  // A bitmap resource is stored without the 14 bytes of its file header: 56 bytes in the module,
  // 70 once loadResourceFile has put the header back.
  EXPECT_EQ(70u, loadResourceFile(paint(), RT_BITMAP, 301).size());
  const HRSRC bitmap = FindResource(paint(), MAKEINTRESOURCE(301), RT_BITMAP);
  EXPECT_EQ(56u, SizeofResource(paint(), bitmap));
  const void* const packed = LockResource(LoadResource(paint(), bitmap));
  // Callers read the data as a structure that begins with a DWORD, so it must be aligned for one.
  EXPECT_EQ(0u, reinterpret_cast<std::uintptr_t>(packed) % alignof(DWORD));
  EXPECT_EQ(40u, *static_cast<const DWORD*>(packed)) << "the size of a BITMAPINFOHEADER";
  // The length is given because the data holds zero bytes, at which a plain string would end.
  EXPECT_EQ(std::string("\1\0\0\0\2\0ab"
                        "c\0",
                        10),
            asText(loadResourceFile(paint(), RT_RCDATA, 9)));
}

TEST(Resources, AThemeLibraryOpensAsADataFile) {
  const HMODULE theme = LoadLibraryEx(themeFile().c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE);
  ASSERT_TRUE(theme) << GetLastError();
  char name[260];
  LoadString(theme, 100, name, sizeof name);
  EXPECT_STREQ("Evening Sky", name);
  const auto bitmaps = resourceNames(theme, RT_BITMAP);
  // Resources with a name come before those with a number.
  ASSERT_EQ(3u, bitmaps.size());
  EXPECT_EQ("LOGO", bitmaps[0].text());
  EXPECT_EQ(101, bitmaps[1].number());
  const HRSRC logo = FindResource(theme, "LOGO", RT_BITMAP);
  EXPECT_TRUE(LoadResource(theme, logo));
  EXPECT_TRUE(FreeLibrary(theme));
  // Both handles are stale by now; the call has to notice that and fail instead of reading
  // released memory.
  EXPECT_FALSE(LoadResource(theme, logo)) << "it went with its file";

  // The temporary stream is closed at the end of this statement, so the copy is complete before it
  // is opened. As data it may have a name without an extension, but not as code.
  std::ofstream(hostPath("C:\\Temp") + "/evening", std::ios::binary)
      << readFile(hostPath(themeFile()));
  EXPECT_TRUE(LoadLibraryEx("C:\\Temp\\evening", nullptr, LOAD_LIBRARY_AS_DATAFILE));
  EXPECT_FALSE(LoadLibrary("C:\\Temp\\evening")) << "code needs its extension";
}

TEST(Resources, ALibraryWithCodeOpensAsADataFileToo) {
  const HMODULE module = LoadLibraryEx("test-refuser.dll", nullptr, LOAD_LIBRARY_AS_DATAFILE);
  EXPECT_TRUE(module) << GetLastError();
  EXPECT_FALSE(GetProcAddress(module, "DllMain"));
}

TEST(Resources, ModulesCarryTheirVersion) {
  char path[MAX_PATH];
  GetModuleFileName(paint(), path, MAX_PATH);
  // The first call only asks for the size. The pointers from VerQueryValue lead into this block,
  // so it must outlive them.
  std::vector<BYTE> block(GetFileVersionInfoSize(path, nullptr));
  ASSERT_TRUE(GetFileVersionInfo(path, 0, static_cast<DWORD>(block.size()), block.data()));
  void* value = nullptr;
  UINT size = 0;
  ASSERT_TRUE(VerQueryValue(block.data(), "\\", &value, &size));
  const auto* fixed = static_cast<const VS_FIXEDFILEINFO*>(value);
  // Each half holds two numbers of 16 bits, so the two together read 5.0.2.17.
  EXPECT_EQ(0x00050000u, fixed->dwFileVersionMS);
  EXPECT_EQ(0x00020011u, fixed->dwFileVersionLS);
  ASSERT_TRUE(
      VerQueryValue(block.data(), "\\StringFileInfo\\040904B0\\FileDescription", &value, &size));
  EXPECT_STREQ("Colours for tests", static_cast<const char*>(value));
}

// Whatever a file holds, reading it ends with records or with an error.
TEST(Resources, DamagedFilesGiveErrors) {
  const std::string whole = readFile(hostPath(themeFile()));
  // Returns whether the file as a whole could be read. Every item goes through all three decoders
  // whatever its type, so each also meets bytes that were never meant for it; their results don't
  // matter.
  const auto read = [](const std::string& block) {
    const std::vector<BYTE> copy(block.begin(), block.end());  // exact size, for the checkers
    const auto items = readResources(copy);
    if (!items) return false;
    DialogTemplate dialog;
    MenuTemplate menu;
    std::vector<AcceleratorTemplate> keys;
    for (const ResourceItem& item : *items) {
      decode(item.data, dialog);
      decode(item.data, menu);
      decode(item.data, keys);
    }
    return true;
  };
  // Only if the whole file is readable do the failures below prove something about the cuts.
  ASSERT_TRUE(read(whole));
  for (std::size_t length = 0; length < whole.size(); length += 7)
    EXPECT_FALSE(read(whole.substr(0, length))) << length;
  // The fixed seed gives the same changes in each run, so a failure can be repeated.
  std::mt19937 random(5);
  for (int round = 0; round < 3000; ++round) {
    std::string damaged = whole;
    // The changes fall into the first 200 bytes. The result of reading isn't compared, since some
    // changes leave a readable file; what counts is that reading ends.
    for (int change = 0; change < 3; ++change)
      damaged[random() % std::min<std::size_t>(damaged.size(), 200)] = static_cast<char>(random());
    read(damaged);
  }
  const DialogTemplate original = *loadDialogTemplate(paint(), 2100);
  for (int round = 0; round < 3000; ++round) {
    std::string damaged = encode(original);
    damaged[random() % damaged.size()] = static_cast<char>(random());
    const std::vector<BYTE> copy(damaged.begin(), damaged.end());
    DialogTemplate dialog;
    decode(copy, dialog);
  }
}
