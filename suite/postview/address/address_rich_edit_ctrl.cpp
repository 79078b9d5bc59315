#include "suite/postview/address/address_rich_edit_ctrl.h"

#include "suite/postcore/text/text_conversion.h"
#include "suite/postview/address/address_format.h"
#include "suite/postview/address/name_resolution.h"
#include "suite/postview/address/offer_to_address_book.h"
#include "suite/postview/address/person_dialogs.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/text_clipboard.h"

BEGIN_MESSAGE_MAP(CAddressRichEditCtrl, CRichEditCtrl)
ON_WM_CREATE()
ON_WM_GETDLGCODE()
ON_WM_KEYDOWN()
ON_WM_CHAR()
ON_WM_KILLFOCUS()
ON_WM_RBUTTONDOWN()
ON_NOTIFY_REFLECT(EN_SELCHANGE, &CAddressRichEditCtrl::OnSelectionChanged)
ON_COMMAND(ID_ADDRESS_CUT, &CAddressRichEditCtrl::Cut)
ON_COMMAND(ID_ADDRESS_COPY, &CAddressRichEditCtrl::Copy)
ON_COMMAND(ID_ADDRESS_PASTE, &CAddressRichEditCtrl::Paste)
ON_COMMAND(ID_ADDRESS_SELECT_ALL, &CAddressRichEditCtrl::SelectAll)
ON_COMMAND(ID_ADDRESS_PROPERTIES, &CAddressRichEditCtrl::OnProperties)
ON_COMMAND(ID_ADDRESS_ADD, &CAddressRichEditCtrl::OnAddToAddressBook)
END_MESSAGE_MAP()

// The control's own changes of the selection aren't the person's.
class CAddressRichEditCtrl::CSilence {
 public:
  explicit CSilence(CAddressRichEditCtrl& field)
      : m_field(field), m_dwMask(static_cast<DWORD>(field.GetEventMask())) {
    m_field.SetEventMask(m_dwMask & ~DWORD{ENM_SELCHANGE});
  }
  ~CSilence() { m_field.SetEventMask(m_dwMask); }
  CSilence(const CSilence&) = delete;
  CSilence& operator=(const CSilence&) = delete;

 private:
  CAddressRichEditCtrl& m_field;
  const DWORD m_dwMask;
};

namespace {

// A line break in an address would be one in the message's header. A list with a line for each
// person becomes what the person meant.
CString inOneLine(CString text) {
  text.Replace("\r\n", "; ");
  text.Replace("\r", "; ");
  text.Replace("\n", "; ");
  text.Replace('\t', ' ');
  return text;
}

constexpr int longestList = 4'000'000;  // of the usual 32,000 some people would get no answer

BOOL isControlCharacter(UINT character) { return character < ' ' || character == 0x7F; }

}  // namespace

void CAddressRichEditCtrl::SetOptions(BOOL bold, BOOL bareAddressesResolved, BOOL readOnly) {
  m_bBold = bold;
  m_bBareAddressesResolved = bareAddressesResolved;
  m_bReadOnly = readOnly;
}

int CAddressRichEditCtrl::OnCreate(LPCREATESTRUCT description) {
  if (CRichEditCtrl::OnCreate(description) == -1) return -1;
  SetUndoLimit(0);
  LimitText(longestList);
  SetEventMask(static_cast<DWORD>(GetEventMask()) | ENM_SELCHANGE);
  Select(0);
  m_tip.Create(this);
  m_tip.AddTool(this, "");
  return 0;
}

CString CAddressRichEditCtrl::GetTipAt(CPoint point) const {
  const int place = CharFromPos(point);
  for (const TMarkedRange& range : m_ranges.GetAll())
    if (range.m_nStart <= place && place < range.m_nEnd) return getAddressTip(range.m_address);
  return CString();
}

