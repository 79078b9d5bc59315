#include "suite/webpane/frame/address_bar.h"

#include <algorithm>

#include "suite/basekit/basekit.h"
#include "suite/webpane/frame/address_history.h"

namespace {

// A key brings one letter, and every kind of pasting more.
bool isPasted(std::string_view before, std::string_view now) {
  const auto start = std::ranges::mismatch(before, now);
  before.remove_prefix(static_cast<std::size_t>(start.in1 - before.begin()));
  now.remove_prefix(static_cast<std::size_t>(start.in2 - now.begin()));
  while (!before.empty() && !now.empty() && before.back() == now.back()) {
    before.remove_suffix(1);
    now.remove_suffix(1);
  }
  const auto beginsLetter = [](char byte) { return (static_cast<BYTE>(byte) & 0xC0) != 0x80; };
  return std::ranges::count_if(now, beginsLetter) > 1;
}

}  // namespace

BOOL CComboBoxEdit::PreTranslateMessage(MSG* message) {
  if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
    m_owner.RestoreURL();
    return TRUE;
  }
  if (message->message == WM_LBUTTONDOWN) m_bEntered = ::GetFocus() != m_hWnd;
  if (message->message == WM_LBUTTONUP && std::exchange(m_bEntered, false))
    SelectAllUnlessDragged();
  return CEdit::PreTranslateMessage(message);
}

void CComboBoxEdit::SelectAllUnlessDragged() {
  int start = 0, end = 0;
  GetSel(start, end);
  if (start == end) SetSel(0, -1);
}

BEGIN_MESSAGE_MAP(CURLComboBox, CComboBoxEx)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_MESSAGE(WM_SETTEXT, &CURLComboBox::OnSetText)
ON_CONTROL_REFLECT(CBN_EDITCHANGE, &CURLComboBox::OnEditChange)
END_MESSAGE_MAP()

// ---- The window --------------------------------------------------------------------------------

int CURLComboBox::OnCreate(LPCREATESTRUCT description) {
  if (CComboBoxEx::OnCreate(description) == -1) return -1;
  m_strProfile = CProfileReg::GetDefaultProfileName();
  int index = 0;
  for (const CString& address : readAddresses(m_strProfile, typedAddresses))
    InsertURL(address, index++);
  if (const CEdit* const edit = GetEditCtrl()) {
    m_edit = std::make_unique<CComboBoxEdit>(*this);
    m_edit->SubclassWindow(edit->m_hWnd);
  }
  return 0;
}

void CURLComboBox::OnDestroy() {
  SaveList();
  if (m_edit) m_edit->UnsubclassWindow();
  CComboBoxEx::OnDestroy();
}

void CURLComboBox::SaveList() {
  if (m_strProfile.IsEmpty()) return;
  const auto most = static_cast<int>(readLimit(m_strProfile, "Max Typed URL", 500, 100));
  std::vector<CString> addresses;
  for (int i = 0; i < std::min(GetCount(), most); ++i)
    if (CString address; GetURLAt(i, address)) addresses.push_back(address);
  writeAddresses(m_strProfile, typedAddresses, addresses);
}

// ---- The address -------------------------------------------------------------------------------

void CURLComboBox::SetURL(const CString& address, BOOL force) {
  m_strURL = address;
  const bool hasFocus = m_edit && ::GetFocus() == m_edit->m_hWnd;
  if (hasFocus && !force && m_edit->GetModify()) return;
  if (const CString shown = GetTyped(); shown != address) {
    int start = 0, end = 0;
    if (hasFocus) m_edit->GetSel(start, end);
    SetWindowText(address);
    // In a small window the end of the host shows, which tells whose the page is.
    if (!hasFocus && m_edit) m_edit->SetSel(endOfHost(address), endOfHost(address));
    // Who has selected all is about to type.
    if (end > start && end - start == shown.GetLength()) m_edit->SetSel(0, -1);
  }
  ClearModified();
}

void CURLComboBox::ClearModified() {
  if (m_edit) m_edit->SetModify(FALSE);
}

void CURLComboBox::RestoreURL() {
  if (m_strURL.IsEmpty()) return;
  SetWindowText(m_strURL);
  ClearModified();
  SetFocus();
  if (m_edit) m_edit->SetSel(0, -1);  // what is typed next takes its place
}

CString CURLComboBox::GetTyped() {
  CString text;
  if (m_edit) m_edit->GetWindowText(text);
  return text;
}

// A proposal is accepted by a key that leads into it or behind it.
CString CURLComboBox::GetWanted() {
  const CString text = GetTyped();
  int start = 0, end = 0;
  if (m_edit) m_edit->GetSel(start, end);
  const bool isProposal =
      end > start && end == text.GetLength() && text.Left(start) == m_strLastText;
  return isProposal ? m_strLastText : text;
}

// ---- The list ----------------------------------------------------------------------------------

void CURLComboBox::InsertURL(const CString& address, int index) {
  COMBOBOXEXITEM item{};
  item.mask = CBEIF_TEXT;
  item.iItem = index;
  item.pszText = const_cast<LPSTR>(LPCSTR(address));
  InsertItem(&item);
}

int CURLComboBox::FindURL(const CString& address, int first) {
  CString known;
  for (int i = first; GetURLAt(i, known); ++i)
    if (known.CompareNoCase(address) == 0) return i;
  return -1;
}

bool CURLComboBox::GetURLAt(int index, CString& address) {
  char text[4096] = "";
  COMBOBOXEXITEM item{};
  item.mask = CBEIF_TEXT;
  item.iItem = index;
  item.pszText = text;
  item.cchTextMax = sizeof text;
  const BOOL found = index >= 0 && index < GetCount() && GetItem(&item);
  address = found ? text : "";
  return found;
}

void CURLComboBox::RemoveAllURLs() {
  while (GetCount() > 0 && DeleteItem(0) >= 0) {
  }
}

// ---- Completion --------------------------------------------------------------------------------

LRESULT CURLComboBox::OnSetText(WPARAM, LPARAM text) {
  const bool before = std::exchange(m_bCompleting, true);
  const LRESULT result = Default();
  m_bCompleting = before;
  m_strLastText = reinterpret_cast<LPCSTR>(text);
  return result;
}

// Only what is added at the end gets a proposal; who deletes doesn't want it back.
void CURLComboBox::OnEditChange() {
  if (m_bCompleting || !m_edit) return;
  CString typed = GetTyped();
  // Who is told to paste a script here doesn't know what it does.
  if (isScriptAddress(typed) && isPasted(m_strLastText.view(), typed.view())) {
    typed = withoutScriptScheme(typed);
    ReplaceTyped(typed, typed.GetLength());
  }
  int start = 0, end = 0;
  m_edit->GetSel(start, end);
  const bool added = end == typed.GetLength() && !m_strLastText.view().starts_with(typed.view());
  if (CString completion; added && CAddressHistory::Get().Complete(typed, completion))
    ReplaceTyped(completion, typed.GetLength());
  m_strLastText = typed;
}

void CURLComboBox::ReplaceTyped(const CString& text, int selectedFrom) {
  m_bCompleting = true;
  m_edit->SetWindowText(text);
  m_edit->SetModify(TRUE);
  m_edit->SetSel(selectedFrom, text.GetLength());
  m_bCompleting = false;
}
