/*
 * Lets the user choose what to copy between programs and starts the copying. The converter classes
 * in the registry are asked for sources and destinations for the selected profile, and those that
 * fit together become pairs, shown as rows with check boxes; another profile means a new search.
 * OK checks the password, runs CConversionProgressDlg over the checked pairs and passes the
 * addresses it collected on to the notifier. The rows point into m_pairs, so both have to be
 * emptied and filled together.
 */
#include "suite/import/convert/convert_dialog.h"

#include <algorithm>
#include <set>

#include "suite/basekit/registry/subkeys.h"
#include "suite/import/convert/resource.h"
#include "suite/import/shared/convert_context.h"
#include "suite/profilestore/profilestore.h"

#define WM_SHOWN 1280

namespace {

// Windows assigns the number at run time. The message map refers to this variable, not to its
// value, so it is enough that the constructor sets it before there is a window.
UINT messageExitNow = 0;
// Windows uses the lowest four bits of a system command itself, so the number must be a multiple
// of 16; OnSysCommand masks them out.
constexpr UINT commandAbout = 0x10;
constexpr char notifier[] = "NOTIFY.EXE";

// Classes of older products.
constexpr std::string_view skippedClasses[] = {"{77269100-9702-11d1-91E0-00A024D1D4D6}",
                                               "{011C0221-BE57-11d1-8F81-444553540000}",
                                               "{4EF95360-97C1-11d1-91E0-00A024D1D4D6}"};

CString installed(const char* file) { return pathJoin(GetInstallDir(), file); }

// An unknown error gives an empty text, since the buffer starts empty. Trim removes the line break
// that ends the system's messages.
CString systemError(DWORD error) {
  char text[512] = "";
  FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM, HMODULE(), error, 0, text, sizeof text, nullptr);
  return CString(text).Trim();
}

// The first of each address stays.
void removeRepeated(CAddressList& addresses) {
  std::set<CString> known;
  // The index moves on just when an address stays, because RemoveAt pulls the next one into its
  // place. With A, a, B the "a" is removed at 1, and then B is looked at there. Case doesn't
  // count.
  for (int i = 0; i < addresses.GetSize();)
    if (known.insert(CString(addresses[i].GetEmailAddress()).MakeLower()).second)
      ++i;
    else
      addresses.RemoveAt(i);
}

}  // namespace

BEGIN_MESSAGE_MAP(CConvertDlg, CEDialog)
ON_WM_TIMER()
ON_WM_DESTROY()
ON_WM_SYSCOMMAND()
ON_CBN_SELCHANGE(IDC_PROFILES, &CConvertDlg::OnProfileChanged)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_COMPONENTS, &CConvertDlg::OnComponentChanged)
ON_MESSAGE(WM_SHOWN, &CConvertDlg::OnShown)
ON_REGISTERED_MESSAGE(messageExitNow, &CConvertDlg::OnExitNow)
END_MESSAGE_MAP()

CConvertDlg::CConvertDlg(int mode, const CString& caller)
    : CEDialog(IDD_CONVERT), m_nMode(mode), m_strCaller(IsSetupMode() ? CString("setup") : caller) {
  // The same text gives the same number in other programs, which is how they can reach this
  // window.
  messageExitNow = RegisterWindowMessage("OHExitNow");
  m_strHelpFile = installed("Convert.hlp");
}

void CConvertDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Control(exchange, IDC_PROFILES, m_cboProfiles);
  DDX_Control(exchange, IDC_COMPONENTS, m_lstComponents);
}

