/*
 * Keeps drawing objects behind numbered handles and answers the calls that describe, classify and
 * delete them. The free functions look a number up in one table shared by the process and work
 * through the shared pointer they get, so the object stays alive for the rest of the call. What
 * can change in a font, palette or region is read under that object's own lock.
 */
#include "platform/windows/painting/objects.h"

#include <cstring>

#include "platform/windows/painting/fonts.h"

namespace platform::painting {
namespace {

constexpr std::uint32_t firstHandle = 0x10000;
constexpr std::uint32_t lastHandle = 0x7FFF0000;

// GetObject: the record, or its size when no buffer is given.
template <class Record>
int copyOut(const Record& record, int size, void* buffer) {
  const int whole = static_cast<int>(sizeof(Record));
  if (!buffer) return whole;
  // A negative size has to stop here, since std::min would pick it and the cast would make it a
  // huge count.
  if (size <= 0) return 0;
  const int copied = std::min(size, whole);
  std::memcpy(buffer, &record, static_cast<std::size_t>(copied));
  return copied;
}

}  // namespace

std::uint32_t newHandleNumber() {
  static std::atomic<std::uint32_t> next = firstHandle;
  std::uint32_t number = next++;
  if (number >= lastHandle) next = number = firstHandle;
  return number;
}

HandleTable<GdiObject>& objects() {
  static auto* table = new HandleTable<GdiObject>;  // outlives every thread and module
  return *table;
}

HGDIOBJ addGdiObject(std::shared_ptr<GdiObject> object) {
  return object ? HGDIOBJ(objects().add(std::move(object))) : HGDIOBJ();
}

int Pen::describe(int size, void* buffer) const { return copyOut(log, size, buffer); }
int Brush::describe(int size, void* buffer) const { return copyOut(log, size, buffer); }
int Font::describe(int size, void* buffer) const { return copyOut(log, size, buffer); }
int Region::describe(int, void*) const { return 0; }

int Palette::describe(int size, void* buffer) const {
  // The result is the number of entries as a WORD, not the entries; the lock keeps the vector from
  // changing meanwhile.
  const std::lock_guard guard(lock);
  return copyOut(static_cast<WORD>(entries.size()), size, buffer);
}

std::shared_ptr<const FontFace> Font::face() {
  const std::lock_guard guard(lock_);
  // A face that is incomplete or full is looked up anew; holders of the earlier pointer keep their
  // face.
  if (!face_ || !face_->isComplete() || face_->isFull()) face_ = FontFace::find(log);
  return face_;
}

QRegion Region::get() const {
  const std::lock_guard guard(lock_);
  return region_;
}

void Region::set(QRegion shape) {
  const std::lock_guard guard(lock_);
  region_ = std::move(shape);
}

}  // namespace platform::painting

using namespace platform::painting;

int GetObject(HGDIOBJ handle, int size, LPVOID buffer) {
  const auto object = objects().find(handle.number());
  return object ? object->describe(size, buffer) : invalidHandle(0);
}

DWORD GetObjectType(HGDIOBJ handle) {
  const auto object = objects().find(handle.number());
  if (!object) return GetObjectType(HDC(handle.number()));
  return object->type;
}

BOOL DeleteObject(HGDIOBJ handle) {
  const auto object = objects().find(handle.number());
  if (!object) return invalidHandle(FALSE);
  // Stock objects stay in the table, yet the caller is told of success.
  if (!object->stock) objects().remove(handle.number());
  return TRUE;
}
