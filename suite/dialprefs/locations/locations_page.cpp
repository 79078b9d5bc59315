#include "suite/dialprefs/locations/locations_page.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/focus.h"
#include "suite/dialprefs/location_names.h"
#include "suite/dialprefs/locations/manage_locations_dialog.h"
#include "suite/dialprefs/locations/name_edit.h"
#include "suite/dialprefs/numbers/phone_numbers_dialog.h"
#include "suite/dialprefs/properties/location_properties_dialog.h"
#include "suite/dialprefs/resource.h"
#include "suite/dialprefs/small_images.h"
#include "suite/dialprefs/wizard/location_wizard.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CLocationsPage, CEditedPage)
ON_WM_DESTROY()
ON_BN_CLICKED(IDC_PHONE_NUMBERS, &CLocationsPage::OnPhoneNumbers)
ON_BN_CLICKED(IDC_ADD_LOCATION, &CLocationsPage::OnAddLocation)
ON_BN_CLICKED(IDC_PROPERTIES, &CLocationsPage::OnProperties)
ON_BN_CLICKED(IDC_DELETE, &CLocationsPage::OnDelete)
ON_BN_CLICKED(IDC_SET_AS_DEFAULT, &CLocationsPage::OnSetAsDefault)
ON_NOTIFY(TVN_SELCHANGED, IDC_LOCATIONS, &CLocationsPage::OnSelectionChanged)
ON_NOTIFY(NM_DBLCLK, IDC_LOCATIONS, &CLocationsPage::OnDoubleClick)
ON_NOTIFY(NM_RCLICK, IDC_LOCATIONS, &CLocationsPage::OnRightClick)
ON_NOTIFY(TVN_KEYDOWN, IDC_LOCATIONS, &CLocationsPage::OnKeyDown)
ON_NOTIFY(TVN_BEGINLABELEDIT, IDC_LOCATIONS, &CLocationsPage::OnBeginEdit)
ON_NOTIFY(TVN_ENDLABELEDIT, IDC_LOCATIONS, &CLocationsPage::OnEndEdit)
END_MESSAGE_MAP()

CLocationsPage::CLocationsPage() : CEditedPage(IDD_LOCATIONS) {}

// ---- The tree ----------------------------------------------------------------------------------

BOOL CLocationsPage::OnInitDialog() {
  CEditedPage::OnInitDialog();
  m_tree.SubclassDlgItem(IDC_LOCATIONS, this);
  m_tree.SetImageList(&smallImages(), TVSIL_NORMAL);
  FillTree(static_cast<CManageLocationsDlg*>(GetSettingsDlg())->GetFirstLocation());
  EnableToolTips();
  return TRUE;
}

void CLocationsPage::OnDestroy() {
  releaseKeys();
  EmptyTree();
  CEditedPage::OnDestroy();
}

BOOL CLocationsPage::OnSetActive(void* data) {
  if (!CEditedPage::OnSetActive(data)) return FALSE;
  m_bInitialized = TRUE;
  return TRUE;
}

CLocationTreeItem& CLocationsPage::DataOf(HTREEITEM item) const {
  return *reinterpret_cast<CLocationTreeItem*>(m_tree.GetItemData(item));
}

void CLocationsPage::EmptyTree() {
  while (const HTREEITEM item = m_tree.GetRootItem()) DeleteTreeItem(item);
}

void CLocationsPage::DeleteTreeItem(HTREEITEM item) {
  while (const HTREEITEM number = m_tree.GetChildItem(item)) DeleteTreeItem(number);
  const std::unique_ptr<CLocationTreeItem> data(&DataOf(item));  // a change of selection reads it
  m_tree.DeleteItem(item);
}

