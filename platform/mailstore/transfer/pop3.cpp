/*
 * Gives callers a plain function interface to POP3 in which a client is an int. A call finds the
 * client by its number and holds on to it until the work is done. Exchanges with the server go
 * through run(), which answers POP3_CANCELLED once the client is cancelled; quit() alone bypasses
 * it, so that a cancelled client can still take its leave. Message texts flow piece by piece into
 * a temporary file that is handed over only when the whole text has come. Lists go out as chains
 * that own their texts.
 */
#include "platform/mailstore/pop3.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <span>

#include "platform/mailstore/store/settling.h"
#include "platform/mailstore/temporary_file.h"
#include "platform/mailstore/transfer/pop3_session.h"

namespace {

using platform::mail::LineConnection;
using platform::mail::Pop3Session;
using platform::mail::TemporaryFile;

constexpr DWORD farewellTime = 1000;  // for a server that was interrupted
// Servers count line ends as they like, and some guess; one that never comes to an end would fill
// the disk.
constexpr std::uint64_t mostBeyondSize = 4 * 1024 * 1024;

// Cancelling is final: nothing here clears cancelled_ again, so run() starts no further operation
// after it. The maps of sizes and ids live as long as the client and are filled at the first
// question.
class Pop3Client {
 public:
  Pop3Client()
      : session_([this](const std::string& reply) {
          return report(reply.c_str(), POP3_PROGRESS_REPLY, 0, 0);
        }) {}

  void setTimeout(DWORD seconds) {
    // The cap keeps the milliseconds below 2^31: 5,000,000 seconds become 2,147,483, thus
    // 2,147,483,000 ms, where the plain product wouldn't fit into 32 bits.
    session_.connection().setTimeout(std::min(seconds, 0x7FFFFFFFu / 1000) * 1000);
  }
  void setProgress(POP3_PROGRESS_CALLBACK callback, void* context) {
    callback_ = callback;
    context_ = context;
  }
  void cancel() {
    // The flag comes before stop(): the call that stop() wakes then finds it set, and run()
    // returns POP3_CANCELLED instead of the number of a socket error.
    cancelled_ = true;
    session_.connection().stop();
  }

  // The session's operation, with its result as callers know it.
  template <class Operation>
  int run(Operation operation) {
    if (cancelled_) return POP3_CANCELLED;
    const int result = operation(session_);
    // Asked again, because the cancel may have come while the operation ran; it outweighs even a
    // success.
    return cancelled_ ? POP3_CANCELLED : result;
  }

  int sizeOf(int number, DWORD& size) {
    return run([&](Pop3Session& session) {
      // An empty map means that the list wasn't asked for yet or that the mailbox has no messages;
      // in the second case each call asks again. A number that the list lacks is refused without a
      // question to the server.
      if (sizes_.empty()) {
        if (const int result = session.sizes(sizes_)) return result;
      }
      const auto found = sizes_.find(number);
      if (found == sizes_.end()) return POP3_REFUSED;
      // Reads the digits at the front and ignores what follows them; text without any gives 0.
      size = static_cast<DWORD>(std::strtoull(found->second.c_str(), nullptr, 10));
      return 0;
    });
  }
  int uniqueIdOf(int number, std::string& id) {
    return run([&](Pop3Session& session) {
      if (ids_.empty()) {
        if (const int result = session.uniqueIds(ids_)) return result;
      }
      const auto found = ids_.find(number);
      if (found == ids_.end()) return POP3_REFUSED;
      id = found->second;
      return 0;
    });
  }
  // The lists are asked for anew.
  int listIds(const Pop3Session::Numbers*& ids) {
    // Points into the client itself, so the entries hold only until the list is asked for again;
    // chainOf() copies the texts for that reason.
    ids = &ids_;
    return run([&](Pop3Session& session) { return session.uniqueIds(ids_); });
  }
  int listSizes(const Pop3Session::Numbers*& sizes) {
    sizes = &sizes_;
    return run([&](Pop3Session& session) { return session.sizes(sizes_); });
  }

  int announce(std::span<const int> numbers) {
    std::deque<Pop3Session::Message> messages;
    for (const int number : numbers) {
      DWORD size = 0;
      // The first of these may send LIST. A number without a size ends the call before the session
      // hears of anything, and an earlier announcement stays in force.
      if (const int result = sizeOf(number, size)) return result;
      messages.push_back({number, size});
    }
    session_.announce(std::move(messages));
    return 0;
  }

  int announceHeaders(std::span<const int> numbers) {
    std::deque<Pop3Session::Message> messages;
    // The 0 is the count of body lines. Only a later top with 0 body lines matches such an entry,
    // since messages are compared by number and lines; the size is an estimate that limits how
    // many are asked for ahead.
    for (const int number : numbers) messages.push_back({number, Pop3Session::usualHeaderSize, 0});
    session_.announce(std::move(messages));
    return 0;
  }