BOOL CAddressRichEditCtrl::PreTranslateMessage(MSG* message) {
  if (m_tip.m_hWnd && message->hwnd == m_hWnd) {
    if (message->message == WM_MOUSEMOVE) {
      const CString tip = GetTipAt(CPoint(message->lParam));
      if (tip != m_strTip) {
        m_tip.Pop();
        m_tip.UpdateTipText(m_strTip = tip, this);
      }
    }
    m_tip.RelayEvent(message);
  }
  return CRichEditCtrl::PreTranslateMessage(message);
}

UINT CAddressRichEditCtrl::OnGetDlgCode() { return CRichEditCtrl::OnGetDlgCode() | DLGC_WANTTAB; }

// ---- Text and selection ------------------------------------------------------------------------

CString CAddressRichEditCtrl::GetText() const {
  CString text;
  GetWindowText(text);
  return text;
}

TSpan CAddressRichEditCtrl::GetSelection() const {
  LONG start = 0, end = 0;
  GetSel(start, end);
  return {static_cast<int>(start), static_cast<int>(end)};
}

void CAddressRichEditCtrl::Select(TSpan span) {
  const CSilence silence(*this);
  SetSel(span.m_nStart, span.m_nEnd);
}

void CAddressRichEditCtrl::SetBold(BOOL bold) {
  CHARFORMAT format{};
  format.dwMask = CFM_BOLD;
  format.dwEffects = bold ? CFE_BOLD : 0;
  SetSelectionCharFormat(format);
}

// Each change lays out the whole text anew, so that persons with nothing but "; " between them are
// changed together.
void CAddressRichEditCtrl::ShowRangesBold() {
  if (!m_bBold) return;
  const TSpan before = GetSelection();
  const auto& ranges = m_ranges.GetAll();
  for (std::size_t i = 0; i < ranges.size(); ++i) {
    const int start = ranges[i].m_nStart;
    while (i + 1 < ranges.size() && ranges[i + 1].m_nStart - ranges[i].m_nEnd <= 2) ++i;
    Select({start, ranges[i].m_nEnd});
    SetBold(TRUE);
  }
  Select(before);
}

void CAddressRichEditCtrl::TextChanged() {
  m_bChanged = TRUE;
  GetParent()->PostMessage(WM_ADDRESSCTRL_CHANGED);
}

// Behind it stands the caret.
void CAddressRichEditCtrl::InsertAtCaret(const CString& text) {
  const int place = GetSelection().m_nStart;
  {
    const CSilence silence(*this);
    SetBold(FALSE);
    ReplaceSel(text);
  }
  m_ranges.TextInserted(place, text.GetLength());
  Select(place + text.GetLength());
}

void CAddressRichEditCtrl::DeleteSpan(TSpan span) {
  if (span.IsEmpty()) return;
  {
    const CSilence silence(*this);
    SetSel(span.m_nStart, span.m_nEnd);
    ReplaceSel("");
  }
  m_ranges.TextDeleted(span);
  Select(span.m_nStart);
  TextChanged();
}

void CAddressRichEditCtrl::SetContent(const CString& text) {
  const CSilence silence(*this);
  SetSel(0, -1);
  ReplaceSel("");
  SetBold(FALSE);
  ReplaceSel(text);
  ShowRangesBold();
}

// ---- Filling -----------------------------------------------------------------------------------

void CAddressRichEditCtrl::Join(CString& text, const CString& shown, const TAddress* address) {
  if (!text.IsEmpty()) text += isAddressDelimiter(text[text.GetLength() - 1]) ? " " : "; ";
  const int start = text.GetLength();
  text += shown;
  if (address) m_ranges.Add({start, text.GetLength(), *address});
}

void CAddressRichEditCtrl::Fill(const CString& text) {
  SetContent(text);
  Select(m_bReadOnly ? 0 : text.GetLength());
  m_bChanged = TRUE;
}

void CAddressRichEditCtrl::Append(const CString& shown, const TAddress* address) {
  CString text = GetText().TrimRight(' ');
  Join(text, shown, address);
  Fill(text);
}

