/*
 * Opens files for the LZ calls and expands SZDD and KWAJ ones on the way. ExpandedFile::open looks
 * at the first bytes; for a compressed file it reads the whole input, has libmspack expand it in
 * memory, and keeps the result in expanded_. From then on size, readAt and copyTo work on that
 * text, while for other files they go to the descriptor. LZSeek, LZRead and copyExpanded share the
 * object's position, which moves only when they succeed.
 */
#include "platform/kernel/files/expanded_file.h"

#include <mspack.h>

#include <cerrno>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

// A small file can claim to hold very much.
constexpr std::size_t largestExpansion = std::size_t{1} << 30;

// The library reads and writes through these calls; input and output are texts in memory.
struct Stream {
  // Not owned: the Memory that holds the text must outlive its streams.
  std::string* text;
  std::size_t position = 0;
};

void ignoreMessage(mspack_file*, const char*, ...) {}

// Derives from the library's table of calls, so the self pointer that the library passes back can
// be cast to reach both texts. The lambdas capture nothing, as they have to become plain function
// pointers.
struct Memory : mspack_system {
  std::string input;
  std::string output;

  Memory() : mspack_system{} {
    mspack_system::open = [](mspack_system* self, const char* name, int) {
      Memory& memory = *static_cast<Memory*>(self);
      // expandWith uses just the names "input" and "output", so the first letter tells them apart.
      std::string& text = *name == 'i' ? memory.input : memory.output;
      return reinterpret_cast<mspack_file*>(new Stream{&text});
    };
    mspack_system::close = [](mspack_file* file) { delete reinterpret_cast<Stream*>(file); };
    mspack_system::read = [](mspack_file* file, void* buffer, int bytes) {
      Stream& stream = *reinterpret_cast<Stream*>(file);
      // The position is checked because std::string::copy throws when it starts beyond the end. At
      // the end itself it copies nothing, and 0 tells the library that the input is over.
      if (bytes < 0 || stream.position > stream.text->size()) return -1;
      const std::size_t got = stream.text->copy(static_cast<char*>(buffer),
                                                static_cast<std::size_t>(bytes), stream.position);
      stream.position += got;
      return static_cast<int>(got);
    };
    mspack_system::write = [](mspack_file* file, void* buffer, int bytes) {
      Stream& stream = *reinterpret_cast<Stream*>(file);
      // The sum is checked before appending, so the output never grows beyond the limit. The
      // library reports the -1 as a write error, which expandWith turns into LZERROR_GLOBALLOC.
      if (bytes < 0 || stream.text->size() + static_cast<std::size_t>(bytes) > largestExpansion)
        return -1;
      // Writes go to the end wherever the stream stands.
      stream.text->append(static_cast<const char*>(buffer), static_cast<std::size_t>(bytes));
      stream.position = stream.text->size();
      return bytes;
    };
    mspack_system::seek = [](mspack_file* file, off_t offset, int mode) {
      Stream& stream = *reinterpret_cast<Stream*>(file);
      const off_t size = static_cast<off_t>(stream.text->size());
      const off_t start = mode == MSPACK_SYS_SEEK_START ? 0
                          : mode == MSPACK_SYS_SEEK_END ? size
                                                        : static_cast<off_t>(stream.position);
      // Keeps the new position from 0 to the size, and compares before adding so that a huge
      // offset can't overflow. With size 100 and position 40, offsets from -40 to 60 pass.
      if (offset < -start || offset > size - start) return -1;
      stream.position = static_cast<std::size_t>(start + offset);
      return 0;
    };
    mspack_system::tell = [](mspack_file* file) {
      return static_cast<off_t>(reinterpret_cast<Stream*>(file)->position);
    };
    mspack_system::message = ignoreMessage;
    mspack_system::alloc = [](mspack_system*, std::size_t bytes) { return malloc(bytes); };
    mspack_system::free = [](void* memory) { ::free(memory); };
    // The library names the source first, memcpy the target.
    mspack_system::copy = [](void* source, void* target, std::size_t bytes) {
      std::memcpy(target, source, bytes);
    };
  }
};

enum class Format { Plain, Szdd, Kwaj };

// A text shorter than the eight bytes of a signature matches neither and is plain.
Format formatOf(std::string_view start) {
  if (start.starts_with("SZDD\x88\xF0\x27\x33")) return Format::Szdd;
  if (start.starts_with("KWAJ\x88\xF0\x27\xD1")) return Format::Kwaj;
  return Format::Plain;
}