  // Stores what the session delivers. The sink can say no for three reasons that look alike to the
  // session, a failed write, too many bytes or a cancel, so the flags tell them apart afterwards.
  template <class Fetch>
  int fetch(DWORD total, char* path, Fetch fetch) {
    TemporaryFile file;
    if (!file.isOpen()) return POP3_NO_FILE;
    std::uint64_t received = 0;
    bool written = true, isEndless = false;
    const int result = run([&](Pop3Session& session) {
      return fetch(session, [&](std::string_view piece) {
        received += piece.size();
        // For a message listed with 10,000 bytes the limit is 20,000 + 4,194,304 = 4,214,304. The
        // sum is made in 64 bits, because twice a large DWORD would overflow.
        isEndless = received > std::uint64_t{total} * 2 + mostBeyondSize;
        if (isEndless) return false;
        written = file.write(piece);
        return written && report("", POP3_PROGRESS_BYTES, static_cast<DWORD>(received), total);
      });
    });
    // The flags are looked at before the result, which in these cases says only that the sink had
    // enough.
    if (!written) return POP3_NO_FILE;
    if (isEndless) return POP3_BAD_REPLY;
    if (result == 0) file.handOver(path);
    return result;
  }

  // What is marked for deletion goes when the server hears QUIT, also from a client that was
  // cancelled: the messages are stored by then.
  int quit() {
    // A stopped connection fails all calls until resume(), so QUIT couldn't go out without this.
    if (cancelled_) session_.connection().resume();
    // Before the answer to QUIT come the remaining texts that were asked for, and these may be
    // long; the time limit bounds the whole farewell.
    if (cancelled_ || session_.isInterrupted()) session_.connection().endWithin(farewellTime);
    // When this fails, the connection is closed without QUIT, and a POP3 server then keeps the
    // messages that were marked for deletion.
    if (!platform::mail::settleAdditions()) {
      session_.connection().close();
      return POP3_NO_FILE;
    }
    const int result = session_.quit();
    return cancelled_ ? POP3_CANCELLED : result;
  }

 private:
  // Anything but 0 from the callback cancels. A client that is already cancelled gets true without
  // asking the callback, or else quit() would be broken off at the first reply it reads.
  bool report(const char* text, int kind, DWORD current, DWORD total) {
    if (cancelled_ || !callback_ || callback_(text, kind, current, total, context_) == 0)
      return true;
    cancelled_ = true;
    return false;
  }

  std::atomic<bool> cancelled_ = false;
  POP3_PROGRESS_CALLBACK callback_ = nullptr;
  void* context_ = nullptr;
  Pop3Session session_;
  Pop3Session::Numbers sizes_;
  Pop3Session::Numbers ids_;
};

// A client is found by its number at each call, so that one that is cancelled while it is being
// destroyed does no harm.
class Clients {
 public:
  // Numbers start at 1 and count up, so the number of a removed client doesn't come to mean a
  // newer one.
  int add() {
    const std::lock_guard guard(lock_);
    clients_[++last_] = std::make_shared<Pop3Client>();
    return last_;
  }
  // Drops only the map's share; a call that is still running keeps its client until it returns.
  void remove(int number) {
    const std::lock_guard guard(lock_);
    clients_.erase(number);
  }
  // The lock covers just the search. A long download therefore holds up no other client, and a
  // cancel can reach the client that is busy with it.
  std::shared_ptr<Pop3Client> find(int number) {
    const std::lock_guard guard(lock_);
    const auto found = clients_.find(number);
    return found == clients_.end() ? nullptr : found->second;
  }

 private:
  std::mutex lock_;
  int last_ = 0;
  std::map<int, std::shared_ptr<Pop3Client>> clients_;
};

Clients& clients() {
  static Clients& all = *new Clients;  // threads may outlive statics
  return all;
}

// An unknown or destroyed number gives WSAENOTSOCK, and the operation isn't called.
template <class Operation>
int with(int number, Operation operation) {
  const std::shared_ptr<Pop3Client> client = clients().find(number);
  return client ? operation(*client) : WSAENOTSOCK;
}

// The first of a chain of entries, by which the caller frees them all.
template <class Entry>
struct FirstEntry : Entry {
  // Deques, because growing at the end leaves earlier elements in place: the entries point at one
  // another and into the texts, and a vector would move both.
  std::deque<Entry> others;
  std::deque<std::string> texts;
};

// For {1: "a", 2: "b"} the first entry holds 1, others holds 2, and first->next points there; the
// last next stays null. No numbers give a null chain, which the free functions accept.
template <class Entry, class Fill>
Entry* chainOf(const Pop3Session::Numbers& numbers, Fill fill) {
  if (numbers.empty()) return nullptr;
  auto* const first = new FirstEntry<Entry>();
  Entry* last = nullptr;
  for (const auto& [number, text] : numbers) {
    Entry* const entry = last ? &first->others.emplace_back() : first;
    entry->number = number;
    fill(*entry, first->texts.emplace_back(text));
    if (last) last->next = entry;
    last = entry;
  }
  return first;
}

std::string textOf(const char* text) { return text ? text : ""; }

}  // namespace

int POP3_Create() { return clients().add(); }

void POP3_Destroy(int client) { clients().remove(client); }

