/*
 * Passes notices and requests for credentials on to the caller's functions, together with its
 * userData. Without a function, a notice counts as accepted and the credentials are empty.
 */
#include "platform/updates/callbacks.h"

#include "platform/updates/trouble.h"

namespace updates {

void Callbacks::tell(WORD notice, const std::string& text) const {
  if (!ask(notice, text)) throw StoppedByCaller();
}

bool Callbacks::ask(WORD notice, const std::string& text) const {
  // Only a return value of 1 means stop.
  return !notify_ || notify_(notice, text.c_str(), userData_) != 1;
}

std::string Callbacks::credentials(const std::string& realm) const {
  char buffer[1024] = "";
  // The size passed is one less than the buffer's, which leaves room for the terminator.
  const bool given = authenticate_ && authenticate_("Basic", realm.c_str(), buffer,
                                                    sizeof buffer - 1, userData_) == 0;
  return given ? buffer : std::string();
}

}  // namespace updates
