/*
 * Lists the printers and runs the print and print setup dialogs on the PRINTDLG in m_pd.
 * platform::printers joins those of the Windows profile with those of the host, the usual one
 * first; GetDefaults takes that first one without a dialog, while OnInitDialog and OnOK match
 * items of the box to the list by index. Take writes a printer into the global memory of hDevNames
 * and hDevMode, from which nameAt, GetCopies and CreatePrinterDC read. So a device context is made
 * only after Take and after the choices are stored.
 */
#include <QLocale>

#include "platform/kernel/memory.h"
#include "platform/kernel/profile.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"

using platform::controlAt;
using platform::Printer;

IMPLEMENT_DYNAMIC(CPrintDialog, CCommonDialog)

namespace {

// firstPart is where the driver stands in the comma-separated line. The usual printer's line
// begins with its name, so the driver is part 1 and the port part 2; an entry of "devices" has
// them at 0 and 1.
Printer printerFrom(const CString& name, const CString& line, int firstPart) {
  Printer printer;
  printer.name = name;
  AfxExtractSubString(printer.driver, line, firstPart, ',');
  AfxExtractSubString(printer.port, line, firstPart + 1, ',');
  return printer;
}

// Empty if there is no such setting; a text longer than 1023 characters is cut.
CString setting(LPCSTR section, LPCSTR key) {
  char text[1024] = {};
  GetProfileString(section, key, "", text, sizeof text);
  return text;
}

platform::DialogTemplate layoutFor(const PRINTDLG& print) {
  // The radio buttons change meaning with this flag: rad1 and rad2 are portrait and landscape in
  // the setup, but all pages and the selection when printing, where rad3 stands for a range of
  // pages.
  const bool setup = print.Flags & PD_PRINTSETUP;
  const DWORD radio = BS_AUTORADIOBUTTON | WS_TABSTOP;
  std::vector<platform::DialogItem> items{
      controlAt({8, 4, 280, 34}, "Button", -1, "Printer", BS_GROUPBOX),
      controlAt({16, 17, 44, 26}, "Static", -1, "&Name:", SS_LEFT),
      controlAt({52, 15, 272, 100}, "ComboBox", cmb4, "",
                CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP),
  };
  if (setup) {
    items.push_back(controlAt({8, 40, 280, 72}, "Button", -1, "Orientation", BS_GROUPBOX));
    items.push_back(controlAt({16, 54, 100, 64}, "Button", rad1, "P&ortrait", radio | WS_GROUP));
    items.push_back(controlAt({110, 54, 200, 64}, "Button", rad2, "L&andscape", radio));
  } else {
    const DWORD selection = print.Flags & PD_NOSELECTION ? WS_DISABLED : 0;
    const DWORD pages = print.Flags & PD_NOPAGENUMS ? WS_DISABLED : 0;
    items.push_back(controlAt({8, 40, 164, 98}, "Button", -1, "Print range", BS_GROUPBOX));
    items.push_back(controlAt({16, 52, 60, 62}, "Button", rad1, "&All", radio | WS_GROUP));
    items.push_back(controlAt({16, 66, 60, 76}, "Button", rad3, "Pa&ges", radio | pages));
    items.push_back(controlAt({16, 80, 76, 90}, "Button", rad2, "&Selection", radio | selection));
    // WS_GROUP ends the group of radio buttons here, so the arrow keys stay among the three above.
    items.push_back(controlAt({64, 67, 84, 76}, "Static", -1, "&from:", SS_LEFT | WS_GROUP));
    items.push_back(
        controlAt({84, 65, 108, 77}, "Edit", edt1, "", ES_NUMBER | WS_BORDER | WS_TABSTOP | pages));
    items.push_back(controlAt({114, 67, 128, 76}, "Static", -1, "&to:", SS_LEFT));
    items.push_back(controlAt({128, 65, 152, 77}, "Edit", edt2, "",
                              ES_NUMBER | WS_BORDER | WS_TABSTOP | pages));
    items.push_back(controlAt({170, 40, 280, 98}, "Button", -1, "Copies", BS_GROUPBOX));
    items.push_back(controlAt({178, 54, 244, 63}, "Static", -1, "Number of &copies:", SS_LEFT));
    items.push_back(
        controlAt({246, 52, 272, 64}, "Edit", edt3, "", ES_NUMBER | WS_BORDER | WS_TABSTOP));
    items.push_back(
        controlAt({178, 74, 272, 84}, "Button", chx2, "C&ollate", BS_AUTOCHECKBOX | WS_TABSTOP));
  }
  // The buttons sit below whichever groups were added: the dialog is 78 + 21 = 99 units high as
  // setup and 104 + 21 = 125 for printing.
  const int top = setup ? 78 : 104;
  items.push_back(controlAt({180, top, 228, top + 14}, "Button", IDOK, "OK",
                            BS_DEFPUSHBUTTON | WS_TABSTOP | WS_GROUP));
  items.push_back(controlAt({232, top, 280, top + 14}, "Button", IDCANCEL, "Cancel",
                            BS_PUSHBUTTON | WS_TABSTOP));
  return platform::dialogOf({288, top + 21}, setup ? "Print Setup" : "Print", std::move(items));
}

// Locked for a scope.
template <class Record>
class Locked {
 public:
  // Null memory, or a lock that fails, gives a null record, which users can test for. Then the
  // destructor unlocks nothing.
  explicit Locked(HGLOBAL memory)
      : memory_(memory), record_(memory ? static_cast<Record*>(GlobalLock(memory)) : nullptr) {}
  ~Locked() {
    if (record_) GlobalUnlock(memory_);
  }
  // A copy would unlock the same memory a second time.
  Locked(const Locked&) = delete;
  Locked& operator=(const Locked&) = delete;
  Record* operator->() const { return record_; }
  operator Record*() const { return record_; }

