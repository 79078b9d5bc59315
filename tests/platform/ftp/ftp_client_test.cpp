// The FTP client with real servers, and what old ones list.
#include "platform/internet/ftp_client.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/servers/ftp_servers/ftp_server.h"

using platform::FtpClient;
using platform::FtpEntry;

namespace {

// Folds a whole entry into one string, so that one comparison covers kind, name, size, time,
// precision and protection. No entry gives "none".
std::string described(const std::optional<FtpEntry>& entry) {
  if (!entry) return "none";
  return (entry->isFolder ? "folder "
          : entry->isLink ? "link "
                          : "file ") +
         entry->name + " " + std::to_string(entry->size) + " " +
         platform::ftpTimeText(entry->time) + " ±" + std::to_string(entry->precision) +
         (entry->isProtected ? " protected" : "");
}

constexpr std::int64_t newYear = 1798761600;  // 2027-01-01

}  // namespace

TEST(FtpListing, ReadsWhatServersWrite) {
  // Clock times come without a year, so newYear as the present decides it: Dec 31 23:50 is ten
  // minutes back and gets 2026, Jan 1 00:10 is ten minutes ahead and still gets 2027. A clock time
  // is good to 60 seconds, a bare date to 86400. The line without a group column keeps the blank
  // that leads its name, 12:05AM is 00:05, and 5000000000 needs more than 32 bits.
  const std::pair<const char*, const char*> lines[] = {
      {"-rw-r--r--   1 ann  users     1234 Dec 31 23:50 my file.txt",
       "file my file.txt 1234 20261231235000 ±60"},
      {"drwxr-xr-x   2 1000 1000      4096 Feb  3  2024 Caf\xE9",
       "folder Caf\xE9 4096 20240203000000 ±86400"},
      {"lrwxrwxrwx   1 ann  users       11 Jan  1 00:10 www -> /srv/web",
       "link www 11 20270101001000 ±60"},
      {"-r--r--r--   1 ann      99 Nov 30 08:00  led by a blank",
       "file  led by a blank 99 20261130080000 ±60 protected"},
      {"01-05-26  12:30PM       <DIR>          Old Site", "folder Old Site 0 20260105123000 ±60"},
      {"12-31-2026  12:05AM              5000000000 film.avi",
       "file film.avi 5000000000 20261231000500 ±60"},
      {"total 12", "none"},
      {"drwxr-xr-x", "none"},
      {"", "none"},
  };
  for (const auto& [line, expected] : lines)
    EXPECT_EQ(described(platform::readListLine(line, newYear)), expected) << line;
  // The first blank ends the facts, so the name may itself hold semicolons, equals signs and
  // blanks. Rights without a w make the entry protected, and a time with seconds is good to one
  // second.
  EXPECT_EQ(
      described(platform::readFactLine("type=file;size=7;modify=20260704101112;perm=r; a;b = c")),
      "file a;b = c 7 20260704101112 ±1 protected");
  EXPECT_EQ(described(platform::readFactLine("Type=cdir;Modify=20260704101112; /")), "none");
}

class FtpServers : public testing::TestWithParam<FtpServer::Kind> {};
// The enumerator's value is the index, so the names must stand in the order of the enum, and a new
// kind needs a name here. GoogleTest takes only letters, digits and underscores.
static std::string serverName(const testing::TestParamInfo<FtpServer::Kind>& server) {
  constexpr const char* names[] = {"Vsftpd", "Proftpd", "Pureftpd", "ActiveVsftpd"};
  return names[server.param];
}
INSTANTIATE_TEST_SUITE_P(Real, FtpServers,
                         testing::Values(FtpServer::vsftpd, FtpServer::proftpd, FtpServer::pureftpd,
                                         FtpServer::activeVsftpd),
                         serverName);

