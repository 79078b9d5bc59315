// Plays the update client and the provider's server: it offers one version of a channel and tells
// what a test wants it to tell.
#pragma once

#include <map>
#include <mutex>

#include "platform/kernel/modules/modules.h"
#include "suite/basekit/basekit.h"
#include "suite/provider/provider.h"
#include "tests/suite/stagerun/support.h"

// Stands in for the update client library, so that the updater runs its real course against
// answers a test has prepared. A test fills the one shared UpdateServer, and install registers the
// functions below under the library's export names. The updater then opens a session, asks for an
// update, downloads, verifies and reads the certificate fields through them. Notices go back
// through the session's callback, whose answer can stop a download. The updater and the test can
// touch the shared state at the same time, hence the lock.
struct UpdateServer {
  using Files = std::map<std::string, std::string>;
  struct Notice {
    WORD code = 0;
    std::string text;
  };

  std::mutex lock;      // for all that follows
  Files offered;        // empty: nothing new
  Files before;         // what an undo brings back
  std::string release;  // the suite's, of the offered version
  // Must not be empty while files are offered, because isUpdateAvailable takes an empty size to
  // mean that nothing is new.
  std::string size = "0/2048";
  std::vector<Notice> told;  // in the middle of a download
  std::vector<int> answers;  // to these
  int damage = 0;            // so many checks find the folder damaged
  std::string login;
  int updates = 0;
  // Runs without the lock held, so it may take the lock itself or call back into the updater.
  std::function<void()> watch = [] {};  // called while the updater works
  std::map<std::string, std::string> owner{
      {"CN", provider::updateSignerCompany}, {"OU", "Release"}, {"L", provider::updateSignerCity}};

  static UpdateServer& instance() {
    // Allocated and not deleted, so the object outlasts the destruction of statics at the end of
    // the process.
    static UpdateServer& server = *new UpdateServer;
    return server;
  }
  static void install();
};

namespace update_server {

using Guard = std::lock_guard<std::mutex>;

// The client's handle points to this object: init creates it and term deletes it. The folder is
// kept as a string of its own.
struct Session {
  UpdateClientSession request;
  std::string folder;
  int tell(WORD code, const std::string& text = "") const {
    return request.notify(code, text.c_str(), request.userData);
  }
};
inline Session& of(UpdateClientHandle handle) { return *static_cast<Session*>(handle); }
inline UpdateServer& server() { return UpdateServer::instance(); }

// The content decides the age: text that begins with "old" is dated further back than the file a
// test has installed, other text more recently.
inline void fill(const std::string& folder, const UpdateServer::Files& files) {
  for (const auto& [name, content] : files) {
    writeFile((folder + "\\" + name).c_str(), content);
    setAge((folder + "\\" + name).c_str(), content.starts_with("old") ? 90000 : 10);
  }
}

inline UpdateClientHandle init(const UpdateClientSession* request) {
  CreateDirectoryPath(request->channelFolder);
  return new Session{*request, request->channelFolder};
}
inline void term(UpdateClientHandle handle) { delete &of(handle); }
inline int isUpdateAvailable(UpdateClientHandle handle, WORD*) {
  std::string size;
  {
    // The size is copied under the lock and told after it is released, so the callback doesn't run
    // while the lock is held.
    const Guard guard(server().lock);
    if (!server().offered.empty()) size = server().size;
  }
  if (size.empty()) return of(handle).tell(updateNothingNew), 0;
  return of(handle).tell(updateSize, size), 1;
}
inline int update(UpdateClientHandle handle, const void* data, int length) {
  const Session& session = of(handle);
  std::vector<UpdateServer::Notice> told;
  UpdateServer::Files files;
  {
    const Guard guard(server().lock);
    ++server().updates;
    // The length is passed along because the login data contains zero bytes, at which a plain
    // string copy would end.
    server().login.assign(static_cast<const char*>(data), static_cast<std::size_t>(length));
    told = server().told;
    files = server().offered;
  }
  session.tell(updateTransferStarts);
  for (const auto& [name, content] : files) session.tell(updateFetchesFile, name);
  session.tell(updateBytes, "1024/2048");
  if (session.tell(updatePercent, "50%")) return updateWasStopped;
  server().watch();
  for (const auto& [code, text] : told) {
    const int answer = session.tell(code, text);
    const Guard guard(server().lock);
    server().answers.push_back(answer);
    if (answer) return updateWasStopped;
    // Codes from 1001 to 1049 end the download as failed even when the client answered zero.
    if (code > 1000 && code < 1050) return updateFailed;
  }
  if (session.tell(updateSignatureGood)) return updateWasStopped;
  // Files reach the folder only after every earlier notice was answered with zero, so a stopped
  // download leaves none of them there.
  fill(session.folder, files);
  writeFile((session.folder + "\\properties.txt").c_str(), "list");
  const Guard guard(server().lock);
  // The offer is used up: the next question finds nothing new until a test offers again.
  server().offered.clear();
  return session.tell(updateDone), updateDownloaded;
}
inline int verify(UpdateClientHandle, int mode) {
  server().watch();
  const Guard guard(server().lock);
  // Each check in this mode uses up one damage: with 1, the first finds the folder damaged and the
  // second finds it good. Other modes leave the count alone.
  return mode == updateVerifies && server().damage > 0 && server().damage-- > 0;
}
inline int getFieldCount(UpdateClientHandle, int) { return 3; }
inline int getField(UpdateClientHandle, int whose, int index, char* name, int nameSize, char* value,
                    int valueSize) {
  const std::map<std::string, std::string> issuer{
      {"CN", std::string(provider::updateNetworkName) + " " + provider::updateAuthorityClass},
      {"O", provider::updateAuthorityName},
      {"OU", provider::updateNetworkName}};
  const Guard guard(server().lock);
  // The index follows the map's sorted keys, so the owner's fields come as CN, L, OU. Both maps
  // need the three entries that getFieldCount promises, as the index isn't checked.
  const auto field =
      std::next((whose == updateOwnerFields ? server().owner : issuer).begin(), index);
  lstrcpyn(name, field->first.c_str(), nameSize);
  lstrcpyn(value, field->second.c_str(), valueSize);
  return 0;
}
inline int canUndo(UpdateClientHandle) {
  const Guard guard(server().lock);
  return !server().before.empty();
}
inline int undo(UpdateClientHandle handle) {
  const Guard guard(server().lock);
  if (server().before.empty()) return updateFailed;
  fill(of(handle).folder, server().before);
  // Only one step back is kept, so canUndo says no from here on.
  server().before.clear();
  return 0;
}

}  // namespace update_server

