// Messages that were composed here, as the store keeps them: all in one piece, the attached files
// too, so that each is there as a whole or not at all.
#pragma once

#include <functional>
#include <string_view>

#include "platform/mailstore/store.h"

namespace platform::mail {

// Throws StoreFailure when an attached file can't be read.
void writeStructured(const MAILSTORE_BIN& record,
                     const std::function<void(std::string_view)>& sink);

// Up to so many bytes from a position on.
using ContentReader = std::function<std::string(std::uint64_t, std::size_t)>;
enum class AttachedFiles { Write, Leave };
// The attachments become files of the temporary folder. To be freed with freeStructured.
MAILSTORE_BIN* readStructured(const ContentReader& read,
                              AttachedFiles files = AttachedFiles::Write);
void freeStructured(MAILSTORE_BIN* record);

}  // namespace platform::mail
