#pragma once

#include "tests/journeys/desk.h"

namespace journey {

// Fetches what waits and opens messages until the one with this subject is read.
void readsMail(const Window& shell, const std::string& subject);

}  // namespace journey
