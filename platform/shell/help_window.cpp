#include "platform/shell/help_window.h"

#include "platform/messages/messages.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/windows.h"

namespace platform::shell {
namespace {

constexpr char popupClass[] = "HelpPopup";
constexpr char topicClass[] = "HelpTopic";
constexpr int lineHeight = 16;
constexpr int popupMargin = 8, popupWidth = 300;
constexpr int topicMargin = 14, topicWidth = 460, topicHeight = 420;
constexpr int gap = 7;  // between paragraphs

template <class Window>
Window* dataOf(HWND window) {
  return reinterpret_cast<Window*>(GetWindowLongPtr(window, GWLP_USERDATA));
}

LRESULT commonProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_NCCREATE)
    SetWindowLongPtr(
        window, GWLP_USERDATA,
        reinterpret_cast<LONG_PTR>(reinterpret_cast<const CREATESTRUCT*>(lParam)->lpCreateParams));
  return DefWindowProc(window, message, wParam, lParam);
}

int heightOf(HDC context, const std::string& text, int width) {
  RECT area{0, 0, width, 0};
  DrawText(context, text.c_str(), -1, &area, DT_WORDBREAK | DT_CALCRECT | DT_NOPREFIX);
  return area.bottom;
}

// ---- Popups ------------------------------------------------------------------------------------

struct Popup {
  std::string text;

  void paint(HWND window) const {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    RECT area;
    GetClientRect(window, &area);
    FillRect(context, &area, GetSysColorBrush(COLOR_INFOBK));
    InflateRect(&area, -popupMargin, -popupMargin);
    SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(context, TRANSPARENT);
    SetTextColor(context, GetSysColor(COLOR_INFOTEXT));
    DrawText(context, text.c_str(), -1, &area, DT_WORDBREAK | DT_NOPREFIX);
    EndPaint(window, &paint);
  }
};

LRESULT popupProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_KEYDOWN:
    case WM_KILLFOCUS:
      PostMessage(window, WM_CLOSE, 0, 0);
      return 0;
    case WM_PAINT:
      dataOf<Popup>(window)->paint(window);
      return 0;
    case WM_NCDESTROY:
      delete dataOf<Popup>(window);
      [[fallthrough]];
    default:
      return commonProcedure(window, message, wParam, lParam);
  }
}

// ---- Topics ------------------------------------------------------------------------------------