BOOL CConvertDlg::OnInitDialog() {
  // Connects the two control members through DoDataExchange; they can't be used before it.
  CEDialog::OnInitDialog();
  GetDlgItem(IDOK)->EnableWindow(FALSE);
  m_hIcon = AfxGetApp()->LoadIcon(IDI_CONVERT);
  SetIcon(m_hIcon, TRUE);
  SetIcon(m_hIcon, FALSE);
  // FALSE gives this window its own copy of the system menu, so the additions show up nowhere
  // else.
  if (CMenu* const menu = GetSystemMenu(FALSE)) {
    CString about;
    about.Format(UINT{IDS_ABOUT}, "Converter");
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, commandAbout, about);
  }
  CString caption;
  GetWindowText(caption);
  // The caption from the resources is itself the format. It is copied first, because Format
  // overwrites the string it would be reading from.
  caption.Format(CString(caption), converterTitle);
  SetWindowText(caption);
  SetDlgItemText(IDCANCEL, IsSetupMode() ? "&Skip" : "Cancel");
  SetDlgItemText(IDC_INTRODUCTION,
                 CString(MAKEINTRESOURCE(IsForDefaultProfile() ? IDS_INTRODUCTION_WITHOUT_PASSWORD
                                                               : IDS_INTRODUCTION)));
  if (IsForDefaultProfile()) HidePassword();

  m_images.Create(UINT{IDB_COMPONENTS}, 16, 1, RGB(255, 255, 255));
  m_lstComponents.SetImageList(&m_images, LVSIL_SMALL);
  m_lstComponents.ShowCheckBoxes();
  m_lstComponents.InsertColumn(0, "");
  // Has to come before the search, which needs m_strProfile.
  FillProfiles();
  FindConverters();
  if (IsSetupMode() && m_pairs.empty()) {  // nobody has asked for it
    EndDialog(IDCANCEL);
    return TRUE;
  }
  PlayClip();
  // Posted and not called, so that the message about an empty list comes after this method has
  // finished.
  PostMessage(WM_SHOWN);
  return TRUE;
}

// The list takes its place.
void CConvertDlg::HidePassword() {
  CRect list, password;
  m_lstComponents.GetWindowRect(&list);
  GetDlgItem(IDC_PASSWORD)->GetWindowRect(&password);
  // The list grows upwards to where the password field began; its lower edge stays.
  list.top = password.top;
  // GetWindowRect speaks of the screen, but MoveWindow expects coordinates within the dialog.
  ScreenToClient(&list);
  m_lstComponents.MoveWindow(&list);
  for (const int id : {IDC_PASSWORD_LABEL, IDC_PASSWORD}) GetDlgItem(id)->ShowWindow(SW_HIDE);
}

LRESULT CConvertDlg::OnShown(WPARAM, LPARAM) {
  // During setup an empty list has already ended the dialog in OnInitDialog.
  if (!m_pairs.empty()) return 0;
  ShowWindow(SW_SHOW);  // before anything is said about it
  UpdateWindow();
  m_narration.Close();
  Tell(IDS_NOTHING_FOUND, MB_ICONINFORMATION);
  return 0;
}

void CConvertDlg::OnSysCommand(UINT command, LPARAM lParam) {
  if ((command & 0xFFF0) == commandAbout)
    COHAboutBox(m_hIcon, converterTitle, this).DoModal();
  else
    CEDialog::OnSysCommand(command, lParam);
}

// ---- Profiles ----------------------------------------------------------------------------------

void CConvertDlg::FillProfiles() {
  CStringArray profiles;
  const CString defaultProfile = CProfile::GetDefault();
  if (IsForDefaultProfile())
    profiles.Add(defaultProfile);
  else
    CProfile::GetProfiles(profiles);
  // The first profile is selected if the default one isn't in the list.
  int selected = 0;
  for (int i = 0; i < profiles.GetSize(); ++i) {
    CString name = profiles[i];
    COMBOBOXEXITEM item{};
    item.mask = CBEIF_TEXT;
    // -1 appends the item at the end.
    item.iItem = -1;
    item.pszText = name.GetBuffer();
    m_cboProfiles.InsertItem(&item);
    if (profiles[i] == defaultProfile) selected = i;
  }
  m_cboProfiles.SetCurSel(selected);
  m_strProfile = GetSelectedProfile();
}

// Empty when nothing is selected; IsPasswordRight then refuses.
CString CConvertDlg::GetSelectedProfile() const {
  CString name;
  const int selected = m_cboProfiles.GetCurSel();
  if (selected >= 0) m_cboProfiles.GetLBText(selected, name);
  return name;
}

// The converters were found for the former profile, so they are searched for again.
void CConvertDlg::OnProfileChanged() {
  m_strProfile = GetSelectedProfile();
  FindConverters();
  if (m_pairs.empty()) Tell(IDS_NOTHING_FOUND, MB_ICONINFORMATION);
}

// An empty field isn't accepted and has a message of its own. A profile that can't be loaded is
// treated like a wrong password.
bool CConvertDlg::IsPasswordRight() {
  if (IsForDefaultProfile()) return true;
  CString typed;
  GetDlgItemText(IDC_PASSWORD, typed);
  CProfile profile;
  if (m_strProfile.IsEmpty()) return false;
  if (profile.Load(m_strProfile) == 0 && !typed.IsEmpty() &&
      typed == profile.GetSTR(CProfile::PW2, TRUE))
    return true;
  Tell(typed.IsEmpty() ? IDS_ENTER_PASSWORD : IDS_WRONG_PASSWORD, MB_ICONWARNING);
  GetDlgItem(IDC_PASSWORD)->SetFocus();
  return false;
}

