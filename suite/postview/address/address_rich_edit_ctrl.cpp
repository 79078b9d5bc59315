/*
 * Runs an address field: it is filled with recipients, edited by keys, clipboard and mouse, and
 * read out as address lists. The ranges of the base class tell which parts of the text stand for a
 * person; FindPiece walks along them and the delimiters for reading, copying and double clicks
 * alike. Text that isn't marked yet is looked up when the focus leaves or when
 * GetResolvedAddresses is called. Pasting, dropping and dragging end the completion and call
 * Remember before they touch the text, so that each can be undone as one step.
 */
#include "suite/postview/address/address_rich_edit_ctrl.h"

#include "platform/windows/manager/input/mouse_selection.h"
#include "suite/postcore/persons/typed_address.h"
#include "suite/postview/address/address_format.h"
#include "suite/postview/address/name_resolution.h"
#include "suite/postview/address/offer_to_address_book.h"
#include "suite/postview/address/person_dialogs.h"
#include "suite/postview/address/recipient_text.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/text_clipboard.h"

BEGIN_MESSAGE_MAP(CAddressRichEditCtrl, CAddressTyping)
ON_WM_CREATE()
ON_WM_GETDLGCODE()
ON_WM_KEYDOWN()
ON_WM_CHAR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_KILLFOCUS()
ON_MESSAGE(WM_MBUTTONDOWN, &CAddressRichEditCtrl::OnMiddleButton)
ON_WM_RBUTTONDOWN()
ON_COMMAND(ID_ADDRESS_CUT, &CAddressRichEditCtrl::Cut)
ON_COMMAND(ID_ADDRESS_COPY, &CAddressRichEditCtrl::Copy)
ON_COMMAND(ID_ADDRESS_PASTE, &CAddressRichEditCtrl::Paste)
ON_COMMAND(ID_ADDRESS_SELECT_ALL, &CAddressRichEditCtrl::SelectAll)
ON_COMMAND(ID_ADDRESS_PROPERTIES, &CAddressRichEditCtrl::OnProperties)
ON_COMMAND(ID_ADDRESS_ADD, &CAddressRichEditCtrl::OnAddToAddressBook)
END_MESSAGE_MAP()

namespace {

// A line break in an address would be one in the message's header. A list with a line for each
// person becomes what the person meant.
CString inOneLine(CString text) {
  // The pair has to go first; replaced one by one, its two characters would give "; ; ".
  text.Replace("\r\n", "; ");
  text.Replace("\r", "; ");
  text.Replace("\n", "; ");
  text.Replace('\t', ' ');
  return text;
}

constexpr int longestList = 4'000'000;  // of the usual 32,000 some people would get no answer

void join(CString& text, CMarkedRanges& ranges, const CString& shown, const TAddress* address) {
  // "ann" and "ann;" both become "ann; bob". The callers trim trailing blanks beforehand, since
  // "ann; " would be taken for text without a delimiter.
  if (!text.IsEmpty()) text += isAddressDelimiter(text[text.GetLength() - 1]) ? " " : "; ";
  const int start = text.GetLength();
  text += shown;
  // Without an address the text stays unmarked and is looked up later.
  if (address) ranges.Add({start, text.GetLength(), *address});
}

bool isControlCharacter(UINT character) { return character < ' ' || character == 0x7F; }

}  // namespace

void CAddressRichEditCtrl::SetOptions(BOOL bold, BOOL bareAddressesResolved, BOOL readOnly) {
  // Only the flags change here; text that is already in the field keeps its look until it is set
  // again.
  m_bBold = bold;
  m_bBareAddressesResolved = bareAddressesResolved;
  m_bReadOnly = readOnly;
}

