// The suite's converters, found and used as the import dialog does it.
#pragma once

#include <random>

#include "suite/basekit/registry/stored_value.h"
#include "suite/import/shared/convert_context.h"
#include "suite/import/shared/entry_fields.h"
#include "tests/suite/postcore/mailbox.h"
#include "tests/support/full_disk.h"

// Registers converter libraries, creates a converter by its class id and moves entries from one
// converter to another. registerLibraries() has to come first, as find() relies on COM knowing the
// class. entriesOf() and putAll() both go back to the start with Reset and read until Next gives
// something other than 0, so a source can be read more than once; they free the entries
// themselves. copyAll() adds the Close that putAll() leaves to its caller.
inline void registerLibraries(std::initializer_list<const char*> names) {
  for (const char* name : names) {
    const HMODULE library = LoadLibrary(name);
    const auto enter =
        reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"));
    ASSERT_TRUE(enter) << name;
    EXPECT_EQ(enter(), S_OK) << name;
  }
}

// The converter of this class that works on what it finds; null: nothing.
inline CComPtr<IConverter> find(const char* clsid, DWORD flags = 3, const char* profile = "") {
  // Derives from the context that converters expect, so one pointer carries both the profile and
  // the place for the result.
  struct Search : ConvertContext {
    CComPtr<IConverter> found;
  } search;
  search.profile = profile;
  CLSID number;
  CComPtr<IConverter> finder;
  CLSIDFromString(clsid, &number);
  EXPECT_EQ(CoCreateInstance(number, CLSCTX_INPROC_SERVER, &finder), S_OK) << clsid;
  if (!finder) return nullptr;
  const auto take = [](IConverter* converter, void* context) {
    // A void pointer may only be cast back to the type it came from, so this goes through
    // ConvertContext, which is what EnumSources gets below. Attach takes over the converter's
    // reference without adding one.
    static_cast<Search*>(static_cast<ConvertContext*>(context))->found.Attach(converter);
    return 1;
  };
  finder->EnumSources(flags, take, static_cast<ConvertContext*>(&search));
  return search.found;
}

// All entries as "field|field|…".
inline std::vector<std::string> entriesOf(IConverter* source, std::initializer_list<int> fields) {
  std::vector<std::string> lines;
  CComPtr<IConverterItems> items;
  source->QueryInterface(IConverterItems::interfaceId, reinterpret_cast<void**>(&items));
  CEntryFields packer;
  items->Reset();
  // The entry is freed in the loop's last part, after its texts have been copied. An error from
  // Next ends the loop just as the end of the list does.
  for (ConverterEntry* entry = nullptr; items->Next(&entry) == 0; ::operator delete(entry)) {
    // New for each entry, so no text is left from the one before. Field numbers must stay below
    // 20.
    std::array<CString, 20> texts;
    EXPECT_EQ(packer.Unpack(entry, texts), S_OK);
    std::string line;
    for (const int field : fields)
      line +=
          (line.empty() ? "" : "|") + std::string(texts[static_cast<std::size_t>(field)].view());
    lines.push_back(line);
  }
  return lines;
}

// The name may start with "organize\\", as that folder is made too.
inline void writeAolFile(const char* name, const char* content) {
  CreateDirectoryPath("C:\\America Online 5.0\\organize");
  RewriteFile(CString("C:\\America Online 5.0\\") + name, content);
}

// With some of its bytes changed, doubled or gone.
inline std::string damaged(std::string text, std::mt19937& random) {
  // One to eight changes. It stops early when nothing is left, since the remainders below would
  // divide by zero.
  for (auto changes = 1 + random() % 8; changes > 0 && !text.empty(); --changes) {
    const std::size_t place = random() % text.size(), length = random() % 20;
    // A third of the changes each: cut out up to 19 bytes, repeat up to 19 from elsewhere, or
    // overwrite one. The cut ends at the end of the text if that comes sooner.
    if (random() % 3 == 0)
      text.erase(place, length);
    else if (random() % 2 == 0)
      text.insert(place, text.substr(random() % text.size(), length));
    else
      text[place] = static_cast<char>(random());
  }
  return text;
}

// How many entries the destination takes.
inline int putAll(IConverter* source, IConverter* destination, int* count = nullptr) {
  CComPtr<IConverterItems> items;
  source->QueryInterface(IConverterItems::interfaceId, reinterpret_cast<void**>(&items));
  items->Reset();
  int taken = 0, all = 0;
  // If the destination refuses one of three entries, this gives 2 and a count of 3.
  for (ConverterEntry* entry = nullptr; items->Next(&entry) == 0; ::operator delete(entry), ++all)
    taken += destination->PutItem(entry) == 0;
  if (count) *count = all;
  return taken;
}

inline void copyAll(IConverter* source, IConverter* destination) {
  int count = 0;
  const int taken = putAll(source, destination, &count);
  EXPECT_EQ(taken, count);
  EXPECT_EQ(destination->Close(), 0);
}
