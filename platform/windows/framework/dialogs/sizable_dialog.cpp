/*
 * Makes a fixed dialog resizable by putting a window procedure in front of its own. makeSizable
 * records the present size and the place of each control as the minimum, then applies the size
 * kept from last time. From then on the procedure moves and stretches the controls on WM_SIZE,
 * limits shrinking, and stores the size under the dialog's name when the window is destroyed.
 */
#include "platform/windows/framework/dialogs/sizable_dialog.h"

#include <algorithm>
#include <charconv>

#include "platform/windows/controls/front_procedure.h"
#include "platform/windows/framework/dialogs/kept_choices.h"
#include "platform/windows/manager/settings.h"

namespace platform {
namespace {

struct Control {
  Growth growth;
  RECT place;  // in the dialog's smallest size
};

struct Sizable {
  std::string name;
  SIZE smallest{};        // the window
  SIZE smallestInside{};  // its client area
  std::vector<Control> controls;
};

using SizableDialogs = FrontProcedures<Sizable>;

SIZE sizeOf(const RECT& area) { return {area.right - area.left, area.bottom - area.top}; }

// Places are worked out from the recorded ones, not the current ones, so errors don't add up over
// many resizings. If the client area is 100 wider than at first, a control at left 20 with
// movesRight goes to 120, and one with widens gets 100 more width.
void layOut(HWND dialog, const Sizable& sizable) {
  RECT client;
  GetClientRect(dialog, &client);
  // Never below zero, so controls don't move closer together than in the smallest size.
  const int right = std::max(client.right - sizable.smallestInside.cx, 0);
  const int down = std::max(client.bottom - sizable.smallestInside.cy, 0);
  for (const auto& [growth, place] : sizable.controls) {
    const SIZE size = sizeOf(place);
    MoveWindow(GetDlgItem(dialog, growth.id), place.left + (growth.movesRight ? right : 0),
               place.top + (growth.movesDown ? down : 0), size.cx + (growth.widens ? right : 0),
               size.cy + (growth.heightens ? down : 0), TRUE);
  }
}

// As in: 600x420
SIZE sizeIn(const std::string& text, SIZE usual) {
  SIZE size{};
  const char* const end = text.data() + text.size();
  const auto width = std::from_chars(text.data(), end, size.cx);
  // Text without a number, or with nothing after the width, gives the usual size. An empty choice
  // therefore does too.
  if (width.ec != std::errc() || width.ptr == end) return usual;
  return std::from_chars(width.ptr + 1, end, size.cy).ec == std::errc() ? size : usual;
}

LRESULT CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto [usual, sizable] = SizableDialogs::instance().at(dialog, message);
  if (message == WM_GETMINMAXINFO) {
    const LRESULT result = CallWindowProc(usual, dialog, message, wParam, lParam);
    // Written after the dialog's own procedure has run, so that this minimum wins.
    reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {sizable.smallest.cx,
                                                             sizable.smallest.cy};
    return result;
  }
  if (message == WM_SIZE && wParam != SIZE_MINIMIZED) layOut(dialog, sizable);
  // A maximized or minimized window has no size worth restoring, so the one kept before remains.
  if (message == WM_DESTROY && !IsZoomed(dialog) && !IsIconic(dialog)) {
    RECT window;
    GetWindowRect(dialog, &window);
    const SIZE size = sizeOf(window);
    keepChoice(sizable.name, std::to_string(size.cx) + "x" + std::to_string(size.cy));
  }
  return CallWindowProc(usual, dialog, message, wParam, lParam);
}

}  // namespace

void makeSizable(HWND dialog, const std::string& name, SIZE usual, std::vector<Growth> controls) {
  RECT window, client;
  GetWindowRect(dialog, &window);
  GetClientRect(dialog, &client);
  const RECT work = workAreaOf(dialog);
  Sizable sizable{name, sizeOf(window), sizeOf(client), {}};
  for (const Growth& growth : controls) {
    const HWND control = GetDlgItem(dialog, growth.id);
    if (!control) continue;
    RECT place;
    GetWindowRect(control, &place);
    // A RECT is two points, so one call converts both corners from screen to client coordinates.
    MapWindowPoints(nullptr, dialog, reinterpret_cast<POINT*>(&place), 2);
    sizable.controls.push_back({growth, place});
  }
  // Must come before SetWindowPos below, whose WM_SIZE then lays out the controls for the restored
  // size.
  SizableDialogs::instance().put(dialog, procedure, [&](Sizable& data) { data = sizable; });

  // As far as the screen allows. Its place stays, so that it is centred afterwards as other
  // dialogs.
  const SIZE wanted = sizeIn(keptChoice(name), usual), room = sizeOf(work);
  // With a minimum of 400 and room for 1920, a wanted 2500 becomes 1920. Taking the larger bound
  // keeps the range valid when the screen is smaller than the dialog.
  const int width =
      std::clamp(wanted.cx, sizable.smallest.cx, std::max(room.cx, sizable.smallest.cx));
  const int height =
      std::clamp(wanted.cy, sizable.smallest.cy, std::max(room.cy, sizable.smallest.cy));
  SetWindowPos(dialog, {}, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

}  // namespace platform