int CAddressRichEditCtrl::OnCreate(LPCREATESTRUCT description) {
  if (CAddressTyping::OnCreate(description) == -1) return -1;
  // The control's own undo would bring back text without its ranges, so it is off and the
  // snapshots of CAddressEdit take its place.
  SetUndoLimit(0);
  LimitText(longestList);
  // Added to the mask that is there, so that other notifications stay on. CSilence takes this one
  // out for a while when the code itself moves the selection.
  SetEventMask(static_cast<DWORD>(GetEventMask()) | ENM_SELCHANGE);
  Select(0);
  m_tip.Create(this);
  m_tip.AddTool(this, "");
  m_drag.Register(this);
  return 0;
}

CString CAddressRichEditCtrl::GetTipAt(CPoint point) const {
  const int place = CharFromPos(point);
  for (const TMarkedRange& range : GetRanges().GetAll())
    if (range.m_nStart <= place && place < range.m_nEnd) return getAddressTip(range.m_address);
  return CString();
}

BOOL CAddressRichEditCtrl::PreTranslateMessage(MSG* message) {
  if (m_tip.m_hWnd && message->hwnd == m_hWnd) {
    if (message->message == WM_MOUSEMOVE) {
      const CString tip = GetTipAt(CPoint(message->lParam));
      // Compared first, because Pop on each move of the mouse would close the tip while the mouse
      // is still over the same name.
      if (tip != m_strTip) {
        m_tip.Pop();
        m_tip.UpdateTipText(m_strTip = tip, this);
      }
    }
    // The tip learns of the mouse only through messages relayed to it, and gets this one after its
    // text is up to date.
    m_tip.RelayEvent(message);
  }
  return CAddressTyping::PreTranslateMessage(message);
}

// Without DLGC_WANTTAB a dialog would use Tab itself and OnChar wouldn't get it.
UINT CAddressRichEditCtrl::OnGetDlgCode() { return CAddressTyping::OnGetDlgCode() | DLGC_WANTTAB; }

void CAddressRichEditCtrl::TextChanged() {
  m_bChanged = TRUE;
  // Posted, not sent: DeleteSpan comes here in the middle of a replacement, and the parent should
  // look at the text once the new part is in.
  GetParent()->PostMessage(WM_ADDRESSCTRL_CHANGED);
}

// ---- Filling -----------------------------------------------------------------------------------

void CAddressRichEditCtrl::Fill(const CString& text, const CMarkedRanges& ranges) {
  if (IsWindowVisible()) Remember(otherChange);  // a message that is opened is no change
  SetContent(text, ranges);
  // The caret goes behind the text for further typing, but to the start where nothing can be
  // typed, so that the first recipients are in view.
  Select(m_bReadOnly ? 0 : text.GetLength());
  m_bChanged = TRUE;
}

void CAddressRichEditCtrl::Append(const CString& shown, const TAddress* address) {
  CString text = GetText().TrimRight(' ');
  // Text and ranges are extended as copies and set together. Each call lays out the whole field
  // again, so AddAddresses is the way for many.
  CMarkedRanges ranges = GetRanges();
  join(text, ranges, shown, address);
  Fill(text, ranges);
}