// An expansion that ends before the size that the file's head names is damaged.
template <class Expander, class Head>
LONG expandWith(Memory& memory, Expander* expander, bool (*knowsLength)(const Head&)) {
  if (!expander) return LZERROR_GLOBALLOC;
  // Stays for whatever isn't told apart below: a head that can't be opened, other failures of the
  // library, and an expansion of the wrong size.
  LONG error = LZERROR_READ;
  if (Head* head = expander->open(expander, "input")) {
    // -1 stands for an unknown length, which switches the comparison off.
    const off_t length = knowsLength(*head) ? head->length : -1;
    const int result = expander->extract(expander, head, "output");
    const off_t size = static_cast<off_t>(memory.output.size());
    if (result == MSPACK_ERR_OK && (length < 0 || length == size)) error = 0;
    if (result == MSPACK_ERR_DATAFORMAT) error = LZERROR_UNKNOWNALG;
    if (result == MSPACK_ERR_NOMEMORY || result == MSPACK_ERR_WRITE) error = LZERROR_GLOBALLOC;
    expander->close(expander, head);
  }
  return error;
}

LONG expand(Memory& memory, Format format) {
  if (format == Format::Szdd) {
    msszdd_decompressor* expander = mspack_create_szdd_decompressor(&memory);
    // The types are spelled out because a lambda turns into a function pointer only when the
    // parameter's type is already known.
    const LONG error = expandWith<msszdd_decompressor, msszddd_header>(
        memory, expander, [](const msszddd_header&) { return true; });
    if (expander) mspack_destroy_szdd_decompressor(expander);
    return error;
  }
  mskwaj_decompressor* expander = mspack_create_kwaj_decompressor(&memory);
  // A KWAJ head names the length only if this flag is set, whereas an SZDD head has one in each
  // file.
  const LONG error = expandWith<mskwaj_decompressor, mskwajd_header>(
      memory, expander,
      [](const mskwajd_header& head) { return (head.headers & MSKWAJ_HDR_HASLENGTH) != 0; });
  if (expander) mspack_destroy_kwaj_decompressor(expander);
  return error;
}

}  // namespace

std::shared_ptr<ExpandedFile> ExpandedFile::open(LPCSTR name, const OpenFile::Options& options,
                                                 LONG& error) {
  // Holds if the file doesn't open; the last error from OpenFile::open then tells why.
  error = LZERROR_BADINHANDLE;
  const auto result = std::make_shared<ExpandedFile>();
  result->file_ = OpenFile::open(name, options);
  if (!result->file_) return nullptr;
  error = 0;
  // Without the right to read there is nothing to recognize, so the file is used as it is.
  if (!(options.access & GENERIC_READ)) return result;

  char start[8] = "";
  const std::int64_t got = result->readAt(0, start, sizeof start);
  // A failed read counts as no bytes at all, and so as plain.
  const Format format = formatOf({start, static_cast<std::size_t>(std::max<std::int64_t>(0, got))});
  if (format == Format::Plain) return result;

  Memory memory;
  // expanded_ isn't set yet, so size and readAt still deal with the compressed file here. Setting
  // it any earlier would make them answer from the expansion.
  memory.input.resize(static_cast<std::size_t>(result->size()));
  // Fewer bytes than the size promised, as when the file shrinks meanwhile, count as a read error.
  if (result->readAt(0, memory.input.data(), memory.input.size()) !=
      static_cast<std::int64_t>(memory.input.size()))
    error = LZERROR_READ;
  if (!error) error = expand(memory, format);
  if (error) {
    SetLastError(ERROR_INVALID_DATA);
    return nullptr;
  }
  result->expanded_ = std::move(memory.output);
  return result;
}

std::int64_t ExpandedFile::size() const {
  if (expanded_) return static_cast<std::int64_t>(expanded_->size());
  struct stat status;
  return fstat(file_->descriptor(), &status) == 0 ? status.st_size : 0;
}

std::int64_t ExpandedFile::readAt(std::int64_t offset, void* buffer, std::size_t bytes) const {
  if (offset < 0) return -1;
  if (expanded_) {
    const std::size_t start = static_cast<std::size_t>(offset);
    // Checked first because std::string::copy throws for a start beyond the end.
    return start >= expanded_->size() ? 0
                                      : static_cast<std::int64_t>(expanded_->copy(
                                            static_cast<char*>(buffer), bytes, start));
  }
  std::size_t done = 0;
  // pread may return less than asked, so it is repeated until the buffer is full or the file ends.
  // It takes the offset itself and doesn't move the descriptor's own. A failure gives -1 even
  // after some bytes have arrived.
  while (done < bytes) {
    const ssize_t got = pread(file_->descriptor(), static_cast<char*>(buffer) + done, bytes - done,
                              offset + static_cast<std::int64_t>(done));
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return -1;
    if (got == 0) break;
    done += static_cast<std::size_t>(got);
  }
  return static_cast<std::int64_t>(done);
}

