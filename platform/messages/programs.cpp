#include "platform/messages/programs.h"

#include "platform/desktop/server/window_table.h"
#include "platform/desktop/wire.h"
#include "platform/kernel/processes/threads.h"
#include "platform/messages/geometry.h"
#include "platform/messages/queue.h"

namespace platform {
namespace {

using namespace std::chrono_literals;

// Questions that the other program's reading thread answers at once.
constexpr auto patience = 2s;
constexpr std::size_t longestText = 1 << 20;

enum class Request : std::uint8_t { send = 1, post, postThread, describe, isHung, command };

// What carries no pointer and harms nobody. For the second group lParam is no number, and
// doesn't cross.
constexpr UINT harmless[] = {WM_NULL,    WM_SETTEXT,    WM_GETTEXT,         WM_GETTEXTLENGTH,
                             WM_CLOSE,   WM_QUIT,       WM_QUERYENDSESSION, WM_ENDSESSION,
                             WM_COMMAND, WM_SYSCOMMAND, WM_PALETTECHANGED,  WM_DISPLAYCHANGE};
constexpr UINT withoutPointer[] = {WM_SETTINGCHANGE, WM_POWERBROADCAST, WM_SYSCOLORCHANGE,
                                   WM_FONTCHANGE, WM_TIMECHANGE};
constexpr UINT firstRegistered = 0xC000;

bool contains(std::span<const UINT> list, UINT message) {
  return std::find(list.begin(), list.end(), message) != list.end();
}

// The facts as they travel; the layout is the same in all programs of one installation.
static_assert(std::is_trivially_copyable_v<WindowFacts>);
template <class Record>
std::string_view bytesOf(const Record& record) {
  return {reinterpret_cast<const char*>(&record), sizeof record};
}
template <class Record>
bool readRecord(WireReader& reader, Record& record) {
  const auto bytes = reader.getText();
  if (bytes.size() != sizeof record) return false;
  std::memcpy(&record, bytes.data(), sizeof record);
  return true;
}

class Programs {
 public:
  static Programs& instance() {
    static Programs& programs = *new Programs;
    return programs;
  }

  // 0: nobody, or this program itself.
  ProgramNumber ownerOf(HWND window);
  DWORD takeHandleBlock();
  void accept(UINT message);
  CallResult ask(ProgramNumber program, const WireWriter& request) {
    return channel_.call(program, Service::messages, request.bytes(), patience);
  }
  CallResult askDesktop(const WireWriter& request) {
    return channel_.call(desktopProgram, Service::windows, request.bytes());
  }
  template <class Number>
  Number askNumber(const WireWriter& request) {
    return WireReader(askDesktop(request).data).get<Number>();
  }
  void tellDesktop(const WireWriter& notice) {
    channel_.notify(desktopProgram, Service::windows, notice.bytes());
  }
  Channel& channel() { return channel_; }
  UINT registeredNumber(const std::string& name);

 private:
  Programs();
  void enterNextDesktop();
  bool isAllowed(UINT message);
  void serve(std::string_view request, Answer answer);
  void serveSend(WireReader& reader, const Answer& answer);
  void serveCommand(WireReader& reader, const Answer& answer);
  void serveDescription(const WindowPointer& window, const Answer& answer);