// Mail to a whole town would take minutes one by one.
void CAddressRichEditCtrl::AddAddresses(const CMailAddressList& addresses, BOOL areKnown) {
  CString text = GetText().TrimRight(' ');
  CMarkedRanges ranges = GetRanges();
  // GetNext moves position on, so the loop needs no step of its own.
  for (POSITION position = addresses.GetHeadPosition(); position;) {
    const TAddress& each = *addresses.GetNext(position);
    const TAddress address{inOneLine(each.m_strDisplayName), inOneLine(each.m_strAddress)};
    const BOOL isBare = address.m_strDisplayName.IsEmpty();
    const CString shown = areKnown ? getShownText(address) : getTrueText(address);
    // A bare address counts as a person only if the option says so; one with a name needs an
    // address. What fails this is still shown, but as plain text.
    const BOOL isResolved = isBare ? m_bBareAddressesResolved : !address.m_strAddress.IsEmpty();
    if (!shown.IsEmpty()) join(text, ranges, shown, isResolved ? &address : nullptr);
  }
  Fill(text, ranges);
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

BOOL CAddressRichEditCtrl::FindPerson(const CString& text, TAddress& address) const {
  if (FindUniquePrefixMatch(text, address.m_strDisplayName, address.m_strAddress)) return TRUE;
  // An address typed out in full needs no match. Without a name it counts only where bare
  // addresses are taken as resolved.
  return ParseTypedAddress(text, address) &&
         (m_bBareAddressesResolved || !address.m_strDisplayName.IsEmpty());
}

void CAddressRichEditCtrl::Reformat() {
  const TFormattedAddresses tidy = formatAddresses(
      GetText(), GetRanges(), std::bind_front(&CAddressRichEditCtrl::FindPerson, this));
  const BOOL isNew = tidy.m_strText != GetText();
  // With the same text and as many persons as before nothing is set, which leaves caret and
  // selection alone. The same text with more persons is set again to mark them, but isn't reported
  // as a change.
  if (!isNew && tidy.m_ranges.GetAll().size() == GetRanges().GetAll().size()) return;
  SetContent(tidy.m_strText, tidy.m_ranges);
  if (isNew) TextChanged();
}

// The next person or piece of text between delimiters.
bool CAddressRichEditCtrl::FindPiece(const CString& text, int& place, TSpan& piece) const {
  // Inside a marked person blanks and delimiters belong to the name and aren't skipped. In "ann ,
  // bob" the first call gives 0-3 and leaves place at 4, the second gives 6-9, and the third
  // returns false.
  while (place < text.GetLength() && !GetRanges().FindAt(place) &&
         (text[place] == ' ' || isAddressDelimiter(text[place])))
    ++place;
  if (place >= text.GetLength()) return false;
  piece.m_nStart = place;
  if (const TMarkedRange* const range = GetRanges().FindAt(place)) {
    piece.m_nEnd = place = range->m_nEnd;
    return true;
  }
  const FindPersonFunction find = std::bind_front(&CAddressRichEditCtrl::FindPerson, this);
  // A piece of plain text also ends where a marked person begins, even with no delimiter between
  // them.
  while (place < text.GetLength() && !isAddressDelimiter(text[place]) && !GetRanges().FindAt(place))
    place = skipPart(text, place, GetRanges(), find);
  piece.m_nEnd = place;
  while (text[piece.m_nEnd - 1] == ' ') --piece.m_nEnd;
  return true;
}

void CAddressRichEditCtrl::GetUnresolvedAddresses(CMailAddressList& addresses) const {
  addresses.DeleteAll();
  const CString text = GetText();
  TSpan piece;
  for (int place = 0; FindPiece(text, place, piece);) {
    const TMarkedRange* const range = GetRanges().FindExactly(piece);
    const CString written = text.Mid(piece.m_nStart, piece.m_nEnd - piece.m_nStart);
    // The written text stands in as the name with no address, so that a piece that can't be read
    // as an address is handed out too. Nobody is asked here.
    TAddress address{written, CString()};
    if (!range) ParseTypedAddress(written, address);
    addresses.Add(range ? range->m_address : address);
  }
}

bool CAddressRichEditCtrl::GetResolvedAddresses(CMailAddressList& addresses) {
  addresses.DeleteAll();
  // Settles what can be found without a question, so that only the rest comes to ResolvePiece.
  Reformat();
  // The questions take the focus, and with it the field would tidy itself in between.
  m_bResolving = TRUE;
  TSpan piece;
  BOOL done = TRUE;
  // The text is fetched anew in each round, because ResolvePiece changes it and moves place along.
  for (int place = 0; done && FindPiece(GetText(), place, piece);) {
    if (const TMarkedRange* const range = GetRanges().FindExactly(piece))
      addresses.Add(range->m_address);
    else
      done = ResolvePiece(piece, place, addresses);
  }
  m_bResolving = FALSE;
  // All or nothing: one name left open empties the list, so a caller can't go on with half of the
  // recipients.
  if (!done) addresses.DeleteAll();
  return done;
}

bool CAddressRichEditCtrl::FindPieceAt(int place, TSpan& piece) const {
  const CString text = GetText();
  for (int next = 0; FindPiece(text, next, piece);)
    if (piece.m_nStart <= place && place <= piece.m_nEnd) return true;
  return false;
}

bool CAddressRichEditCtrl::ResolvePiece(TSpan piece, int& next, CMailAddressList& addresses) {
  TAddress address;
  // Returns before anything is changed, so the text stays as it was typed.
  if (!ResolveName(GetText().Mid(piece.m_nStart, piece.m_nEnd - piece.m_nStart), address))
    return false;
  const CString& shown = getShownText(address);
  // The deletion leaves the caret at the start of the piece, which is where the insertion has to
  // go; only then is there text to mark.
  DeleteSpan(piece);
  InsertAtCaret(shown);
  // The place found earlier was for the old text. If "bob" at 5-8 becomes "Bob Miller", the search
  // goes on at 15.
  next = piece.m_nStart + shown.GetLength();
  MarkPerson({piece.m_nStart, next}, address);
  addresses.Add(address);
  return true;
}

// ---- Keys --------------------------------------------------------------------------------------

void CAddressRichEditCtrl::OnChar(UINT character, UINT repeat, UINT) {
  // Has to come before the next test, which would drop Tab as a control character.
  if (character == VK_TAB) {
    GetParent()->PostMessage(WM_ADDRESSCTRL_TAB, GetKeyState(VK_SHIFT) < 0 ? 1 : 0,
                             m_hWnd.number());
    return;
  }
  // Backspace, Return and Ctrl with a letter also arrive here as characters, after OnKeyDown has
  // dealt with their keys; they mustn't end up in the text.
  if (isControlCharacter(character) || m_bReadOnly) return;
  while (repeat-- > 0) TypeCharacter(static_cast<char>(character));
}

void CAddressRichEditCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags) {
  const BOOL control = GetKeyState(VK_CONTROL) < 0;
  const BOOL shift = GetKeyState(VK_SHIFT) < 0;
  const BOOL isOwn =
      key == VK_BACK || key == VK_RETURN || key == VK_LEFT || key == VK_RIGHT || key == VK_DELETE ||
      (control && (key == 'C' || key == 'V' || key == 'X' || key == 'Y' || key == 'Z')) ||
      (key == VK_INSERT && (control || shift));
  // Other keys go to the base class, but in a read-only field they are dropped.
  if (!isOwn && !m_bReadOnly) return CAddressTyping::OnKeyDown(key, repeat, flags);
  while (isOwn && repeat-- > 0) RunKey(key, shift);
}

