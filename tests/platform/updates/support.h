// A provider who publishes channels, and a caller of the update client.
#pragma once

#include <fstream>
#include <map>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"
#include "platform/updates/update_client.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/servers/web_server/tunnel.h"
#include "tests/support/patience.h"
#include "tests/support/scratch_folder.h"

namespace updates_test {

// ASSERT leaves only this function. The failure is noted, but the caller goes on with its next
// step.
inline void run(const std::string& command) {
  ASSERT_EQ(std::system(command.c_str()), 0) << command;
}
// Makes the folders on the way and replaces an earlier file. The stream is a temporary and closes
// at the end of its statement, so a command run next finds the whole content.
inline void writeHost(const std::string& path, const std::string& content) {
  std::filesystem::create_directories(std::filesystem::path(path).parent_path());
  std::ofstream(path, std::ios::binary) << content;
}
// A missing file becomes a text of its own, so a comparison fails with a readable message instead
// of an exception.
inline std::string readHost(const std::string& path) {
  return platform::readHostFile(path).value_or("(missing)");
}
// These two take paths as Windows programs write them, and the two above take paths of the host.
inline std::string read(const std::string& path) { return readHost(platform::hostPath(path)); }
inline void write(const std::string& path, const std::string& content) {
  writeHost(platform::hostPath(path), content);
}

// What another program does at its own pace.
inline bool eventually(const std::function<bool()>& condition) {
  // Asks every 20 milliseconds until patience is used up, and once more after the last sleep, so
  // that a condition met during that sleep still counts.
  for (DWORD waited = 0; waited < patience; waited += 20) {
    if (condition()) return true;
    Sleep(20);
  }
  return condition();
}

using Files = std::map<std::string, std::string>;  // names and contents

// Keys that only these tests trust.
inline const std::string keys = SOURCE "/tests/platform/updates/keys";
inline std::string authority() { return readHost(keys + "/authority.pem"); }

// Each channel is a folder below the files of the web server, with properties.txt, channel.sig and
// the contents under files/. Tests may spoil these directly through the public server.
class Provider {
 public:
  Provider() {
    // For the suite's programs.
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltUpdateAuthority",
                       CString(authority()));
    // Two authorities in one text: the first stands behind the signers of lists, the second behind
    // the TLS certificate of the web server.
    const std::string trusted = authority() + readHost(WebServer::authorityFile());
    // The port belongs to the running server, so the text is put together here, for example
    // "localhost:40123".
    const std::string hosts = "localhost:" + std::to_string(server.securePort());
    const UpdateTrust trust{trusted.c_str(), hosts.c_str()};
    mrbSetTrust(&trust);
  }

  // Publishing again replaces the version. The source folder is emptied first, or files of the
  // previous version would slip into the new list.
  void publish(const Files& files, const std::string& channel = "core") {
    const std::string source = folder_ + "/files";
    std::filesystem::remove_all(source);
    for (const auto& [name, content] : files) writeHost(source + "/" + name, content);
    // The component is the last part of the channel's path: "a/b" gives "b". Without a slash rfind
    // returns npos, and npos + 1 is 0, so "core" stays whole.
    writeHost(folder_ + "/settings", "Component=" + channel.substr(channel.rfind('/') + 1) +
                                         "\nName=Core\nURL=" + address(channel) + "\nLong=180\n");
    // The shell splits this command, and the scratch folder stands in it without quotes, so its
    // path may not contain spaces.
    run("'" SOURCE "/tools/sign_channel' channel '" + keys + "' " + folder_ + "/settings " +
        source + " " + placeOf(channel));
  }
  // The list as it is given, with a good signature.
  void publishList(const std::string& list, const std::string& channel = "core") {
    // The list must be written before it is signed, since the signature covers the bytes of the
    // file.
    writeHost(placeOf(channel) + "/properties.txt", list);
    sign(keys + "/signer", channel);
  }
  // Signs whatever list lies there now. The signature is detached and in DER form, and -binary
  // keeps openssl from changing line ends, which would make it fit other bytes than those served.
  void sign(const std::string& signer, const std::string& channel = "core") {
    const std::string place = placeOf(channel);
    run("openssl cms -sign -binary -outform DER -signer '" + signer + ".pem' -inkey '" + signer +
        ".key' -in " + place + "/properties.txt -out " + place + "/channel.sig");
  }
  std::string list(const std::string& channel = "core") const {
    return readHost(placeOf(channel) + "/properties.txt");
  }
  std::string address(const std::string& channel = "core") const {
    return server.secureAddress("/" + channel);
  }
  const std::string& folder() const { return folder_; }