  Channel& channel_ = Channel::instance();
  std::mutex lock_;
  std::map<DWORD, ProgramNumber> owners_;  // of handle blocks
  std::map<std::string, UINT> names_;
  std::set<UINT> accepted_;
};

Programs::Programs() {
  channel_.serve(Service::messages, [this](ProgramNumber, std::string_view request, Answer answer) {
    serve(request, std::move(answer));
  });
  channel_.onProgramGone([this](ProgramNumber program) {
    std::lock_guard guard(lock_);
    // With the desktop itself (0) all numbers are void.
    std::erase_if(owners_, [program](const auto& entry) {
      return entry.second != 0 && (program == 0 || entry.second == program);
    });
  });
  channel_.onNextDesktop([this] { enterNextDesktop(); });
}

void Programs::enterNextDesktop() {
  std::vector<DWORD> blocks;
  {
    std::lock_guard guard(lock_);
    for (const auto& [block, owner] : owners_)
      if (owner == 0) blocks.push_back(block);
  }
  for (const DWORD block : blocks)
    askDesktop(WireWriter().put(WindowRequest::keepBlock).put(block * handleBlockSize));
  for (const auto& queue : ThreadQueue::all()) publishThread(queue->threadId(), true);
  const auto windows = topLevelWindows();
  for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
    publishWindow(**window, true);
    std::lock_guard guard(windowLock());
    if ((*window)->destroyed) withdrawWindow(**window);
  }
}

DWORD Programs::takeHandleBlock() {
  const auto first = askNumber<DWORD>(WireWriter().put(WindowRequest::handleBlock));
  std::lock_guard guard(lock_);
  if (first != 0) owners_[first / handleBlockSize] = 0;
  return first;
}

ProgramNumber Programs::ownerOf(HWND window) {
  const DWORD block = window.number() / handleBlockSize;
  if (window.number() <= 0x1FFFF || (window.number() >> 31) != 0) return 0;
  {
    std::lock_guard guard(lock_);
    const auto found = owners_.find(block);
    if (found != owners_.end()) return found->second;
  }
  const auto owner =
      askNumber<ProgramNumber>(WireWriter().put(WindowRequest::ownerOfHandle).put(window.number()));
  if (owner == 0) return 0;
  const ProgramNumber other = owner == channel_.ownNumber() ? 0 : owner;
  std::lock_guard guard(lock_);
  return owners_[block] = other;
}

UINT Programs::registeredNumber(const std::string& name) {
  {
    std::lock_guard guard(lock_);
    const auto found = names_.find(name);
    if (found != names_.end()) return found->second;
  }
  const auto number = askNumber<UINT>(WireWriter().put(WindowRequest::messageNumber).put(name));
  if (number == 0) return 0;
  std::lock_guard guard(lock_);
  return names_[name] = number;
}

void Programs::accept(UINT message) {
  std::lock_guard guard(lock_);
  accepted_.insert(message);
}

bool Programs::isAllowed(UINT message) {
  if (message >= firstRegistered || contains(harmless, message) ||
      contains(withoutPointer, message))
    return true;
  std::lock_guard guard(lock_);
  return accepted_.contains(message);
}

WireWriter packResult(const MessageResult& result) {
  WireWriter answer;
  answer.put(result.end).put<std::int64_t>(result.value).put(result.byDefault).put(result.text);
  return answer;
}

SentMessage readMessage(WireReader& reader) {
  SentMessage message;
  message.window = HWND(reader.get<DWORD>());
  message.message = reader.get<UINT>();
  message.wParam = static_cast<WPARAM>(reader.get<std::uint64_t>());
  message.lParam = static_cast<LPARAM>(reader.get<std::int64_t>());
  if (contains(withoutPointer, message.message)) message.lParam = 0;
  message.fromOtherProgram = true;
  return message;
}

WireWriter packMessage(Request request, const SentMessage& message) {
  WireWriter writer;
  writer.put(request)
      .put(message.window.number())
      .put(message.message)
      .put<std::uint64_t>(message.wParam)
      .put<std::int64_t>(message.lParam);
  return writer;
}

// Runs on the reading thread: everything that takes time goes to the thread of the window.
void Programs::serve(std::string_view request, Answer answer) {
  WireReader reader(request);
  switch (reader.get<Request>()) {
    case Request::send:
      serveSend(reader, answer);
      break;
    case Request::command:
      serveCommand(reader, answer);
      break;
    // The answer goes first: the message may be the one that ends this program.
    case Request::post: {
      const SentMessage message = readMessage(reader);
      const WindowPointer window = findWindow(message.window);
      const bool allowed = reader.ok() && isAllowed(message.message) &&
                           message.message != WM_SETTEXT && message.message != WM_GETTEXT;
      answer(WireWriter()
                 .put(!allowed  ? ERROR_ACCESS_DENIED
                      : !window ? ERROR_INVALID_WINDOW_HANDLE
                                : ERROR_SUCCESS)
                 .take());
      if (allowed && window)
        window->queue->post(
            {message.window, message.message, message.wParam, message.lParam, 0, {}});
      break;
    }
    case Request::postThread: {
      const SentMessage message = readMessage(reader);  // the thread stands in the window's place
      const auto queue = ThreadQueue::find(message.window.number());
      const bool allowed = reader.ok() && queue && isAllowed(message.message);
      answer(WireWriter().put(allowed ? ERROR_SUCCESS : ERROR_INVALID_THREAD_ID).take());
      if (allowed) queue->post({{}, message.message, message.wParam, message.lParam, 0, {}});
      break;
    }
    case Request::describe:
      if (const WindowPointer window = findWindow(HWND(reader.get<DWORD>())))
        serveDescription(window, answer);
      break;
    case Request::isHung: {
      const WindowPointer window = findWindow(HWND(reader.get<DWORD>()));
      answer(WireWriter().put(window && window->queue->isHung()).take());
      break;
    }
  }
}

// Whoever holds the windows may itself wait for this reading thread.
void Programs::serveDescription(const WindowPointer& window, const Answer& answer) {
  const auto answerNow = [window, answer] {
    const WindowFacts facts = platform::describe(*window);
    answer(
        WireWriter().put(bytesOf(facts)).put(window->windowClass->name).put(window->text).take());
  };
  if (std::unique_lock guard(windowLock(), std::try_to_lock); guard) {
    answerNow();
    return;
  }
  std::thread([answerNow] {
    std::lock_guard guard(windowLock());
    answerNow();
  }).detach();
}

void Programs::serveSend(WireReader& reader, const Answer& answer) {
  SentMessage message = readMessage(reader);
  const auto text = std::make_shared<std::string>(reader.getText());
  if (!reader.ok() || !isAllowed(message.message)) {
    answer(packResult({MessageResult::End::refused, 0, false, {}}).take());
    return;
  }
  if (message.message == WM_GETTEXT) {
    message.wParam = std::min<WPARAM>(message.wParam, longestText);
    text->assign(message.wParam + 1, '\0');
  }
  if (message.message == WM_GETTEXT || message.message == WM_SETTEXT)
    message.lParam = reinterpret_cast<LPARAM>(text->data());
  if (!findWindow(message.window)) {
    answer(packResult({}).take());
    return;
  }
  sendWithoutWaiting(message, [answer, text, number = message.message](MessageResult result) {
    if (number == WM_GETTEXT) result.text = text->c_str();
    answer(packResult(result).take());
  });
}

void Programs::serveCommand(WireReader& reader, const Answer& answer) {
  const WindowPointer window = findWindow(HWND(reader.get<DWORD>()));
  CommandData data;
  if (!readRecord(reader, data) || !window) return;
  window->queue->run([window, data, answer] {
    LONG result = FALSE;
    switch (data.command) {
      case WindowCommand::show:
        result = showWindow(window, static_cast<int>(data.number));
        break;
      case WindowCommand::enable:
        result = EnableWindow(window->handle, static_cast<BOOL>(data.number));
        break;
      case WindowCommand::place:
        result = placeWindow(window, {window->handle, data.after, data.x, data.y, data.width,
                                      data.height, data.number});
        break;
      case WindowCommand::activate:
        if (windowSystem()) windowSystem()->activate(window);
        result = TRUE;
        break;
    }
    answer(WireWriter().put(result).take());
  });
}

}  // namespace

