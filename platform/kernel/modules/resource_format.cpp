/*
 * Turns resources into one binary block and back, and dialogs, menus and accelerators into the
 * bytes of a single resource. The block holds a header, a table of entries of fixed size, the
 * texts of named types and names, and then the data. Values are laid down in the host's byte order
 * without any tags, so each encode and its decode must name the same fields in the same order.
 * Reading checks every length through Reader or against the block, and the items that
 * readResources returns are views into that block, which must outlive them.
 */
#include "platform/kernel/modules/resource_format.h"

#include <algorithm>
#include <cstring>
#include <tuple>

namespace platform {
namespace {

// Bounds the recursion on damaged data. Each item reads the count of its popup one level deeper,
// even if it has none, so items can stand at depths 0 to 15.
constexpr int deepestMenu = 16;

template <class Value>
void put(std::string& out, const Value& value) {
  // The value's memory is copied as it is, which is only right for types without pointers to
  // manage or constructors to run.
  static_assert(std::is_trivially_copyable_v<Value>);
  out.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void putText(std::string& out, std::string_view text) {
  // The length goes first and no closing zero follows, so texts and raw bytes may contain zeros.
  put(out, static_cast<std::uint32_t>(text.size()));
  out.append(text);
}

// Reading past the end gives zeros and marks the reader as failed.
class Reader {
 public:
  explicit Reader(std::span<const BYTE> bytes) : rest_(bytes) {}
  // Leaves the value as it was if too few bytes are left; the zeros come from the other get(),
  // which starts with an empty value.
  template <class Value>
  void get(Value& value) {
    if (const auto bytes = take(sizeof value); !bytes.empty())
      std::memcpy(&value, bytes.data(), sizeof value);
  }
  template <class Value>
  Value get() {
    Value value{};
    get(value);
    return value;
  }
  // A view into the source, not a copy. A length beyond the end gives an empty one and marks the
  // reader as failed.
  std::span<const BYTE> getBytes() { return take(get<std::uint32_t>()); }
  std::string getText() {
    const auto bytes = getBytes();
    return {bytes.begin(), bytes.end()};
  }
  // A list's length; each element takes at least one byte, so a huge one is a lie.
  std::size_t getCount() {
    // Bounds loops and allocations: a count of 1000000 with 20 bytes left fails and returns 0.
    const auto count = get<std::uint32_t>();
    if (count <= rest_.size()) return count;
    ok_ = false;
    return 0;
  }
  bool ok() const { return ok_; }
  bool complete() const { return ok_ && rest_.empty(); }

 private:
  std::span<const BYTE> take(std::size_t size) {
    if (size > rest_.size()) {
      // Dropping the rest makes later reads fail too, so callers may read many fields and ask ok()
      // once at the end.
      ok_ = false;
      rest_ = {};
      return {};
    }
    const auto taken = rest_.first(size);
    rest_ = rest_.subspan(size);
    return taken;
  }
  std::span<const BYTE> rest_;
  bool ok_ = true;
};

// Changes ASCII letters only, so the order of a block doesn't depend on the locale.
std::string upper(std::string text) {
  for (char& character : text)
    if (character >= 'a' && character <= 'z') character -= 'a' - 'A';
  return text;
}

// Named resources stand before numbered ones.
auto listOrder(const ResourceItem& item) {
  // False sorts before true, so an item with a type text comes before one whose text is empty.
  // Upper case makes "Main" and "MAIN" equal in the order.
  return std::tuple(item.typeText.empty(), upper(item.typeText), item.type, item.nameText.empty(),
                    upper(item.nameText), item.name);
}

// Rounds up to a multiple of 8: 13 becomes 16, and 16 stays 16.
std::size_t aligned(std::size_t size) { return (size + 7) / 8 * 8; }

void putMenu(std::string& out, const std::vector<MenuItemTemplate>& items) {
  put(out, static_cast<std::uint32_t>(items.size()));
  for (const MenuItemTemplate& item : items) {
    putText(out, item.text);
    put(out, item.id);
    put(out, item.type);
    put(out, item.state);
    // The flag keeps a popup without items apart from a plain item, since both are followed by a
    // count of 0.
    put(out, static_cast<BYTE>(item.isPopup || !item.popup.empty()));
    putMenu(out, item.popup);
  }
}

bool getMenu(Reader& in, std::vector<MenuItemTemplate>& items, int depth) {
  if (depth > deepestMenu) return false;
  for (std::size_t left = in.getCount(); left > 0 && in.ok(); --left) {
    MenuItemTemplate& item = items.emplace_back();
    item.text = in.getText();
    in.get(item.id);
    in.get(item.type);
    in.get(item.state);
    item.isPopup = in.get<BYTE>() != 0;
    // The popup follows its item directly, so the reader must go through it before the next item;
    // a failure at any depth ends the whole menu.
    if (!getMenu(in, item.popup, depth + 1)) return false;
  }
  return in.ok();
}

}  // namespace

std::uint16_t plainResourceType(int type) {
  constexpr int cursor = 1, icon = 3, cursorGroup = 12, iconGroup = 14;
  // Maps a group to the type of its single images: 12 becomes 1, 14 becomes 3, and any other type
  // stays.
  if (type == cursorGroup) return cursor;
  return static_cast<std::uint16_t>(type == iconGroup ? icon : type);
}

std::string writeResources(std::vector<ResourceItem> items) {
  // Stable, so items with the same type and name keep the order they were given in.
  std::stable_sort(items.begin(), items.end(), [](const ResourceItem& a, const ResourceItem& b) {
    return listOrder(a) < listOrder(b);
  });
  std::string texts;
  // Header and table have a known size, so the place of each text is final before anything is
  // written.
  const std::size_t textPlace = sizeof(ResourceHeader) + items.size() * sizeof(ResourceEntry);
  // A number is stored as it is. A text is appended to texts with its 16-bit length, and the entry
  // gets its place in the block with the mark bit set.
  const auto reference = [&](std::uint16_t number, const std::string& text) -> std::uint32_t {
    if (text.empty()) return number;
    const std::size_t place = textPlace + texts.size();
    put(texts, static_cast<std::uint16_t>(text.size()));
    texts += text;
    return resourceTextMark | static_cast<std::uint32_t>(place);
  };
  std::vector<ResourceEntry> entries;
  for (const ResourceItem& item : items)
    entries.push_back({reference(item.type, item.typeText), reference(item.name, item.nameText), 0,
                       static_cast<std::uint32_t>(item.data.size())});
  std::size_t place = aligned(textPlace + texts.size());
  for (ResourceEntry& entry : entries) {
    // For a bitmap it is the data behind the first bitmapFileHead bytes that must lie on a
    // multiple of 8, not the start. Rounding up before the subtraction means that the place never
    // moves backwards.
    if (entry.type == bitmapType) place = aligned(place + bitmapFileHead) - bitmapFileHead;
    entry.offset = static_cast<std::uint32_t>(place);
    place = aligned(place + entry.size);
  }

  std::string block;
  // By now place is the end of the last item, rounded up, and thus the size of the whole block.
  ResourceHeader header{
      {}, static_cast<std::uint32_t>(place), static_cast<std::uint32_t>(items.size())};
  std::memcpy(header.magic, resourceMagic, sizeof header.magic);
  put(block, header);
  for (const ResourceEntry& entry : entries) put(block, entry);
  block += texts;
  for (std::size_t index = 0; index < items.size(); ++index) {
    // Fills the gap before each item with zeros. The offsets only grow, so this never cuts off
    // what was written before.
    block.resize(entries[index].offset);
    block.append(items[index].data.begin(), items[index].data.end());
  }
  block.resize(place);
  return block;
}

std::optional<std::vector<ResourceItem>> readResources(std::span<const BYTE> block) {
  Reader in(block);
  const auto header = in.get<ResourceHeader>();
  // The count is compared by division, so it can't overflow, and it is checked before the list of
  // items is allocated. The subtraction is sound because a header has been read by then.
  if (!in.ok() || std::memcmp(header.magic, resourceMagic, sizeof header.magic) != 0 ||
      header.size > block.size() ||
      header.count > (block.size() - sizeof header) / sizeof(ResourceEntry))
    return {};
  // Bytes behind the size given in the header are ignored.
  block = block.first(header.size);

  bool ok = true;
  // The reverse of reference() in writeResources. Failures are gathered in ok, which the loop
  // below asks after both the type and the name.
  const auto resolve = [&](std::uint32_t reference, std::uint16_t& number, std::string& text) {
    if (!(reference & resourceTextMark)) {
      number = static_cast<std::uint16_t>(reference);
      // Without the mark bit the value must fit into 16 bits; 0x10000 would otherwise silently
      // become 0.
      ok = ok && reference <= 0xFFFF;
      return;
    }
    const std::size_t place = reference & ~resourceTextMark;
    std::uint16_t length = 0;
    if (place > block.size() || block.size() - place < sizeof length) {
      ok = false;
      return;
    }
    std::memcpy(&length, block.data() + place, sizeof length);
    const auto rest = block.subspan(place + sizeof length);
    // An empty text is refused, because in an item it means that the number counts.
    ok = ok && length > 0 && length <= rest.size();
    if (ok) text.assign(rest.begin(), rest.begin() + length);
  };
  std::vector<ResourceItem> items(header.count);
  for (ResourceItem& item : items) {
    const auto entry = in.get<ResourceEntry>();
    resolve(entry.type, item.type, item.typeText);
    resolve(entry.name, item.name, item.nameText);
    // The offset is checked first, so that the subtraction after it can't wrap around.
    if (!ok || entry.offset > block.size() || entry.size > block.size() - entry.offset) return {};
    item.data = block.subspan(entry.offset, entry.size);
  }
  return items;
}

std::string encode(const DialogTemplate& dialog) {
  std::string out;
  // The order of these lists is the format: a field that is added or moved here must be added or
  // moved in decode too.
  for (const DWORD number : {dialog.style, dialog.exStyle, dialog.helpId}) put(out, number);
  for (const int number :
       {dialog.x, dialog.y, dialog.width, dialog.height, dialog.menu, dialog.fontSize})
    put(out, number);
  for (const std::string* text : {&dialog.caption, &dialog.className, &dialog.fontName})
    putText(out, *text);
  put(out, static_cast<std::uint32_t>(dialog.items.size()));
  for (const DialogItem& item : dialog.items) {
    for (const DWORD number : {item.style, item.exStyle, item.helpId}) put(out, number);
    for (const int number : {item.x, item.y, item.width, item.height, item.id, item.textResource})
      put(out, number);
    putText(out, item.className);
    putText(out, item.text);
    // The creation data goes in as a text, a length and its bytes, which getBytes reads back.
    putText(out,
            {reinterpret_cast<const char*>(item.creationData.data()), item.creationData.size()});
  }
  return out;
}

bool decode(std::span<const BYTE> data, DialogTemplate& dialog) {
  Reader in(data);
  for (DWORD* number : {&dialog.style, &dialog.exStyle, &dialog.helpId}) in.get(*number);
  for (int* number :
       {&dialog.x, &dialog.y, &dialog.width, &dialog.height, &dialog.menu, &dialog.fontSize})
    in.get(*number);
  for (std::string* text : {&dialog.caption, &dialog.className, &dialog.fontName})
    *text = in.getText();
  for (std::size_t left = in.getCount(); left > 0; --left) {
    // Items are appended, so the caller should pass a template whose list is empty.
    DialogItem& item = dialog.items.emplace_back();
    for (DWORD* number : {&item.style, &item.exStyle, &item.helpId}) in.get(*number);
    for (int* number : {&item.x, &item.y, &item.width, &item.height, &item.id, &item.textResource})
      in.get(*number);
    item.className = in.getText();
    item.text = in.getText();
    const auto bytes = in.getBytes();
    item.creationData.assign(bytes.begin(), bytes.end());
    // Stops at the first item that is cut short instead of adding empty ones for the rest of the
    // count.
    if (!in.ok()) return false;
  }
  // Bytes left over count as damage too, since they show that writer and reader disagree about the
  // fields.
  return in.complete();
}

std::string encode(const MenuTemplate& menu) {
  std::string out;
  putMenu(out, menu.items);
  return out;
}

bool decode(std::span<const BYTE> data, MenuTemplate& menu) {
  Reader in(data);
  return getMenu(in, menu.items, 0) && in.complete();
}

// No count is written: the records have a fixed size, so the length of the data tells how many
// there are.
std::string encode(const std::vector<AcceleratorTemplate>& accelerators) {
  std::string out;
  for (const AcceleratorTemplate& accelerator : accelerators) {
    put(out, accelerator.flags);
    put(out, accelerator.key);
    put(out, accelerator.command);
  }
  return out;
}

bool decode(std::span<const BYTE> data, std::vector<AcceleratorTemplate>& accelerators) {
  // Must equal the sizes of flags, key and command together; otherwise complete() fails for any
  // list that isn't empty. 15 bytes give 3 records, 0 bytes a valid empty list, and 12 bytes are
  // refused.
  constexpr std::size_t recordSize = 5;
  if (data.size() % recordSize != 0) return false;
  Reader in(data);
  accelerators.resize(data.size() / recordSize);
  for (AcceleratorTemplate& accelerator : accelerators) {
    in.get(accelerator.flags);
    in.get(accelerator.key);
    in.get(accelerator.command);
  }
  return in.complete();
}

}  // namespace platform