int POP3_SetTimeout(int client, DWORD seconds) {
  return with(client, [&](Pop3Client& own) {
    own.setTimeout(seconds);
    return 0;
  });
}

int POP3_SetProgressCallback(int client, POP3_PROGRESS_CALLBACK callback, void* context) {
  return with(client, [&](Pop3Client& own) {
    own.setProgress(callback, context);
    return 0;
  });
}

void POP3_Cancel(int client) {
  with(client, [](Pop3Client& own) {
    own.cancel();
    return 0;
  });
}

int POP3_OpenConnection(int client, const char* server, int port) {
  return with(client, [&](Pop3Client& own) {
    return own.run([&](Pop3Session& session) {
      return session.open(textOf(server), static_cast<WORD>(port));
    });
  });
}

int POP3_Login(int client, const char* account, const char* password) {
  return with(client, [&](Pop3Client& own) {
    return own.run(
        [&](Pop3Session& session) { return session.logIn(textOf(account), textOf(password)); });
  });
}

int POP3_GetStatus(int client, int* count, DWORD* size) {
  return with(client, [&](Pop3Client& own) {
    return own.run([&](Pop3Session& session) { return session.status(*count, *size); });
  });
}

int POP3_GetMessageSize(int client, int number, DWORD* size) {
  return with(client, [&](Pop3Client& own) { return own.sizeOf(number, *size); });
}

// length goes in as the room in buffer and comes out as the length without the final zero: an id
// of 5 characters needs room for at least 6. After a failure both are as they were.
int POP3_GetUIDL(int client, int number, char* buffer, DWORD* length) {
  return with(client, [&](Pop3Client& own) {
    std::string id;
    if (const int result = own.uniqueIdOf(number, id)) return result;
    if (id.size() >= *length) return POP3_BAD_REPLY;
    std::strcpy(buffer, id.c_str());
    *length = static_cast<DWORD>(id.size());
    return 0;
  });
}

// The list is null after a failure, and also with result 0 when the server names no messages.
int POP3_GetUIDLList(int client, POP3_UIDL** list) {
  *list = nullptr;
  return with(client, [&](Pop3Client& own) {
    const Pop3Session::Numbers* ids = nullptr;
    if (const int result = own.listIds(ids)) return result;
    *list = chainOf<POP3_UIDL>(
        *ids, [](POP3_UIDL& entry, const std::string& id) { entry.uniqueId = id.c_str(); });
    return 0;
  });
}

// Takes only null or the pointer that POP3_GetUIDLList gave: the cast relies on the first entry,
// which owns all the others.
void POP3_FreeUIDLList(POP3_UIDL* list) { delete static_cast<FirstEntry<POP3_UIDL>*>(list); }

int POP3_GetMessageList(int client, POP3_MESSAGE** list) {
  *list = nullptr;
  return with(client, [&](Pop3Client& own) {
    const Pop3Session::Numbers* sizes = nullptr;
    if (const int result = own.listSizes(sizes)) return result;
    *list = chainOf<POP3_MESSAGE>(*sizes, [](POP3_MESSAGE& entry, const std::string& size) {
      entry.size = static_cast<DWORD>(std::strtoull(size.c_str(), nullptr, 10));
    });
    return 0;
  });
}

void POP3_FreeMessageList(POP3_MESSAGE* list) {
  delete static_cast<FirstEntry<POP3_MESSAGE>*>(list);
}

int POP3_AnnounceMessages(int client, const int* numbers, DWORD count) {
  return with(client, [&](Pop3Client& own) { return own.announce({numbers, count}); });
}

int POP3_AnnounceHeaders(int client, const int* numbers, DWORD count) {
  return with(client, [&](Pop3Client& own) { return own.announceHeaders({numbers, count}); });
}

int POP3_RetrieveMessage(int client, int number, char* file) {
  return with(client, [&](Pop3Client& own) {
    DWORD size = 0;
    // The size serves as the total for progress and for the limit in fetch(); only the first such
    // call has to ask the server for it.
    if (const int result = own.sizeOf(number, size)) return result;
    return own.fetch(size, file, [&](Pop3Session& session, const LineConnection::Sink& sink) {
      return session.retrieve(number, sink);
    });
  });
}

int POP3_GetMessageTop(int client, int number, int bodyLines, char* file) {
  return with(client, [&](Pop3Client& own) {
    // The length of a top isn't known beforehand, so progress reports a total of 0 and the limit
    // is 4 MiB alone.
    return own.fetch(0, file, [&](Pop3Session& session, const LineConnection::Sink& sink) {
      return session.top(number, bodyLines, sink);
    });
  });
}

int POP3_DeleteMessage(int client, int number) {
  return with(client, [&](Pop3Client& own) {
    return own.run([&](Pop3Session& session) { return session.remove(number); });
  });
}

int POP3_DeleteMessages(int client, const int* numbers, DWORD count) {
  return with(client, [&](Pop3Client& own) {
    return own.run([&](Pop3Session& session) { return session.removeAll({numbers, count}); });
  });
}

int POP3_Quit(int client) {
  return with(client, [](Pop3Client& own) { return own.quit(); });
}
