// The provider's registration server as this build of the suite knows it.
#pragma once

#include "platform/kernel/types.h"

namespace provider {

inline constexpr char registrationHost[] = "register.quorvanta.example";
inline constexpr WORD registrationPort = 12500;
// Where the server is when its name can't be looked up.
inline constexpr char registrationAddress[] = "192.0.2.20";
inline constexpr char encryptedRegistrationAddress[] = "192.0.2.21";
// Begins the text by which a client makes itself known.
inline constexpr char identificationScheme[] = "QVA5";
// For a computer without a registration number of its own.
inline constexpr char registrationNumber[] = "10000";

}  // namespace provider
