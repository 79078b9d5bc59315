// Shared memory and mapped files (declared in objects.h).
#include <sys/mman.h>
#include <sys/stat.h>

#include "platform/desktop/objects.h"
#include "platform/desktop/shared_object.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/open_file.h"

using namespace platform;

namespace {

// What a file mapping handle stands for: a descriptor to map from and whether shared writing is
// allowed. No memory is mapped until MapViewOfFile.
class Mapping : public KernelObject {
 public:
  // `keeper` owns the descriptor.
  Mapping(std::shared_ptr<const void> keeper, int file, bool mayWrite)
      : keeper_(std::move(keeper)), file_(file), mayWrite_(mayWrite) {}
  int file() const { return file_; }
  bool mayWrite() const { return mayWrite_; }

 private:
  // An open file, a memory descriptor or a shared object, held without its type. As long as it
  // lives, file_ stays a valid number.
  const std::shared_ptr<const void> keeper_;
  const int file_;
  const bool mayWrite_;
};

// Kept for each mapped view, because munmap needs the length and the caller gives only the
// address.
struct View {
  std::size_t size;
  std::shared_ptr<Mapping> mapping;
};

struct Views {
  std::mutex lock;
  std::map<const void*, View> byStart;

  static Views& instance() {
    // Never destroyed, so views can still be unmapped while other static objects are being torn
    // down at exit.
    static Views& all = *new Views;
    return all;
  }
};

// A failed fstat counts as size 0, and MapViewOfFile then refuses every offset.
std::int64_t sizeOf(int file) {
  struct stat status {};
  return ::fstat(file, &status) == 0 ? status.st_size : 0;
}

HANDLE failed(DWORD error) {
  SetLastError(error);
  return {};
}

HANDLE mapFile(HANDLE file, bool mayWrite, std::int64_t size) {
  const auto open = findObject<OpenFile>(file);
  if (!open) return failed(ERROR_INVALID_HANDLE);
  if (mayWrite && !open->mayWrite()) return failed(ERROR_ACCESS_DENIED);
  const std::int64_t before = sizeOf(open->descriptor());
  // A size beyond the end makes the file grow, which needs write access. With a file of 4096 bytes
  // and a size of 10000, a writable mapping extends it to 10000 and a read-only one fails. A
  // smaller size never shortens the file.
  if (size > before && (!mayWrite || ::ftruncate(open->descriptor(), size) != 0)) {
    return failed(mayWrite ? ERROR_DISK_FULL : ERROR_NOT_ENOUGH_MEMORY);
  }
  // Size 0 means the file as it is, and an empty file has nothing to map.
  if (size == 0 && before == 0) return failed(ERROR_INVALID_PARAMETER);
  SetLastError(ERROR_SUCCESS);
  return addObject(std::make_shared<Mapping>(open, open->descriptor(), mayWrite));
}

HANDLE mapMemory(std::int64_t size) {
  const auto memory = std::make_shared<Descriptor>(::memfd_create("quorvanta", MFD_CLOEXEC));
  if (!*memory || ::ftruncate(memory->number(), size) != 0) return failed(ERROR_NOT_ENOUGH_MEMORY);
  SetLastError(ERROR_SUCCESS);
  return addObject(std::make_shared<Mapping>(memory, memory->number(), true));
}

// On success the last error is left alone, where mapFile and mapMemory reset it. A reset here
// would wipe out ERROR_ALREADY_EXISTS.
HANDLE mapNamed(LPCSTR name, const OpenRequest& request) {
  const auto shared = SharedObject::open(name, request);
  if (!shared) return {};
  if (!shared->memory()) return failed(ERROR_NOT_ENOUGH_MEMORY);
  return addObject(std::make_shared<Mapping>(shared, shared->memory()->number(), true));
}

}  // namespace

HANDLE CreateFileMapping(HANDLE file, LPSECURITY_ATTRIBUTES, DWORD protection, DWORD sizeHigh,
                         DWORD sizeLow, LPCSTR name) {
  // Widened before the shift, as a DWORD can't be shifted by 32. High 1 and low 0 give 4294967296
  // bytes.
  const auto size = static_cast<std::int64_t>(static_cast<std::uint64_t>(sizeHigh) << 32 | sizeLow);
  const bool named = name && *name;
  if (file != INVALID_HANDLE_VALUE) {
    return named ? failed(ERROR_NOT_SUPPORTED) : mapFile(file, protection == PAGE_READWRITE, size);
  }
  // Memory has no size of its own to fall back on, so 0 is refused here, unlike for a file.
  if (size <= 0) return failed(ERROR_INVALID_PARAMETER);
  return named ? mapNamed(name, {.kind = ObjectKind::mapping, .mayCreate = true, .first = size})
               : mapMemory(size);
}

HANDLE OpenFileMapping(DWORD, BOOL, LPCSTR name) {
  if (!name || !*name) return failed(ERROR_INVALID_PARAMETER);
  return mapNamed(name, {.kind = ObjectKind::mapping});
}

LPVOID MapViewOfFile(HANDLE handle, DWORD access, DWORD offsetHigh, DWORD offsetLow, SIZE_T size) {
  const auto fail = [](DWORD error) {
    SetLastError(error);
    return nullptr;
  };
  const auto mapping = findObject<Mapping>(handle);
  if (!mapping) return fail(ERROR_INVALID_HANDLE);
  const std::uint64_t offset = static_cast<std::uint64_t>(offsetHigh) << 32 | offsetLow;
  const auto whole = static_cast<std::uint64_t>(sizeOf(mapping->file()));
  // The offset is tested first so that the subtraction can't wrap. With 8192 bytes and offset
  // 4096, sizes up to 4096 pass.
  if (offset >= whole || size > whole - offset) return fail(ERROR_ACCESS_DENIED);
  const bool writes = access & FILE_MAP_WRITE;
  if (writes && !mapping->mayWrite()) return fail(ERROR_ACCESS_DENIED);
  // Compared as a whole, not as a bit: FILE_MAP_ALL_ACCESS contains this bit too and must give a
  // shared view. A copy may be written even if the mapping is read-only, as its changes stay
  // private.
  const bool copies = access == FILE_MAP_COPY;
  const std::size_t length = size ? size : whole - offset;
  void* view =
      ::mmap(nullptr, length, PROT_READ | (writes || copies ? PROT_WRITE : 0),
             copies ? MAP_PRIVATE : MAP_SHARED, mapping->file(), static_cast<off_t>(offset));
  // An offset that isn't a multiple of the page size ends here, since mmap refuses it.
  if (view == MAP_FAILED) return fail(ERROR_INVALID_PARAMETER);
  Views& views = Views::instance();
  std::lock_guard guard(views.lock);
  views.byStart[view] = {length, mapping};
  return view;
}

BOOL UnmapViewOfFile(LPCVOID start) {
  View view;
  {
    Views& views = Views::instance();
    std::lock_guard guard(views.lock);
    const auto found = views.byStart.find(start);
    if (found == views.byStart.end()) {
      SetLastError(ERROR_INVALID_PARAMETER);
      return FALSE;
    }
    view = std::move(found->second);
    // The entry goes before munmap: once the pages are free, another thread may be given the same
    // address and enter its own view there.
    views.byStart.erase(found);
  }
  return ::munmap(const_cast<void*>(start), view.size) == 0;
}