 private:
  HGLOBAL memory_;
  Record* record_;
};

}  // namespace

// What one of the host's programs says, line by line. Some ask the printer itself, which may be
// off.
static std::vector<CString> linesOf(const CString& command) {
  std::vector<CString> lines;
  // LC_ALL=C keeps the output in the wording that hostPrinters searches for. The timeout ends a
  // program that gives no answer within five seconds, and its error messages are dropped. A shell
  // parses the command, so callers must quote any name they put in.
  FILE* const output = ::popen("LC_ALL=C timeout 5 " + command + " 2>/dev/null", "r");
  if (!output) return lines;
  char text[4096];
  while (std::fgets(text, sizeof text, output)) {
    // A line longer than the buffer arrives as several entries.
    lines.emplace_back(text);
    lines.back().TrimRight();
  }
  ::pclose(output);
  return lines;
}

// Those of the host, its usual one first.
static std::vector<CString> hostPrinters() {
  std::vector<CString> names;
  constexpr char usual[] = "system default destination: ";
  for (CString line : linesOf("lpstat -d -e")) {
    // "system default destination: Office" becomes "Office", and as -d stands before -e it comes
    // first. The same name comes again from -e; printers() leaves out the repetition.
    if (line.Left(sizeof usual - 1) == usual) line = line.Mid(sizeof usual - 1);
    // Names have no blanks, what else is told has.
    if (!line.IsEmpty() && line.Find(' ') < 0) names.push_back(line);
  }
  return names;
}

// What lies in the printer. The host marks it in the list of sizes; else it is the country's.
static SHORT paperIn(CString printer) {
  // Inside single quotes the shell knows no escape, so each quote in the name closes the text,
  // adds an escaped quote and opens it again: A'B becomes 'A'\''B'.
  printer.Replace("'", "'\\''");
  for (const CString& line : linesOf("lpoptions -p '" + printer + "' -l")) {
    // The asterisk marks the current value in the line of choices, as in "PageSize/Media Size:
    // Letter *A4".
    if (line.Left(9) != "PageSize/") continue;
    if (line.Find("*Letter") >= 0) return DMPAPER_LETTER;
    if (line.Find("*A4") >= 0) return DMPAPER_A4;
  }
  // Only the US system counts as not metric here, so the imperial system of the UK gets A4.
  const bool isMetric = QLocale::system().measurementSystem() != QLocale::ImperialUSSystem;
  return isMetric ? DMPAPER_A4 : DMPAPER_LETTER;
}

// The order is part of the result: the first is the default for GetDefaults and for the dialog's
// box. The profile's printers come before those known to the host alone.
std::vector<Printer> platform::printers() {
  std::vector<Printer> found;
  const CString usual = setting("windows", "device");
  if (!usual.IsEmpty()) {
    CString name;
    AfxExtractSubString(name, usual, 0, ',');
    found.push_back(printerFrom(name, usual, 1));
  }
  char names[4096] = {};
  // Without a key the call returns all key names of the section, each ended by a zero, with an
  // empty one after the last. That empty name stops the loop.
  GetProfileString("devices", nullptr, "", names, sizeof names);
  for (const char* name = names; *name; name += std::strlen(name) + 1) {
    // The usual printer is already at the front.
    if (!found.empty() && found.front().name.CompareNoCase(name) == 0) continue;
    found.push_back(printerFrom(name, setting("devices", name), 0));
  }
  for (const CString& name : hostPrinters())
    if (std::ranges::find(found, name, &Printer::name) == found.end())
      found.push_back({name, "WINSPOOL", "LPT1:"});
  return found;
}

