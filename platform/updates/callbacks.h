// Library-internal: what a session tells and asks its caller.
#pragma once

#include <string>

#include "platform/updates/update_client.h"

namespace updates {

class Callbacks {
 public:
  explicit Callbacks(const UpdateClientSession& request)
      : notify_(request.notify), authenticate_(request.authenticate), userData_(request.userData) {}

  // Throws StoppedByCaller when the caller wants that.
  void tell(WORD notice, const std::string& text = {}) const;
  // For trouble that may be over afterwards: false when the caller gives up.
  bool ask(WORD notice, const std::string& text = {}) const;
  // "name:password"; empty: none.
  std::string credentials(const std::string& realm) const;

 private:
  const UpdateNotify notify_;
  const UpdateAuthenticate authenticate_;
  void* const userData_;
};

}  // namespace updates