void CLocationsPage::FillTree(const CString& selected) {
  const CWaitCursor wait;
  m_tree.SetRedraw(FALSE);
  EmptyTree();
  CStringArray names;
  CLocation::GetLocations(names, FALSE);
  for (const CString& name : names) {
    const CLocation location(name);
    if (deviceOf(location).Type() != 0) InsertLocation(location, TVI_LAST);
  }
  ShowDefault();
  HTREEITEM item = FindItem(selected);
  if (!item) item = m_tree.GetRootItem();
  if (item) {
    m_tree.SelectItem(item);
    m_tree.EnsureVisible(item);
  }
  m_tree.SetRedraw(TRUE);
  UpdateButtons();
}

HTREEITEM CLocationsPage::InsertLocation(const CLocation& location, HTREEITEM after) {
  auto data = std::make_unique<CLocationTreeItem>(location);
  const int image = data->GetImage();
  const CString text = data->GetText();
  const HTREEITEM item =
      m_tree.InsertItem(TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_PARAM, text, image,
                        image, 0, 0, reinterpret_cast<LPARAM>(data.release()), TVI_ROOT, after);
  FillNumbers(item);
  return item;
}

void CLocationsPage::FillNumbers(HTREEITEM item) {
  while (const HTREEITEM number = m_tree.GetChildItem(item)) DeleteTreeItem(number);
  const CLocation& location = DataOf(item).location;
  if (!needsNumbers(location)) return;
  CLocation::Numbers numbers;
  location.GetPhoneNumbers(numbers);
  for (const CPhoneNumber& number : numbers) {
    auto data = std::make_unique<CLocationTreeItem>(location, number);
    const CString text = data->GetText();
    m_tree.InsertItem(TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_PARAM, text,
                      imagePhoneNumber, imagePhoneNumber, 0, 0,
                      reinterpret_cast<LPARAM>(data.release()), item, TVI_LAST);
  }
  m_tree.Expand(item, TVE_EXPAND);
}

// In its place.
void CLocationsPage::ReplaceItem(HTREEITEM item, const CLocation& location) {
  const HTREEITEM changed = InsertLocation(location, item);
  m_tree.SelectItem(changed);
  DeleteTreeItem(item);
  ShowDefault();
  UpdateButtons();
}

HTREEITEM CLocationsPage::FindItem(const CString& name) const {
  HTREEITEM item = m_tree.GetRootItem();
  while (item && DataOf(item).location.m_entry.m_strName.CompareNoCase(name) != 0)
    item = m_tree.GetNextSiblingItem(item);
  return item;
}

HTREEITEM CLocationsPage::GetSelectedLocation() const {
  const HTREEITEM item = m_tree.GetSelectedItem();
  return item && DataOf(item).isNumber ? m_tree.GetParentItem(item) : item;
}

void CLocationsPage::ShowDefault() {
  const CString name = CLocation::GetDefault();
  for (HTREEITEM item = m_tree.GetRootItem(); item; item = m_tree.GetNextSiblingItem(item)) {
    const bool isDefault = DataOf(item).location.m_entry.m_strName == name;
    m_tree.SetItemState(item, isDefault ? TVIS_BOLD : 0, TVIS_BOLD);
  }
}

void CLocationsPage::UpdateButtons() {
  const HTREEITEM item = m_tree.GetSelectedItem();
  const bool isLocation = item && !DataOf(item).isNumber;
  Enable({IDC_PROPERTIES, IDC_SET_AS_DEFAULT}, isLocation);
  Enable({IDC_PHONE_NUMBERS}, isLocation && needsNumbers(DataOf(item).location));
  Enable({IDC_DELETE}, item != HTREEITEM());
  leaveDisabledControl(*this);
}

void CLocationsPage::OnSelectionChanged(NMHDR*, LRESULT* result) {
  *result = 0;
  UpdateButtons();
}

void CLocationsPage::OnDoubleClick(NMHDR*, LRESULT* result) {
  CPoint point(GetMessagePos());
  m_tree.ScreenToClient(&point);
  UINT place = 0;
  const HTREEITEM item = m_tree.HitTest(point, &place);
  *result = 0;
  if (!item || !(place & TVHT_ONITEM) || !GetDlgItem(IDC_PROPERTIES)->IsWindowEnabled()) return;
  *result = 1;  // it neither opens nor closes
  OnProperties();
}

