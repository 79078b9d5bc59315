/*
 * Keeps what was entered in a list of places, one for each character shown, and rewrites the
 * window text from that list after a change. Since a place and a character of the text share their
 * position, selection offsets from the edit serve directly as indexes into the list. Typing,
 * pasting and deleting change places first and then go through ShowAt, which refreshes the text,
 * sets the caret and tells the parent. With no mask the list is empty and messages fall through to
 * the ordinary edit.
 */
#include "platform/windows/toolkit/mask_edit.h"

#include <cctype>

IMPLEMENT_DYNAMIC(SECMaskEdit, CEdit)

BEGIN_MESSAGE_MAP(SECMaskEdit, CEdit)
ON_WM_CHAR()
ON_WM_KEYDOWN()
ON_WM_SETFOCUS()
ON_MESSAGE(WM_PASTE, &SECMaskEdit::OnPaste)
ON_MESSAGE(WM_CUT, &SECMaskEdit::OnCut)
ON_MESSAGE(WM_CLEAR, &SECMaskEdit::OnClear)
END_MESSAGE_MAP()

// ---- Mask and data -----------------------------------------------------------------------------

bool SECMaskEdit::Fits(char kind, char character) {
  // The character functions need a non-negative value, which a plain char above 127 may not be.
  const auto byte = static_cast<unsigned char>(character);
  switch (kind) {
    case '#':
      return byte >= '0' && byte <= '9';
    case '?':
      return std::isalpha(byte);
    case 'A':
      return std::isalnum(byte);
    default:
      return byte >= ' ';
  }
}

BOOL SECMaskEdit::SetMask(LPCSTR mask) {
  m_mask = mask;
  places_.clear();
  for (int i = 0; i < m_mask.GetLength(); ++i) {
    const char letter = m_mask[i];
    // The mask "\##" gives a literal "#" and then a digit place. A backslash at the very end has
    // nothing to protect and stands as a literal itself.
    if (letter == '\\' && i + 1 < m_mask.GetLength())
      places_.push_back({0, m_mask[++i], 0});
    else if (letter == '#' || letter == '?' || letter == 'A' || letter == '&')
      places_.push_back({letter, 0, 0});
    else
      places_.push_back({0, letter, 0});
  }
  if (m_hWnd) UpdateDisplay();
  return TRUE;
}

BOOL SECMaskEdit::SetData(const CString& data, int start, int end, BOOL update) {
  const int count = static_cast<int>(places_.size());
  if (end <= 0 || end > count) end = count;
  int place = std::clamp(start, 0, count);
  // The range is emptied first, so data shorter than the range leaves the rest unfilled.
  for (int i = place; i < end; ++i) places_[static_cast<std::size_t>(i)].data = 0;
  BOOL all = TRUE;
  for (int i = 0; i < data.GetLength(); ++i) {
    // With the mask "##/##", "12a4" fills places 0 and 1, skips the literal at 2, drops "a" and
    // puts "4" in place 3. The result is FALSE although three characters were stored.
    place = NextPlace(place);
    if (place >= end || !Fits(places_[static_cast<std::size_t>(place)].kind, data[i])) {
      all = FALSE;
      continue;
    }
    places_[static_cast<std::size_t>(place++)].data = data[i];
  }
  if (update && m_hWnd) UpdateDisplay();
  return all;
}

CString SECMaskEdit::GetData() const {
  std::string data;
  // A gap becomes a space so that later characters keep their distance. When nothing but spaces is
  // found, the search gives npos, and adding 1 wraps to 0, which empties the string.
  for (const Place& place : places_)
    if (place.kind) data += place.data ? place.data : ' ';
  data.erase(data.find_last_not_of(' ') + 1);
  return data.c_str();
}

CString SECMaskEdit::GetDisplayText() const {
  std::string text;
  for (const Place& place : places_)
    text += !place.kind ? place.literal : place.data ? place.data : GetPromptChar();
  return text.c_str();
}

BOOL SECMaskEdit::IsComplete() const {
  return std::ranges::all_of(places_, [](const Place& place) { return !place.kind || place.data; });
}

void SECMaskEdit::UpdateDisplay() {
  if (places_.empty()) return;
  previousDisplay_ = GetDisplayText();
  SetWindowText(previousDisplay_);
  SetModify(TRUE);
}

BOOL SECMaskEdit::AttachEdit(int id, CWnd* parent) {
  if (!SubclassDlgItem(static_cast<UINT>(id), parent)) return FALSE;
  // A mask or data set before there was a window has not been shown yet.
  UpdateDisplay();
  return TRUE;
}

// ---- Typing ------------------------------------------------------------------------------------

int SECMaskEdit::NextPlace(int from) const {
  const int count = static_cast<int>(places_.size());
  while (from < count && !places_[static_cast<std::size_t>(from)].kind) ++from;
  return from;
}

void SECMaskEdit::ShowAt(int caret) {
  UpdateDisplay();
  // Replacing the text resets the selection, so the caret is set afterwards.
  SetSel(caret, caret);
  if (CWnd* const parent = GetParent())
    parent->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), static_cast<int>(EN_CHANGE)),
                        static_cast<LPARAM>(m_hWnd.number()));
}