// ---- What can be converted ---------------------------------------------------------------------

int CConvertDlg::TakeConverter(IConverter* converter, void* context) {
  CComPtr<IConverter> taken;
  // Takes over the reference that came with the converter, without adding one. If neither list
  // wants it, it is released on return.
  taken.Attach(converter);
  CConvertDlg& dialog = *static_cast<CConvertDlg*>(static_cast<ConvertContext*>(context)->owner);
  const DWORD flags = infoOf(*taken).flags;
  // A converter with both flags goes into both lists.
  if (flags & converterSource) dialog.m_sources.push_back(taken);
  if (flags & converterDestination) dialog.m_destinations.push_back(taken);
  return 1;
}

void CConvertDlg::FindConverters() {
  const CWaitCursor wait;
  // The rows go first: their data are pointers to the pairs that are deleted next.
  m_lstComponents.DeleteAllItems();
  m_pairs.clear();
  m_sources.clear();
  m_destinations.clear();
  // Each mode for a single kind shuts out the other kind, so convertAll passes both tests.
  if (m_nMode != convertAddresses) FindConverters("Bookmarks");
  if (m_nMode != convertBookmarks) FindConverters("AddressBooks");
  AddPairs();
  GetDlgItem(IDOK)->EnableWindow(!m_pairs.empty());
}

void CConvertDlg::FindConverters(const char* kind) {
  const CString classesKey = CString(basekit::versionKey) + "\\Convert\\" + kind;
  ConvertContext context;
  // Comes back to TakeConverter as the owner, which is how that static method finds the dialog.
  context.owner = this;
  context.profile = m_strProfile;
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, classesKey)) {
    CLSID clsid;
    CComPtr<IConverter> finder;
    // Keys whose name isn't a class ID and classes that can't be created are passed over, so one
    // missing converter doesn't stop the search.
    if (std::ranges::count(skippedClasses, name.view()) == 0 &&
        SUCCEEDED(CLSIDFromString(name.GetString(), &clsid)) &&
        SUCCEEDED(CoCreateInstance(clsid, CLSCTX_INPROC_SERVER, &finder)))
      finder->EnumSources(converterSource | converterDestination, TakeConverter, &context);
  }
}

// Of the same product only older data are taken.
void CConvertDlg::AddPairs() {
  for (const auto& source : m_sources)
    for (const auto& destination : m_destinations) {
      // Both must be of the same kind. Within one product the source's version has to sort below
      // the destination's: "4.0" to "5.0" is offered, "5.0" to "5.0" is not.
      const ConverterInfo from = infoOf(*source), to = infoOf(*destination);
      if (from.kind != to.kind ||
          (from.product == to.product && CString(from.version).CompareNoCase(to.version) >= 0))
        continue;
      auto pair = std::make_unique<ConversionPair>();
      pair->source = source;
      pair->destination = destination;
      CString text;
      text.Format("Copy %s from %s %s to %s %s", kindLabel(from.kind), from.name, from.version,
                  to.name, to.version);
      // The last argument picks the picture: 1 for bookmarks, 0 for addresses.
      const int row = m_lstComponents.InsertItem(m_lstComponents.GetItemCount(), text,
                                                 from.kind == kindBookmarks);
      // Converted to the base class before it becomes a number, so that it can be read back as a
      // CheckItem. The pair is on the heap and keeps its address when its owner moves into
      // m_pairs.
      m_lstComponents.SetItemData(row,
                                  reinterpret_cast<DWORD_PTR>(static_cast<CheckItem*>(pair.get())));
      m_pairs.push_back(std::move(pair));
      m_lstComponents.ShowState(row);
    }
  m_lstComponents.SetColumnWidth(0, LVSCW_AUTOSIZE);
}

void CConvertDlg::OnComponentChanged(NMHDR*, LRESULT* result) {
  // Looks through the pairs instead of at the changed row, so OK is enabled as long as one of them
  // is checked.
  GetDlgItem(IDOK)->EnableWindow(
      std::ranges::any_of(m_pairs, [](const auto& pair) { return pair->m_bChecked; }));
  *result = 0;
}

// ---- Converting --------------------------------------------------------------------------------

