// Library-internal: one caller's work on one channel, on one thread.
#pragma once

#include <chrono>
#include <optional>
#include <string>

#include "platform/updates/callbacks.h"
#include "platform/updates/channel.h"
#include "platform/updates/signature.h"
#include "platform/updates/transfer.h"

namespace updates {

class Session {
 public:
  explicit Session(const UpdateClientSession& request);
  ~Session();
  Session(const Session&) = delete;
  Session& operator=(const Session&) = delete;

  // Exists while a function of the session runs, with all that its callbacks call.
  class Call {
   public:
    explicit Call(Session& session) : session_(session) { ++session_.calls_; }
    ~Call() { --session_.calls_; }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

   private:
    Session& session_;
  };

  bool needsPreparation() const { return !channel_.history().isWhole(); }
  void prepare();
  bool isUpdateAvailable();
  void update(std::string_view login);  // asks the caller to make room where the disk is full
  bool isSound() const { return channel_.isSound(hasDelivered_); }
  void repair();
  void refill();
  void clean();
  bool canUndo() const { return channel_.canUndo(); }
  void undo();

  // Answers that stay until the next call.
  const char* location(const std::string& name);
  void setLocation(const std::string& name, const std::string& place) {
    channel_.setLocation(name, place);
  }
  const char* property(const std::string& name, const char* otherwise);
  const Signer::Fields& certificateFields(int whose);

  const Callbacks& callbacks() const { return callbacks_; }

 private:
  class Work;

  void download(std::string_view login);
  SignedList fetchList(Transfer& transfer, std::string_view login);
  bool bringsNothing(const ChannelList& offered) const;
  // Nothing: this computer has it already.
  std::optional<SignedList> findUpdate(Transfer& transfer, std::string_view login);
  void fetchFiles(Transfer& transfer, const ChannelList& list);
  void fetchFile(Transfer& transfer, const ChannelFile& file);
  void onArrived(std::size_t bytes);
  void beginProgress();
  void tellProgress();

  const Callbacks callbacks_;
  const std::string url_;
  const bool callerInstalls_;
  const Channel channel_;
  Signer signer_;
  std::optional<ChannelList> offered_;  // what this computer doesn't have yet
  std::string answer_;
  int calls_ = 0;
  bool hasDelivered_ = false;
  bool hasRepaired_ = false;
  // Of the download, in bytes.
  std::int64_t done_ = 0, all_ = 0;
  std::chrono::steady_clock::time_point told_;
};

}  // namespace updates