class TopicWindow {
 public:
  TopicWindow(std::string file, HelpTopic topic) : file_(std::move(file)) {
    take(std::move(topic));
    LOGFONT font{};
    GetObject(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
    LOGFONT title = font, link = font;
    title.lfWeight = FW_BOLD;
    title.lfHeight = title.lfHeight * 4 / 3;
    link.lfUnderline = TRUE;
    titleFont_ = CreateFontIndirect(&title);
    linkFont_ = CreateFontIndirect(&link);
  }
  ~TopicWindow() {
    DeleteObject(titleFont_);
    DeleteObject(linkFont_);
  }
  TopicWindow(const TopicWindow&) = delete;
  TopicWindow& operator=(const TopicWindow&) = delete;

  void show(HWND window, const std::string& file, HelpTopic topic) {
    file_ = file;
    take(std::move(topic));
    SetWindowText(window, caption().c_str());
    scrolled_ = 0;
    focusedLink_ = -1;
    layOut(window);
  }
  std::string caption() const { return topic_.title.empty() ? "Help" : topic_.title + " - Help"; }

  // Each paragraph gets its place in the whole text.
  void layOut(HWND window) {
    RECT area;
    GetClientRect(window, &area);
    const int width = std::max<int>(area.right - 2 * topicMargin, 50);
    const HDC context = GetDC(window);
    lines_.clear();
    int top = topicMargin;
    const auto add = [&](const std::string& text, HFONT font, int link) {
      SelectObject(context, font);
      const int height = heightOf(context, text, width);
      lines_.push_back({text, font, {topicMargin, top, topicMargin + width, top + height}, link});
      top += height + gap;
    };
    add(topic_.title, titleFont_, -1);
    const HFONT usual(GetStockObject(DEFAULT_GUI_FONT));
    for (const std::string& paragraph : topic_.paragraphs) add(paragraph, usual, -1);
    top += gap;
    for (int link = 0; link < linkCount(); ++link)
      add(topic_.links[static_cast<std::size_t>(link)].title, linkFont_, link);
    ReleaseDC(window, context);
    height_ = top + topicMargin - gap;
    scrollTo(window, scrolled_);
  }

  void paint(HWND window) const {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    RECT area;
    GetClientRect(window, &area);
    FillRect(context, &area, GetSysColorBrush(COLOR_WINDOW));
    SetBkMode(context, TRANSPARENT);
    for (const Line& line : lines_) {
      RECT place = line.place;
      OffsetRect(&place, 0, -scrolled_);
      SelectObject(context, line.font);
      SetTextColor(context, GetSysColor(line.link < 0 ? COLOR_WINDOWTEXT : COLOR_HOTLIGHT));
      DrawText(context, line.text.c_str(), -1, &place, DT_WORDBREAK | DT_NOPREFIX);
      if (line.link < 0 || line.link != focusedLink_) continue;
      InflateRect(&place, 2, 1);
      SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
      DrawFocusRect(context, &place);
    }
    EndPaint(window, &paint);
  }

  void scrollTo(HWND window, int position) {
    RECT area;
    GetClientRect(window, &area);
    scrolled_ = std::clamp(position, 0, std::max<int>(0, height_ - area.bottom));
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    info.nMax = height_ - 1;
    info.nPage = static_cast<UINT>(area.bottom);
    info.nPos = scrolled_;
    SetScrollInfo(window, SB_VERT, &info, TRUE);
    InvalidateRect(window, nullptr, TRUE);
  }
  void scrollBy(HWND window, int distance) { scrollTo(window, scrolled_ + distance); }

  void scrollWithBar(HWND window, int command) {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_ALL;
    GetScrollInfo(window, SB_VERT, &info);
    const int page = static_cast<int>(info.nPage) - lineHeight;
    switch (command) {
      case SB_LINEUP:
        return scrollBy(window, -lineHeight);
      case SB_LINEDOWN:
        return scrollBy(window, lineHeight);
      case SB_PAGEUP:
        return scrollBy(window, -page);
      case SB_PAGEDOWN:
        return scrollBy(window, page);
      case SB_TOP:
        return scrollTo(window, 0);
      case SB_BOTTOM:
        return scrollTo(window, height_);
      case SB_THUMBTRACK:
        return scrollTo(window, info.nTrackPos);
    }
  }

  void press(HWND window, WPARAM key) {
    constexpr std::pair<WPARAM, int> scrolling[] = {{VK_UP, SB_LINEUP},    {VK_DOWN, SB_LINEDOWN},
                                                    {VK_PRIOR, SB_PAGEUP}, {VK_NEXT, SB_PAGEDOWN},
                                                    {VK_HOME, SB_TOP},     {VK_END, SB_BOTTOM}};
    for (const auto& [each, command] : scrolling)
      if (key == each) return scrollWithBar(window, command);
    if (key == VK_ESCAPE) PostMessage(window, WM_CLOSE, 0, 0);
    if (key == VK_RETURN) follow(window, focusedLink_);
    if (key == VK_TAB && linkCount()) focusLink(window, GetKeyState(VK_SHIFT) < 0 ? -1 : 1);
  }

  int linkAt(POINT point) const {
    point.y += scrolled_;
    for (const Line& line : lines_)
      if (line.link >= 0 && PtInRect(&line.place, point)) return line.link;
    return -1;
  }
  void follow(HWND window, int link) {
    if (link < 0) return;
    const DWORD number = topic_.links[static_cast<std::size_t>(link)].topic;
    if (auto topic = readHelpTopic(file_, number)) show(window, std::string(file_), *topic);
  }

 private:
  struct Line {
    std::string text;
    HFONT font;
    RECT place;
    int link;  // -1: a text
  };

  int linkCount() const { return static_cast<int>(topic_.links.size()); }

  // From every topic there is a way to the contents.
  void take(HelpTopic topic) {
    topic_ = std::move(topic);
    const auto contents = readHelpTopic(file_, 0);
    if (contents && contents->title != topic_.title) topic_.links.push_back({0, "Contents"});
  }

  void focusLink(HWND window, int step) {
    focusedLink_ = focusedLink_ < 0 && step < 0 ? linkCount() - 1
                                                : (focusedLink_ + step + linkCount()) % linkCount();
    for (const Line& line : lines_)
      if (line.link == focusedLink_) {
        RECT area;
        GetClientRect(window, &area);
        const int lowest =
            static_cast<int>(line.place.bottom) + gap - static_cast<int>(area.bottom);
        scrollTo(window, std::clamp<int>(scrolled_, lowest, std::max<int>(lowest, line.place.top)));
      }
  }

  std::string file_;
  HelpTopic topic_;
  std::vector<Line> lines_;
  HFONT titleFont_;
  HFONT linkFont_;
  int height_ = 0;
  int scrolled_ = 0;
  int focusedLink_ = -1;
};

LRESULT topicProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  TopicWindow* const topic = dataOf<TopicWindow>(window);
  const POINT point{static_cast<SHORT>(LOWORD(lParam)), static_cast<SHORT>(HIWORD(lParam))};
  switch (message) {
    case WM_PAINT:
      topic->paint(window);
      return 0;
    case WM_SIZE:
      topic->layOut(window);
      return 0;
    case WM_VSCROLL:
      topic->scrollWithBar(window, LOWORD(wParam));
      return 0;
    case WM_MOUSEWHEEL:
      topic->scrollBy(window, -static_cast<SHORT>(HIWORD(wParam)) / 120 * 3 * lineHeight);
      return 0;
    case WM_KEYDOWN:
      topic->press(window, wParam);
      return 0;
    case WM_MOUSEMOVE:
      SetCursor(LoadCursor(nullptr, topic->linkAt(point) < 0 ? IDC_ARROW : IDC_HAND));
      return 0;
    case WM_LBUTTONUP:
      topic->follow(window, topic->linkAt(point));
      return 0;
    default:
      return commonProcedure(window, message, wParam, lParam);
  }
}

