/*
 * Adapts the system's list of name servers in the registry to dial-up entries. mergeNameServers
 * collects servers in the settings and adds one to the system's list if none is there;
 * mergeGuestNameServer puts one in front and saves the previous list, which restoreNameServers
 * brings back.
 */
#include "suite/dialhub/dialing/name_servers.h"

#include "suite/basekit/basekit.h"
#include "suite/dialhub/settings.h"

namespace {

constexpr char networkKey[] = "System\\CurrentControlSet\\Services\\VxD\\MSTCP";
constexpr char valueName[] = "NameServer";
constexpr char originalName[] = "OrigNameServer";
constexpr char noServer[] = "None";
constexpr int mostServers = 3;

bool inUse() {
  // On Windows NT, or with DNS switched off, all three public functions do nothing.
  return !WindowsNT() && basekit::readText(HKEY_LOCAL_MACHINE, networkKey, "EnableDNS") == "1";
}

CString systemServers() { return basekit::readText(HKEY_LOCAL_MACHINE, networkKey, valueName); }
void setSystemServers(const CString& servers) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, networkKey, valueName, servers);
}

CString textOf(RASIPADDR address) {
  CString text;
  if (address.a || address.b || address.c || address.d)
    text.Format("%d.%d.%d.%d", address.a, address.b, address.c, address.d);
  return text;
}

CStringArray split(const CString& list) {
  CStringArray servers;
  if (!list.IsEmpty()) StringToStringArray(list, servers, ',');
  return servers;
}

bool contains(const CStringArray& servers, const CString& server) {
  return std::ranges::count(servers, server) != 0;
}

CString join(const CStringArray& servers, int most) {
  CString list;
  for (int i = 0; i < servers.GetSize() && i < most; ++i) {
    if (i) list += ",";
    list += servers[i];
  }
  return list;
}

}  // namespace

void mergeNameServers(const RASENTRY& entry) {
  if (!inUse()) return;
  const CString saved = settings::text("", valueName);
  CStringArray known = split(saved);
  CString first;
  for (const RASIPADDR address : {entry.ipaddrDns, entry.ipaddrDnsAlt}) {
    const CString server = textOf(address);
    if (server.IsEmpty()) continue;
    // The entry's own first server is preferred below, even if it was known before.
    if (first.IsEmpty()) first = server;
    if (!contains(known, server)) known.Add(server);
  }
  const CString list = join(known, known.GetSize());
  if (list != saved) settings::write("", valueName, list);
  if (known.IsEmpty()) return;

  const CStringArray present = split(systemServers());
  if (present.IsEmpty()) {
    setSystemServers(first.IsEmpty() ? known[0] : first);
  } else if (std::ranges::none_of(known,
                                  [&](const CString& each) { return contains(present, each); })) {
    // The newest known server goes in front and the last may drop out: "A,B,C" with D known
    // becomes "D,A,B".
    setSystemServers(known[known.GetSize() - 1] + "," + join(present, mostServers - 1));
  }
}

void mergeGuestNameServer(const RASENTRY& entry) {
  if (!inUse()) return;
  CString server = textOf(entry.ipaddrDns);
  if (server.IsEmpty()) server = textOf(entry.ipaddrDnsAlt);
  if (server.IsEmpty()) return;
  const CString present = systemServers();
  // An empty setting means there is nothing to restore, so an empty list has to be saved as a
  // word.
  settings::write("", originalName, present.IsEmpty() ? CString(noServer) : present);
  CStringArray servers = split(present);
  // A server already listed ends up alone: B with "A,B" leaves "B", while C gives "C,A,B".
  if (contains(servers, server)) servers.RemoveAll();
  servers.InsertAt(0, server);
  setSystemServers(join(servers, mostServers));
}

void restoreNameServers() {
  if (!inUse()) return;
  CString original = settings::text("", originalName);
  if (original.IsEmpty()) return;
  if (original.CompareNoCase(noServer) == 0) original.Empty();
  if (systemServers() == original) return;
  // Both writes belong together: the saved list may only be forgotten once it is back in place.
  CRegistryTransaction restoring;
  setSystemServers(original);
  settings::write("", originalName, CString());
  restoring.commitIfPossible();  // else they are still known the next time
}
