// Sends one composed message to an SMTP server.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/mailstore/store.h"

// The results of sending.
inline constexpr int SMTP_NO_MESSAGE = 2;
inline constexpr int SMTP_NO_MEMORY = 3;
inline constexpr int SMTP_BAD_MESSAGE = 4;  // its body, its attachments or its headers
inline constexpr int SMTP_BAD_GREETING = 5;
inline constexpr int SMTP_BAD_QUIT = 6;
inline constexpr int SMTP_SENDER_REFUSED = 7;
inline constexpr int SMTP_RECIPIENT_REFUSED = 8;
inline constexpr int SMTP_NOT_CONNECTED = 9;
inline constexpr int SMTP_FILE_NOT_OPENED = 10;
inline constexpr int SMTP_FILE_NOT_READ = 11;
inline constexpr int SMTP_FILE_NOT_WRITTEN = 12;
inline constexpr int SMTP_NO_SERVER = 15;
inline constexpr int SMTP_NO_SOCKET = 16;
inline constexpr int SMTP_HOST_NOT_FOUND = 17;
inline constexpr int SMTP_BAD_REPLY = 18;
inline constexpr int SMTP_NO_THREAD = 19;
inline constexpr int SMTP_CANCELLED = 20;
inline constexpr int SMTP_LOOKUP_TIMED_OUT = 21;
inline constexpr int SMTP_CONNECT_TIMED_OUT = 22;
inline constexpr int SMTP_NOT_TRUSTED = 23;    // the server can't prove whose it is
inline constexpr int SMTP_NOT_ENCRYPTED = 24;  // which the port asks for
inline constexpr int SMTP_MAY_HAVE_GONE = 25;  // the whole message did, but no answer came
inline constexpr int SMTP_TOO_LARGE = 26;      // for the server, as it says beforehand

// Writes the message into a file as it would be sent, in place of one that is there. 0 or SMTP_….
int SMTP_WriteMessage(const MAILSTORE_BIN* message, const char* file);

// Bytes sent and in all, and the error (SMTP_…) once there is one. Called on the sending thread.
using SMTP_PROGRESS_CALLBACK = void (*)(DWORD sent, DWORD total, int error, void* context);

// Filled in, used for one message, and thrown away. Only Cancel is for other threads.
class SmtpClient {
 public:
  SmtpClient();
  ~SmtpClient();
  SmtpClient(const SmtpClient&) = delete;
  SmtpClient& operator=(const SmtpClient&) = delete;

  void SetServer(const char* server, int port);
  void SetTimeout(DWORD seconds);              // how long the server may be silent
  void SetSenderAddress(const char* address);  // where the server reports failures to
  void SetProgressCallback(SMTP_PROGRESS_CALLBACK callback, void* context);
  // Recipients, texts and attachments; must live until the message is sent. Hidden recipients get
  // the message, and nobody sees them in it.
  void SetMessage(const MAILSTORE_BIN* message);
  void AddHeader(const char* name, const char* value);

  // All recipients get the message, or none.
  int Send();
  // The server's own words when it refused the last message: "452 Mailbox full", and more lines if
  // it says more. One that begins with 4 may pass later, one with 5 won't. Empty when something
  // else failed, or nothing.
  const std::string& GetRefusal() const;
  // Whom the server takes no mail for, if that was why.
  const std::vector<std::string>& GetRefusedRecipients() const;
  // Its other messages would fail like this one: it wasn't reached or has no time for this client.
  bool IsServerUnavailable() const;
  // Ends Send, also one that begins later.
  void Cancel();

 private:
  class Job;
  const std::unique_ptr<Job> job_;
};
