/*
 * Checks that a protected secret comes back only undamaged and only with the key kept in the
 * session's secrets.key. The helpers protect and reveal turn the two Win32 calls into functions on
 * strings, with nullopt for a failed call. The tests delete or overwrite the key file, or leave no
 * room for it, between protecting and revealing.
 */
#include "platform/protection/protection.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "platform/kernel/errors.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/processes/session.h"
#include "tests/support/full_disk.h"

namespace {

DATA_BLOB blobOf(std::string& text) {
  return {static_cast<DWORD>(text.size()), reinterpret_cast<BYTE*>(text.data())};
}

// Copies before it frees: the caller of the Win32 call owns the memory of the result and releases
// it with LocalFree.
std::string taken(const DATA_BLOB& blob) {
  const std::string text(blob.pbData, blob.pbData + blob.cbData);
  LocalFree(blob.pbData);
  return text;
}

std::optional<std::string> protect(std::string text) {
  DATA_BLOB from = blobOf(text), to{};
  if (!CryptProtectData(&from, nullptr, nullptr, nullptr, nullptr, 0, &to)) return {};
  return taken(to);
}

std::optional<std::string> reveal(std::string text) {
  DATA_BLOB from = blobOf(text), to{};
  if (!CryptUnprotectData(&from, nullptr, nullptr, nullptr, nullptr, 0, &to)) return {};
  return taken(to);
}

TEST(Protection, GivesBackOnlyWhatThisUserProtected) {
  // The length 6 keeps the zero byte and what follows; without it the text would end after the p.
  for (const std::string& secret : {std::string("p\0w\xE9rd", 6), std::string()}) {
    const auto kept = protect(secret);
    ASSERT_TRUE(kept);
    EXPECT_NE(kept, protect(secret)) << "equal passwords must not look alike";
    EXPECT_EQ(secret, reveal(*kept));
    std::string damaged = *kept;
    // One flipped bit in the last byte has to be enough for a refusal.
    damaged.back() ^= 1;
    EXPECT_EQ(std::nullopt, reveal(damaged));
  }
  // A password from the time before, short and long.
  for (const char* plain :
       {"", "secret", "a password that is longer than the protection's own head"}) {
    EXPECT_EQ(std::nullopt, reveal(plain));
    EXPECT_EQ(ERROR_INVALID_DATA, GetLastError());
  }
  const auto kept = protect("secret");
  ASSERT_EQ(0, unlink(platform::sessionFile("secrets.key").c_str()));
  EXPECT_EQ(std::nullopt, reveal(*kept)) << "this is another user's now";
}

TEST(Protection, KeepsNewSecretsAfterItsKeyWasDamaged) {
  const std::string keyFile = platform::sessionFile("secrets.key");
  for (const std::string damaged : {"", "half a key", "a key that something was written behind"}) {
    const auto lost = protect("old");
    // Opening the stream empties the file first, so "" leaves a key file of no bytes, not a
    // missing one.
    std::ofstream(keyFile, std::ios::binary) << damaged;
    EXPECT_EQ(std::nullopt, reveal(*lost));
    const auto kept = protect("new");
    ASSERT_TRUE(kept) << damaged;
    EXPECT_EQ("new", reveal(*kept));
  }
}

TEST(Protection, SaysThatAFullDiskHasNoRoomForItsKey) {
  // The key must be missing, so that protectSecret has to write one and meets the full disk.
  unlink(platform::sessionFile("secrets.key").c_str());
  {
    const FullDisk full(0);
    EXPECT_EQ(std::nullopt, platform::protectSecret("new"));
    EXPECT_EQ(ERROR_DISK_FULL, GetLastError());
  }
  // The failed attempt must not leave a key file behind that spoils the next one.
  EXPECT_TRUE(platform::protectSecret("new"));
}

}  // namespace
