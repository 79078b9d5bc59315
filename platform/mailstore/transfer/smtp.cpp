/*
 * Sends one mail by SMTP, or writes it to a file with the same writer. SmtpClient only collects
 * settings in its Job; Send() runs the job, which writes the message to a temporary file, opens
 * the session, announces sender, recipients and size, and then passes the file on piece by piece.
 * Why a sending failed stays in the job for the getters.
 */
#include "platform/mailstore/smtp.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <string>
#include <vector>

#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/pending_renames.h"
#include "platform/mailstore/mime/message_writer.h"
#include "platform/mailstore/temporary_file.h"
#include "platform/mailstore/transfer/smtp_session.h"

using platform::mail::SmtpSession;
using platform::mail::TemporaryFile;

class SmtpClient::Job {
 public:
  int run();
  void cancel() { session_.connection().stop(); }

  std::string server;
  int port = 25;
  std::string sender;
  const MAILSTORE_BIN* message = nullptr;
  std::vector<platform::mail::ExtraHeader> headers;
  std::string refusal;
  bool isUnavailable = false;
  const std::vector<std::string>& refusedRecipients() const { return session_.refusedRecipients(); }
  SMTP_PROGRESS_CALLBACK callback = nullptr;
  void* context = nullptr;

  void setTimeout(DWORD seconds) {
    // Capped so that the milliseconds stay below 2^31.
    session_.connection().setTimeout(std::min(seconds, 0x7FFFFFFFu / 1000) * 1000);
  }
  void report(DWORD sent, DWORD total, int error) const {
    if (callback) callback(sent, total, error, context);
  }

 private:
  std::vector<std::string> recipients() const;
  int send(const TemporaryFile& text, DWORD total);

  SmtpSession session_;
};

// Keeps the order and drops exact repetitions: a, b, a gives a, b, while addresses that differ in
// case both stay. A null address counts as an empty one.
std::vector<std::string> SmtpClient::Job::recipients() const {
  std::vector<std::string> addresses;
  for (const MAILSTORE_ADDRESS* entry = message->recipients; entry; entry = entry->next) {
    const std::string address = entry->address ? entry->address : "";
    if (std::ranges::find(addresses, address) == addresses.end()) addresses.push_back(address);
  }
  return addresses;
}

int SmtpClient::Job::run() {
  if (!message) return SMTP_NO_MESSAGE;
  if (server.empty()) return SMTP_NO_SERVER;
  const TemporaryFile text;
  if (!text.isOpen()) return SMTP_FILE_NOT_WRITTEN;
  // The message is written out in full before the server is contacted, because its size is
  // announced ahead of the text.
  if (const int result = writeMessage(*message, headers, text.number())) return result;
  struct stat status {};
  ::fstat(text.number(), &status);
  int result = session_.open(server, static_cast<WORD>(port));
  // A server that can't be opened counts as unavailable, unless the person cancelled.
  isUnavailable = result != 0 && result != SMTP_CANCELLED;
  if (result == 0)
    result = session_.announce(sender, recipients(), static_cast<std::uint64_t>(status.st_size));
  if (result == 0) result = send(text, static_cast<DWORD>(status.st_size));
  if (result != 0) refusal = session_.refusal();
  // 421 is SMTP's code for a service that is closing the connection, so it says something about
  // the server and not about this mail, whichever step it answers.
  isUnavailable = isUnavailable || session_.hasFallenSilent() || refusal.starts_with("421");
  // Also after a failure; what it returns doesn't change the outcome of the sending.
  session_.quit();
  return result;
}

int SmtpClient::Job::send(const TemporaryFile& text, DWORD total) {
  return session_.sendMessage([&](const SmtpSession::Piece& give) {
    DWORD sent = 0;
    int result = 0;
    report(0, total, 0);
    const bool read = platform::mail::readAll(text.number(), [&](std::string_view piece) {
      // The reader can't be stopped from here, so after a failure the rest of the file is read but
      // no longer passed on. Pieces of 4,000 and 2,000 bytes report 0, 4,000 and 6,000.
      if (result == 0) result = give(piece);
      if (result == 0) report(sent += static_cast<DWORD>(piece.size()), total, 0);
    });
    // The failure to send outweighs a failure to read.
    return result == 0 && !read ? SMTP_FILE_NOT_READ : result;
  });
}

// Writes to a draft that replaces the file only when complete, so a failure on the way leaves an
// existing file as it was. The message must not be null.
int SMTP_WriteMessage(const MAILSTORE_BIN* message, const char* file) {
  const std::string draft = platform::makeDraft(file);
  int result = SMTP_FILE_NOT_WRITTEN;
  if (draft.empty()) return result;
  if (const platform::Descriptor target(
          ::open(platform::hostPath(draft).c_str(), O_WRONLY | O_CLOEXEC));
      target)
    result = platform::mail::writeMessage(*message, {}, target.number());
  if (result == 0 && platform::replaceFile(draft, file)) return 0;
  // Reached by each failure after the draft was made, so that none is left behind.
  DeleteFile(draft.c_str());
  return result == 0 ? SMTP_FILE_NOT_WRITTEN : result;
}

SmtpClient::SmtpClient() : job_(std::make_unique<Job>()) {}
// Defined here, where Job is complete; the unique_ptr couldn't delete it from the header.
SmtpClient::~SmtpClient() = default;

void SmtpClient::SetServer(const char* server, int port) {
  job_->server = server ? server : "";
  job_->port = port;
}

void SmtpClient::SetTimeout(DWORD seconds) { job_->setTimeout(seconds); }

void SmtpClient::SetSenderAddress(const char* address) { job_->sender = address ? address : ""; }

void SmtpClient::SetProgressCallback(SMTP_PROGRESS_CALLBACK callback, void* context) {
  job_->callback = callback;
  job_->context = context;
}

// Only the pointer is kept, so the message must live until Send() has returned.
void SmtpClient::SetMessage(const MAILSTORE_BIN* message) { job_->message = message; }

// Adds to the earlier headers, where the setters replace; a second Send() writes them all again.
void SmtpClient::AddHeader(const char* name, const char* value) {
  job_->headers.push_back({name, value});
}

int SmtpClient::Send() {
  const int result = job_->run();
  // The callback learns of a failure by a last call with both sizes 0 and the error.
  if (result != 0) job_->report(0, 0, result);
  return result;
}

const std::string& SmtpClient::GetRefusal() const { return job_->refusal; }

const std::vector<std::string>& SmtpClient::GetRefusedRecipients() const {
  return job_->refusedRecipients();
}

bool SmtpClient::IsServerUnavailable() const { return job_->isUnavailable; }

void SmtpClient::Cancel() { job_->cancel(); }