void CAddressRichEditCtrl::RunKey(UINT key, BOOL shift) {
  switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
      return MoveBy(key == VK_LEFT ? left : right, shift);
    case 'C':
      return Copy();
    case VK_INSERT:
      return shift ? Paste() : Copy();
    default:
      break;
  }
  // Moving and Ctrl+C have returned by now and so work in a read-only field; Backspace, Delete,
  // Return, V, X, Y and Z stop here.
  if (m_bReadOnly) return;
  if (key == VK_BACK) OnBackspace();
  if (key == VK_DELETE) shift&& CanCut() ? Cut() : OnDelete();
  // Return does nothing but accept a completion, so it can't put a line break into the addresses.
  if (key == VK_RETURN && IsCompletionPending()) AcceptCompletion();
  if (key == 'V') Paste();
  if (key == 'X') Cut();
  // Ctrl+Y and Ctrl+Shift+Z both redo. The messages lead to the handlers of CAddressEdit through
  // its message map.
  if (key == 'Z' || key == 'Y') SendMessage(key == 'Y' || shift ? EM_REDO : EM_UNDO);
}

void CAddressRichEditCtrl::OnKillFocus(CWnd* next) {
  EndCompletion();
  CAddressTyping::OnKillFocus(next);
  // While GetResolvedAddresses is asking, tidying would shift the places it is working with.
  if (!m_bReadOnly && !m_bResolving) Reformat();
}

// ---- Clipboard and mouse -----------------------------------------------------------------------