// Mail to a whole town would take minutes one by one.
void CAddressRichEditCtrl::AddAddresses(const CMailAddressList& addresses) {
  CString text = GetText().TrimRight(' ');
  for (POSITION position = addresses.GetHeadPosition(); position;) {
    const TAddress& each = *addresses.GetNext(position);
    const TAddress address{inOneLine(each.m_strDisplayName), inOneLine(each.m_strAddress)};
    const BOOL isBare = address.m_strDisplayName.IsEmpty();
    const CString& shown = isBare ? address.m_strAddress : address.m_strDisplayName;
    const BOOL isResolved = isBare ? m_bBareAddressesResolved : !address.m_strAddress.IsEmpty();
    if (!shown.IsEmpty()) Join(text, shown, isResolved ? &address : nullptr);
  }
  Fill(text);
}

void CAddressRichEditCtrl::AddResolvedAddress(const CString& name, const CString& address) {
  const TAddress resolved{inOneLine(name), inOneLine(address)};
  Append(resolved.m_strDisplayName, &resolved);
}
void CAddressRichEditCtrl::AddAddressText(const CString& text) {
  const TAddress bare{CString(), inOneLine(text)};
  Append(bare.m_strAddress, m_bBareAddressesResolved ? &bare : nullptr);
}
void CAddressRichEditCtrl::AddText(const CString& text) { Append(inOneLine(text), nullptr); }

// ---- Handing out -------------------------------------------------------------------------------

void CAddressRichEditCtrl::Reformat() {
  const TFormattedAddresses tidy =
      formatAddresses(GetText(), m_ranges, [this](const CString& text, TAddress& address) -> BOOL {
        if (FindUniquePrefixMatch(text, address.m_strDisplayName, address.m_strAddress))
          return TRUE;
        address = {CString(), text};
        return m_bBareAddressesResolved && LooksLikeInternetAddress(text);
      });
  const BOOL isNew = tidy.m_strText != GetText();
  if (!isNew && tidy.m_ranges.GetAll().size() == m_ranges.GetAll().size()) return;
  m_ranges = tidy.m_ranges;
  SetContent(tidy.m_strText);
  if (isNew) TextChanged();
}

// The next person or piece of text between delimiters.
BOOL CAddressRichEditCtrl::FindPiece(const CString& text, int& place, TSpan& piece) const {
  while (place < text.GetLength() && !m_ranges.FindAt(place) &&
         (text[place] == ' ' || isAddressDelimiter(text[place])))
    ++place;
  if (place >= text.GetLength()) return FALSE;
  piece.m_nStart = place;
  if (const TMarkedRange* const range = m_ranges.FindAt(place)) {
    piece.m_nEnd = place = range->m_nEnd;
    return TRUE;
  }
  while (place < text.GetLength() && !isAddressDelimiter(text[place]) && !m_ranges.FindAt(place))
    ++place;
  piece.m_nEnd = place;
  while (text[piece.m_nEnd - 1] == ' ') --piece.m_nEnd;
  return TRUE;
}

void CAddressRichEditCtrl::GetUnresolvedAddresses(CMailAddressList& addresses) const {
  deleteAll(addresses);
  const CString text = GetText();
  TSpan piece;
  for (int place = 0; FindPiece(text, place, piece);) {
    const TMarkedRange* const range = m_ranges.FindExactly(piece);
    const CString written = text.Mid(piece.m_nStart, piece.m_nEnd - piece.m_nStart);
    addresses.AddTail(range                               ? new TAddress(range->m_address)
                      : LooksLikeInternetAddress(written) ? new TAddress{CString(), written}
                                                          : new TAddress{written, CString()});
  }
}

BOOL CAddressRichEditCtrl::GetResolvedAddresses(CMailAddressList& addresses) {
  deleteAll(addresses);
  Reformat();
  // The questions take the focus, and with it the field would tidy itself in between.
  m_bResolving = TRUE;
  TSpan piece;
  BOOL done = TRUE;
  for (int place = 0; done && FindPiece(GetText(), place, piece);) {
    if (const TMarkedRange* const range = m_ranges.FindExactly(piece))
      addresses.AddTail(new TAddress(range->m_address));
    else
      done = ResolvePiece(piece, place, addresses);
  }
  m_bResolving = FALSE;
  if (!done) deleteAll(addresses);
  return done;
}

