#include "suite/skinframe/dialogs/text_room.h"

#include "platform/windows/framework/framework.h"
#include "suite/mfcplus/whole_lines.h"
#include "suite/skinframe/dialogs/work_area.h"

// Below 0 only where there is no text at all.
static int missingHeight(CWnd& text, int width) {
  CString content;
  text.GetWindowText(content);
  CRect needed(0, 0, width, 0), place;
  text.GetWindowRect(&place);
  if (content.IsEmpty()) return -place.Height();
  CClientDC dc(&text);
  CFont* const before = dc.SelectObject(text.GetFont());
  dc.DrawText(content, &needed, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
  dc.SelectObject(before);
  return std::max(needed.Height() - place.Height(), 0);
}

void makeRoomForText(CWnd& dialog, int textId) {
  CWnd& text = *dialog.GetDlgItem(textId);
  CRect place, window;
  text.GetWindowRect(&place);
  dialog.GetWindowRect(&window);
  const int room = std::max(workAreaAround(dialog).Height() - window.Height(), 0);
  const int missing = std::min(missingHeight(text, place.Width()), room);
  if (missing == 0) return;
  for (CWnd* child = dialog.GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
    CRect below;
    child->GetWindowRect(&below);
    if (below.top < place.bottom) continue;
    dialog.ScreenToClient(&below);
    below.OffsetRect(0, missing);
    child->MoveWindow(&below);
  }
  constexpr UINT sizeOnly = SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE;
  text.SetWindowPos(nullptr, 0, 0, place.Width(), place.Height() + missing, sizeOnly);
  dialog.SetWindowPos(nullptr, 0, 0, window.Width(), window.Height() + missing, sizeOnly);
}

void makeRoomForEntries(CComboBoxEx& list) {
  constexpr int besideText = 48;  // its picture, the margins and a scroll bar
  const auto entryAt = [&list](int row) {
    CString text;
    list.GetLBText(row, text);
    return text;
  };
  list.SendMessage(CB_SETDROPPEDWIDTH, static_cast<WPARAM>(widestLine(list, entryAt) + besideText));
}