static_assert(handleBlockSize == windowHandleBlock);

DWORD newHandleBlock() {
  if (const DWORD first = Programs::instance().takeHandleBlock()) return first;
  // Without a desktop program the windows are known here alone.
  static std::atomic<DWORD> lonely = 0x40000000;
  return lonely += handleBlockSize;
}

std::optional<ForeignWindow> askAboutWindow(HWND window) {
  Programs& programs = Programs::instance();
  const ProgramNumber owner = programs.ownerOf(window);
  if (owner == 0) return {};
  const auto result = programs.ask(owner, WireWriter().put(Request::describe).put(window.number()));
  if (!result) return {};
  WireReader reader(result.data);
  ForeignWindow foreign;
  if (!readRecord(reader, foreign.facts)) return {};
  foreign.className = reader.getText();
  foreign.text = reader.getText();
  return foreign;
}

std::vector<ListedWindow> listWindows() {
  const auto result = Programs::instance().askDesktop(WireWriter().put(WindowRequest::list));
  std::vector<ListedWindow> windows;
  if (!result) {
    std::lock_guard guard(windowLock());
    for (const WindowPointer& window : topLevelWindows())
      windows.push_back({window->handle, 0, window->windowClass->name, window->text});
    return windows;
  }
  WireReader reader(result.data);
  while (reader.ok() && !reader.atEnd()) {
    ListedWindow window;
    window.handle = HWND(reader.get<DWORD>());
    window.program = reader.get<ProgramNumber>();
    window.className = reader.getText();
    window.text = reader.getText();
    if (reader.ok()) windows.push_back(std::move(window));
  }
  return windows;
}

