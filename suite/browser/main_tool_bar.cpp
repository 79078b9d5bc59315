/*
 * Gathers buttons and their pictures from the components and the program's own resources, then
 * builds one tool bar from them. Create comes first: it passes each source through Add, which
 * copies the pictures into six image lists and appends the buttons to m_buttons, and then makes
 * the window and fills it from that vector. A button's place in m_buttons is also its image number
 * in each list, so SetLook can swap lists without touching the buttons.
 */
#include "suite/browser/main_tool_bar.h"

#include "suite/browser/document_components.h"
#include "suite/browser/resource.h"
#include "suite/skinframe/shared_strings.h"

namespace {

constexpr COLORREF maskColor = RGB(255, 0, 255);
const CSize usualLargeButton(34, 24), usualSmallButton(34, 16);
constexpr UINT toolBarId = 59393;

// Values up to 0xFFFF are numbers of string resources; a larger one is taken as a pointer to the
// text itself. A number that can't be loaded gives an empty text.
CString textOf(UINT_PTR text) {
  if (text > 0xFFFF) return reinterpret_cast<LPCSTR>(text);
  CString loaded;
  loaded.LoadString(static_cast<UINT>(text));
  return loaded;
}

// Adds one cell of a strip. What the strip lacks stays empty.
void addImage(CImageList& images, CSize size, CBitmap& strip, int cell) {
  CDC source, target;
  source.CreateCompatibleDC(nullptr);
  target.CreateCompatibleDC(nullptr);
  CBitmap image;
  CWindowDC screen(nullptr);
  // Made for the screen, as a new memory DC holds a monochrome bitmap and would yield one without
  // colours.
  image.CreateCompatibleBitmap(&screen, size.cx, size.cy);
  CBitmap* const sourceBefore = source.SelectObject(&strip);
  CBitmap* const targetBefore = target.SelectObject(&image);
  // The mask colour goes on first, so pixels that the copy doesn't reach come out transparent.
  // Cell 4 of a strip with 34-pixel cells starts at x = 136.
  target.FillSolidRect(0, 0, size.cx, size.cy, maskColor);
  target.BitBlt(0, 0, size.cx, size.cy, &source, cell * size.cx, 0, SRCCOPY);
  // Both must leave their DCs here: an image list can't take a selected bitmap, and the next call
  // selects the strip again.
  source.SelectObject(sourceBefore);
  target.SelectObject(targetBefore);
  images.Add(&image, maskColor);
}

}  // namespace

bool CMainToolBar::Create(CFrameWnd* frame, const CDocumentComponents& components, BOOL hasChat) {
  AddComponents(components);
  AddOwnButtons(hasChat);
  if (!CreateEx(frame, TBSTYLE_FLAT | CCS_NODIVIDER,
                WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_TOOLTIPS | CBRS_FLYBY,
                CRect(0, 0, 0, 0), toolBarId))
    return false;
  CToolBarCtrl& control = GetToolBarCtrl();
  control.SetExtendedStyle(TBSTYLE_EX_HIDECLIPPEDBUTTONS);
  for (const shell::ToolBarButton& button : m_buttons) {
    const CString text = textOf(button.text);
    TBBUTTON added{};
    added.iBitmap = button.image;
    added.idCommand = static_cast<int>(button.command);
    // Hidden buttons are added too, so that ShowButton can reveal them later.
    added.fsState = static_cast<BYTE>(TBSTATE_ENABLED | (button.shown ? 0 : TBSTATE_HIDDEN));
    added.fsStyle = static_cast<BYTE>(button.style);
    added.iString = text.IsEmpty() ? -1 : reinterpret_cast<INT_PTR>(text.GetString());
    control.AddButtons(1, &added);
  }
  return true;
}

