/*
 * Keeps blocks of memory behind handles: GlobalAlloc makes a kernel object that owns the bytes,
 * and the other Global functions find it again by its handle, setting ERROR_INVALID_HANDLE when
 * there is none. One lock guards the table of addresses and the lock counts. LocalFree stands
 * apart and frees a plain malloc block.
 */
#include "platform/kernel/memory.h"

#include <cstdlib>
#include <map>
#include <mutex>
#include <vector>

#include "platform/kernel/errors.h"
#include "platform/kernel/processes/objects.h"

using namespace platform;

namespace {

struct GlobalBlock : KernelObject {
  std::vector<BYTE> bytes;
  int locks = 0;
};

struct BlockTable {
  std::mutex lock;
  std::map<LPCVOID, HGLOBAL> addresses;
};
BlockTable& table() {
  // Never destroyed, so that it is still there for code that runs while the program ends.
  static BlockTable& all = *new BlockTable;
  return all;
}

std::shared_ptr<GlobalBlock> find(HGLOBAL memory) {
  auto block = findObject<GlobalBlock>(memory);
  if (!block) SetLastError(ERROR_INVALID_HANDLE);
  return block;
}

// An empty block still has an address.
bool resize(GlobalBlock& block, SIZE_T size) try {
  block.bytes.reserve(size + 1);
  // New bytes are zeros, whatever flags the caller gave. With the room reserved before, this step
  // needs no memory, so a failure leaves the old content as it was.
  block.bytes.resize(size);
  return true;
} catch (const std::exception&) {  // too long, or no memory
  SetLastError(ERROR_NOT_ENOUGH_MEMORY);
  return false;
}

}  // namespace

HGLOBAL GlobalAlloc(UINT, SIZE_T size) {
  const auto block = std::make_shared<GlobalBlock>();
  if (!resize(*block, size)) return nullptr;
  const HGLOBAL memory(addObject(block));
  std::lock_guard guard(table().lock);
  table().addresses[block->bytes.data()] = memory;
  return memory;
}

HGLOBAL GlobalReAlloc(HGLOBAL memory, SIZE_T size, UINT) {
  const auto block = find(memory);
  if (!block) return nullptr;
  std::lock_guard guard(table().lock);
  // The entry goes before the bytes can move. It comes back after a failure too, as the old block
  // then still lives at its old address.
  table().addresses.erase(block->bytes.data());
  const bool resized = resize(*block, size);
  table().addresses[block->bytes.data()] = memory;
  return resized ? memory : HGLOBAL();
}

HGLOBAL GlobalFree(HGLOBAL memory) {
  const auto block = find(memory);
  if (!block) return memory;
  {
    std::lock_guard guard(table().lock);
    table().addresses.erase(block->bytes.data());
  }
  removeObject(memory);
  return nullptr;
}

LPVOID GlobalLock(HGLOBAL memory) {
  const auto block = find(memory);
  if (!block) return nullptr;
  std::lock_guard guard(table().lock);
  ++block->locks;
  return block->bytes.data();
}

BOOL GlobalUnlock(HGLOBAL memory) {
  const auto block = find(memory);
  if (!block) return FALSE;
  std::lock_guard guard(table().lock);
  if (block->locks > 0) --block->locks;
  // TRUE while locks are left; a call too many doesn't take the count below 0.
  return block->locks > 0;
}

SIZE_T GlobalSize(HGLOBAL memory) {
  const auto block = find(memory);
  return block ? block->bytes.size() : 0;
}

PVOID LocalFree(PVOID block) {
  std::free(block);
  return nullptr;
}