void registerClasses() {
  static const bool done = [] {
    WNDCLASS kind{};
    kind.hCursor = LoadCursor(nullptr, IDC_ARROW);
    kind.lpfnWndProc = popupProcedure;
    kind.lpszClassName = popupClass;
    RegisterClass(&kind);
    kind.lpfnWndProc = topicProcedure;
    kind.lpszClassName = topicClass;
    RegisterClass(&kind);
    return true;
  }();
  static_cast<void>(done);
}

}  // namespace

void showHelpPopup(HWND owner, const HelpTopic& topic, POINT middle) {
  registerClasses();
  std::string text;
  for (const std::string& paragraph : topic.paragraphs)
    text += (text.empty() ? "" : "\n") + paragraph;
  const HDC screen = GetDC(nullptr);
  SelectObject(screen, GetStockObject(DEFAULT_GUI_FONT));
  const int height = heightOf(screen, text, popupWidth - 2 * popupMargin) + 2 * popupMargin + 2;
  ReleaseDC(nullptr, screen);
  const RECT work = workAreaAt(middle);
  const int x = std::clamp<int>(middle.x - popupWidth / 2, work.left,
                                std::max<int>(work.left, work.right - popupWidth));
  const int y = std::clamp<int>(middle.y, work.top, std::max<int>(work.top, work.bottom - height));
  const HWND window =
      CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST, popupClass, "", WS_POPUP | WS_BORDER, x, y,
                     popupWidth, height, owner, nullptr, nullptr, new Popup{text});
  ShowWindow(window, SW_SHOW);
  SetFocus(window);
}

// It is served by whatever loop its thread runs, and may be open until that thread ends.
void showHelpTopic(const std::string& file, const HelpTopic& topic) {
  static thread_local HWND window;
  static thread_local std::unique_ptr<TopicWindow> shown;
  registerClasses();
  if (IsWindow(window)) {
    shown->show(window, file, topic);
  } else {
    shown = std::make_unique<TopicWindow>(file, topic);
    // At the right, where it covers least of what the person asks about.
    const RECT work = workAreaOf(GetForegroundWindow());
    const int x = std::max<int>(work.left, work.right - topicWidth - topicMargin);
    const int y = std::max<int>(work.top, (work.top + work.bottom - topicHeight) / 2);
    window =
        CreateWindowEx(0, topicClass, shown->caption().c_str(), WS_OVERLAPPEDWINDOW | WS_VSCROLL, x,
                       y, topicWidth, topicHeight, nullptr, nullptr, nullptr, shown.get());
  }
  ShowWindow(window, IsIconic(window) ? SW_RESTORE : SW_SHOW);
  SetForegroundWindow(window);
}

}  // namespace platform::shell
