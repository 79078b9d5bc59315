/*
 * Shows the people of a CNotice in a list and changes both together, so that rows and recipients
 * stay in step. Editing and sending both begin with the old address, which the letter needs before
 * its tokens are filled in. Sending stores the letter, tries to deliver it, reports refused people
 * and closes the dialog, even if delivery has to wait. Commands and timer ticks pass through the
 * narration that plays the clip.
 */
#include "suite/import/notify/notify_dialog.h"

#include "suite/import/notify/small_dialogs.h"
#include "suite/import/shared/refused_people.h"
#include "suite/installdata/installdata.h"

// Posted by OnInitDialog to the dialog itself, so it is handled after the initialization has
// returned.
#define WM_SHOWN 10000

namespace {

// The message map keeps the address of this variable, not its value, so the constructor can still
// set the number later.
UINT messageExitNow = 0;
// Windows uses the low four bits of a system command itself, so this has to be a multiple of 16
// and below 0xF000.
constexpr UINT commandAbout = 0x10;

CString installed(const char* file) { return pathJoin(GetInstallDir(), file); }

}  // namespace

BEGIN_MESSAGE_MAP(CNotifyDlg, CEDialog)
ON_WM_TIMER()
ON_WM_DESTROY()
ON_WM_SYSCOMMAND()
ON_BN_CLICKED(IDC_ADD, &CNotifyDlg::OnAdd)
ON_BN_CLICKED(IDC_REMOVE, &CNotifyDlg::OnRemove)
ON_BN_CLICKED(IDC_EDIT_MESSAGE, &CNotifyDlg::OnEditMessage)
ON_BN_CLICKED(IDC_SEND, &CNotifyDlg::OnSend)
ON_MESSAGE(WM_SHOWN, &CNotifyDlg::OnShown)
ON_REGISTERED_MESSAGE(messageExitNow, &CNotifyDlg::OnExitNow)
END_MESSAGE_MAP()

CNotifyDlg::CNotifyDlg(CNotice& notice) : CEDialog(IDD_NOTIFY), m_notice(notice) {
  // Programs that register the same name get the same number, which lets a broadcast from another
  // one arrive here.
  messageExitNow = RegisterWindowMessage("OHExitNow");
  m_strHelpFile = installed("Convert.hlp");
}

void CNotifyDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Control(exchange, IDC_PEOPLE, m_lstPeople);
}

BOOL CNotifyDlg::OnInitDialog() {
  // The base class runs DoDataExchange, which attaches m_lstPeople. Columns and rows can't be
  // added before that.
  CEDialog::OnInitDialog();
  m_hIcon = AfxGetApp()->LoadIcon(IDI_NOTIFY);
  SetIcon(m_hIcon, TRUE);
  SetIcon(m_hIcon, FALSE);
  if (CMenu* const menu = GetSystemMenu(FALSE)) {
    CString about;
    about.Format(UINT{IDS_ABOUT}, "Notify");
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, commandAbout, about);
  }
  CString caption;
  caption.Format(UINT{IDS_CAPTION}, notifierTitle, CString(MAKEINTRESOURCE(IDS_SUBJECT)));
  SetWindowText(caption);
  SetDlgItemText(IDCANCEL, CSetupData().GetMajorStatus() ? "S&kip" : "Cancel");

  constexpr std::pair<UINT, int> columns[] = {{IDS_NAME_HEADING, 105}, {IDS_ADDRESS_HEADING, 190}};
  for (int i = 0; i < 2; ++i) {
    const CString heading = MAKEINTRESOURCE(static_cast<int>(columns[i].first));
    // A long heading widens its column: one of 120 pixels gets 124, while a short one leaves the
    // first column at 109.
    const int width = std::max(columns[i].second, m_lstPeople.GetStringWidth(heading)) + 4;
    m_lstPeople.InsertColumn(i, heading, LVCFMT_LEFT, width);
  }
  for (int i = 0; i < m_notice.GetPeople().GetSize(); ++i) AddRow(m_notice.GetPeople()[i]);
  UpdateButtons();
  PlayClip();
  CenterWindow();
  PostMessage(WM_SHOWN);
  return TRUE;
}