BOOL CAddressRichEditCtrl::ResolvePiece(TSpan piece, int& next, CMailAddressList& addresses) {
  TAddress address;
  if (!ResolveName(GetText().Mid(piece.m_nStart, piece.m_nEnd - piece.m_nStart), address))
    return FALSE;
  const CString& shown = getShownText(address);
  DeleteSpan(piece);
  InsertAtCaret(shown);
  next = piece.m_nStart + shown.GetLength();
  m_ranges.Add({piece.m_nStart, next, address});
  ShowRangesBold();
  addresses.AddTail(new TAddress(address));
  return TRUE;
}

// ---- Typing ------------------------------------------------------------------------------------

void CAddressRichEditCtrl::OnChar(UINT character, UINT repeat, UINT) {
  if (character == VK_TAB) {
    GetParent()->PostMessage(WM_ADDRESSCTRL_TAB, GetKeyState(VK_SHIFT) < 0 ? 1 : 0,
                             m_hWnd.number());
    return;
  }
  if (isControlCharacter(character) || m_bReadOnly) return;
  while (repeat-- > 0) TypeCharacter(static_cast<char>(character));
}

void CAddressRichEditCtrl::TypeCharacter(char character) {
  if (m_bCompletionPending && isAddressDelimiter(character)) return AcceptCompletion();
  const std::string letter = m_typed.add(character);
  if (letter.empty()) return;
  DeleteSpan(GetSelection());
  InsertAtCaret(CString(letter));
  AutoComplete();
  TextChanged();
}

void CAddressRichEditCtrl::AutoComplete() {
  const TSpan selection = GetSelection();
  const CString text = GetText();
  int next = selection.m_nEnd;
  while (next < text.GetLength() && text[next] == ' ') ++next;
  if (next < text.GetLength() && !isAddressDelimiter(text[next])) return;
  int start = selection.m_nStart;
  while (start > 0 && !isAddressDelimiter(text[start - 1])) --start;
  while (start < selection.m_nStart && text[start] == ' ') ++start;
  const CString piece = text.Mid(start, selection.m_nStart - start);
  CString name, address;
  if (piece.IsEmpty() || !FindFirstPrefixMatch(piece, name, address)) return;
  const CString rest = name.Mid(piece.GetLength());
  if (rest.IsEmpty()) return;
  InsertAtCaret(rest);
  Select({selection.m_nStart, selection.m_nStart + rest.GetLength()});
  m_bCompletionPending = TRUE;
  m_eShiftDirection = right;
}

void CAddressRichEditCtrl::AcceptCompletion() {
  Select(GetSelection().m_nEnd);
  InsertAtCaret("; ");
  EndCompletion();
  TextChanged();
}

// ---- Keys --------------------------------------------------------------------------------------

void CAddressRichEditCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags) {
  const BOOL control = GetKeyState(VK_CONTROL) < 0;
  const BOOL shift = GetKeyState(VK_SHIFT) < 0;
  const BOOL isOwn =
      key == VK_BACK || key == VK_RETURN || key == VK_LEFT || key == VK_RIGHT || key == VK_DELETE ||
      (control && (key == 'C' || key == 'V' || key == 'X' || key == 'Y' || key == 'Z')) ||
      (key == VK_INSERT && (control || shift));
  if (!isOwn && !m_bReadOnly) return CRichEditCtrl::OnKeyDown(key, repeat, flags);
  while (isOwn && repeat-- > 0) RunKey(key, shift);
}