void publishWindow(const Window& window, bool isNew) {
  WireWriter request;
  {
    std::lock_guard guard(windowLock());
    request.put(isNew ? WindowRequest::add : WindowRequest::changeText).put(window.handle.number());
    if (isNew) request.put(window.windowClass->name);
    request.put(window.text);
  }
  Programs::instance().tellDesktop(request);
}

namespace {

const Window* rootOwner(const Window* window) {
  while (window->owner) window = window->owner.get();
  return window;
}

}  // namespace

// Owners and owned windows move together.
void publishOrder(const Window& window) {
  std::vector<WireWriter> notices;
  {
    std::lock_guard guard(windowLock());
    HWND above;
    for (const WindowPointer& each : siblingsOf(window)) {
      if (rootOwner(each.get()) == rootOwner(&window))
        notices.push_back(WireWriter()
                              .put(WindowRequest::moveAfter)
                              .put(each->handle.number())
                              .put(above.number()));
      above = each->handle;
    }
  }
  for (const WireWriter& notice : notices) Programs::instance().tellDesktop(notice);
}

void withdrawWindow(const Window& window) {
  Programs::instance().tellDesktop(
      WireWriter().put(WindowRequest::remove).put(window.handle.number()));
}

void publishThread(DWORD thread, bool begins) {
  // Known before anybody can be told the thread's number.
  if (begins)
    Programs::instance().askDesktop(WireWriter().put(WindowRequest::addThread).put(thread));
  else
    Programs::instance().tellDesktop(WireWriter().put(WindowRequest::removeThread).put(thread));
}

void sendToProgram(const SentMessage& message, std::function<void(const MessageResult&)> answered) {
  Programs& programs = Programs::instance();
  const ProgramNumber owner = programs.ownerOf(message.window);
  if (owner == 0) {
    answered({});
    return;
  }
  WireWriter request = packMessage(Request::send, message);
  const auto text = message.message == WM_SETTEXT ? reinterpret_cast<LPCSTR>(message.lParam) : "";
  request.put(std::string_view(text ? text : ""));
  programs.channel().callAsync(owner, Service::messages, request.bytes(),
                               [answered = std::move(answered)](const CallResult& answer) {
                                 WireReader reader(answer.data);
                                 MessageResult result;
                                 if (answer) {
                                   result.end = reader.get<MessageResult::End>();
                                   result.value = static_cast<LRESULT>(reader.get<std::int64_t>());
                                   result.byDefault = reader.get<bool>();
                                   result.text = reader.getText();
                                 }
                                 answered(reader.ok() ? result : MessageResult());
                               });
}

