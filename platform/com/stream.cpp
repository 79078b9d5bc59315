// Streams in memory, and the way of an object to another thread (declared in com.h).
#include "platform/com/module.h"
#include "platform/kernel/memory.h"

inline constexpr HRESULT STG_E_INVALIDFUNCTION = static_cast<HRESULT>(0x80030001);
inline constexpr HRESULT STG_E_MEDIUMFULL = static_cast<HRESULT>(0x80030070);

namespace {

// Keeps every length within 32 bits, so CopyTo can cast one to ULONG.
constexpr std::uint64_t largestStream = 0x7FFFFFFF;

// Clones share the bytes and have a place of their own.
struct Bytes {
  // Guards `data` only. Each stream's place is unguarded, so clones may work on different threads,
  // but one stream may not be used by two at once.
  std::mutex lock;
  std::string data;
};

class MemoryStream : public CComObjectRoot<IStream> {
 public:
  explicit MemoryStream(std::shared_ptr<Bytes> bytes) : bytes_(std::move(bytes)) {}

  // An IStream begins with the methods of ISequentialStream, so the same pointer answers for both.
  HRESULT QueryInterface(REFIID iid, void** object) override {
    return CComObjectRoot::QueryInterface(
        iid == ISequentialStream::interfaceId ? IStream::interfaceId : iid, object);
  }
  // Reading less than asked, or nothing at the end, is still S_OK; callers must look at `read`.
  // With 10 bytes and the place at 8, asking for 5 gives 2.
  HRESULT Read(void* buffer, ULONG size, ULONG* read) override {
    std::lock_guard guard(bytes_->lock);
    const std::uint64_t length = bytes_->data.size();
    const std::uint64_t rest = position_ < length ? length - position_ : 0;
    const auto count = static_cast<ULONG>(std::min<std::uint64_t>(size, rest));
    if (count > 0) std::memcpy(buffer, bytes_->data.data() + position_, count);
    position_ += count;
    if (read) *read = count;
    return S_OK;
  }
  HRESULT Write(const void* buffer, ULONG size, ULONG* written) override {
    if (written) *written = 0;
    // The sum can't wrap: Seek keeps the place below 2^63 and `size` has 32 bits. A refused write
    // changes neither the bytes nor the place.
    if (position_ + size > largestStream) return STG_E_MEDIUMFULL;
    std::lock_guard guard(bytes_->lock);
    // After a Seek past the end, the gap up to the place is filled with zeros.
    if (bytes_->data.size() < position_ + size) bytes_->data.resize(position_ + size);
    if (size > 0) std::memcpy(bytes_->data.data() + position_, buffer, size);
    position_ += size;
    if (written) *written = size;
    return S_OK;
  }
  // Going past the end is allowed, before the start is not: in 10 bytes, -4 from the end gives 6
  // and -11 fails. A failure leaves the place as it was.
  HRESULT Seek(std::int64_t move, DWORD origin, std::uint64_t* position) override {
    std::int64_t from = 0;
    if (origin == STREAM_SEEK_CUR) from = static_cast<std::int64_t>(position_);
    if (origin == STREAM_SEEK_END) from = static_cast<std::int64_t>(size());
    std::int64_t target = 0;
    if (origin > STREAM_SEEK_END || __builtin_add_overflow(from, move, &target) || target < 0) {
      return STG_E_INVALIDFUNCTION;
    }
    position_ = static_cast<std::uint64_t>(target);
    if (position) *position = position_;
    return S_OK;
  }
  // The place isn't moved, so after shrinking it may lie past the end, where Read gives nothing.
  HRESULT SetSize(std::uint64_t size) override {
    if (size > largestStream) return STG_E_MEDIUMFULL;
    std::lock_guard guard(bytes_->lock);
    bytes_->data.resize(size);
    return S_OK;
  }
  HRESULT CopyTo(IStream* target, std::uint64_t size, std::uint64_t* read,
                 std::uint64_t* written) override {
    if (!target) return E_POINTER;
    // Limited by the whole length just to bound the memory; Read then finds how much is left from
    // the current place.
    std::string part(std::min(size, this->size()), '\0');
    ULONG got = 0;
    Read(part.data(), static_cast<ULONG>(part.size()), &got);
    ULONG put = 0;
    // Called without holding the lock, because the target may be a clone that takes the same one.
    // This stream's place has moved on even if the write fails.
    const HRESULT result = target->Write(part.data(), got, &put);
    if (read) *read = got;
    if (written) *written = put;
    return result;
  }
  // Writes reach the shared bytes at once, so nothing is left to commit.
  HRESULT Commit(DWORD) override { return S_OK; }
  HRESULT Revert() override { return S_OK; }
  HRESULT LockRegion(std::uint64_t, std::uint64_t, DWORD) override { return STG_E_INVALIDFUNCTION; }
  HRESULT UnlockRegion(std::uint64_t, std::uint64_t, DWORD) override {
    return STG_E_INVALIDFUNCTION;
  }
  HRESULT Stat(STATSTG* status, DWORD) override {
    if (!status) return E_POINTER;
    *status = {};
    status->type = STGTY_STREAM;
    status->cbSize = size();
    return S_OK;
  }
  // The clone starts at the same place and then moves on its own, while its writes show in the
  // original.
  HRESULT Clone(IStream** copy) override {
    if (!copy) return E_POINTER;
    auto* stream = new MemoryStream(bytes_);
    stream->position_ = position_;
    stream->AddRef();
    *copy = stream;
    return S_OK;
  }

 private:
  // Takes the lock, which can't be taken twice by one thread, so methods must not call this while
  // holding it.
  std::uint64_t size() {
    std::lock_guard guard(bytes_->lock);
    return bytes_->data.size();
  }

  const std::shared_ptr<Bytes> bytes_;
  std::uint64_t position_ = 0;
};

// Carries one object; asked for it, it gives it away.
class ObjectStream : public MemoryStream {
 public:
  explicit ObjectStream(IUnknown* object)
      : MemoryStream(std::make_shared<Bytes>()), object_(object) {}
  CComPtr<IUnknown> object_;
};

}  // namespace

// The interface is asked for here, on the giving thread, and the stream keeps a reference to it.
// Nothing is written into its bytes.
HRESULT CoMarshalInterThreadInterfaceInStream(REFIID iid, IUnknown* object, IStream** stream) {
  if (!object || !stream) return E_INVALIDARG;
  *stream = nullptr;
  CComPtr<IUnknown> wanted;
  const HRESULT result = object->QueryInterface(iid, reinterpret_cast<void**>(&wanted));
  if (FAILED(result)) return result;
  *stream = new ObjectStream(wanted);
  (*stream)->AddRef();
  return S_OK;
}

HRESULT CoGetInterfaceAndReleaseStream(IStream* stream, REFIID iid, void** object) {
  if (!object) return E_INVALIDARG;
  *object = nullptr;
  CComPtr<IStream> released;
  // Takes over the caller's reference without adding one, so the stream is released on every way
  // out from here, also when it is of another kind.
  released.Attach(stream);
  const auto* carrier = dynamic_cast<ObjectStream*>(stream);
  if (!carrier) return E_INVALIDARG;
  // The new reference is taken before `released` lets go of the stream and, with it, of the
  // object.
  return carrier->object_->QueryInterface(iid, object);
}