  // How many files of channels somebody has fetched, whole or in part. The server notes it a little
  // later.
  bool hasSent(int count) const {
    // Returns as soon as the number is exactly right, and false if it is not within patience.
    return eventually([&] { return sent() == count; });
  }
  int sent() const {
    // Lists and signatures lie outside files/ and are not counted. A file fetched in two parts
    // counts twice, once for each request.
    return static_cast<int>(std::ranges::count_if(server.requests(), [](const auto& request) {
      return request.path.find("/files/") != std::string::npos;
    }));
  }

  WebServer server;

 private:
  std::string placeOf(const std::string& channel) const {
    return server.filesFolder() + "/" + channel;
  }

  const ScratchFolder scratch_{"provider"};
  // Refers into scratch_, so scratch_ has to be declared before it.
  const std::string& folder_ = scratch_.path();
};

// A session, and what it has told.
class Caller {
 public:
  // Opens the session and prepares it if it asks for that. The request points into both arguments,
  // which may be temporaries, so content() works with the copy in folder_.
  explicit Caller(const std::string& url, const std::string& folder = "C:\\Q\\Update\\Core",
                  DWORD flags = updateCallerInstalls)
      : folder_(folder) {
    UpdateClientSession request;
    request.channelFolder = folder.c_str();
    request.channelUrl = url.c_str();
    request.flags = flags;
    request.userData = this;
    // The client takes plain functions, so the lambdas capture nothing. The object comes back
    // through userData.
    request.notify = [](WORD code, const char* text, void* self) {
      return static_cast<Caller*>(self)->take(code, text);
    };
    // The answer is cut to the size of the buffer. Only the scheme Basic is accepted, and any
    // other gets -1.
    request.authenticate = [](const char* scheme, const char*, char* buffer, int size, void*) {
      std::snprintf(buffer, static_cast<std::size_t>(size), "anne:sesame");
      return std::string(scheme) == "Basic" ? 0 : -1;
    };
    session = mrbInitUpdate(&request);
    EXPECT_TRUE(session);
    EXPECT_TRUE(!mrbIsPrepareNeeded(session) || mrbPrepareEx(session, 2, 0, 0) == 0);
  }
  ~Caller() { mrbTermUpdate(session); }
  // The session holds the address of this object for its notices, so the object may not be copied
  // or moved.
  Caller(const Caller&) = delete;
  Caller& operator=(const Caller&) = delete;

  int isAvailable() { return mrbIsUpdateAvailable(session, nullptr); }
  int update(const std::string& login = "") {
    return mrbUpdate(session, login.data(), static_cast<int>(login.size()));
  }
  // Without a text any notice with this code will do. Otherwise the text has to match in full.
  bool heard(WORD code, const std::string& text = "") const {
    return std::ranges::any_of(notices, [&](const auto& notice) {
      return notice.first == code && (text.empty() || notice.second == text);
    });
  }
  // Gives 0 as long as nothing has been told.
  WORD last() const { return notices.empty() ? WORD{0} : notices.back().first; }

  // Names are relative to the folder, with slashes, and sorted by the map, so the order in which
  // the folder is read does not matter. The folder must exist, or the iterator throws.
  Files content() const {
    Files files;
    const std::string host = platform::hostPath(folder_);
    for (const auto& entry : std::filesystem::recursive_directory_iterator(host))
      if (entry.is_regular_file() &&
          !entry.path().filename().string().starts_with(platform::draftPrefix))
        files[std::filesystem::relative(entry, host)] = readHost(entry.path());
    // Only the channel's own files at the top are dropped. One of the same name in a subfolder
    // would stay in the result.
    for (const char* own : {"properties.txt", "channel.cert", "channel.sig"}) files.erase(own);
    return files;
  }
  // What an installation does: the files go to their places, and the folder is emptied.
  void install() {
    // Folders are flattened: "sub/a.dll" is written to C:\Q\a.dll, and the session learns the new
    // place under the name "sub\a.dll".
    for (const auto& [name, text] : content()) {
      std::string path = name;
      std::ranges::replace(path, '/', '\\');
      const std::string place = "C:\\Q\\" + path.substr(path.rfind('\\') + 1);
      write(place, text);
      mrbSetLocation(session, path.c_str(), place.c_str());
    }
    // The map is complete before the first file goes, so nothing is removed under a running
    // iterator. List and signature stay, as content() does not name them.
    for (const auto& [name, text] : content())
      std::filesystem::remove(platform::hostPath(folder_) + "/" + name);
  }

  UpdateClientHandle session = nullptr;
  std::vector<std::pair<WORD, std::string>> notices;
  std::function<int(WORD)> answer;

 private:
  // The notice is stored before the answer is asked for, so an answer can already find it through
  // last(). Without an answer the client gets 0.
  int take(WORD code, const char* text) {
    notices.emplace_back(code, text);
    return answer ? answer(code) : 0;
  }

  const std::string folder_;
};

}  // namespace updates_test