CPrintDialog::CPrintDialog(BOOL setupOnly, DWORD flags, CWnd* parent) : CCommonDialog(parent) {
  m_pd.Flags = setupOnly ? flags | PD_PRINTSETUP : flags;
}

void CPrintDialog::Take(const Printer& printer) {
  const CString texts[] = {printer.driver, printer.name, printer.port};
  // The block holds the DEVNAMES header and then the three texts with their zeros. For "WINSPOOL",
  // "Office" and "LPT1:" that is 8 + 9 + 7 + 6 = 30 bytes, with the texts at offsets 8, 17 and 24.
  std::size_t size = sizeof(DEVNAMES);
  for (const CString& text : texts) size += static_cast<std::size_t>(text.GetLength()) + 1;
  // In place: the program keeps the same handle for its next job.
  m_pd.hDevNames =
      m_pd.hDevNames ? GlobalReAlloc(m_pd.hDevNames, size, GMEM_MOVEABLE) : GlobalAlloc(GHND, size);
  const Locked<BYTE> memory(m_pd.hDevNames);
  WORD offsets[3];
  WORD at = sizeof(DEVNAMES);
  for (int i = 0; i < 3; ++i) {
    offsets[i] = at;
    std::memcpy(memory + at, static_cast<LPCSTR>(texts[i]),
                static_cast<std::size_t>(texts[i].GetLength()) + 1);
    at = static_cast<WORD>(at + texts[i].GetLength() + 1);
  }
  const DEVNAMES names{offsets[0], offsets[1], offsets[2], 0};
  std::memcpy(memory, &names, sizeof names);

  // Made only once, so the orientation and copies of an earlier job survive a change of printer.
  // Paper size and device name below are set anew for each printer.
  if (!m_pd.hDevMode) {
    m_pd.hDevMode = GlobalAlloc(GHND, sizeof(DEVMODE));
    const Locked<DEVMODE> mode(m_pd.hDevMode);
    mode->dmSpecVersion = 0x400;
    mode->dmSize = sizeof(DEVMODE);
    mode->dmFields = DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES;
    mode->dmOrientation = DMORIENT_PORTRAIT;
    mode->dmCopies = 1;
  }
  const Locked<DEVMODE> mode(m_pd.hDevMode);
  mode->dmPaperSize = paperIn(printer.name);
  // Cleared first because copy writes no terminator; a longer name is cut to CCHDEVICENAME - 1
  // characters.
  std::memset(mode->dmDeviceName, 0, CCHDEVICENAME);
  printer.name.view().copy(mode->dmDeviceName, CCHDEVICENAME - 1);
}

BOOL CPrintDialog::GetDefaults() {
  const std::vector<Printer> all = platform::printers();
  if (all.empty()) return FALSE;
  Take(all.front());
  if (m_pd.Flags & PD_RETURNDC) m_pd.hDC = CreatePrinterDC();
  return TRUE;
}

INT_PTR CPrintDialog::DoModal() {
  if (m_pd.hwndOwner && !m_pParentWnd) m_pParentWnd = FromHandle(m_pd.hwndOwner);
  // With no printer at all the dialog does not open. PD_NOWARNING suppresses the message, not the
  // cancelled result.
  if (platform::printers().empty()) {
    if (!(m_pd.Flags & PD_NOWARNING))
      ::MessageBox(GetSafeOwner(m_pParentWnd),
                   "Before you can print, you need to install a printer.", "Print",
                   MB_OK | MB_ICONEXCLAMATION);
    return IDCANCEL;
  }
  layout_ = layoutFor(m_pd);
  InitModalIndirect(&layout_);
  return CDialog::DoModal() == IDOK ? IDOK : IDCANCEL;
}

BOOL CPrintDialog::OnInitDialog() {
  CDialog::OnInitDialog();
  auto* const box = static_cast<CComboBox*>(GetDlgItem(cmb4));
  // The box has no CBS_SORT, so item numbers are indexes in the list of printers. OnOK relies on
  // this.
  for (const Printer& printer : platform::printers()) box->AddString(printer.name);
  const CString current = m_pd.hDevNames ? GetDeviceName() : CString();
  const int known = current.IsEmpty() ? -1 : box->FindStringExact(-1, current);
  // FindStringExact gives -1 for an unknown printer, and then the first one, the usual, is
  // selected.
  box->SetCurSel(std::max(known, 0));
  if (m_pd.Flags & PD_PRINTSETUP) {
    const Locked<DEVMODE> mode(m_pd.hDevMode);
    // Without a device mode yet, portrait is checked.
    const bool across = mode && mode->dmOrientation == DMORIENT_LANDSCAPE;
    CheckRadioButton(rad1, rad2, across ? rad2 : rad1);
    return TRUE;
  }
  CheckRadioButton(rad1, rad3, PrintRange() ? rad3 : PrintSelection() ? rad2 : rad1);
  if (m_pd.nFromPage) SetDlgItemInt(edt1, m_pd.nFromPage, FALSE);
  if (m_pd.nToPage) SetDlgItemInt(edt2, m_pd.nToPage, FALSE);
  SetDlgItemInt(edt3, m_pd.nCopies ? m_pd.nCopies : 1, FALSE);
  CheckDlgButton(chx2, PrintCollate());
  return TRUE;
}

