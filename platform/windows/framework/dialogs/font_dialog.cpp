/*
 * Asks for a font with its style, size and effects, and shows a sample text in it. DoModal builds
 * the template from m_cf.Flags, OnInitDialog fills the boxes and sets them from m_lf, and from
 * then on ReadControls carries the state of the controls back into m_lf. ShowSample calls it after
 * a choice in a list or an edit of the size, and OnOK calls it once more before m_lf goes to
 * m_cf.lpLogFont. ReadControls also keeps m_cf.iPointSize, on which the size limit in OnOK rests.
 */
#include "platform/kernel/system.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"

using platform::controlAt;

IMPLEMENT_DYNAMIC(CFontDialog, CCommonDialog)

BEGIN_MESSAGE_MAP(CFontDialog, CCommonDialog)
ON_CBN_SELCHANGE(cmb1, &CFontDialog::OnFontChosen)
ON_CBN_SELCHANGE(cmb2, &CFontDialog::OnFontChosen)
ON_CBN_SELCHANGE(cmb3, &CFontDialog::OnFontChosen)
ON_CBN_EDITCHANGE(cmb3, &CFontDialog::OnFontTyped)
ON_BN_CLICKED(chx1, &CFontDialog::OnFontTyped)
ON_BN_CLICKED(chx2, &CFontDialog::OnFontTyped)
END_MESSAGE_MAP()