DWORD ExpandedFile::copyTo(OpenFile& target, std::int64_t offset, DWORD size) const {
  DWORD done = 0;
  if (!expanded_) return target.copyFrom(file_->descriptor(), offset, size, done);
  // Cut to the end, so the subtraction below can't wrap. Of 100 expanded bytes, a copy of 50 from
  // offset 80 writes 20 and then returns ERROR_HANDLE_EOF.
  const auto start = std::min(static_cast<std::size_t>(offset), expanded_->size());
  const auto length = static_cast<DWORD>(std::min<std::size_t>(size, expanded_->size() - start));
  const DWORD error = target.write(expanded_->data() + start, length, done);
  return error ? error : length < size ? ERROR_HANDLE_EOF : ERROR_SUCCESS;
}

DWORD copyExpanded(INT source, HANDLE target, DWORD size) {
  const auto from = findObject<ExpandedFile>(HANDLE(source));
  const auto to = findObject<OpenFile>(target);
  if (!from || !to) return ERROR_INVALID_HANDLE;
  const DWORD error = from->copyTo(*to, from->position, size);
  if (error) return error;
  // A short copy has already returned as an error, so here the full size was written.
  from->position += size;
  passOrigin(from->file().host(), to->host());
  passRightToRun(from->file().host(), to->host());
  return error;
}

}  // namespace platform

using namespace platform;

INT LZOpenFile(LPSTR name, LPOFSTRUCT record, WORD style) {
  static constexpr DWORD accesses[] = {GENERIC_READ, GENERIC_WRITE, GENERIC_READ | GENERIC_WRITE};
  const auto shareMode = [style]() -> DWORD {
    switch (style & 0x70) {
      case OF_SHARE_EXCLUSIVE:
        return 0;
      case OF_SHARE_DENY_WRITE:
        return FILE_SHARE_READ;
      case OF_SHARE_DENY_READ:
        return FILE_SHARE_WRITE;
      default:
        return FILE_SHARE_READ | FILE_SHARE_WRITE;
    }
  };
  // Must come before the access is looked up: the table has three entries, and 3 would index past
  // them.
  if ((style & 3) == 3) return LZERROR_BADVALUE;
  const bool create = style & OF_CREATE;
  // Creating needs the right to write, even when the style asks only for reading.
  const DWORD access = accesses[style & 3] | (create ? GENERIC_WRITE : 0);
  LONG error = 0;
  const auto file = ExpandedFile::open(
      name, {access, shareMode(), create ? CREATE_ALWAYS : OPEN_EXISTING, 0}, error);
  if (record) {
    *record = {};
    record->cBytes = sizeof *record;
    record->fFixedDisk = 1;
    // Read before other calls can replace the last error, and cut to the record's 16 bits.
    record->nErrCode = static_cast<WORD>(file ? 0 : GetLastError());
    if (name) lstrcpyn(record->szPathName, name, sizeof record->szPathName);
  }
  return file ? static_cast<INT>(addObject(file).number()) : error;
}

LONG LZSeek(INT handle, LONG offset, INT origin) {
  const auto file = findObject<ExpandedFile>(HANDLE(handle));
  if (!file) return LZERROR_BADINHANDLE;
  if (origin < 0 || origin > 2) return LZERROR_BADVALUE;
  const std::int64_t start = origin == 0 ? 0 : origin == 1 ? file->position : file->size();
  // Added in 64 bits, so two large values can't overflow. From the end of a 100-byte file, offset
  // -10 gives 90.
  const std::int64_t position = start + offset;
  // The result shares its type with the negative LZERROR_ codes, so a position has to fit a
  // non-negative LONG. Positions beyond the file's end are allowed; LZRead then gets 0 bytes.
  if (position < 0 || position > 0x7FFFFFFF) return LZERROR_BADVALUE;
  file->position = position;
  return static_cast<LONG>(position);
}

INT LZRead(INT handle, LPSTR buffer, INT size) {
  const auto file = findObject<ExpandedFile>(HANDLE(handle));
  if (!file) return LZERROR_BADINHANDLE;
  if (size < 0) return LZERROR_BADVALUE;
  const std::int64_t got = file->readAt(file->position, buffer, static_cast<std::size_t>(size));
  if (got < 0) return LZERROR_READ;
  // Moves by what was really read, so a short read at the end leaves the position there.
  file->position += got;
  return static_cast<INT>(got);
}

void LZClose(INT file) {
  // Looks the object up by its type first, so the handle of another kind of object stays open.
  if (findObject<ExpandedFile>(HANDLE(file))) removeObject(HANDLE(file));
}
