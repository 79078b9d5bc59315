#include "platform/telephony/line/order.h"

#include "platform/desktop/wire.h"

namespace platform {
namespace {

template <class Order>
auto textsOf(Order& order) {
  return std::array{&order.port,           &order.modem.commands, &order.number,
                    &order.user,           &order.password,       &order.address,
                    &order.nameServers[0], &order.nameServers[1]};
}
template <class Order>
auto choicesOf(Order& order) {
  return std::array{&order.isDsl, &order.modem.waitsForDialTone, &order.isWayToInternet,
                    &order.compressesHeaders, &order.compressesData};
}

}  // namespace

std::string LineOrder::pack() const {
  WireWriter bytes;
  for (const std::string* const text : textsOf(*this)) bytes.put(*text);
  for (const bool* const choice : choicesOf(*this)) bytes.put(*choice);
  return bytes.put(modem.speed).put(modem.volume).take();
}

std::optional<LineOrder> LineOrder::unpack(std::string_view bytes) {
  WireReader reader(bytes);
  LineOrder order;
  for (std::string* const text : textsOf(order)) *text = reader.getText();
  for (bool* const choice : choicesOf(order)) *choice = reader.get<std::uint8_t>() != 0;
  order.modem.speed = reader.get<DWORD>();
  order.modem.volume = reader.get<DWORD>();
  if (!reader.ok()) return std::nullopt;
  return order;
}

}  // namespace platform