CString CAddressRichEditCtrl::GetRecipients(TSpan span) const {
  // Cut off at the end only, so that places in it still match the ranges, and FindPiece finds
  // nothing that begins behind the selection.
  const CString text = GetText().Left(span.m_nEnd);
  CString recipients;
  BOOL hasPerson = FALSE;
  TSpan piece;
  for (int place = span.m_nStart; FindPiece(text, place, piece);) {
    const TMarkedRange* const range = GetRanges().FindExactly(piece);
    hasPerson |= range != nullptr;
    if (!recipients.IsEmpty()) recipients += recipientSeparator;
    recipients += range ? writeRecipient(range->m_address)
                        : text.Mid(piece.m_nStart, piece.m_nEnd - piece.m_nStart);
  }
  // With no person in it the selection is copied letter for letter, with its blanks and
  // delimiters.
  return hasPerson ? recipients : text.Mid(span.m_nStart);
}

// Text without an address in it is as good as typed.
void CAddressRichEditCtrl::InsertRecipients(const CString& text) {
  CMailAddressList recipients;
  readRecipients(text, recipients);
  BOOL hasPerson = FALSE;
  for (POSITION position = recipients.GetHeadPosition(); position;) {
    // One entry with an address is enough to treat the text as a list; entries without one then
    // come along as plain text.
    hasPerson |= !recipients.GetNext(position)->m_strAddress.IsEmpty();
  }
  for (POSITION position = recipients.GetHeadPosition(); hasPerson && position;)
    InsertPerson(*recipients.GetNext(position));
  if (!hasPerson) {
    InsertAtCaret(inOneLine(text));
    AutoComplete();
  }
  TextChanged();
}

void CAddressRichEditCtrl::Copy() {
  if (CanCopy()) putTextOnClipboard(*this, GetRecipients(GetSelection()));
}

void CAddressRichEditCtrl::Cut() {
  if (!CanCut()) return;
  Copy();
  Delete(GetSelection());
}

void CAddressRichEditCtrl::Paste() {
  if (CanPaste()) Replace(getTextFromClipboard(*this));
}

// In place of the selection.
void CAddressRichEditCtrl::Replace(CString text) {
  EndCompletion();
  // Before the deletion, so that one undo brings back the replaced selection as well.
  Remember(otherChange);
  DeleteSpan(GetSelection());
  // A line break at the end would otherwise become a "; " with nobody behind it.
  InsertRecipients(text.TrimRight("\r\n"));
}

void CAddressRichEditCtrl::TakeText(const CString& text, int place) {
  EndCompletion();
  Remember(otherChange);
  // A drop in the middle of a person goes in front of it: for a person at 5-15 and a drop at 9 the
  // caret is set to 5.
  Select(GetRanges().Expand({place, place + 1}).m_nStart);
  InsertRecipients(text);
}

void CAddressRichEditCtrl::GiveText(CHARRANGE range) {
  EndCompletion();
  Remember(otherChange);
  DeletePersons({static_cast<int>(range.cpMin), static_cast<int>(range.cpMax)});
}

void CAddressRichEditCtrl::MoveText(CHARRANGE range, int place) {
  const CString text = GetDraggedText();
  const int before = GetTextLength();
  EndCompletion();
  Remember(otherChange);
  DeletePersons({static_cast<int>(range.cpMin), static_cast<int>(range.cpMax)});
  // The separator may have gone too, so the shift is measured on the length. Dragging "ann" in
  // "ann; bob; carl" to the end, 14, removes 5 characters and gives 9. A place inside the removed
  // part would come out too low and is held at cpMin.
  if (place > range.cpMin) place = std::max<int>(range.cpMin, place - (before - GetTextLength()));
  Select(GetRanges().Expand({place, place + 1}).m_nStart);
  InsertRecipients(text);
}

