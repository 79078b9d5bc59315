/*
 * Lists the byte forms of a login to try: as typed, then in Windows-1252 if it has letters beyond
 * ASCII that fit there.
 */
#include "platform/internet/credentials.h"

#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"

namespace platform {

std::vector<Credentials> writingsOf(const Credentials& typed) {
  const std::string all = typed.user + typed.password;
  if (isAscii(all) || !fitsWindows1252(all)) return {typed};
  return {typed, {toWindows1252(typed.user), toWindows1252(typed.password)}};
}

}  // namespace platform