void CPrintDialog::OnOK() {
  const std::vector<Printer> all = platform::printers();
  const auto chosen = static_cast<std::size_t>(SendDlgItemMessage(cmb4, CB_GETCURSEL));
  // No selection is CB_ERR, which as an unsigned number exceeds any size; the dialog stays open.
  if (chosen >= all.size()) return;
  if (!(m_pd.Flags & PD_PRINTSETUP)) {
    // Flags from the previous run must go first, since the lines below only add.
    m_pd.Flags &= ~(PD_PAGENUMS | PD_SELECTION | PD_COLLATE);
    if (IsDlgButtonChecked(rad2)) m_pd.Flags |= PD_SELECTION;
    if (IsDlgButtonChecked(rad3)) {
      const UINT from = GetDlgItemInt(edt1, nullptr, FALSE),
                 to = GetDlgItemInt(edt2, nullptr, FALSE);
      // An nMaxPage of 0 means no limit from the program; 0xFFFF is then the largest page that
      // fits the WORD fields.
      const UINT last = m_pd.nMaxPage ? m_pd.nMaxPage : 0xFFFF;
      // An empty field reads as 0 and is refused, as the lower bound is at least 1. With pages 1
      // to 10, 3 to 12 and 5 to 4 are refused, while 4 to 4 passes.
      if (from < std::max<UINT>(m_pd.nMinPage, 1) || to < from || to > last) {
        MessageBox("This is not a valid print range.", "Print", MB_OK | MB_ICONEXCLAMATION);
        return;
      }
      m_pd.Flags |= PD_PAGENUMS;
      m_pd.nFromPage = static_cast<WORD>(from);
      m_pd.nToPage = static_cast<WORD>(to);
    }
    if (IsDlgButtonChecked(chx2)) m_pd.Flags |= PD_COLLATE;
  }
  // Must come before the lock, because Take creates hDevMode if there is none.
  Take(all[chosen]);
  const Locked<DEVMODE> mode(m_pd.hDevMode);
  if (m_pd.Flags & PD_PRINTSETUP) {
    mode->dmOrientation = IsDlgButtonChecked(rad2) ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
  } else {
    // An empty field becomes 1 copy, and 9999 still fits the SHORT of dmCopies.
    const UINT copies = std::clamp(GetDlgItemInt(edt3, nullptr, FALSE), 1u, 9999u);
    mode->dmCopies = static_cast<SHORT>(copies);
    // With PD_USEDEVMODECOPIES the count is left to the device mode: for 3 copies, dmCopies is 3
    // and nCopies is 1. GetCopies chooses between the two by the same flag.
    m_pd.nCopies = static_cast<WORD>(m_pd.Flags & PD_USEDEVMODECOPIES ? 1 : copies);
  }
  // Comes last so that the context is made with the orientation and copies just stored.
  if (m_pd.Flags & PD_RETURNDC) m_pd.hDC = CreatePrinterDC();
  EndDialog(IDOK);
}

int CPrintDialog::GetCopies() const {
  const Locked<DEVMODE> mode(m_pd.hDevMode);
  return (m_pd.Flags & PD_USEDEVMODECOPIES) && mode ? mode->dmCopies : m_pd.nCopies;
}

// The member pointer selects which of the offsets in DEVNAMES to follow. Empty if no printer has
// been taken yet.
CString CPrintDialog::nameAt(WORD DEVNAMES::*offset) const {
  const Locked<const char> memory(m_pd.hDevNames);
  if (!memory) return {};
  DEVNAMES names;
  std::memcpy(&names, memory, sizeof names);
  // The returned CString is built before the lock ends, so the text is read while the memory is
  // still locked.
  return memory + names.*offset;
}

// Null as long as there is no device mode.
DEVMODE* CPrintDialog::GetDevMode() const {
  // Stays at its address; the lock counts for nothing else.
  const Locked<DEVMODE> mode(m_pd.hDevMode);
  return mode;
}

HDC CPrintDialog::CreatePrinterDC() {
  const Locked<DEVMODE> mode(m_pd.hDevMode);
  // A null mode makes CreateDC use the device's default settings.
  m_pd.hDC = ::CreateDC(GetDriverName(), GetDeviceName(), GetPortName(), mode);
  return m_pd.hDC;
}
