#include "suite/setup/appsetup/select_applications_page.h"

#include "suite/basekit/basekit.h"
#include "suite/interfaces/wizard_messages.h"
#include "suite/setup/appsetup/resource.h"
#include "suite/setup/stagerun/stagerun.h"

// Asks whether to leave out what is recommended.
class RecommendedDlg : public CEDialog {
 public:
  RecommendedDlg(CWnd* parent, const char* name, bool& asksAgain)
      : CEDialog(IDD_RECOMMENDED, parent), m_strName(name), m_bAsksAgain(asksAgain) {}

 protected:
  BOOL OnInitDialog() override {
    CEDialog::OnInitDialog();
    CString text;
    text.Format(IDS_RECOMMENDED, m_strName.GetString());
    SetDlgItemText(IDC_RECOMMENDED_TEXT, text);
    GetDlgItem(IDNO)->SetFocus();
    return FALSE;
  }
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    const int id = LOWORD(wParam);
    if (id != IDYES && id != IDNO) return CEDialog::OnCommand(wParam, lParam);
    m_bAsksAgain = !IsDlgButtonChecked(IDC_DONT_ASK);
    EndDialog(id);
    return TRUE;
  }

 private:
  CString m_strName;
  bool& m_bAsksAgain;
};

BEGIN_MESSAGE_MAP(CSelAppsDlg, CETabPage)
ON_NOTIFY(LVN_ITEMCHANGING, IDC_APPLICATIONS, &CSelAppsDlg::OnItemChanging)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_APPLICATIONS, &CSelAppsDlg::OnItemChanged)
ON_NOTIFY(NM_DBLCLK, IDC_APPLICATIONS, &CSelAppsDlg::OnDoubleClick)
ON_BN_CLICKED(IDC_DEFAULT, &CSelAppsDlg::OnDefault)
ON_BN_CLICKED(IDC_SELECT_ALL, &CSelAppsDlg::OnSelectAll)
END_MESSAGE_MAP()

CSelAppsDlg::CSelAppsDlg(const ApplicationList& applications, const ApplicationChoice& choice)
    : CETabPage(IDD_SELECT_APPLICATIONS), m_applications(applications), m_choice(choice) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_SELECT_APPLICATIONS;
}

int CSelAppsDlg::Ask(const CString& text, UINT type) {
  CString title;
  return MessageBox(text, GetApplicationTitle(title, nullptr), type);
}

const CCapsuleEntry& CSelAppsDlg::At(int item) const {
  return m_applications.All()[static_cast<std::size_t>(m_list.GetItemData(item))];
}

BOOL CSelAppsDlg::OnInitDialog() {
  CETabPage::OnInitDialog();
  LOGFONT font{};
  if (GetFont() && GetFont()->GetLogFont(&font)) {
    font.lfHeight = font.lfHeight * 3 / 2;
    font.lfWeight = FW_BOLD;
    lstrcpyn(font.lfFaceName, "Arial", LF_FACESIZE);
    if (m_titleFont.CreateFontIndirect(&font)) GetDlgItem(IDC_TITLE)->SetFont(&m_titleFont);
  }
  m_list.SubclassDlgItem(IDC_APPLICATIONS, this);
  m_list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
  FillList();
  ShowDrives();
  return TRUE;
}

// The description is there to be read, like the list.
HBRUSH CSelAppsDlg::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CETabPage::OnCtlColor(dc, control, type);
  if (control->GetDlgCtrlID() != IDC_DESCRIPTION) return usual;
  dc->SetBkColor(GetSysColor(COLOR_WINDOW));
  return GetSysColorBrush(COLOR_WINDOW);
}

