// The provider of a journey's subscribers: mail, web, web space and the registration server.
#pragma once

#include <sys/types.h>

#include <string>

// Plays on this computer for as long as the object lives, for as many computers as there are. The
// suite that `Suite` starts takes it, too.
class Provider {
 public:
  Provider();
  ~Provider();
  Provider(const Provider&) = delete;
  Provider& operator=(const Provider&) = delete;

  const std::string& folder() const { return folder_; }
  // The file that tells where each service is, and what it says of one.
  std::string services() const { return folder_ + "/services"; }
  std::string placeOf(const std::string& service) const;

  // Mail that waits for its reader.
  std::string mailOf(const std::string& mailbox) const;
  void deliver(const std::string& mailbox, const std::string& from, const std::string& subject,
               const std::string& text);

 private:
  const std::string folder_;
  pid_t process_ = -1;
  int count_ = 0;
};