bool SECMaskEdit::EraseSelection() {
  int start = 0, end = 0;
  GetSel(start, end);
  // Places are emptied, not removed, so nothing behind the selection moves up.
  for (int i = start; i < end && i < static_cast<int>(places_.size()); ++i)
    places_[static_cast<std::size_t>(i)].data = 0;
  return start != end;
}

// From the caret on; what the mask has already may be typed along with the rest.
void SECMaskEdit::Enter(const CString& text) {
  int start = 0, end = 0;
  GetSel(start, end);
  EraseSelection();
  int at = start;
  bool refused = false;
  for (int i = 0; i < text.GetLength(); ++i) {
    const auto here = static_cast<std::size_t>(at);
    // Because of this step, "12/34" and "1234" fill the mask "##/##" alike.
    if (here < places_.size() && !places_[here].kind && places_[here].literal == text[i]) {
      ++at;
      continue;
    }
    const int next = NextPlace(at);
    if (next >= static_cast<int>(places_.size()) ||
        !Fits(places_[static_cast<std::size_t>(next)].kind, text[i])) {
      // A refused character leaves the position as it was, and the next one is tried there.
      // However many are refused, there is one beep.
      refused = true;
      continue;
    }
    places_[static_cast<std::size_t>(next)].data = text[i];
    at = next + 1;
  }
  if (refused) ::MessageBeep(0);
  // The caret skips literals to the next place for input. If none is left it stays behind the last
  // character: in "(##)" it ends at 3, before the bracket.
  ShowAt(NextPlace(at) < static_cast<int>(places_.size()) ? NextPlace(at) : at);
}

void SECMaskEdit::OnChar(UINT character, UINT repeat, UINT flags) {
  constexpr UINT wordBack = 0x7F;  // a mask has no words
  // Ctrl+Backspace arrives as 0x7F, which would otherwise count as a printable character.
  if (character == wordBack) character = VK_BACK;
  if (places_.empty() || (GetStyle() & ES_READONLY) || (character < ' ' && character != VK_BACK))
    return CEdit::OnChar(character, repeat, flags);
  if (character != VK_BACK) return Enter(CString(static_cast<char>(character)));
  int start = 0, end = 0;
  GetSel(start, end);
  // With the mask "##/##" and the caret at 3, Backspace steps over the literal, empties place 1
  // and leaves the caret there.
  if (!EraseSelection()) {
    while (start > 0 && !places_[static_cast<std::size_t>(start - 1)].kind) --start;
    if (start == 0) return;
    places_[static_cast<std::size_t>(--start)].data = 0;
  }
  ShowAt(start);
}

void SECMaskEdit::OnKeyDown(UINT key, UINT repeat, UINT flags) {
  if (key != VK_DELETE || places_.empty() || (GetStyle() & ES_READONLY))
    return CEdit::OnKeyDown(key, repeat, flags);
  int start = 0, end = 0;
  GetSel(start, end);
  // On a literal this shows no effect, since display and data look at the kind first.
  if (!EraseSelection() && start < static_cast<int>(places_.size()))
    places_[static_cast<std::size_t>(start)].data = 0;
  ShowAt(start);
}

void SECMaskEdit::OnSetFocus(CWnd* before) {
  CEdit::OnSetFocus(before);
  // An empty field begins at its first place.
  if (!places_.empty() && GetData().IsEmpty()) SetSel(NextPlace(0), NextPlace(0));
}

LRESULT SECMaskEdit::OnPaste(WPARAM, LPARAM) {
  if (places_.empty()) return Default();
  if ((GetStyle() & ES_READONLY) || !OpenClipboard()) return 0;
  CString text;
  const HGLOBAL data(::GetClipboardData(CF_TEXT));
  if (const auto* const letters = data ? static_cast<LPCSTR>(::GlobalLock(data)) : nullptr) {
    text = letters;
    ::GlobalUnlock(data);
  }
  ::CloseClipboard();
  // The clipboard is closed by now, because Enter calls into the parent through ShowAt.
  Enter(text);
  return 0;
}
LRESULT SECMaskEdit::OnCut(WPARAM, LPARAM) {
  if (places_.empty()) return Default();
  // This copies the text as displayed, literals included. In a read-only field the copy still
  // happens and OnClear then erases nothing.
  Copy();
  return OnClear(0, 0);
}
LRESULT SECMaskEdit::OnClear(WPARAM, LPARAM) {
  if (places_.empty()) return Default();
  int start = 0, end = 0;
  GetSel(start, end);
  if (!(GetStyle() & ES_READONLY) && EraseSelection()) ShowAt(start);
  return 0;
}

void DDX_MaskEdit(CDataExchange* exchange, SECMaskEdit& control, CString& value, CString& data) {
  if (exchange->m_bSaveAndValidate) {
    control.GetWindowText(value);
    data = control.GetData();
  } else {
    control.SetData(data);
  }
}