namespace {

struct Style {
  const char* name;
  int weight;
  bool italic;
};
// The order matters: OnInitDialog adds the names to cmb2 in this order, so an index in that list
// is also an index here, and styleOf computes the same numbers.
constexpr Style styles[] = {{"Regular", FW_NORMAL, false},
                            {"Italic", FW_NORMAL, true},
                            {"Bold", FW_BOLD, false},
                            {"Bold Italic", FW_BOLD, true}};
constexpr const char* sizes[] = {"8",  "9",  "10", "11", "12", "14", "16", "18",
                                 "20", "22", "24", "26", "28", "36", "48", "72"};

// Index into styles: bold adds 2, italic adds 1. Weight 700 with italic gives 3, "Bold Italic";
// weight 600 is below FW_BOLD and counts as not bold.
int styleOf(const LOGFONT& font) {
  return (font.lfWeight >= FW_BOLD ? 2 : 0) + (font.lfItalic != 0);
}

platform::DialogTemplate layoutFor(DWORD flags) {
  constexpr DWORD list = WS_VSCROLL | WS_TABSTOP;
  // Rectangles hold left, top, right and bottom edges. Only cmb1 sorts: cmb2 must keep the order
  // of styles, and sorting as text would put size 10 before 8 in cmb3.
  std::vector<platform::DialogItem> items{
      controlAt({7, 7, 105, 15}, "Static", -1, "&Font:", SS_LEFT),
      controlAt({7, 17, 105, 93}, "ComboBox", cmb1, "", CBS_SIMPLE | CBS_SORT | list),
      controlAt({110, 7, 172, 15}, "Static", -1, "Font st&yle:", SS_LEFT),
      controlAt({110, 17, 172, 93}, "ComboBox", cmb2, "", CBS_SIMPLE | list),
      controlAt({178, 7, 208, 15}, "Static", -1, "&Size:", SS_LEFT),
      controlAt({178, 17, 208, 93}, "ComboBox", cmb3, "", CBS_SIMPLE | list),
      controlAt({214, 17, 262, 31}, "Button", IDOK, "OK", BS_DEFPUSHBUTTON | WS_TABSTOP),
      controlAt({214, 35, 262, 49}, "Button", IDCANCEL, "Cancel", BS_PUSHBUTTON | WS_TABSTOP),
      controlAt({110, 98, 262, 140}, "Button", -1, "Sample", BS_GROUPBOX),
      controlAt({116, 109, 256, 135}, "Static", stc5, "AaBbYyZz",
                SS_CENTER | SS_CENTERIMAGE | SS_NOPREFIX),
  };
  // Without CF_EFFECTS neither check box exists, though OnInitDialog and ReadControls still
  // address both.
  if (flags & CF_EFFECTS) {
    items.push_back(controlAt({7, 98, 105, 140}, "Button", -1, "Effects", BS_GROUPBOX));
    items.push_back(
        controlAt({13, 110, 99, 120}, "Button", chx1, "Stri&keout", BS_AUTOCHECKBOX | WS_TABSTOP));
    items.push_back(
        controlAt({13, 123, 99, 133}, "Button", chx2, "&Underline", BS_AUTOCHECKBOX | WS_TABSTOP));
  }
  return platform::dialogOf({269, 147}, "Font", std::move(items));
}

int dotsPerInch() {
  const CClientDC screen(nullptr);
  return screen.GetDeviceCaps(LOGPIXELSY);
}

void addText(CWnd* box, LPCSTR text) {
  box->SendMessage(CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
}

}  // namespace

CFontDialog::CFontDialog(LOGFONT* initial, DWORD flags, CDC* printer, CWnd* parent)
    : CCommonDialog(parent) {
  m_cf.Flags = flags;
  // Points at the dialog's own copy, so OnOK reaches another LOGFONT only if lpLogFont is set to
  // it after construction.
  m_cf.lpLogFont = &m_lf;
  if (initial) {
    m_lf = *initial;
    m_cf.Flags |= CF_INITTOLOGFONTSTRUCT;
  }
  if (printer) m_cf.hDC = printer->m_hDC;
}

INT_PTR CFontDialog::DoModal() {
  // If lpLogFont was set to another structure since construction, its present contents become the
  // start values.
  if (m_cf.lpLogFont && m_cf.lpLogFont != &m_lf) m_lf = *m_cf.lpLogFont;
  if (m_cf.hwndOwner && !m_pParentWnd) m_pParentWnd = FromHandle(m_cf.hwndOwner);
  layout_ = layoutFor(m_cf.Flags);
  InitModalIndirect(&layout_);
  // Everything but IDOK, a failure to open included, counts as cancelled.
  return CDialog::DoModal() == IDOK ? IDOK : IDCANCEL;
}

BOOL CFontDialog::OnInitDialog() {
  CDialog::OnInitDialog();
  CWnd* const faces = GetDlgItem(cmb1);
  const CClientDC screen(nullptr);
  struct Listing {
    CWnd* box;
    bool fixedOnly;
  } listing{faces, (m_cf.Flags & CF_FIXEDPITCHONLY) != 0};
  // The callback captures nothing, so that it can serve as a plain function pointer; the box and
  // the filter reach it through the LPARAM. It returns 1 to go on to the next family.
  EnumFontFamilies(
      screen.m_hDC, nullptr,
      [](const LOGFONT* font, const TEXTMETRIC*, DWORD, LPARAM data) {
        const auto* const target = reinterpret_cast<const Listing*>(data);
        // The two low bits of lfPitchAndFamily hold the pitch, the rest the family.
        if (!target->fixedOnly || (font->lfPitchAndFamily & 3) == FIXED_PITCH)
          addText(target->box, font->lfFaceName);
        return 1;
      },
      reinterpret_cast<LPARAM>(&listing));
  for (const Style& style : styles) addText(GetDlgItem(cmb2), style.name);
  for (const char* const size : sizes) addText(GetDlgItem(cmb3), size);

  if (!(m_cf.Flags & CF_INITTOLOGFONTSTRUCT)) {
    m_lf = {};
    // A negative height means the size of the characters without internal leading. At 96 dots per
    // inch, 10 points give MulDiv(10, 96, 72) = 13, stored as -13.
    m_lf.lfHeight = -MulDiv(10, dotsPerInch(), 72);
    m_lf.lfWeight = FW_NORMAL;
  }
  const auto choose = [this](int id, LPCSTR text) {
    CWnd* const box = GetDlgItem(id);
    if (box->SendMessage(CB_SELECTSTRING, static_cast<WPARAM>(-1),
                         reinterpret_cast<LPARAM>(text)) == CB_ERR)
      box->SetWindowText(text);
  };
  if (*m_lf.lfFaceName) choose(cmb1, m_lf.lfFaceName);
  SendDlgItemMessage(cmb2, CB_SETCURSEL, static_cast<WPARAM>(styleOf(m_lf)));
  // The way back from height to points: 13 at 96 dots per inch is 9.75, which MulDiv rounds to 10.
  // A size that matches nothing in the list is written into the field as text.
  choose(cmb3, std::to_string(MulDiv(std::abs(m_lf.lfHeight), 72, dotsPerInch())).c_str());
  CheckDlgButton(chx1, m_lf.lfStrikeOut != 0);
  CheckDlgButton(chx2, m_lf.lfUnderline != 0);
  ShowSample();
  return TRUE;
}

// False: what stands there is no font.
bool CFontDialog::ReadControls() {
  CString face, size;
  GetDlgItemText(cmb1, face);
  GetDlgItemText(cmb3, size);
  const int points = std::atoi(size);
  const bool exists =
      SendDlgItemMessage(cmb1, CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                         reinterpret_cast<LPARAM>(static_cast<LPCSTR>(face))) != CB_ERR;
  // Tested before the first write to m_lf, so a refused input leaves the last good font and
  // iPointSize as they were. atoi gives 0 for text without a leading number, which is refused here
  // too.
  if (points < 1 || face.IsEmpty() || ((m_cf.Flags & CF_FORCEFONTEXIST) && !exists)) return false;
  const auto chosen = static_cast<int>(SendDlgItemMessage(cmb2, CB_GETCURSEL));
  const Style& style = styles[chosen < 0 ? 0 : chosen];
  m_lf.lfHeight = -MulDiv(points, dotsPerInch(), 72);
  m_lf.lfWeight = style.weight;
  m_lf.lfItalic = style.italic;
  m_lf.lfStrikeOut = IsDlgButtonChecked(chx1) != 0;
  m_lf.lfUnderline = IsDlgButtonChecked(chx2) != 0;
  // copy writes no terminator. Clearing the array and copying at most LF_FACESIZE - 1 characters
  // leaves a zero at the end, even for a name that is cut.
  std::memset(m_lf.lfFaceName, 0, sizeof m_lf.lfFaceName);
  face.view().copy(m_lf.lfFaceName, LF_FACESIZE - 1);
  m_cf.iPointSize = points * 10;
  return true;
}

void CFontDialog::ShowSample() {
  if (!ReadControls()) return;
  CFont next;
  next.CreateFontIndirect(&m_lf);
  CWnd* const sample = GetDlgItem(stc5);
  // The control gets the new font before the old one is deleted, so it does not hold a deleted
  // font. Detach then hands the handle to sample_; otherwise the destructor of next would delete
  // it while the control uses it.
  sample->SetFont(&next);
  sample_.DeleteObject();
  sample_.Attach(next.Detach());
}

void CFontDialog::OnFontChosen() {
  // The choice shows in the field only after this message.
  for (const int id : {cmb1, cmb3}) {
    auto* const box = static_cast<CComboBox*>(GetDlgItem(id));
    CString text, shown;
    // Nothing is selected in this list, so a typed text stays.
    if (box->GetCurSel() < 0) continue;
    box->GetLBText(box->GetCurSel(), text);
    box->GetWindowText(shown);
    if (text != shown) box->SetWindowText(text);
  }
  ShowSample();
}
void CFontDialog::OnFontTyped() { ShowSample(); }

void CFontDialog::OnOK() {
  // iPointSize counts tenths of a point, the limits count whole points: 120 is compared as 12.
  const bool sizeOk = !(m_cf.Flags & CF_LIMITSIZE) || (m_cf.iPointSize / 10 >= m_cf.nSizeMin &&
                                                       m_cf.iPointSize / 10 <= m_cf.nSizeMax);
  if (!ReadControls() || !sizeOk) {
    MessageBox(
        "There is no font with that name, style and size.\n"
        "Select a font from the list of fonts.",
        "Font", MB_OK | MB_ICONINFORMATION);
    return;
  }
  if (m_cf.lpLogFont) *m_cf.lpLogFont = m_lf;
  EndDialog(IDOK);
}