// A person is taken by its name without being selected first.
void CAddressRichEditCtrl::OnLButtonDown(UINT keys, CPoint point) {
  // Cleared by each press, so only the one right after a double click can count as the third.
  const DWORD former = std::exchange(m_dwDoubleClick, 0);
  if (former && GetTickCount() - former < GetDoubleClickTime()) {
    SelectAll();
    NoteSelection();
    return;
  }
  const int place = CharFromPos(point);
  const TSpan person = GetRanges().Expand({place, place + 1});
  const TSpan selection = GetSelection();
  // A press inside the selection leaves it as it is, so that several persons can be dragged
  // together.
  const BOOL isSelected = selection.m_nStart <= place && place < selection.m_nEnd;
  if (!(keys & MK_SHIFT) && !isSelected && GetRanges().FindExactly(person)) {
    SetFocus();
    Select(person);
  }
  // Where m_drag takes the press, the base class doesn't see it and can't change the selection.
  // With Shift the base class gets it in any case.
  if ((keys & MK_SHIFT) || !m_drag.Press(point)) return CAddressTyping::OnLButtonDown(keys, point);
  NoteSelection();
}

void CAddressRichEditCtrl::OnLButtonUp(UINT keys, CPoint point) {
  CAddressTyping::OnLButtonUp(keys, point);
  NoteSelection();
}

// For the middle button, whose text is what the mouse selects.
void CAddressRichEditCtrl::NoteSelection() const {
  // An empty selection leaves the earlier note in place, so a plain click doesn't wipe what the
  // middle button would insert.
  if (HasSelection()) platform::noteSelection(std::string(GetRecipients(GetSelection()).view()));
}

// A third click takes everybody.
void CAddressRichEditCtrl::OnLButtonDblClk(UINT, CPoint point) {
  m_dwDoubleClick = GetTickCount();
  TSpan piece;
  // Takes the whole piece between the delimiters, not just the word under the mouse.
  if (!FindPieceAt(CharFromPos(point), piece)) return;
  Select(piece);
  NoteSelection();
}

LRESULT CAddressRichEditCtrl::OnMiddleButton(WPARAM, LPARAM point) {
  if (m_bReadOnly) return 0;
  SetFocus();
  const int place = CharFromPos(CPoint(point));
  // Sets an empty selection first, so Replace inserts here and doesn't delete what was selected
  // before.
  Select(GetRanges().Expand({place, place + 1}).m_nStart);
  Replace(CString(platform::lastSelection()));
  return 0;
}

void CAddressRichEditCtrl::SelectAll() {
  // For the control an end of -1 means the end of the text; GetSelection gives the real places
  // afterwards.
  if (CanSelectAll()) Select({0, -1});
}

int CAddressRichEditCtrl::ResizeAndCountLines(int width, int height) {
  if (width <= 0) return 1;
  // The lines depend on the width, so the size has to be set before they are counted.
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
  // Read again, because the click may have moved the selection. The entries about a person appear
  // only if exactly one person is selected.
  const TMarkedRange* const range = GetRanges().FindExactly(GetSelection());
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
    // Copied, because the command is handled after this method is through, and the pointer into
    // the ranges may not last until then.
    m_contextAddress = range->m_address;
    menu.AppendMenu(MF_SEPARATOR);
    if (m_bReadOnly) add(ID_ADDRESS_ADD, IDS_ADDRESS_ADD);
    add(ID_ADDRESS_PROPERTIES, IDS_ADDRESS_PROPERTIES);
  }
  // The menu wants its place in coordinates of the screen.
  ClientToScreen(&point);
  menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CAddressRichEditCtrl::OnProperties() {
  CString caption;
  // The text from the resources serves as the format and has to take exactly one string, the name.
  caption.Format(CString(MAKEINTRESOURCE(IDS_PROPERTIES_OF)),
                 m_contextAddress.m_strDisplayName.GetString());
  CPersonPropertiesDlg(caption, m_contextAddress.m_strDisplayName, m_contextAddress.m_strAddress,
                       this)
      .DoModal();
}

void CAddressRichEditCtrl::OnAddToAddressBook() { offerToAddressBook({m_contextAddress}); }
