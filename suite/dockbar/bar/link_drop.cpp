#include "suite/dockbar/bar/link_drop.h"

#include <optional>

#include "suite/dockbar/bar/bar_button.h"
#include "suite/dockbar/bar/bar_window.h"
#include "suite/dockbar/bar/subfolder_window.h"
#include "suite/dockbar/resource.h"

namespace {

struct Target {
  CABarLinkFolder* folder = nullptr;
  int position = -1;  // the end
};

bool covers(const CWnd& window, CPoint screen) {
  CRect place;
  window.GetWindowRect(&place);
  return window.IsWindowVisible() && place.PtInRect(screen);
}

// -1: not above a button.
int buttonAt(const CWndBtnHolder& holder, CPoint screen) {
  for (int i = 0; i < holder.GetButtonCount(); ++i)
    if (covers(*holder.GetButton(i), screen)) return i;
  return -1;
}

std::optional<Target> targetOnBar(const CABarWndRoot& bar, const CABarLink& dragged,
                                  CPoint screen) {
  if (!covers(bar, screen)) return std::nullopt;
  const int position = buttonAt(bar, screen);
  CABarLink* const there = bar.GetLink(position);
  if (!there) return Target{bar.GetFolder(), -1};
  if (there->IsFolder() && !dragged.IsFolder())
    return Target{static_cast<CABarLinkFolder*>(there), -1};
  const bool toEnd = dragged.IsFolder() && !there->IsFolder();
  return Target{bar.GetFolder(), toEnd ? -1 : position};
}

std::optional<Target> targetAt(const CABarWndRoot& bar, const CABarLink& dragged, CPoint screen) {
  const CABarWndSubfolder& open = bar.GetSubfolder();
  if (!covers(open, screen)) return targetOnBar(bar, dragged, screen);
  if (dragged.IsFolder()) return std::nullopt;
  return Target{open.GetFolder(), buttonAt(open, screen)};
}

}  // namespace

void dropLink(CWndBtnHolder& source, int position, CPoint screen) {
  CABarWndRoot& bar = source.GetBar();
  const CABarLink* const link = source.GetLink(position);
  const auto target = link ? targetAt(bar, *link, screen) : std::nullopt;
  if (!target) return;
  CABarLinkFolder& from = *source.GetFolder();
  if (target->folder == &from) {
    const int end = link->IsFolder() ? from.CountFolders() : from.Count();
    source.MoveButton(position, target->position < 0 ? end - 1 : target->position);
    return;
  }
  if (!target->folder->HasRoom(*link)) {
    bar.ShowMessage(CString(MAKEINTRESOURCE(IDS_FOLDER_FULL)));
    return;
  }
  target->folder->Add(from.Take(position), target->position);
  bar.ResizeAll();
  bar.SaveTree();
}