LRESULT CNotifyDlg::OnShown(WPARAM, LPARAM) {
  ShowWindow(SW_SHOW);  // before anything is said about it
  UpdateWindow();
  CString caption;
  GetWindowText(caption);
  if (m_notice.GetPeople().GetSize() == 0) Tell(IDS_NOBODY, caption, MB_ICONINFORMATION);
  return 0;
}

void CNotifyDlg::OnSysCommand(UINT command, LPARAM lParam) {
  // With its low bits masked off, 0x13 is still the command 0x10.
  if ((command & 0xFFF0) == commandAbout)
    COHAboutBox(m_hIcon, notifierTitle, this).DoModal();
  else
    CEDialog::OnSysCommand(command, lParam);
}

// A level of 2 or more is answered with 1 at once and changes nothing here. Otherwise the request
// is denied during sending, without a question, or when the user doesn't say yes.
LRESULT CNotifyDlg::OnExitNow(WPARAM level, LPARAM) {
  if (level >= 2) return 1;
  SetForegroundWindow();
  if (m_bSending || Tell(IDS_EXIT_QUESTION, notifierTitle, MB_YESNO) != IDYES)
    return BROADCAST_QUERY_DENY;
  const HWND popup = ::GetLastActivePopup(m_hWnd);
  // A dialog or box that is open above this one has to end first, or it would be left running over
  // a closed parent.
  if (popup != m_hWnd) ::SendMessage(popup, WM_COMMAND, IDCANCEL, 0);
  // Posted, not sent, so that the answer gets back before the window closes.
  PostMessage(WM_CLOSE);
  return 1;
}

// Of many the first ones, and how many more: the message must fit on the screen.
static CString firstOf(const CString& people) {
  constexpr int mostShown = 20;
  int end = 0;
  // The search has to stop at -1, because the next one would begin again at 0. Fewer than twenty
  // line ends mean that the whole list fits.
  for (int shown = 0; shown < mostShown && end >= 0; ++shown) end = people.Find("\r\n", end + 1);
  if (end < 0) return people;
  CString text;
  // The twentieth line end is counted too. In 25 lines parted by 24 line ends it and the four
  // after it make 5, the number of lines left out.
  const auto rest = std::ranges::count(people.Mid(end).view(), '\n');
  text.Format(UINT{IDS_MORE_REFUSED}, people.Left(end), static_cast<int>(rest));
  return text;
}

// Stays silent when nobody was refused. The parent is null when a pending notice is sent without
// the dialog.
void tellWhoIsRefused(CWnd* parent) {
  const CString people = firstOf(CRefusedPeople::Take());
  if (people.IsEmpty()) return;
  CString text;
  text.Format(UINT{IDS_REFUSED}, people);
  EMessageBox(parent, text, notifierTitle, MB_ICONEXCLAMATION);
}

// ---- The people --------------------------------------------------------------------------------

void CNotifyDlg::AddRow(const CAddressEntry& person) {
  // The list sorts, so the new row may land elsewhere than at 0; the address has to go to the row
  // that is returned.
  const int row = m_lstPeople.InsertItem(0, person.GetUserName());
  m_lstPeople.SetItemText(row, 1, person.GetEmailAddress());
}

void CNotifyDlg::UpdateButtons() {
  for (const int id : {IDC_SEND, IDC_REMOVE})
    GetDlgItem(id)->EnableWindow(m_notice.GetPeople().GetSize() > 0);
}

void CNotifyDlg::OnAdd() {
  CAddAddressDlg dialog(this);
  if (dialog.DoModal() != IDOK) return;
  CAddressEntry person(dialog.m_strName, dialog.m_strAddress);
  m_notice.GetPeople().Add(person);
  AddRow(person);
  UpdateButtons();
}

void CNotifyDlg::OnRemove() {
  // The search starts over after each removal, since the rows below have moved up. Cancelling the
  // question stops here, but rows already removed stay removed.
  for (int row; (row = m_lstPeople.GetNextItem(-1, LVNI_SELECTED)) >= 0;) {
    if (m_bAsksBeforeRemoving) {
      CRemoveAddressDlg question(this);
      if (question.DoModal() != IDOK) break;
      // From then on the remaining rows, and later ones in this dialog, go without a question.
      m_bAsksBeforeRemoving = !question.GetDontShow();
    }
    RemoveRow(row);
  }
  UpdateButtons();
}

