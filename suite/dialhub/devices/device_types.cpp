#include "suite/dialhub/devices/device_types.h"

#include <algorithm>
#include <iterator>

#include "platform/kernel/letters.h"
#include "suite/basekit/windows_system.h"

namespace {

struct DeviceType {
  BYTE kind;
  const char* name;
};
constexpr DeviceType deviceTypes[] = {
    {1, "modem"},    {4, "isdn"},    {5, "x25"},         {6, "vpn"},       {7, "pad"},
    {10, "generic"}, {11, "serial"}, {12, "framerelay"}, {13, "atm"},      {14, "sonet"},
    {15, "sw56"},    {16, "irda"},   {17, "parallel"},   {18, "wireless"},
};
constexpr BYTE firstOfNT = 10;

}  // namespace

const char* deviceTypeName(BYTE kind) {
  const auto found = std::ranges::find(deviceTypes, kind, &DeviceType::kind);
  return found != std::end(deviceTypes) ? found->name : "modem";
}

BYTE deviceTypeOf(const char* name) {
  const auto found = std::ranges::find_if(deviceTypes, [name](const DeviceType& type) {
    return platform::equalIgnoringCase(type.name, name);
  });
  if (found == std::end(deviceTypes) || (found->kind >= firstOfNT && !WindowsNT())) return 0;
  return found->kind;
}