int CLocationsPage::Ask(UINT textId, const CString& name, UINT type, UINT buttonsId) {
  CString text, title, buttons;
  AfxFormatString1(text, textId, name);
  GetSettingsDlg()->GetWindowText(title);
  if (buttonsId) buttons.LoadString(buttonsId);
  return MessageBox(text, title, type, nullptr, FALSE, buttonsId ? buttons.GetString() : nullptr);
}

// ---- Commands ----------------------------------------------------------------------------------

void CLocationsPage::OnPhoneNumbers() {
  const HTREEITEM item = GetSelectedLocation();
  if (!item) return;
  CPhoneNumbersDlg dialog(DataOf(item).location, false, GetSettingsDlg());
  if (dialog.DoModal() != IDOK) return;
  CLocation::Numbers numbers;
  dialog.GetLocation().GetPhoneNumbers(numbers);
  CLocation& location = DataOf(item).location;
  location.SetPhoneNumbers(numbers);
  DataOf(item).isChanged = location.Save() != 0;
  if (DataOf(item).isChanged)
    Ask(IDS_LOCATION_NOT_SAVED, location.m_entry.m_strName, MB_OK | MB_ICONEXCLAMATION);
  FillNumbers(item);
}

void CLocationsPage::OnAddLocation() {
  if (!HasAccessRights(FALSE)) return;
  CLocationWizard wizard(0, 0, nullptr, GetSettingsDlg());
  if (wizard.DoModal() != locationWizardFinished) return;
  const CLocation& added = wizard.GetLocation();
  if (const HTREEITEM existing = FindItem(added.m_entry.m_strName))
    ReplaceItem(existing, added);
  else
    m_tree.SelectItem(InsertLocation(added, TVI_LAST));
  CLocation::SetDefault(added.m_entry.m_strName);
  ShowDefault();
  UpdateButtons();
  restartIfDue();
}

bool CLocationsPage::SaveBeforeProperties(CLocationTreeItem& data) {
  const CString name = data.location.m_entry.m_strName;
  if (!IsModified() || data.location == CLocation(name)) return true;
  switch (Ask(IDS_SAVE_LOCATION, name, MB_YESNOCANCEL | MB_ICONQUESTION)) {
    case IDYES:
      GetSettingsDlg()->Apply();
      return !IsModified();
    case IDNO:
      data.location.Load(name);
      return true;
    default:
      return false;
  }
}

void CLocationsPage::OnProperties() {
  HTREEITEM item = GetSelectedLocation();
  if (!item || !HasAccessRights(FALSE)) return;
  const CString name = DataOf(item).location.m_entry.m_strName;
  if (!SaveBeforeProperties(DataOf(item))) return;
  item = FindItem(name);  // saving fills the tree anew
  if (!item) return;
  CLocationPropertiesDlg dialog(DataOf(item).location, GetSettingsDlg());
  const bool changed = dialog.DoModal() == IDOK;
  if (!changed && findLocation(name).IsEmpty()) {  // another window has deleted it
    DeleteTreeItem(item);
    return UpdateButtons();
  }
  ReplaceItem(item, changed ? dialog.GetLocation() : CLocation(name));
  if (changed) restartIfDue();
}

void CLocationsPage::OnSetAsDefault() {
  const HTREEITEM item = m_tree.GetSelectedItem();
  if (!item || DataOf(item).isNumber || !HasAccessRights(FALSE)) return;
  DataOf(item).location.SetDefault();
  ShowDefault();
}

void CLocationsPage::OnDelete() {
  const HTREEITEM item = m_tree.GetSelectedItem();
  if (passDelete() || !item) return;
  if (DataOf(item).isNumber)
    DeleteNumber(item);
  else
    DeleteLocation(item);
}

