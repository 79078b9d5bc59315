#include "suite/dialhub/devices/connection_status.h"

#include "platform/telephony/devices.h"

namespace {

constexpr char noAddress[] = "0.0.0.0";

std::vector<char> adapterRecords() {
  std::vector<char> records;
  DWORD size = sizeof(IP_ADAPTER_INFO);
  DWORD error = ERROR_BUFFER_OVERFLOW;
  // A connection may come up between two calls.
  for (int i = 0; i < 5 && error == ERROR_BUFFER_OVERFLOW; ++i) {
    records.resize(size);
    error = GetAdaptersInfo(reinterpret_cast<IP_ADAPTER_INFO*>(records.data()), &size);
  }
  if (error != 0) records.clear();
  return records;
}

CString timeText(std::time_t time) {
  return time > 0 ? CTime(time).Format("%m/%d/%Y %H:%M") : CString();
}

}  // namespace

bool CCxnStatus::Refresh() {
  std::vector<Connection> found;
  const std::vector<char> records = adapterRecords();
  const auto* adapter =
      records.empty() ? nullptr : reinterpret_cast<const IP_ADAPTER_INFO*>(records.data());
  for (; adapter; adapter = adapter->Next) {
    const CString address = adapter->IpAddressList.IpAddress.String;
    if (address.IsEmpty() || address == noAddress) continue;
    found.push_back({adapter->Description, address, timeText(adapter->LeaseExpires)});
  }
  const bool isSame = std::ranges::equal(found, m_connections, [](const auto& a, const auto& b) {
    return a.name == b.name && a.address == b.address && a.leaseExpires == b.leaseExpires;
  });
  m_connections = std::move(found);
  return !isSame;
}
