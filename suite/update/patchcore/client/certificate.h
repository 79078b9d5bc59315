// Library-internal: whose signature a channel has.
#pragma once

#include "suite/update/patchcore/client/client_session.h"

// The update client has checked the signature and who vouches for it. This looks at what the
// certificate says: that it is one of the provider's release keys, and for this address. 0, or the
// number of the text that says what is wrong.
UINT findCertificateFault(const ClientSession& session, const CString& channelUrl);
