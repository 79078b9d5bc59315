// Keeps secrets unreadable where they are stored: enciphered with a key that only this user has.
#pragma once

#include <optional>
#include <string>

namespace platform {

// Nothing when there is no key and none can be made.
std::optional<std::string> protectSecret(const std::string& secret);
// Nothing when it was damaged or belongs to another user.
std::optional<std::string> revealSecret(const std::string& enciphered);

}  // namespace platform