namespace {

// A program that hangs finds the message when it goes on.
bool wasPosted(const CallResult& result, DWORD otherwise) {
  const DWORD error = result                                ? WireReader(result.data).get<DWORD>()
                      : result.error == CallError::timedOut ? ERROR_SUCCESS
                                                            : otherwise;
  if (error != ERROR_SUCCESS) SetLastError(error);
  return error == ERROR_SUCCESS;
}

}  // namespace

bool postToProgram(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  Programs& programs = Programs::instance();
  const ProgramNumber owner = programs.ownerOf(window);
  const CallResult gone{CallError::noSuchProgram, {}};
  return wasPosted(
      owner ? programs.ask(owner, packMessage(Request::post, {window, message, wParam, lParam}))
            : gone,
      ERROR_INVALID_WINDOW_HANDLE);
}

void postNotice(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  Programs& programs = Programs::instance();
  if (const ProgramNumber owner = programs.ownerOf(window))
    programs.channel().notify(
        owner, Service::messages,
        packMessage(Request::post, {window, message, wParam, lParam}).bytes());
}

bool postToForeignThread(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam) {
  Programs& programs = Programs::instance();
  const auto owner =
      programs.askNumber<ProgramNumber>(WireWriter().put(WindowRequest::ownerOfThread).put(thread));
  const CallResult gone{CallError::noSuchProgram, {}};
  return wasPosted(owner ? programs.ask(owner, packMessage(Request::postThread,
                                                           {HWND(thread), message, wParam, lParam}))
                         : gone,
                   ERROR_INVALID_THREAD_ID);
}

// A program that doesn't even answer this question is hung as well.
bool isForeignHung(HWND window) {
  Programs& programs = Programs::instance();
  const ProgramNumber owner = programs.ownerOf(window);
  if (owner == 0) return false;
  const auto result = programs.ask(owner, WireWriter().put(Request::isHung).put(window.number()));
  return result ? WireReader(result.data).get<bool>() : result.error == CallError::timedOut;
}

std::optional<LONG> commandWindow(HWND window, const CommandData& data) {
  Programs& programs = Programs::instance();
  const ProgramNumber owner = programs.ownerOf(window);
  if (owner == 0) {
    SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return {};
  }
  if (!mayWaitForOthers()) return {};
  struct Awaited {
    std::atomic<bool> done = false;
    CallResult result;
  };
  const auto awaited = std::make_shared<Awaited>();
  programs.channel().callAsync(
      owner, Service::messages,
      WireWriter().put(Request::command).put(window.number()).put(bytesOf(data)).bytes(),
      [awaited, queue = ThreadQueue::current()](CallResult result) {
        awaited->result = std::move(result);
        awaited->done = true;
        queue->wake();
      });
  constexpr DWORD hungCheck = 250;
  while (!serveUntil([&awaited] { return awaited->done.load(); }, hungCheck))
    if (IsHungAppWindow(window)) {
      SetLastError(ERROR_TIMEOUT);
      return {};
    }
  if (awaited->result) return WireReader(awaited->result.data).get<LONG>();
  SetLastError(ERROR_INVALID_WINDOW_HANDLE);
  return {};
}

bool activateForeign(HWND window) {
  return commandWindow(window, {WindowCommand::activate, {}, 0, 0, 0, 0, 0}).has_value();
}

void acceptFromPrograms(UINT message) { Programs::instance().accept(message); }

}  // namespace platform

UINT RegisterWindowMessage(LPCSTR name) {
  if (!name || !*name) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return 0;
  }
  return platform::Programs::instance().registeredNumber(name);
}
