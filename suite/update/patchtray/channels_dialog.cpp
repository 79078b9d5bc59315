#include "suite/update/patchtray/channels_dialog.h"

#include "suite/update/patchtray/resource.h"

static constexpr UINT actions[] = {IDC_UPDATE_NOW, IDC_UNDO, IDC_SUBSCRIBE, IDC_UNSUBSCRIBE};

static CString textOf(int id) { return CString(MAKEINTRESOURCE(id)); }

BEGIN_MESSAGE_MAP(CChannelsDlg, CEDialog)
ON_WM_DESTROY()
ON_COMMAND(IDC_UPDATE_NOW, &CChannelsDlg::OnUpdateNow)
ON_COMMAND(IDC_UNDO, &CChannelsDlg::OnUndo)
ON_COMMAND(IDC_SUBSCRIBE, &CChannelsDlg::OnSubscribe)
ON_COMMAND(IDC_UNSUBSCRIBE, &CChannelsDlg::OnUnsubscribe)
ON_COMMAND(IDC_HELP_BUTTON, &CChannelsDlg::OnHelpButton)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_CHANNELS, &CChannelsDlg::OnRowChanged)
ON_MESSAGE(UM_CHANNEL_STATE, &CChannelsDlg::OnChannelState)
ON_MESSAGE(UM_UPDATE_STARTED, &CChannelsDlg::OnUpdateStarted)
ON_MESSAGE(UM_ACTION_DONE, &CChannelsDlg::OnActionDone)
ON_MESSAGE(UM_CHANNEL_ADDED, &CChannelsDlg::OnChannelAdded)
ON_MESSAGE(UM_SCHEDULE_CHANGED, &CChannelsDlg::OnScheduleChanged)
END_MESSAGE_MAP()

CChannelsDlg::CChannelsDlg(CUpdateMng& manager, CWnd* parent)
    : CEDialog(IDD_CHANNELS, parent), m_manager(manager) {
  m_strHelpFile = "PATCHTRAY.HLP";
  m_nHelpID = IDD_CHANNELS;
}

void CChannelsDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Control(exchange, IDC_CHANNELS, m_list);
}

BOOL CChannelsDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const HICON icon = AfxGetApp()->LoadIcon(IDR_MAINFRAME);
  SetIcon(icon, TRUE);
  SetIcon(icon, FALSE);
  SetWindowText(textOf(IDR_MAINFRAME));
  AddColumns();
  m_manager.RegesterUI(this);
  Fill();
  for (int column = columnName; column <= columnLastAction; ++column) m_list.AutoSizeColumn(column);
  EnableToolTips();
  CenterWindow(GetDesktopWindow());
  m_list.SetFocus();
  return FALSE;
}

void CChannelsDlg::OnDestroy() {
  m_manager.UnRegesterUI();
  CEDialog::OnDestroy();
}

// --- The list ---

void CChannelsDlg::AddColumns() {
  m_images.Create(IDB_CHANNEL, 16, 1, RGB(255, 0, 255));
  m_list.SetImageList(&m_images, LVSIL_SMALL);
  m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES);
  for (int column = columnName; column <= columnLastAction; ++column)
    m_list.InsertColumn(column, textOf(IDS_COLUMN_NAME + column), LVCFMT_LEFT, 100);
}

void CChannelsDlg::Fill() {
  m_list.DeleteAllItems();
  for (int channel = 0; channel < m_manager.GetChannelCount(); ++channel) AddRow(channel);
  Refresh();
  SelectFirst();
  ShowSelected();
}

bool CChannelsDlg::HasRow(int channel) const {
  for (int row = 0; row < m_list.GetItemCount(); ++row)
    if (static_cast<int>(m_list.GetItemData(row)) == channel) return true;
  return false;
}

void CChannelsDlg::AddRow(int channel) {
  const CChThread* const record = m_manager.GetChannel(channel);
  if (!record || HasRow(channel) || (!m_bShowsAll && !record->IsInteractive())) return;
  const int row = m_list.InsertItem(m_list.GetItemCount(), record->GetStatus().name, 0);
  m_list.SetItemData(row, static_cast<DWORD_PTR>(channel));
}

void CChannelsDlg::Refresh() {
  m_bRefreshing = TRUE;
  for (int row = 0; row < m_list.GetItemCount(); ++row) RefreshRow(row);
  m_bRefreshing = FALSE;
}

void CChannelsDlg::RefreshRow(int row) {
  const CChThread& channel = *m_manager.GetChannel(static_cast<int>(m_list.GetItemData(row)));
  const CChThread::Status status = channel.GetStatus();
  CString state = textOf(status.state);
  if (const int error = CUpdate::ReadError(&channel)) state.AppendFormat(" - %d", error);
  m_list.SetCheck(row, status.isSubscribed);
  SetText(row, columnName, status.name);
  SetText(row, columnSubscription, textOf(status.isSubscribed ? IDS_SUBSCRIBED : IDS_UNSUBSCRIBED));
  SetText(row, columnState, state);
  SetText(row, columnLastUpdate,
          status.lastTime == CTime(0) ? CString() : status.lastTime.Format(UINT{IDS_TIME_FORMAT}));
  SetText(row, columnLastAction, textOf(static_cast<int>(status.lastAction)));
}

