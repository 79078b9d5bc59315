/*
 * Runs the chosen conversions inside a modal dialog and ends it with IDOK, IDCANCEL or -1 for a
 * failure. OnInitDialog posts a message that starts OnConvert once the dialog is up; for each pair
 * Convert then moves entries from source to destination and collects the e-mail addresses of the
 * people among them. The work is done on the dialog's own thread, so input is taken in between
 * entries; without that Cancel would go unnoticed.
 */
#include "suite/import/convert/conversion_progress.h"

#include <array>

#include "suite/import/convert/resource.h"

#define WM_CONVERT 0x1400

BEGIN_MESSAGE_MAP(CConversionProgressDlg, CEDialog)
ON_MESSAGE(WM_CONVERT, &CConversionProgressDlg::OnConvert)
END_MESSAGE_MAP()

ConverterInfo infoOf(IConverter& converter) {
  ConverterInfo info{};
  info.cbSize = sizeof info;
  converter.GetInfo(&info);
  return info;
}

// MAKEINTRESOURCE makes CString load the text from the resources. Whatever isn't bookmarks is
// labelled as addresses.
CString kindLabel(DWORD kind) {
  return MAKEINTRESOURCE(kind == kindBookmarks ? IDS_BOOKMARKS : IDS_ADDRESSES);
}

CConversionProgressDlg::CConversionProgressDlg(std::vector<const ConversionPair*> pairs,
                                               CWnd* parent)
    : CEDialog(IDD_CONVERTING, parent), m_pairs(std::move(pairs)) {}

BOOL CConversionProgressDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SendDlgItemMessage(IDC_PROGRESS, PBM_SETRANGE, 0, MAKELPARAM(0, 100));
  // The number of entries isn't known beforehand: after 20 steps of 5 the bar is full and starts
  // again.
  SendDlgItemMessage(IDC_PROGRESS, PBM_SETSTEP, 5, 0);
  PostMessage(WM_CONVERT);
  return TRUE;
}

LRESULT CConversionProgressDlg::OnConvert(WPARAM, LPARAM) {
  ShowWindow(SW_SHOW);
  if (!m_fields.Open()) {
    EndDialog(-1);
    return 0;
  }
  for (const ConversionPair* const pair : m_pairs)
    if (!m_bCancelled) Convert(*pair);
  int result = m_bCancelled ? IDCANCEL : IDOK;
  // Closes the destinations after a cancel too, as they report here whether an entry failed; a
  // failure outweighs the cancel.
  for (const ConversionPair* const pair : m_pairs)
    if (pair->destination->Close() != S_OK) result = -1;
  EndDialog(result);
  return 0;
}

void CConversionProgressDlg::Announce(const ConversionPair& pair, DWORD kind) {
  const ConverterInfo from = infoOf(*pair.source), to = infoOf(*pair.destination);
  CString caption, text;
  caption.Format(UINT{IDS_CONVERTING}, kindLabel(kind));
  text.Format(UINT{IDS_FROM_TO}, from.name, from.version, CString(to.name) + " " + to.version);
  SetWindowText(caption);
  SetDlgItemText(IDC_PROGRESS_TEXT, text);
  SendDlgItemMessage(IDC_PROGRESS, PBM_SETPOS, 0, 0);
  // Painted at once, because the loop in Convert fetches an entry before it takes in messages.
  RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME | RDW_ALLCHILDREN | RDW_UPDATENOW);
}

void CConversionProgressDlg::Convert(const ConversionPair& pair) {
  const DWORD kind = infoOf(*pair.source).kind;
  Announce(pair, kind);
  CComPtr<IConverterItems> items;
  if (FAILED(pair.source->QueryInterface(IConverterItems::interfaceId,
                                         reinterpret_cast<void**>(&items))))
    return;
  // A source can stand in several pairs, and the one before has read it to its end.
  items->Reset();
  // Cancel is asked about before Next, so no entry is fetched that nobody would delete.
  for (ConverterEntry* entry = nullptr; !m_bCancelled && items->Next(&entry) == S_OK;) {
    pair.destination->PutItem(entry);
    if (kind == kindAddresses) CollectAddress(entry);
    ::operator delete(entry);
    SendDlgItemMessage(IDC_PROGRESS, PBM_STEPIT, 0, 0);
    TakeInput();
  }
}

void CConversionProgressDlg::CollectAddress(const ConverterEntry* entry) {
  std::array<CString, addressFieldCount> fields;
  if (m_fields.Unpack(entry, fields) != S_OK || fields[addressEMail].IsEmpty()) return;
  CString name = (fields[addressFirstName] + " " + fields[addressLastName]).Trim();
  // The longer name wins, the display name on a tie: "Jane Doe" from the two fields beats "jdoe".
  if (fields[addressDisplayName].GetLength() >= name.GetLength()) name = fields[addressDisplayName];
  CAddressEntry address(name, fields[addressEMail]);
  m_addresses.Add(address);
}

// Of this dialog only: the others wait for it.
void CConversionProgressDlg::TakeInput() {
  for (MSG message; PeekMessage(&message, m_hWnd, 0, 0, PM_REMOVE);)
    if (!IsDialogMessage(&message)) {
      TranslateMessage(&message);
      DispatchMessage(&message);
    }
}