// The list is sorted, the people aren't.
void CNotifyDlg::RemoveRow(int row) {
  CAddressList& people = m_notice.GetPeople();
  const CString name = m_lstPeople.GetItemText(row, 0), address = m_lstPeople.GetItemText(row, 1);
  // Name and address find the person, as the row number says nothing about the place in the
  // unsorted list. Of equal entries one goes, just as one row does.
  for (int i = 0; i < people.GetSize(); ++i)
    if (name == people[i].GetUserName() && address == people[i].GetEmailAddress()) {
      people.RemoveAt(i);
      break;
    }
  m_lstPeople.DeleteItem(row);
}

// ---- The letter --------------------------------------------------------------------------------

bool CNotifyDlg::TakeOldAddress() {
  CString typed;
  GetDlgItemText(IDC_OLD_ADDRESS, typed);
  if (!typed.IsEmpty() && typed != m_notice.GetSender()) {
    // Trim changes the string it is called on, so it works on a copy. " none " means that there is
    // no old address to mention.
    const bool hasNone = CString(typed).Trim().CompareNoCase("None") == 0;
    m_notice.SetOldAddress(hasNone ? CString() : typed);
    return true;
  }
  Tell(typed.IsEmpty() ? IDS_ENTER_OLD_ADDRESS : IDS_NEW_ADDRESS_ENTERED,
       "Enter your old e-mail address...", MB_ICONINFORMATION);
  // The last accepted address comes back, which is empty if there was none.
  SetDlgItemText(IDC_OLD_ADDRESS, m_notice.GetOldAddress());
  GetDlgItem(IDC_OLD_ADDRESS)->SetFocus();
  return false;
}

void CNotifyDlg::OnEditMessage() {
  // GetLetter uses up the token for the old address, so the address has to be known by now.
  if (!TakeOldAddress()) return;
  CEditMessageDlg dialog(m_notice.GetLetter(), this);
  if (dialog.DoModal() == IDOK) m_notice.SetLetter(dialog.m_strText);
}

void CNotifyDlg::OnSend() {
  if (m_notice.GetPeople().GetSize() == 0 || !TakeOldAddress()) return;
  // The sender takes the letter from this file, and what can't be delivered waits in it.
  if (!m_notice.Store()) {
    Tell(IDS_NOT_STORED, notifierTitle, MB_ICONEXCLAMATION);
    return;
  }
  GetDlgItem(IDC_SEND)->EnableWindow(FALSE);
  // Keeps OnExitNow from closing the dialog while the letter is on its way or its result is being
  // told.
  m_bSending = TRUE;
  if (!CNotice::SendPending()) Tell(IDS_SENT_LATER, notifierTitle, MB_ICONEXCLAMATION);
  tellWhoIsRefused(this);
  m_bSending = FALSE;
  EndDialog(IDOK);
}

// ---- The clip ----------------------------------------------------------------------------------

void CNotifyDlg::PlayClip() {
  CSetupCfg configuration;
  CMediaEntry clip;
  // Both calls answer 0 on success. Without the file or its entry the dialog simply works without
  // a clip.
  if (configuration.SetFile(installed("CONVERT.CFG")) != 0 ||
      configuration.GetMediaEntry("Notify", clip) != 0)
    return;
  m_narration.Init(this, IDC_CLIP, IDHELP);
  m_narration.Play(clip, FALSE);
}

// The narration sees a command first; what it doesn't take goes on to the dialog.
BOOL CNotifyDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  return m_narration.OnCommand(HWND(lParam)) || CEDialog::OnCommand(wParam, lParam);
}

void CNotifyDlg::OnTimer(UINT_PTR timer) {
  if (timer == CNarration::timer)
    m_narration.OnTimer();
  else
    CEDialog::OnTimer(timer);
}

void CNotifyDlg::OnDestroy() {
  // Closed while the dialog's window still exists.
  m_narration.Close();
  CEDialog::OnDestroy();
}