void CMainToolBar::AddComponents(const CDocumentComponents& components) {
  components.ForEach(COMPONENT_FUNCTION(GetMainToolBarInfo), [this](auto* getButtons) {
    Source source;
    Strips& strips = source.strips;
    source.buttons.resize(shell::mostComponentButtons);
    int count = 0, largeWidth = 0, largeHeight = 0, smallWidth = 0, smallHeight = 0;
    const BOOL given = getButtons(&strips[0], &strips[1], &strips[2], &strips[3], &strips[4],
                                  &strips[5], source.buttons.data(), shell::mostComponentButtons,
                                  &count, &largeWidth, &largeHeight, &smallWidth, &smallHeight);
    // The reported count is clamped to the buffer: a negative one means no buttons, and one too
    // large can't reach past the end.
    source.buttons.resize(
        static_cast<std::size_t>(std::clamp(count, 0, shell::mostComponentButtons)));
    source.large =
        largeWidth > 0 && largeHeight > 0 ? CSize(largeWidth, largeHeight) : usualLargeButton;
    source.small =
        smallWidth > 0 && smallHeight > 0 ? CSize(smallWidth, smallHeight) : usualSmallButton;
    if (given) Add(source);
  });
}

void CMainToolBar::AddOwnButtons(BOOL hasChat) {
  Source source{{},
                usualLargeButton,
                usualSmallButton,
                {{0, ID_SHELL_CHAT, IDS_CHAT, 0, hasChat},
                 {1, ID_SHELL_SIDE_BAR, IDS_SIDE_BAR, 0, TRUE},
                 {2, ID_SHELL_CONFIGURE, IDS_CONFIGURE, 0, TRUE},
                 {4, ID_SHELL_SIGN_ON, IDS_SIGN_ON, 0, TRUE},
                 {3, ID_SHELL_SIGN_OFF, IDS_SIGN_OFF, 0, TRUE},
                 {5, ID_SHELL_SUPPORT, IDS_SUPPORT, 0, TRUE}}};
  // In the order of Strips: hot, normal, disabled. The resource numbers run hot, disabled, normal,
  // so sorting by them would swap two looks.
  constexpr int bitmaps[] = {IDB_BUTTONS_HOT,       IDB_BUTTONS,       IDB_BUTTONS_DISABLED,
                             IDB_SMALL_BUTTONS_HOT, IDB_SMALL_BUTTONS, IDB_SMALL_BUTTONS_DISABLED};
  std::ranges::transform(bitmaps, source.strips.begin(), [](int id) {
    return ::LoadBitmap(AfxGetResourceHandle(), MAKEINTRESOURCE(id));
  });
  Add(source);
}

// The source's bitmaps go. The first one's sizes hold for all.
void CMainToolBar::Add(const Source& source) {
  for (std::size_t i = 0; i < stripCount; ++i) {
    const CSize size = i < stripCount / 2 ? source.large : source.small;
    if (!m_images[i].m_hImageList)
      m_images[i].Create(size.cx, size.cy, ILC_COLORDDB | ILC_MASK, 16, 8);
    CBitmap strip;
    strip.Attach(source.strips[i]);
    for (const shell::ToolBarButton& button : source.buttons)
      addImage(m_images[i], size, strip, button.image);
  }
  // Runs after the copying, which still needs the cell numbers within the strip. With three
  // buttons already there, the sign-on button, cell 4 but fourth of its source, gets image 6.
  for (shell::ToolBarButton button : source.buttons) {
    button.image = static_cast<int>(m_buttons.size());
    m_buttons.push_back(button);
  }
}

void CMainToolBar::SetLook(BOOL small, BOOL textLabels) {
  CImageList* const images = m_images.data() + (small ? stripCount / 2 : 0);
  CToolBarCtrl& control = GetToolBarCtrl();
  control.SetHotImageList(&images[0]);
  control.SetImageList(&images[1]);
  control.SetDisabledImageList(&images[2]);
  control.SetMaxTextRows(textLabels ? 1 : 0);
  if (textLabels) return;  // as large as the texts need
  int width = 0, height = 0;
  // The first source set the size of the lists, so it is asked for here. A button has to be 7
  // wider and 6 higher than its image: 34 x 16 gives 41 x 22.
  ImageList_GetIconSize(images[1], &width, &height);
  SetSizes(CSize(width + 7, height + 6), CSize(width, height));
}

BOOL CMainToolBar::ShowButton(UINT command, BOOL show) {
  return GetToolBarCtrl().HideButton(static_cast<int>(command), !show);
}