void CAddressRichEditCtrl::RunKey(UINT key, BOOL shift) {
  switch (key) {
    case VK_LEFT:
    case VK_RIGHT: {
      const Direction direction = key == VK_LEFT ? left : right;
      if (!shift) return Move(direction);
      const int target = GetStep(GetMovingEnd(direction), direction);
      do Extend(direction);
      while (direction == left ? GetMovingEnd(left) > std::max(target, 0)
                               : GetMovingEnd(right) < std::min(target, GetTextLength()));
      return;
    }
    case 'C':
      return Copy();
    case VK_INSERT:
      return shift ? Paste() : Copy();
    default:
      break;
  }
  if (m_bReadOnly) return;
  if (key == VK_BACK) OnBackspace();
  if (key == VK_DELETE) shift && CanCut() ? Cut() : OnDelete();
  if (key == VK_RETURN && m_bCompletionPending) AcceptCompletion();
  if (key == 'V') Paste();
  if (key == 'X') Cut();
}

int CAddressRichEditCtrl::GetPlaceBefore(int place) const {
  return static_cast<int>(
      platform::previousCharacter(GetText().view(), static_cast<std::size_t>(place)));
}
int CAddressRichEditCtrl::GetPlaceBehind(int place) const {
  return static_cast<int>(
      platform::nextCharacter(GetText().view(), static_cast<std::size_t>(place)));
}

// Where a key leads: a letter on, with Ctrl a word.
int CAddressRichEditCtrl::GetStep(int position, Direction direction) {
  if (GetKeyState(VK_CONTROL) >= 0)
    return direction == left ? GetPlaceBefore(position) : GetPlaceBehind(position);
  return static_cast<int>(SendMessage(
      EM_FINDWORDBREAK, direction == left ? WB_MOVEWORDLEFT : WB_MOVEWORDRIGHT, position));
}

void CAddressRichEditCtrl::OnBackspace() {
  EndCompletion();
  const TSpan selection = GetSelection();
  if (!selection.IsEmpty()) return DeleteSpan(selection);
  if (selection.m_nStart > 0)
    DeleteSpan(m_ranges.Expand({GetStep(selection.m_nStart, left), selection.m_nStart}));
}

void CAddressRichEditCtrl::OnDelete() {
  EndCompletion();
  const TSpan selection = GetSelection();
  if (!selection.IsEmpty()) return DeleteSpan(selection);
  if (selection.m_nStart < GetTextLength())
    DeleteSpan(m_ranges.Expand({selection.m_nStart, GetStep(selection.m_nStart, right)}));
}

void CAddressRichEditCtrl::Move(Direction direction) {
  EndCompletion();
  const TSpan selection = GetSelection();
  if (!selection.IsEmpty()) {
    Select(direction == left ? selection.m_nStart : selection.m_nEnd);
  } else if (direction == left) {
    if (selection.m_nStart > 0)
      Select(m_ranges.Expand({GetStep(selection.m_nStart, left), selection.m_nStart}).m_nStart);
  } else {
    Select(m_ranges.Expand({selection.m_nStart, GetStep(selection.m_nStart, right)}).m_nEnd);
  }
}

// The end of the selection that Shift moves.
int CAddressRichEditCtrl::GetMovingEnd(Direction direction) const {
  const TSpan selection = GetSelection();
  const Direction grown = m_eShiftDirection == none ? direction : m_eShiftDirection;
  return grown == left ? selection.m_nStart : selection.m_nEnd;
}

void CAddressRichEditCtrl::Extend(Direction direction) {
  EndCompletion();
  TSpan span = GetSelection();
  if (m_eShiftDirection == none) m_eShiftDirection = direction;
  if (m_eShiftDirection == direction) {
    if (direction == left) {
      if (span.m_nStart == 0) return;
      span.m_nStart = GetPlaceBefore(span.m_nStart);
    } else {
      if (span.m_nEnd >= GetTextLength()) return;
      span.m_nEnd = GetPlaceBehind(span.m_nEnd);
    }
    return Select(m_ranges.Expand(span));
  }
  if (span.IsEmpty()) return;
  if (direction == left)
    span.m_nEnd = GetPlaceBefore(span.m_nEnd);
  else
    span.m_nStart = GetPlaceBehind(span.m_nStart);
  span = m_ranges.Shrink(span);
  if (span.IsEmpty()) m_eShiftDirection = none;
  Select(span);
}