// Only from what is shown; it is saved when the page is applied.
void CLocationsPage::DeleteNumber(HTREEITEM item) {
  CLocationTreeItem& parent = DataOf(m_tree.GetParentItem(item));
  CLocation::Numbers numbers;
  parent.location.GetPhoneNumbers(numbers);
  const auto place = std::ranges::find(numbers, DataOf(item).number);
  if (place != numbers.end()) numbers.RemoveAt(static_cast<int>(place - numbers.begin()));
  parent.location.SetPhoneNumbers(numbers);
  parent.isChanged = true;
  DeleteTreeItem(item);
  SetModified();
  UpdateButtons();
}

void CLocationsPage::DeleteLocation(HTREEITEM item) {
  if (!HasAccessRights(FALSE)) return;
  const CString name = DataOf(item).location.m_entry.m_strName;
  if (Ask(IDS_DELETE_LOCATION, name, MB_YESNO | MB_ICONQUESTION) != IDYES) return;
  if (DataOf(item).location.Delete() != 0) {
    Ask(IDS_LOCATION_NOT_DELETED, name, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  HTREEITEM next = m_tree.GetNextSiblingItem(item);
  if (!next) next = m_tree.GetPrevSiblingItem(item);
  DeleteTreeItem(item);
  if (next) m_tree.SelectItem(next);
  ShowDefault();
  UpdateButtons();
}

void CLocationsPage::OnKeyDown(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const WORD key = reinterpret_cast<NMTVKEYDOWN*>(notice)->wVKey;
  if (const HTREEITEM item = m_tree.GetSelectedItem(); key == VK_F2 && item)
    RunCommand(ID_RENAME, item);
  if (key != VK_DELETE) return;
  if (GetDlgItem(IDC_DELETE)->IsWindowEnabled())
    OnDelete();
  else
    MessageBeep(MB_ICONINFORMATION);
}

// ---- The menu ----------------------------------------------------------------------------------

void CLocationsPage::OnRightClick(NMHDR*, LRESULT* result) {
  *result = 1;
  CPoint point(GetMessagePos());
  m_tree.ScreenToClient(&point);
  const HTREEITEM item = m_tree.HitTest(point);
  if (!item) return;
  m_tree.SelectItem(item);
  ShowMenu(item);
}

void CLocationsPage::ShowMenu(HTREEITEM item) {
  const CLocationTreeItem& data = DataOf(item);
  CMenu menu;
  menu.LoadMenu(IDR_LOCATION_MENU);
  CMenu& commands = *menu.GetSubMenu(0);
  const auto enable = [&](UINT command, bool enabled) {
    commands.EnableMenuItem(command, MF_BYCOMMAND | (enabled ? MF_ENABLED : MF_GRAYED));
  };
  for (const UINT command : {ID_SET_AS_DEFAULT, ID_RENAME, ID_PROPERTIES})
    enable(command, !data.isNumber);
  enable(ID_PHONE_NUMBERS, !data.isNumber && needsNumbers(data.location));
  if (!data.isNumber) {
    if (data.location.m_entry.m_strName == CLocation::GetDefault())
      commands.CheckMenuItem(ID_SET_AS_DEFAULT, MF_BYCOMMAND | MF_CHECKED);
    commands.SetDefaultItem(ID_PROPERTIES);
  }
  const CPoint point(GetMessagePos());
  RunCommand(static_cast<UINT>(
                 commands.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, point.x, point.y, this)),
             item);
}

void CLocationsPage::RunCommand(UINT command, HTREEITEM item) {
  switch (command) {
    case ID_PHONE_NUMBERS:
      return OnPhoneNumbers();
    case ID_ADD_LOCATION:
      return OnAddLocation();
    case ID_PROPERTIES:
      return OnProperties();
    case ID_DELETE:
      return OnDelete();
    case ID_SET_AS_DEFAULT:
      return OnSetAsDefault();
    case ID_RENAME:
      m_tree.SetFocus();
      m_tree.EditLabel(item);
  }
}

// ---- Renaming ----------------------------------------------------------------------------------

// Only the name is edited, not what stands behind it.
void CLocationsPage::OnBeginEdit(NMHDR* notice, LRESULT* result) {
  const HTREEITEM item = reinterpret_cast<NMTVDISPINFO*>(notice)->item.hItem;
  CEdit* const edit = m_tree.GetEditControl();
  *result = DataOf(item).isNumber || !edit;
  if (*result) return;
  edit->SetLimitText(longestLocationName);
  edit->SetWindowText(DataOf(item).location.m_entry.m_strName);
  edit->SetSel(0, -1);
  catchKeys(*edit);
}

void CLocationsPage::OnEndEdit(NMHDR* notice, LRESULT* result) {
  const TVITEM& edited = reinterpret_cast<NMTVDISPINFO*>(notice)->item;
  const HTREEITEM item = edited.hItem;
  releaseKeys();
  *result = FALSE;  // the text is set below
  if (!edited.pszText) return;
  const CString name = CString(edited.pszText).Trim();
  if (name.IsEmpty() || name == DataOf(item).location.m_entry.m_strName) return;
  if (Rename(item, name)) return;
  // What was typed is still there.
  if (CEdit* const edit = m_tree.EditLabel(item)) {
    edit->SetWindowText(name);
    edit->SetSel(0, -1);
  }
}

bool CLocationsPage::Rename(HTREEITEM item, const CString& name) {
  CLocationTreeItem& data = DataOf(item);
  const CString oldName = data.location.m_entry.m_strName;
  const CString other = findLocation(name);
  UINT problem = 0;
  if (!isUsableLocationName(name))
    problem = IDS_INVALID_LOCATION_NAME;
  else if (!other.IsEmpty() && other != oldName)
    problem = IDS_LOCATION_EXISTS;
  else if (!renameLocation(data.location, name))
    problem = IDS_LOCATION_NOT_SAVED;
  if (problem) {
    Ask(problem, name, MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  m_tree.SetItemText(item, data.GetText());
  ShowDefault();
  return true;
}

// ---- Saving ------------------------------------------------------------------------------------

bool CLocationsPage::GetNumbersFor(HTREEITEM item, bool& removed) {
  CLocation& location = DataOf(item).location;
  enum Answer { add = IDYES, remove = IDNO };
  switch (Ask(IDS_LOCATION_WITHOUT_NUMBER, location.m_entry.m_strName,
              MB_YESNOCANCEL | MB_ICONQUESTION, IDS_LOCATION_WITHOUT_NUMBER_BUTTONS)) {
    case add: {
      CPhoneNumbersDlg dialog(location, false, GetSettingsDlg());
      if (dialog.DoModal() != IDOK) return false;
      CLocation::Numbers numbers;
      dialog.GetLocation().GetPhoneNumbers(numbers);
      location.SetPhoneNumbers(numbers);
      DataOf(item).isChanged = true;
      return true;
    }
    case remove:
      removed = location.Delete() == 0 || findLocation(location.m_entry.m_strName).IsEmpty();
      if (!removed)
        Ask(IDS_LOCATION_NOT_DELETED, location.m_entry.m_strName, MB_OK | MB_ICONEXCLAMATION);
      return removed;
    default:
      return false;
  }
}

// Only what was changed here: others may have saved their changes of the rest meanwhile.
BOOL CLocationsPage::OnApply() {
  for (HTREEITEM item = m_tree.GetRootItem(); item;) {
    const HTREEITEM next = m_tree.GetNextSiblingItem(item);
    CLocation& location = DataOf(item).location;
    CLocation::Numbers numbers;
    location.GetPhoneNumbers(numbers);
    bool removed = false;
    if (numbers.IsEmpty() && needsNumbers(location) && !GetNumbersFor(item, removed)) return FALSE;
    if (removed) {
      DeleteTreeItem(item);
    } else if (DataOf(item).isChanged && location.Save() != 0) {
      Ask(IDS_LOCATION_NOT_SAVED, location.m_entry.m_strName, MB_OK | MB_ICONEXCLAMATION);
      return FALSE;
    }
    item = next;
  }
  const HTREEITEM selected = GetSelectedLocation();
  FillTree(selected ? DataOf(selected).location.m_entry.m_strName : CString());
  return CEditedPage::OnApply();
}