inline void UpdateServer::install() {
  using namespace update_server;
  using platform::systemExport;
  static int (*const nothing)(UpdateClientHandle) = [](UpdateClientHandle) { return 0; };
  static int (*const prepare)(UpdateClientHandle, int, int, int) = [](UpdateClientHandle, int, int,
                                                                      int) { return 0; };
  static const char* (*const getLocation)(UpdateClientHandle, const char*) =
      [](UpdateClientHandle, const char*) -> const char* { return nullptr; };
  static int (*const setLocation)(UpdateClientHandle, const char*, const char*) =
      [](UpdateClientHandle, const char*, const char*) { return 0; };
  static const char* (*const getProperty)(UpdateClientHandle, const char*, const char*) =
      [](UpdateClientHandle, const char* name, const char* otherwise) {
        // The pointer leads into the server's own string and holds only until release is changed,
        // so change it while no manager runs.
        return name == std::string("Version") ? server().release.c_str() : otherwise;
      };
  static void (*const setTrust)(const UpdateTrust*) = [](const UpdateTrust*) {};
  platform::registerSystemLibrary(
      "mrbupd",
      {systemExport("mrbSetTrust", setTrust), systemExport("mrbInitUpdate", init),
       systemExport("mrbIsPrepareNeeded", nothing), systemExport("mrbPrepareEx", prepare),
       systemExport("mrbIsUpdateAvailable", isUpdateAvailable), systemExport("mrbUpdate", update),
       systemExport("mrbVerifyEx", verify), systemExport("mrbClean", nothing),
       systemExport("mrbGetLocation", getLocation), systemExport("mrbSetLocation", setLocation),
       systemExport("mrbGetPublishedProperty", getProperty),
       systemExport("mrbGetCertFieldCount", getFieldCount),
       systemExport("mrbGetCertFieldByIndex", getField), systemExport("mrbCanUndo", canUndo),
       systemExport("mrbUndo", undo), systemExport("mrbTermUpdate", term)});
}