void CSelAppsDlg::FillList() {
  CRect area;
  m_list.GetClientRect(area);
  m_list.InsertColumn(0, "", LVCFMT_LEFT, area.Width() - GetSystemMetrics(SM_CXVSCROLL) - 10);
  m_icons.Create(16, 16, ILC_COLOR24 | ILC_MASK, 8, 8);
  m_list.SetImageList(&m_icons, LVSIL_SMALL);
  const Applications& all = m_applications.All();
  for (std::size_t index = 0; index < all.size(); ++index) {
    if (!all[index].GetVisible() || all[index].GetInBasket()) continue;
    CSetupCfg script;
    script.SetFile(all[index].GetScript());
    HICON icon = ExtractIconFromModule(script.GetIcon(), FALSE);
    if (!icon)
      icon = HICON(LoadImage(platform::thisModule(), MAKEINTRESOURCE(IDI_APPLICATION_ICON),
                             IMAGE_ICON, 16, 16, 0));
    const int item =
        m_list.InsertItem(m_list.GetItemCount(), all[index].GetDisplayName(), m_icons.Add(icon));
    m_list.SetItemData(item, index);
    m_list.SetCheck(item, m_choice.settingUp && all[index].GetCheckState() != applicationOptional);
  }
  m_bFilling = false;
  m_list.SetItemState(0, LVIS_FOCUSED | LVIS_SELECTED, LVIS_FOCUSED | LVIS_SELECTED);
}

void CSelAppsDlg::ShowDrives() {
  CString letters;
  GetListOfDrives(letters, driveKindFixed);
  for (int i = 0; i < letters.GetLength(); ++i) {
    CString total, free, line;
    GetDiskSpace(static_cast<unsigned char>(letters[i]), total, free);
    line.Format("%c: %s", letters[i], free.GetString());
    SendDlgItemMessage(IDC_DRIVES, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(line.GetString()));
  }
}

// --- Checking ---

