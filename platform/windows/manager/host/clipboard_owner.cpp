/*
 * Finds out whether the holder of the clipboard responds, by asking it for its list of formats
 * over a separate X connection. The first answers() sends the question and waits briefly; later
 * calls only look whether the reply has come since. Once there is a reply, the connection is
 * closed and the result stays true.
 */
#include "platform/windows/manager/host/clipboard_owner.h"

#include <poll.h>
#include <xcb/xcb.h>

#include <chrono>
#include <string_view>

#include "platform/windows/manager/host/host_events.h"

namespace platform {

namespace {

// Spent only by the first answers(); later calls pass 0 to hears() and do not wait.
constexpr int patience = 1000;  // milliseconds

xcb_atom_t atomOf(xcb_connection_t* connection, std::string_view name) {
  const auto request =
      xcb_intern_atom(connection, 0, static_cast<std::uint16_t>(name.size()), name.data());
  const auto atom = owned(xcb_intern_atom_reply(connection, request, nullptr));
  return atom ? atom->atom : xcb_atom_t{};
}

}  // namespace

bool ClipboardOwner::answers() {
  if (hasAnswered_) return true;
  const bool isFirst = !question_;
  if (isFirst) ask();
  hasAnswered_ = hears(isFirst ? patience : 0);
  if (hasAnswered_) question_.reset();
  return hasAnswered_;
}

// For what it could give. Where nobody holds the clipboard, the server answers.
void ClipboardOwner::ask() {
  question_ = {xcb_connect(nullptr, nullptr), &xcb_disconnect};
  xcb_connection_t* const connection = question_.get();
  if (xcb_connection_has_error(connection)) return;
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
  const xcb_window_t window = xcb_generate_id(connection);
  // Never shown: a selection reply needs a window to be addressed to.
  xcb_create_window(connection, 0, window, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                    XCB_COPY_FROM_PARENT, 0, nullptr);
  const xcb_atom_t targets = atomOf(connection, "TARGETS");
  xcb_convert_selection(connection, window, atomOf(connection, "CLIPBOARD"), targets, targets,
                        XCB_CURRENT_TIME);
  // hears() only reads, so without this the question could stay in the output buffer.
  xcb_flush(connection);
}

// Without a connection there is nothing to wait for.
bool ClipboardOwner::hears(int milliseconds) {
  using Clock = std::chrono::steady_clock;
  const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
  xcb_connection_t* const connection = question_.get();
  for (;;) {
    // Events already in the library's queue would not wake poll(), so they are taken first. A
    // refusal is a SelectionNotify as well and counts as an answer. The mask removes the mark of a
    // sent event: 159 becomes 31.
    while (const auto event = owned(xcb_poll_for_event(connection)))
      if ((event->response_type & 0x7F) == XCB_SELECTION_NOTIFY) return true;
    if (xcb_connection_has_error(connection)) return true;
    // Rounded up, so that 0.4 ms left still waits 1 ms instead of giving up early.
    const auto rest = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
    if (rest <= 0) return false;
    pollfd answer{xcb_get_file_descriptor(connection), POLLIN, 0};
    ::poll(&answer, 1, static_cast<int>(rest));
  }
}

}  // namespace platform