// A column grows with its texts, and never shrinks under the eyes of the user.
void CChannelsDlg::SetText(int row, Column column, const CString& text) {
  if (m_list.GetItemText(row, column) == text) return;
  m_list.SetItemText(row, column, text);
  const int before = m_list.GetColumnWidth(column);
  m_list.AutoSizeColumn(column);
  if (m_list.GetColumnWidth(column) < before) m_list.SetColumnWidth(column, before);
}

// --- The selected channel ---

void CChannelsDlg::SelectFirst() {
  m_list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

int CChannelsDlg::GetSelected() const {
  const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
  return row < 0 ? -1 : static_cast<int>(m_list.GetItemData(row));
}

void CChannelsDlg::DisableActions() {
  for (const UINT action : actions) GetDlgItem(static_cast<int>(action))->EnableWindow(FALSE);
}

void CChannelsDlg::ShowSelected() {
  const CChThread* const channel = m_manager.GetChannel(GetSelected());
  if (!channel) {
    DisableActions();
    SetDlgItemText(IDC_DETAILS, "");
    return;
  }
  const CChThread::Status status = channel->GetStatus();
  const bool isBusy = status.state == channelDownloads || status.state == channelInstalls ||
                      status.state == channelUpdatesNow || status.state == channelUndoes ||
                      status.state == channelVerifies;
  GetDlgItem(IDC_UPDATE_NOW)->EnableWindow(!isBusy);
  GetDlgItem(IDC_UNDO)->EnableWindow(!isBusy && status.canUndo);
  GetDlgItem(IDC_SUBSCRIBE)->EnableWindow(!isBusy && !status.isSubscribed);
  GetDlgItem(IDC_UNSUBSCRIBE)->EnableWindow(!isBusy && status.isSubscribed);

  const std::optional<CTime> due = ChannelSchedule(channel->GetKeyPath()).GetDue();
  CString details = status.info;
  if (!status.isSubscribed)
    details += textOf(IDS_NO_NEXT_UPDATE);
  else if (due)
    details += due->Format(UINT{IDS_NEXT_UPDATE});
  SetDlgItemText(IDC_DETAILS, details.TrimLeft());
}

// A click on a row's box changes the subscription.
void CChannelsDlg::OnRowChanged(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<const NMLISTVIEW*>(notice);
  *result = 0;
  if (m_bRefreshing || !(change.uChanged & LVIF_STATE)) return;
  const UINT before = change.uOldState & LVIS_STATEIMAGEMASK;
  const UINT now = change.uNewState & LVIS_STATEIMAGEMASK;
  if (before && now && before != now)
    Subscribe(static_cast<int>(m_list.GetItemData(change.iItem)), m_list.GetCheck(change.iItem));
  else
    ShowSelected();
}

void CChannelsDlg::OnUpdateNow() {
  DisableActions();
  m_manager.StartUpdateNow(GetSelected());
}

// Subscribed, the channel would soon bring back what is undone.
void CChannelsDlg::OnUndo() {
  Subscribe(GetSelected(), FALSE);
  DisableActions();
  m_manager.UndoNow(GetSelected());
}

void CChannelsDlg::Subscribe(int channel, BOOL isSubscribed) {
  m_manager.Subscribe(channel, isSubscribed);
  if (isSubscribed)
    m_manager.StartSubscribedThread(channel);
  else
    m_manager.StopSubscribedThread(channel);
  Refresh();
  ShowSelected();
}

// With Ctrl it shows the channels that need nobody.
void CChannelsDlg::OnHelpButton() {
  if (GetKeyState(VK_CONTROL) >= 0 || m_bShowsAll) {
    OnHelp();
    return;
  }
  m_bShowsAll = TRUE;
  Fill();
}

// --- News from the workers ---

LRESULT CChannelsDlg::OnChannelState(WPARAM, LPARAM) {
  Refresh();
  return 0;
}

LRESULT CChannelsDlg::OnUpdateStarted(WPARAM channel, LPARAM) {
  if (static_cast<int>(channel) == GetSelected()) DisableActions();
  return 0;
}

LRESULT CChannelsDlg::OnActionDone(WPARAM, LPARAM) {
  Refresh();
  ShowSelected();
  return 0;
}

LRESULT CChannelsDlg::OnChannelAdded(WPARAM channel, LPARAM) {
  AddRow(static_cast<int>(channel));
  Refresh();
  if (GetSelected() < 0) SelectFirst();
  return 0;
}

LRESULT CChannelsDlg::OnScheduleChanged(WPARAM, LPARAM) { return OnActionDone(0, 0); }
