/*
 * Holds one POP3 conversation in which several commands may be under way at once. ask() puts a
 * command's line into unsent_ and its kind of answer into unanswered_; sendCommands() sends the
 * lines together, and readStatus() and readText() settle the entry at the front. That works only
 * while the queue matches what the server was asked, so every answer has to be read to its end,
 * wanted or not. An answer that breaks off sets isBrokenOff_, after which commands are refused.
 * open() comes first, as it learns what the server can do.
 */
#include "platform/mailstore/transfer/pop3_session.h"

#include <glib.h>

#include <algorithm>
#include <charconv>
#include <memory>

#include "platform/internet/credentials.h"
#include "platform/kernel/letters.h"
#include "platform/mailstore/pop3.h"

namespace platform::mail {
namespace {

constexpr WORD encryptedPort = 995;
// Bounds the bytes of one UIDL or LIST answer, whose entries are all kept in memory.
constexpr std::size_t longestList = 64 * 1024 * 1024;

// The number in front of the text, which loses it.
template <class Number>
bool takeNumber(std::string_view& text, Number& number) {
  // With nothing but spaces the search gives npos, which min() turns into the whole length. From "
  // 12 3400" this takes 12 and leaves " 3400" for the next call; without digits the number keeps
  // its value.
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  text.remove_prefix(static_cast<std::size_t>(end - text.data()));
  return error == std::errc();
}

// The length 3 is given because a view made from the literal alone would end before the zero
// character. A line end within a name or password would end the command early and make the rest a
// command of its own.
bool isOneLine(std::string_view text) {
  return text.find_first_of(std::string_view("\r\n\0", 3)) == std::string_view::npos;
}

}  // namespace

int Pop3Session::open(const std::string& server, WORD port) {
  if (const int result = connect(server, port)) return result;
  if (port == encryptedPort || abilities_.find("\nSTLS") == std::string::npos) return 0;
  // Whoever could forge a certificate here could as well leave the offer out, so none is asked for;
  // but nobody who only listens learns the password.
  if (const int result = command("STLS\r\n")) return result == POP3_REFUSED ? 0 : result;
  const int result = connection_.startTls(server, TcpConnection::Check::Nothing);
  // A cancel must end here, or it would pass for a failed offer and lead to a new connection.
  if (result == WSAECANCELLED) return result;
  // A failed handshake leaves the connection useless, so a new one is made, without STLS this
  // time, as connect() doesn't try it. After a successful one the abilities are read again, since
  // a server may offer others once encrypted.
  return result ? connect(server, port) : readAbilities();  // an offer that fails is none
}

int Pop3Session::connect(const std::string& server, WORD port) {
  HostAddress address = 0;
  if (const int result = connection_.lookUp(server, address)) return result;
  if (const int result = connection_.connect(address, port)) return result;
  if (port == encryptedPort) {
    const int result = connection_.startTls(server, TcpConnection::Check::Peer);
    if (connection_.wasPeerDistrusted()) return POP3_NOT_TRUSTED;
    if (result != 0) return result == WSAECONNABORTED ? POP3_NOT_ENCRYPTED : result;
  }
  // The server speaks first, so the queue gets an entry that no command stands for. The assignment
  // also drops whatever an earlier connection left unanswered.
  unanswered_ = {{Answer::Line}};  // the greeting
  const int result = readStatus();
  return result ? result : readAbilities();
}

int Pop3Session::readAbilities() {
  abilities_.clear();
  const int result = text("CAPA\r\n", [&](std::string_view piece) {
    abilities_ += piece;
    return abilities_.size() < 65536;
  });
  // The line end in front lets the first ability be found like the others, as "\nSTLS", and never
  // in the middle of a word. Upper case, because servers may write the names either way.
  abilities_ = upperCase("\n" + abilities_);
  takesSeveralCommands_ = abilities_.find("\nPIPELINING") != std::string::npos;
  // A server that doesn't know CAPA is no failure: abilities_ is then just a line end and nothing
  // optional is used. textRefused means that the list grew past the limit above.
  return result == POP3_REFUSED ? 0 : result == textRefused ? POP3_BAD_REPLY : result;
}

int Pop3Session::logIn(const std::string& account, const std::string& password) {
  if (!isOneLine(account) || !isOneLine(password)) return POP3_REFUSED;
  int result = POP3_REFUSED;
  // Tries one writing of name and password after the other while the server refuses; success or
  // any other failure ends the loop.
  for (const auto& [user, secret] : writingsOf({account, password})) {
    result = wantsProof() ? proveToKnow(user, secret) : command("USER " + user + "\r\n");
    if (result == 0 && !wantsProof()) result = command("PASS " + secret + "\r\n");
    if (result != POP3_REFUSED) break;
  }
  return result;
}

// Some servers name USER even where they take no password.
bool Pop3Session::wantsProof() const {
  const std::size_t begin = abilities_.find("\nSASL ");
  if (begin == std::string::npos) return false;
  const std::string ways = abilities_.substr(begin, abilities_.find('\n', begin + 1) - begin);
  // "SASL CRAM-MD5" alone gives true; "SASL PLAIN CRAM-MD5" gives false, and USER and PASS are
  // used.
  return ways.find(" CRAM-MD5") != std::string::npos && ways.find(" PLAIN") == std::string::npos &&
         ways.find(" LOGIN") == std::string::npos;
}

// The answer to the server's question can be made only with the password, which stays here.
int Pop3Session::proveToKnow(const std::string& user, const std::string& password) {
  // The server's question begins with "+ ", neither +OK nor -ERR, so readStatus() calls it
  // POP3_BAD_REPLY. Here that is the hoped-for result, and a +OK without a question is the bad
  // reply.
  const int result = command("AUTH CRAM-MD5\r\n");
  if (result != POP3_BAD_REPLY || !reply_.starts_with("+ "))
    return result ? result : POP3_BAD_REPLY;
  using Text = std::unique_ptr<gchar, void (*)(gpointer)>;
  gsize size = 0;
  const std::unique_ptr<guchar, void (*)(gpointer)> question(
      g_base64_decode(reply_.c_str() + 2, &size), g_free);
  // The password is the key and the decoded question the text; the proof comes as 32 hex digits.
  // For the user "ann" the answer has 3 + 1 + 32 = 36 bytes, which become 48 characters of base64.
  const Text proof(
      g_compute_hmac_for_data(G_CHECKSUM_MD5, reinterpret_cast<const guchar*>(password.data()),
                              password.size(), question.get(), size),
      g_free);
  const std::string answer = user + " " + proof.get();
  const Text line(g_base64_encode(reinterpret_cast<const guchar*>(answer.data()), answer.size()),
                  g_free);
  return command(line.get() + std::string("\r\n"));
}

// --- Commands and their answers, which come in the same order ---

void Pop3Session::ask(const std::string& line, Command command) {
  unsent_ += line;
  unanswered_.push_back(command);
}

int Pop3Session::sendCommands() {
  // unsent_ is empty before the result is known, so lines whose sending failed aren't sent a
  // second time.
  return unsent_.empty() ? 0 : connection_.send(std::exchange(unsent_, {}));
}

int Pop3Session::readStatus() {
  // Assumed broken until a whole line has come, so that each early return leaves it set.
  isBrokenOff_ = true;
  const int result = connection_.readLine(reply_);
  if (result == lineTooLong) return POP3_BAD_REPLY;
  if (result != 0) return result;
  isBrokenOff_ = false;
  const bool isDone = reply_.starts_with("+OK");
  const Answer answer = unanswered_.front().answer;
  isWithinText_ = isDone && answer == Answer::Text;
  // A command whose text follows stays at the front until readText() has reached the end of it.
  if (!isWithinText_) unanswered_.pop_front();
  if (!isDone && answer == Answer::Deletion) isAllDeleted_ = false;
  // Comes after the queue is up to date, so that quit() can go on from here when the listener
  // wants to stop.
  if (!onReply_(reply_)) return POP3_CANCELLED;
  return isDone ? 0 : reply_.starts_with("-ERR") ? POP3_REFUSED : POP3_BAD_REPLY;
}

int Pop3Session::readText(const LineConnection::Sink& sink) {
  const int result = connection_.readText(sink);
  // A sink that has had enough breaks the answer off too, as the rest of the text is still to
  // come. The entry then stays in the queue, and quit() can read on from there.
  isBrokenOff_ = result != 0;
  if (result != 0) return result;
  isWithinText_ = false;
  unanswered_.pop_front();
  return 0;
}

// A refusal is an answer too.
int Pop3Session::skipAnswer() {
  // Within a text the status line has been read already, and only the rest of the text is skipped.
  if (!isWithinText_) {
    const int result = readStatus();
    if (isBrokenOff_ || result == POP3_CANCELLED) return result;
  }
  return isWithinText_ ? readText([](std::string_view) { return true; }) : 0;
}

int Pop3Session::command(const std::string& line, Answer answer) {
  if (isBrokenOff_ || isWithinText_) return POP3_BAD_REPLY;
  ask(line, {answer});
  if (const int result = sendCommands()) return result;
  // Answers to earlier commands come first. With three RETR under way, STAT reads through three
  // whole messages and loses them before its own reply.
  while (unanswered_.size() > 1)
    if (const int result = skipAnswer()) return result;
  return readStatus();
}

int Pop3Session::text(const std::string& line, const LineConnection::Sink& sink) {
  const int result = command(line, Answer::Text);
  return result ? result : readText(sink);
}

int Pop3Session::status(int& count, DWORD& size) {
  if (const int result = command("STAT\r\n")) return result;
  // Result 0 means that the reply begins with +OK, so there are three characters to cut. "+OK 2
  // 320" gives a count of 2 and a size of 320.
  std::string_view numbers = std::string_view(reply_).substr(3);
  return takeNumber(numbers, count) && count >= 0 && takeNumber(numbers, size) ? 0 : POP3_BAD_REPLY;
}

int Pop3Session::list(const std::string& name, Numbers& entries) {
  entries.clear();
  std::string waiting;
  std::size_t received = 0;
  const int result = text(name + "\r\n", [&](std::string_view piece) {
    // Pieces needn't end with a line. After "1 120\r\n2 2" the "2 2" waits until "00\r\n" follows,
    // and the entries are 1: "120" and 2: "200".
    waiting += piece;
    received += piece.size();
    std::string_view lines = waiting;
    for (std::size_t end; (end = lines.find('\n')) != std::string_view::npos;) {
      std::string_view entry = lines.substr(0, end);
      lines.remove_prefix(end + 1);
      if (entry.ends_with('\r')) entry.remove_suffix(1);
      int number = 0;
      // Lines that don't begin with a positive number and a space are passed over; they don't
      // spoil the rest of the list.
      if (!takeNumber(entry, number) || number <= 0 || !entry.starts_with(' ')) continue;
      entries[number] = entry.substr(std::min(entry.find_first_not_of(' '), entry.size()));
    }
    waiting.erase(0, waiting.size() - lines.size());
    // The second limit stops a single line that never ends, long before the first would.
    return received < longestList && waiting.size() < 65536;
  });
  return result == textRefused ? POP3_BAD_REPLY : result;
}

// --- Messages ---

// What is on its way when the person cancels has to be waited for, so it isn't much.
int Pop3Session::askAhead(const Message& wanted) {
  constexpr DWORD mostBytesAhead = 32 * 1024;
  constexpr std::size_t mostCommandsAhead = 64;
  const auto askFor = [&](const Message& message) {
    const std::string number = std::to_string(message.number);
    ask(message.lines < 0 ? "RETR " + number + "\r\n"
                          : "TOP " + number + " " + std::to_string(message.lines) + "\r\n",
        {Answer::Text, message});
  };
  DWORD ahead = 0;
  bool isAsked = false;
  for (const Command& command : unanswered_) {
    // Added before the flag is set, so that ahead counts what was asked for after the wanted
    // message but not that message itself.
    if (isAsked) ahead += command.message.size;
    isAsked = isAsked || command.message == wanted;
  }
  // Refills only when at most 16 KB are under way, so that commands go out in groups: with 20,000
  // bytes ahead nothing is sent, with 10,000 the loop below fills up to 32 KB.
  if (isAsked && ahead > mostBytesAhead / 2) return 0;
  if (!isAsked) {
    const auto place = std::ranges::find(announced_, wanted);
    // Drops the wanted message and those before it, which the caller has passed over: from 3, 4, 5
    // with 4 wanted, 5 remains. A message that wasn't announced empties the whole plan.
    announced_.erase(announced_.begin(), place == announced_.end() ? place : std::next(place));
    askFor(wanted);
  }
  // With headers of 500 bytes the count decides: the wanted one and 63 more, 31,500 bytes. A
  // message of 40,000 bytes isn't asked for ahead and holds back those behind it until it is
  // wanted itself.
  while (takesSeveralCommands_ && !announced_.empty() && unanswered_.size() < mostCommandsAhead &&
         ahead + announced_.front().size <= mostBytesAhead) {
    ahead += announced_.front().size;
    askFor(announced_.front());
    announced_.pop_front();
  }
  return sendCommands();
}

int Pop3Session::fetch(const Message& message, const LineConnection::Sink& sink) {
  if (isBrokenOff_ || isWithinText_) return POP3_BAD_REPLY;
  if (const int result = askAhead(message)) return result;
  // askAhead() has made sure that the message is in the queue, so this ends before the queue is
  // empty. Messages in front of it are read and thrown away.
  while (!(unanswered_.front().message == message))
    if (const int result = skipAnswer()) return result;
  const int result = readStatus();
  return result ? result : readText(sink);
}

int Pop3Session::remove(int number) {
  const std::string line = "DELE " + std::to_string(number) + "\r\n";
  // With texts under way, waiting for the reply would mean throwing them away. The line then stays
  // in unsent_ until the next sendCommands(), and a refusal shows only in isAllDeleted_.
  if (isBrokenOff_ || !isInterrupted()) return command(line);
  ask(line, {Answer::Deletion});
  return 0;
}

int Pop3Session::removeAll(std::span<const int> numbers) {
  // 250 numbers go out as 100, 100 and 50, with all replies read between the groups; a server
  // without PIPELINING gets them singly.
  const std::size_t most = takesSeveralCommands_ ? 100 : 1;
  if (isBrokenOff_) return POP3_BAD_REPLY;
  while (!unanswered_.empty())
    if (const int result = skipAnswer()) return result;
  int refusal = 0;
  while (!numbers.empty()) {
    const std::span<const int> next = numbers.first(std::min(numbers.size(), most));
    for (const int number : next) ask("DELE " + std::to_string(number) + "\r\n", {Answer::Line});
    if (const int result = sendCommands()) return result;
    while (!unanswered_.empty()) {
      const int result = readStatus();
      if (result != 0 && result != POP3_REFUSED) return result;
      // A refusal is kept for the end and doesn't stop the loop: the other replies have to be read
      // in any case, and the other messages can still be deleted.
      if (result != 0) refusal = result;
    }
    numbers = numbers.subspan(next.size());
  }
  return refusal;
}

bool Pop3Session::isInterrupted() const {
  return isBrokenOff_ || std::ranges::any_of(unanswered_, [](const Command& command) {
           return command.answer == Answer::Text;
         });
}

int Pop3Session::quit() {
  if (!connection_.isOpen()) return WSAENOTCONN;
  ask("QUIT\r\n", {Answer::Line});
  if (const int result = sendCommands()) return result;
  while (unanswered_.size() > 1) {
    const int result = skipAnswer();
    // Only a broken answer ends the farewell. A refusal, or a listener that wants to stop, doesn't
    // keep it from reaching the reply to QUIT.
    if (isBrokenOff_) return result;
  }
  const int result = readStatus();
  connection_.close();
  // Even when QUIT succeeds, a deletion that was refused along the way is reported here, since
  // remove() returned before the reply came.
  return result ? result : isAllDeleted_ ? 0 : POP3_REFUSED;
}

}  // namespace platform::mail