static bool isChecked(UINT state) {
  return (state & LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
}

void CSelAppsDlg::OnItemChanging(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<NMLISTVIEW*>(notice);
  *result = FALSE;
  if (m_bFilling || !m_choice.settingUp ||
      !((change.uNewState ^ change.uOldState) & LVIS_STATEIMAGEMASK))
    return;
  const bool allowed =
      isChecked(change.uNewState) ? MayCheck(change.iItem) : MayUncheck(At(change.iItem));
  *result = !allowed;
}

bool CSelAppsDlg::MayUncheck(const CCapsuleEntry& application) {
  if (application.GetCheckState() == applicationRequired) {
    CString text;
    AfxFormatString1(text, IDS_REQUIRED, application.GetDisplayName());
    Ask(text, MB_ICONEXCLAMATION);
    return false;
  }
  if (application.GetCheckState() != applicationRecommended || !m_bAsksAboutRecommended)
    return true;
  return RecommendedDlg(this, application.GetDisplayName(), m_bAsksAboutRecommended).DoModal() ==
         IDYES;
}

bool CSelAppsDlg::MayCheck(int item) {
  const CCapsuleEntry& application = At(item);
  if (!application.GetMutex()) return true;
  for (int other = 0; other < m_list.GetItemCount(); ++other) {
    const CCapsuleEntry& rival = At(other);
    if (other == item || !m_list.GetCheck(other) || rival.GetMutex() != application.GetMutex())
      continue;
    const char* name = application.GetDisplayName();
    const char* rivalName = rival.GetDisplayName();
    CString text;
    text.Format(IDS_EXCLUSIVE, name, rivalName, name, rivalName);
    if (Ask(text, MB_YESNO | MB_ICONQUESTION) != IDYES) return false;
    const bool former = std::exchange(m_bChecksOthers, true);
    m_list.SetCheck(other, FALSE);
    m_bChecksOthers = former;
    return !m_list.GetCheck(other);
  }
  return true;
}

void CSelAppsDlg::OnItemChanged(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<NMLISTVIEW*>(notice);
  *result = 0;
  if (change.iItem < 0) return;
  SetDlgItemText(IDC_DESCRIPTION, cutToSize(At(change.iItem).GetDescription(), 512));
  const bool toggled = (change.uNewState ^ change.uOldState) & LVIS_STATEIMAGEMASK;
  if (m_bFilling || m_bChecksOthers || !toggled || m_list.GetSelectedCount() < 2) return;
  // One click checks all that are selected.
  m_bChecksOthers = true;
  for (int item = 0; item < m_list.GetItemCount(); ++item)
    if (m_list.GetItemState(item, LVIS_SELECTED)) m_list.SetCheck(item, TRUE);
  m_bChecksOthers = false;
}

void CSelAppsDlg::OnDoubleClick(NMHDR*, LRESULT* result) {
  const int item = m_list.GetNextItem(-1, LVNI_FOCUSED);
  if (item >= 0) m_list.SetCheck(item, !m_list.GetCheck(item));
  *result = 0;
}

void CSelAppsDlg::OnDefault() {
  for (int item = 0; item < m_list.GetItemCount(); ++item)
    m_list.SetCheck(item, At(item).GetCheckState() != applicationOptional);
}

void CSelAppsDlg::OnSelectAll() {
  for (int item = 0; item < m_list.GetItemCount(); ++item) m_list.SetCheck(item, TRUE);
}

// --- The wizard's buttons ---

void CSelAppsDlg::SetWizardButtons(int keep) {
  CETabPage::SetWizardButtons(keep);
  ShowWizardButton(ID_WIZBACK, SW_HIDE, nullptr);
  ShowWizardButton(ID_WIZNEXT, SW_SHOW, "&Install");
  ShowWizardButton(IDCANCEL, SW_SHOW, m_choice.launchMode ? "&Close" : "&Skip");
}

Applications CSelAppsDlg::Chosen() {
  const Applications& all = m_applications.All();
  Applications selection;
  PendingApplications::Begin();
  for (int item = 0; item < m_list.GetItemCount(); ++item) {
    if (!m_list.GetCheck(item)) continue;
    const auto index = static_cast<std::size_t>(m_list.GetItemData(item));
    CCapsuleEntry application = all[index];
    CSetupCfg script;
    script.SetFile(application.GetScript());
    application.SetCheckState(isApplicationInstalled(script) ? 0 : 1);
    PendingApplications::Add(application.GetName(), application.GetCheckState());
    selection.push_back(application);
    for (CCapsuleEntry& member : m_applications.BasketOf(index)) {
      member.SetCheckState(0);
      PendingApplications::Add(member.GetName(), 0);
      selection.push_back(member);
    }
  }
  if (!m_choice.settingUp) return selection;
  for (const CCapsuleEntry& each : all)
    if (!each.GetVisible() && !each.GetInBasket()) selection.push_back(each);
  return selection;
}

void CSelAppsDlg::InstallAndGoOn(const Applications& selection) {
  // Out of sight, since each application shows windows of its own.
  m_choice.wizard->SetWindowPos(nullptr, 10000, 10000, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
  ApplicationInstaller(m_choice.wizard, m_choice.settingUp, false).Install(selection);
}

BOOL CSelAppsDlg::OnWizardNext() {
  if (m_bSkipped) return TRUE;
  if (GetFocus() == GetDlgItem(IDC_DEFAULT)) {
    OnDefault();
    return FALSE;
  }
  if (!HasAdminRights(FALSE)) return FALSE;
  const Applications selection = Chosen();
  if (selection.empty()) {
    PendingApplications::End();
    return Ask(CString(MAKEINTRESOURCE(IDS_NOTHING_SELECTED)), MB_OKCANCEL | MB_ICONQUESTION) ==
           IDOK;
  }
  InstallAndGoOn(selection);
  return TRUE;
}

BOOL CSelAppsDlg::OnWizardCancel() {
  const bool mattersToSetup =
      m_choice.settingUp && (m_applications.HasRanked(applicationRecommended) ||
                             m_applications.HasRanked(applicationRequired));
  if (mattersToSetup) {
    if (Ask(CString(MAKEINTRESOURCE(IDS_SKIP_REQUIRED)),
            MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
      return FALSE;
    Applications required;
    for (const CCapsuleEntry& each : m_applications.All()) {
      if (each.GetCheckState() != applicationRequired) continue;
      PendingApplications::Add(each.GetName(), 1);
      required.push_back(each);
    }
    if (!required.empty()) {
      CString text;
      text.Format(IDS_STILL_REQUIRED, "Quorvanta 5.0");
      Ask(text, MB_ICONINFORMATION);
      InstallAndGoOn(required);
    }
  }
  m_bSkipped = true;
  m_choice.wizard->PostMessage(WM_COMMAND, ID_WIZNEXT, 0);
  return FALSE;
}