void CConvertDlg::OnOK() {
  KillTimer(CNarration::timer);
  if (!IsPasswordRight()) return;
  // Borrowed from m_pairs, which must not change until the progress dialog has ended.
  std::vector<const ConversionPair*> chosen;
  for (const auto& pair : m_pairs)
    if (pair->m_bChecked) chosen.push_back(pair.get());
  // Makes OnExitNow refuse to close the dialog in the meantime.
  m_bConverting = TRUE;
  CConversionProgressDlg progress(chosen, this);
  const INT_PTR result = progress.DoModal();
  m_bConverting = FALSE;
  // After a failure or a cancel the dialog stays open for another try; a cancel gets no message.
  if (result == -1) Tell(IDS_NOT_CONVERTED, MB_ICONEXCLAMATION);
  if (result != IDOK) return;
  // Set before the messages that follow, so OnExitNow no longer asks whether to leave without
  // converting.
  m_bConverted = TRUE;
  Tell(IDS_CONVERTED, MB_ICONINFORMATION);
  OfferNotice(progress.GetAddresses());
  CEDialog::OnOK();
}

void CConvertDlg::OfferNotice(CAddressList& addresses) {
  m_narration.Close();
  if (addresses.GetSize() == 0 && Tell(IDS_OFFER_NOTICE, MB_YESNO | MB_ICONQUESTION) != IDYES)
    return;
  WriteAddresses(addresses);
  ShowWindow(SW_HIDE);
  // The copy in the suite's own folder goes before one that is registered elsewhere.
  const CString program =
      FileExists(installed(notifier)) ? installed(notifier) : GetAppPath(notifier);
  // On success the dialog stays hidden, and OnOK ends it. Otherwise it is shown again for the
  // error message.
  if (!program.IsEmpty() && CreateOHProcess(program, "/P" + m_strProfile)) return;
  ShowWindow(SW_SHOW);
  CString text;
  text.Format(UINT{IDS_PROGRAM_FAILED}, notifier);
  MessageBox(text, converterTitle, MB_ICONERROR);
}

void CConvertDlg::WriteAddresses(CAddressList& addresses) {
  // Done before writing, so that nobody is in the file twice.
  removeRepeated(addresses);
  // Stays 0 on success. A failure arrives in one of two ways, as FALSE with the system's last
  // error or as an exception that carries the code; both end in the same message.
  DWORD error = 0;
  try {
    if (!CAddressEntry().FileAddresses(installed("NOTIFY.AB"), addresses, FALSE))
      error = GetLastError();
  } catch (CFileException* failure) {
    error = static_cast<DWORD>(failure->m_lOsError);
    failure->Delete();
  }
  if (error == 0) return;
  CString text;
  text.Format(UINT{IDS_ADDRESSES_NOT_WRITTEN}, systemError(error));
  MessageBox(text, "Converter", MB_ICONERROR);
}

// Answers a request to exit. While converting it refuses without asking; before anything was
// converted the user decides, and afterwards it agrees at once.
LRESULT CConvertDlg::OnExitNow(WPARAM level, LPARAM) {
  if (level >= 2) return 1;
  SetForegroundWindow();
  if (m_bConverting || (!m_bConverted && Tell(IDS_EXIT_QUESTION, MB_YESNO) != IDYES))
    return BROADCAST_QUERY_DENY;
  // Posted, so the sender has its answer before the dialog closes.
  PostMessage(WM_CLOSE);
  return 1;
}

// ---- The clip ----------------------------------------------------------------------------------

void CConvertDlg::PlayClip() {
  CSetupCfg configuration;
  CMediaEntry clip;
  // Both calls return 0 on success. Without the file or its entry there is simply no clip.
  if (configuration.SetFile(installed("CONVERT.CFG")) != 0 ||
      configuration.GetMediaEntry("Convert", clip) != 0)
    return;
  m_narration.Init(this, IDC_PLAY_BAR, IDHELP);
  m_narration.Play(clip, FALSE);
}

BOOL CConvertDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  // The narration is asked first, by the handle of the control; what it doesn't take goes the
  // usual way.
  return m_narration.OnCommand(HWND(lParam)) || CEDialog::OnCommand(wParam, lParam);
}

void CConvertDlg::OnTimer(UINT_PTR timer) {
  if (timer == CNarration::timer)
    m_narration.OnTimer();
  else
    CEDialog::OnTimer(timer);
}

void CConvertDlg::OnDestroy() {
  // Closed while the window still exists. OnShown and OfferNotice may have closed it before.
  m_narration.Close();
  CEDialog::OnDestroy();
}
