// The picture that follows the mouse while something is dragged. The screen shows it.
#include "platform/windows/painting/image_list_object.h"
#include "platform/windows/painting/surface.h"

using namespace platform::painting;

namespace {

// The one drag that can be going on at a time. An empty `list` means that nothing is dragged;
// `lock` guards the other fields.
struct Drag {
  std::mutex lock;
  HIMAGELIST list;
  platform::DragImage image;
  std::function<void(const platform::DragImage&)> changed;
};

// Never deleted, so it can still be used while other static objects are destroyed.
Drag& drag() {
  static auto* state = new Drag;
  return *state;
}

// Changes the drag under the lock but calls the watcher after releasing it, with copies. A watcher
// that calls back into these functions would otherwise block on the same mutex.
template <class Change>
bool update(const Change& change) {
  std::function<void(const platform::DragImage&)> tell;
  platform::DragImage now;
  {
    const std::lock_guard guard(drag().lock);
    if (!drag().list) return false;
    change(drag());
    now = drag().image;
    tell = drag().changed;
  }
  if (tell) tell(now);
  return true;
}

}  // namespace

void platform::watchDragImage(std::function<void(const DragImage&)> changed) {
  const std::lock_guard guard(drag().lock);
  drag().changed = std::move(changed);
}

BOOL ImageList_BeginDrag(HIMAGELIST list, int index, int hotspotX, int hotspotY) {
  // Merged with itself: a list of just this picture.
  const HIMAGELIST own = ImageList_Merge(list, index, list, index, 0, 0);
  if (!own) return FALSE;
  const std::lock_guard guard(drag().lock);
  // A second drag is refused, and the list just made for it must be destroyed. Beginning a drag
  // doesn't call the watcher; the next successful update does.
  if (drag().list) {
    ImageList_Destroy(own);
    return FALSE;
  }
  drag().list = own;
  drag().image.image = toImage(*findImageList(own)->picture(0));
  drag().image.hotspot = {hotspotX, hotspotY};
  return TRUE;
}

void ImageList_EndDrag() {
  update([](Drag& state) {
    // The list is emptied as it is destroyed, so later calls fail until a new drag begins.
    ImageList_Destroy(std::exchange(state.list, {}));
    state.image = {};
  });
}

BOOL ImageList_DragEnter(HWND window, int x, int y) {
  return update([&](Drag& state) {
    state.image.window = window;
    state.image.position = {x, y};
    state.image.shown = true;
  });
}

BOOL ImageList_DragLeave(HWND) {
  return update([](Drag& state) { state.image.shown = false; });
}

BOOL ImageList_DragMove(int x, int y) {
  return update([&](Drag& state) { state.image.position = {x, y}; });
}

BOOL ImageList_DragShowNolock(BOOL show) {
  return update([&](Drag& state) { state.image.shown = show != FALSE; });
}
