/*
 * Asks a COM object for its items and turns the returned bytes into a vector of devices. listBytes
 * creates the object and copies its array into a string, which accessDevices then walks item by
 * item. A failed creation, a failed call or a null array gives an empty string and so an empty
 * vector: callers can't tell an error from an empty list.
 */
#include "suite/accessbook/access_devices.h"

#include "platform/com/com.h"
#include "platform/com/wire.h"
#include "platform/desktop/wire.h"

namespace {

struct IEnumCMItems : IDispatch {
  static constexpr IID interfaceId = platform::guid("{545BF47D-5A12-11D3-A51A-00105AC69471}");
  virtual HRESULT Reset() = 0;
  virtual HRESULT GetData(SAFEARRAY** data) = 0;
};

class EnumCMItemsProxy
    : public platform::Proxy<IEnumCMItems, &IEnumCMItems::Reset, &IEnumCMItems::GetData> {
 public:
  using Proxy::Proxy;
  HRESULT Reset() override { return call<&IEnumCMItems::Reset>(); }
  HRESULT GetData(SAFEARRAY** data) override { return call<&IEnumCMItems::GetData>(data); }
};

const platform::WireInterface<EnumCMItemsProxy> enumCMItemsWire;

constexpr CLSID accessDevicesClass = platform::guid("{545BF47A-5A12-11D3-A51A-00105AC69471}");

std::string listBytes() {
  CComPtr<IEnumCMItems> list;
  SAFEARRAY* array = nullptr;
  if (FAILED(CoCreateInstance(accessDevicesClass, CLSCTX_INPROC_SERVER | CLSCTX_LOCAL_SERVER,
                              &list)) ||
      FAILED(list->GetData(&array)) || !array) {
    return {};
  }
  // The string takes its own copy, because the array is destroyed before the bytes are used.
  std::string bytes(platform::arrayBytes(array));
  SafeArrayDestroy(array);
  return bytes;
}

}  // namespace

// A header of three numbers, the second one the count; then the items, each with its length.
std::vector<accessbook::AccessDevice> accessbook::accessDevices() {
  constexpr std::size_t headerSize = 12;
  constexpr std::size_t nameOffset = 532;
  const std::string bytes = listBytes();
  std::vector<AccessDevice> devices;
  std::size_t start = headerSize;
  while (bytes.size() >= start + nameOffset) {
    const std::string_view rest = std::string_view(bytes).substr(start);
    const auto length = platform::WireReader(rest).get<DWORD>();
    // The length counts the whole item, so 540 leaves 8 bytes for the name. One of 0 would keep
    // the loop in place; a bad length ends the walk, and the devices found before it stay.
    if (length <= nameOffset || length > rest.size()) break;
    const std::string_view name = rest.substr(nameOffset, length - nameOffset);
    devices.push_back({CString(name.substr(0, name.find('\0'))), static_cast<BYTE>(rest[4]),
                       static_cast<BYTE>(rest[5])});
    start += length;
  }
  return devices;
}