TEST_P(FtpServers, KeepFilesAndFolders) {
  if (!FtpServer::canRun()) GTEST_SKIP() << "only as root";
  const FtpServer server(GetParam());
  server.write("docs/a b.txt", "hello");
  server.write("docs/old \xE9.txt", "from older days");
  FtpClient client;
  // The refused login comes first, because the same client must still be able to log in after it.
  EXPECT_EQ(client.open(server.address(), "ann", "wrong"), ERROR_INTERNET_INCORRECT_PASSWORD);
  ASSERT_EQ(client.open(server.address(), "ann", "secret"), 0u) << client.reply();
  std::string folder;
  EXPECT_EQ(client.getFolder(folder), 0u);
  EXPECT_EQ(folder, "/");

  const std::string name = "Grüße \"1\" 日本.txt", content(3'000'000, 'x');
  bool isSent = false;
  // Hands over the whole content at the first call and an empty block at the next, which ends the
  // upload.
  const auto send = [&](std::string& block) {
    block = std::exchange(isSent, true) ? "" : content;
    return true;
  };
  ASSERT_EQ(client.enterFolder("docs"), 0u);
  ASSERT_EQ(client.upload(name, 0, send), 0u) << client.reply();
  EXPECT_EQ(client.setTime(name, newYear), 0u) << client.reply();
  std::vector<FtpEntry> entries;
  ASSERT_EQ(client.list(entries), 0u) << client.reply();
  ASSERT_EQ(entries.size(), 3u);
  const auto found = std::find_if(entries.begin(), entries.end(),
                                  [&](const FtpEntry& entry) { return entry.name == name; });
  ASSERT_NE(found, entries.end()) << entries[0].name << ", " << entries[1].name;
  EXPECT_TRUE(server.has("docs/" + name));
  EXPECT_EQ(found->size, content.size());
  // A listing may know the time only to the minute or the day, so the entry's own precision is the
  // tolerance. getEntry() below has to give the exact second.
  EXPECT_NEAR(static_cast<double>(found->time), static_cast<double>(newYear),
              static_cast<double>(found->precision));

  FtpEntry alone;
  EXPECT_EQ(client.getEntry("/docs/" + name, alone), 0u) << client.reply();
  EXPECT_EQ(std::pair(alone.size, alone.time), std::pair(content.size(), newYear));
  EXPECT_EQ(client.getEntry("/docs/missing", alone), ERROR_INTERNET_ITEM_NOT_FOUND);

  std::string received;
  const auto take = [&](std::string_view block) {
    received += block;
    return true;
  };
  // Starting at 2,999,990 of 3,000,000 bytes leaves the last ten.
  ASSERT_EQ(client.download(name, 2'999'990, take), 0u) << client.reply();
  EXPECT_EQ(received, "xxxxxxxxxx");
  received.clear();
  // The single byte E9 isn't valid UTF-8. It must come out of the list unchanged, since the
  // download and the renaming send it back as the name.
  ASSERT_EQ(std::ranges::count(entries, "old \xE9.txt", &FtpEntry::name), 1);
  EXPECT_EQ(client.download("old \xE9.txt", 0, take), 0u) << client.reply();
  EXPECT_EQ(received, "from older days");
  EXPECT_EQ(client.rename("old \xE9.txt", "new é.txt"), 0u) << client.reply();
  EXPECT_TRUE(server.has("docs/new é.txt"));
  EXPECT_EQ(client.download("missing", 0, take), ERROR_INTERNET_EXTENDED_ERROR);
  EXPECT_EQ(client.reply().substr(0, 3), "550");
  // Giving up in the middle leaves the connection usable.
  EXPECT_EQ(client.download(name, 0, [](std::string_view) { return false; }),
            ERROR_INTERNET_OPERATION_CANCELLED);
  // The absolute path moves the file out of docs, the current folder, up to the root.
  EXPECT_EQ(client.rename(name, "/new.txt"), 0u) << client.reply();
  EXPECT_EQ(server.read("new.txt").size(), content.size());
  // Sent as it is, the line break would end the command and make the rest a second one. The file
  // is still needed below, where removeFile() must find it.
  EXPECT_EQ(client.makeFolder("a\r\nDELE /new.txt"), ERROR_INTERNET_INVALID_OPERATION);
  EXPECT_EQ(client.makeFolder("inner"), 0u);
  EXPECT_EQ(client.removeFolder("inner"), 0u);
  EXPECT_EQ(client.removeFile("/new.txt"), 0u);
  EXPECT_FALSE(server.has("new.txt"));
}
