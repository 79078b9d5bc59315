#include "suite/mfcplus/window_state.h"

#include "suite/basekit/basekit.h"

namespace {

constexpr char positionsSection[] = "Positions";
constexpr char positionFormat[] = "%d,%d,%d,%d,%d,%d,%d";

CRect workArea() {
  CRect area;
  SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0);
  return area;
}

CSize defaultSizeIn(const CRect& area) {
  if (area.Width() <= 640) return {600, 440};
  if (area.Width() <= 800) return {760, 560};
  return {area.Width() * 95 / 100, area.Height() * 95 / 100};
}

// The screen may be smaller than the last time: what lies beyond its lower or right edge moves in,
// as far as there is room, and what remains is cut off.
void fitInto(CRect& rect, const CRect& screen) {
  const CSize beyond(std::max(0, rect.right - screen.right),
                     std::max(0, rect.bottom - screen.bottom));
  rect.left = std::min(rect.left, std::max(screen.left, rect.left - beyond.cx));
  rect.top = std::min(rect.top, std::max(screen.top, rect.top - beyond.cy));
  rect.right -= beyond.cx;
  rect.bottom -= beyond.cy;
}

CRect defaultPlace(CWnd* reference) {
  const CRect screen = workArea();
  CRect area = screen;
  if (reference) reference->GetWindowRect(&area);
  const CSize wanted = defaultSizeIn(area);
  const CSize size(std::min(wanted.cx, screen.Width()), std::min(wanted.cy, screen.Height()));
  const CPoint corner(area.left + (area.Width() - size.cx) / 2,
                      area.top + (area.Height() - size.cy) / 2);
  return {corner, size};
}

// --- Document windows one behind the other ---

constexpr int cascadeStep = 10;
constexpr SIZE smallestChild = {400, 300};
constexpr SIZE largestChild = {680, 850};

// Where the children's corners are, or will be once they are restored.
std::vector<CPoint> cornersOfChildren(HWND client) {
  std::vector<CPoint> corners;
  for (HWND child = GetWindow(client, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
    WINDOWPLACEMENT placement{};
    placement.length = sizeof placement;
    if (!GetWindowPlacement(child, &placement)) continue;
    corners.emplace_back(placement.rcNormalPosition.left, placement.rcNormalPosition.top);
  }
  return corners;
}

// The first place with the fewest children: a free one as long as there is one, then a new row
// over the first.
int nextPlace(const CSize& area, const std::vector<CPoint>& corners) {
  const int across = (area.cx - smallestChild.cx) / cascadeStep;
  const int down = (area.cy - smallestChild.cy) / cascadeStep;
  std::vector<int> taken(static_cast<std::size_t>(std::max(0, std::min(across, down)) + 1));
  for (std::size_t place = 0; place < taken.size(); ++place) {
    const int offset = static_cast<int>(place) * cascadeStep;
    taken[place] =
        static_cast<int>(std::count(corners.begin(), corners.end(), CPoint(offset, offset)));
  }
  return static_cast<int>(std::min_element(taken.begin(), taken.end()) - taken.begin());
}

}  // namespace

BOOL CWindowState::GetWindowPosition(const char* name, CWnd* reference) {
  return GetWindowPosition(name, m_rectWindow, m_bMaximized, m_bMinimized, m_dwStyle, reference);
}

void CWindowState::SaveWindowPosition(const char* name) {
  SaveWindowPosition(name, m_rectWindow, m_bMaximized, m_bMinimized, m_dwStyle);
}

BOOL CWindowState::GetWindowPosition(const char* name, CRect& rect, int& maximized, int& minimized,
                                     DWORD& style, CWnd* reference) {
  const CString stored = CProfileReg().GetProfileString(positionsSection, name, "");
  int left, top, right, bottom, wasMaximized, wasMinimized, storedStyle;
  const int found = std::sscanf(stored, positionFormat, &left, &top, &right, &bottom, &wasMaximized,
                                &wasMinimized, &storedStyle);
  const CRect screen = workArea();
  constexpr int margin = 20;  // what must show of the window
  if (found == 7 && left < screen.Width() - margin && top < screen.Height() - margin) {
    rect = CRect(left, top, right, bottom);
    fitInto(rect, screen);
    maximized = wasMaximized;
    minimized = wasMinimized;
    style = static_cast<DWORD>(storedStyle);
    return TRUE;
  }
  rect = defaultPlace(reference);
  maximized = minimized = 0;
  return FALSE;
}

void CWindowState::SaveWindowPosition(const char* name, CRect& rect, int maximized, int minimized,
                                      DWORD style) {
  CString text;
  text.Format(positionFormat, rect.left, rect.top, rect.right, rect.bottom, maximized, minimized,
              static_cast<int>(style));
  CProfileReg().WriteProfileString(positionsSection, name, text);
}

BOOL CWindowState::GetNextMDIChildDefaultRect(CRect& rect) {
  const CWnd* const main = AfxGetMainWnd();
  if (!main || !main->IsKindOf(RUNTIME_CLASS(CMDIFrameWnd))) return FALSE;
  const HWND client = static_cast<const CMDIFrameWnd*>(main)->m_hWndMDIClient;
  if (!client) return FALSE;
  CRect area;
  ::GetClientRect(client, &area);
  const int offset = cascadeStep * nextPlace(area.Size(), cornersOfChildren(client));
  const auto length = [&](int whole, int smallest, int largest) {
    return std::clamp(whole - offset, smallest, largest);
  };
  rect = CRect(CPoint(offset, offset),
               CSize(length(area.Width(), smallestChild.cx, largestChild.cx),
                     length(area.Height(), smallestChild.cy, largestChild.cy)));
  return TRUE;
}