void CAddressRichEditCtrl::OnSelectionChanged(NMHDR*, LRESULT* result) {
  *result = 1;
  EndCompletion();
  m_eShiftDirection = none;
  const TSpan selection = GetSelection(), whole = m_ranges.Expand(selection);
  if (!(whole == selection)) Select(whole);
}

void CAddressRichEditCtrl::OnKillFocus(CWnd* next) {
  EndCompletion();
  CRichEditCtrl::OnKillFocus(next);
  if (!m_bReadOnly && !m_bResolving) Reformat();
}

// ---- Clipboard ---------------------------------------------------------------------------------

void CAddressRichEditCtrl::Copy() {
  const TSpan selection = GetSelection();
  if (CanCopy())
    putTextOnClipboard(*this,
                       GetText().Mid(selection.m_nStart, selection.m_nEnd - selection.m_nStart));
}

void CAddressRichEditCtrl::Cut() {
  if (!CanCut()) return;
  EndCompletion();
  Copy();
  DeleteSpan(GetSelection());
}

void CAddressRichEditCtrl::Paste() {
  if (!CanPaste()) return;
  EndCompletion();
  DeleteSpan(GetSelection());
  InsertAtCaret(inOneLine(getTextFromClipboard(*this).TrimRight("\r\n")));
  AutoComplete();
  TextChanged();
}

void CAddressRichEditCtrl::SelectAll() {
  if (CanSelectAll()) Select({0, -1});
}

int CAddressRichEditCtrl::ResizeAndCountLines(int width, int height) {
  if (width <= 0) return 1;
  SetWindowPos(nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  return GetLineCount();
}

// ---- Menu --------------------------------------------------------------------------------------

void CAddressRichEditCtrl::OnRButtonDown(UINT, CPoint point) {
  SetFocus();
  const int place = CharFromPos(point);
  const TSpan before = GetSelection();
  if (before.IsEmpty() || place < before.m_nStart || place >= before.m_nEnd)
    SetSel(place, place);  // the person's doing: a name is selected as a whole
  const TMarkedRange* const range = m_ranges.FindExactly(GetSelection());
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&](UINT command, UINT textID, BOOL enabled = TRUE) {
    menu.AppendMenu(MF_STRING | (enabled ? 0u : MF_GRAYED), command,
                    CString(MAKEINTRESOURCE(textID)));
  };
  if (!m_bReadOnly) add(ID_ADDRESS_CUT, IDS_ADDRESS_CUT, CanCut());
  add(ID_ADDRESS_COPY, IDS_ADDRESS_COPY, CanCopy());
  if (!m_bReadOnly) {
    add(ID_ADDRESS_PASTE, IDS_ADDRESS_PASTE, CanPaste());
    menu.AppendMenu(MF_SEPARATOR);
    add(ID_ADDRESS_SELECT_ALL, IDS_ADDRESS_SELECT_ALL, CanSelectAll());
  }
  if (range) {
    m_contextAddress = range->m_address;
    menu.AppendMenu(MF_SEPARATOR);
    if (m_bReadOnly) add(ID_ADDRESS_ADD, IDS_ADDRESS_ADD);
    add(ID_ADDRESS_PROPERTIES, IDS_ADDRESS_PROPERTIES);
  }
  ClientToScreen(&point);
  menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CAddressRichEditCtrl::OnProperties() {
  CString caption;
  caption.Format(CString(MAKEINTRESOURCE(IDS_PROPERTIES_OF)),
                 m_contextAddress.m_strDisplayName.GetString());
  CPersonPropertiesDlg(caption, m_contextAddress.m_strDisplayName, m_contextAddress.m_strAddress,
                       this)
      .DoModal();
}

void CAddressRichEditCtrl::OnAddToAddressBook() { offerToAddressBook({m_contextAddress}); }
