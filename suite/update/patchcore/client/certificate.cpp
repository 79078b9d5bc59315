#include "suite/update/patchcore/client/certificate.h"

#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/text.h"
#include "suite/provider/provider.h"
#include "suite/update/patchcore/library.h"
#include "suite/update/patchcore/resource.h"

namespace {

using Fields = std::map<CString, CString>;

bool isBelow(const CString& url, CString address) {
  if (address.IsEmpty()) return false;
  if (address.Right(1) != "/") address += '/';
  return url.view().starts_with(address.view());
}

// The registry may name other addresses for all tiers.
bool isReleased(const CString& tierName, const CString& url) {
  const auto tier = std::ranges::find_if(provider::releaseTiers,
                                         [&](const auto& known) { return tierName == known.name; });
  if (tier == std::end(provider::releaseTiers)) return false;
  CString addresses = tier->addresses;
  basekit::readValue(HKEY_LOCAL_MACHINE, componentsKey, "Transmitters", addresses);
  CStringArray list;
  StringToStringArray(addresses, list, ' ');
  for (int i = 0; i < list.GetSize(); ++i)
    if (isBelow(url, list[i])) return true;
  return false;
}

}  // namespace

UINT findCertificateFault(const ClientSession& session, const CString& channelUrl) {
  Fields issuer = session.GetCertificate(ClientSession::issuer);
  Fields owner = session.GetCertificate(ClientSession::owner);
  if (issuer["O"] != provider::updateAuthorityName || issuer["OU"] != provider::updateNetworkName ||
      issuer["CN"].Find(provider::updateAuthorityClass) < 0)
    return IDS_WRONG_ISSUER;
  if (!owner["CN"].view().starts_with(provider::updateSignerCompany)) return IDS_WRONG_OWNER;
  if (!isReleased(owner["OU"], channelUrl)) return IDS_WRONG_ADDRESS;
  return owner["L"] == provider::updateSignerCity ? 0 : IDS_WRONG_OWNER;
}
