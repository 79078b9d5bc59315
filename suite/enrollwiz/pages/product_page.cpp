#include "suite/enrollwiz/pages/product_page.h"

#include "suite/basekit/basekit.h"

IMPLEMENT_DYNCREATE(CProductSelPage, CWizardPage)

BEGIN_MESSAGE_MAP(CProductSelPage, CWizardPage)
ON_NOTIFY(LVN_ITEMCHANGING, IDC_PRODUCTS, &CProductSelPage::OnItemChanging)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_PRODUCTS, &CProductSelPage::OnItemChanged)
ON_EN_KILLFOCUS(IDC_QUANTITY, &CProductSelPage::OnQuantityLeft)
END_MESSAGE_MAP()

namespace {

enum Column { columnProduct, columnMonthly, columnTax = 5, columnQuantity = 6 };

bool isChecked(UINT state) { return (state & LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2); }
bool isToggled(const NMLISTVIEW& change) {
  return ((change.uNewState ^ change.uOldState) & LVIS_STATEIMAGEMASK) != 0;
}

CString findList() {
  for (const CString& folder :
       {theApp.GetSetupData().GetInstallDir(), theApp.GetSetupData().GetRunDir()}) {
    CString path = folder;
    QvaPathAppend(path, "products.txt");
    if (!folder.IsEmpty() && FileExists(path)) return path;
  }
  return {};
}

}  // namespace

BOOL CProductSelPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  m_list.SubclassDlgItem(IDC_PRODUCTS, this);
  m_list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
  MakeColumns();
  for (const CProductData& product : ReadList()) AddProduct(product);
  if (theApp.m_bHasOrder) CheckOrdered();
  FitColumns();
  m_bChanging = false;
  m_list.SetItemState(0, LVIS_FOCUSED | LVIS_SELECTED, LVIS_FOCUSED | LVIS_SELECTED);
  return TRUE;
}

void CProductSelPage::MakeColumns() {
  CStringArray names;
  StringToStringArray(CString(MAKEINTRESOURCE(IDS_PRODUCT_COLUMNS)), names, '^');
  for (int column = 0; column < names.GetSize(); ++column)
    m_list.InsertColumn(column, names[column], column ? LVCFMT_RIGHT : LVCFMT_LEFT);
}

// As wide as heading and texts need. Prices and quantity stay in sight: a long name gives way.
void CProductSelPage::FitColumns() {
  constexpr int margins = 10, narrowestName = 100;
  CStringArray names;
  StringToStringArray(CString(MAKEINTRESOURCE(IDS_PRODUCT_COLUMNS)), names, '^');
  CRect room;
  m_list.GetClientRect(&room);
  int left = room.Width();
  for (int column = columnMonthly; column < names.GetSize(); ++column) {
    m_list.SetColumnWidth(column, LVSCW_AUTOSIZE);
    const int heading = m_list.GetStringWidth(names[column]) + margins;
    if (m_list.GetColumnWidth(column) < heading) m_list.SetColumnWidth(column, heading);
    left -= m_list.GetColumnWidth(column);
  }
  m_list.SetColumnWidth(columnProduct, LVSCW_AUTOSIZE);
  const int widest = std::max(left, narrowestName);
  if (m_list.GetColumnWidth(columnProduct) > widest) m_list.SetColumnWidth(columnProduct, widest);
}

std::vector<CProductData> CProductSelPage::ReadList() {
  std::vector<CProductData> products;
  CStdioFile list;
  if (!list.Open(findList(), CFile::modeRead | CFile::shareDenyNone)) return products;
  CString line;
  while (list.ReadString(line)) {
    const CProductData product(line);
    if (product.GetSize() >= CProductData::fieldCount &&
        !product[CProductData::fieldType].IsEmpty())
      products.push_back(product);
  }
  return products;
}

void CProductSelPage::AddProduct(const CProductData& product) {
  const int item = m_list.InsertItem(m_list.GetItemCount(), product[CProductData::fieldName]);
  for (int column = columnMonthly; column <= columnTax; ++column) {
    CString amount;
    amount.Format("$%.02f", std::strtod(product[column + 1], nullptr));
    m_list.SetItemText(item, column, amount);
  }
  m_list.SetItemData(item, m_products.size());
  m_products.push_back(product);
  m_list.SetCheck(item, product.IsDefault());
}

void CProductSelPage::CheckOrdered() {
  CProductList ordered;
  try {
    if (!ordered.Load()) return;
  } catch (CException* failure) {
    failure->Delete();
    return;
  }
  for (int item = 0; item < m_list.GetItemCount(); ++item) {
    const CString& id = At(item)[CProductData::fieldItem];
    const auto quantity = std::ranges::count_if(
        ordered, [&id](const CProductData& one) { return one[CProductData::fieldItem] == id; });
    m_list.SetCheck(item, quantity > 0);
    if (quantity > 0 && At(item).IsMultiples()) SetQuantity(item, static_cast<int>(quantity));
  }
}

const CProductData& CProductSelPage::At(int item) const {
  return m_products[static_cast<std::size_t>(m_list.GetItemData(item))];
}

HBRUSH CProductSelPage::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CWizardPage::OnCtlColor(dc, control, type);
  if (control->GetDlgCtrlID() != IDC_PRODUCT_TEXT) return usual;
  dc->SetBkColor(GetSysColor(COLOR_WINDOW));
  return GetSysColorBrush(COLOR_WINDOW);
}

// ---- Choosing ----------------------------------------------------------------------------------

int CProductSelPage::FindOtherExclusive(int item) const {
  for (int other = 0; other < m_list.GetItemCount(); ++other)
    if (other != item && m_list.GetCheck(other) && At(other).IsExclusive()) return other;
  return -1;
}

// One of the products that exclude each other stays chosen.
void CProductSelPage::OnItemChanging(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<NMLISTVIEW*>(notice);
  *result = !m_bChanging && isToggled(change) && !isChecked(change.uNewState) &&
            At(change.iItem).IsExclusive() && FindOtherExclusive(change.iItem) < 0;
}

void CProductSelPage::OnItemChanged(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<NMLISTVIEW*>(notice);
  *result = 0;
  if (change.iItem < 0 || m_bChanging) return;
  if (change.uNewState & LVIS_FOCUSED) {
    CString text = At(change.iItem)[CProductData::fieldDescription];
    text.Replace("\\r", "\r");
    text.Replace("\\n", "\n");
    SetDlgItemText(IDC_PRODUCT_TEXT, text);
  }
  if (!isToggled(change) || !isChecked(change.uNewState)) return;
  m_bChanging = true;
  if (At(change.iItem).IsExclusive())
    for (int other = FindOtherExclusive(change.iItem); other >= 0;
         other = FindOtherExclusive(change.iItem))
      m_list.SetCheck(other, FALSE);
  m_bChanging = false;
  m_list.SetItemState(change.iItem, LVIS_FOCUSED | LVIS_SELECTED, LVIS_FOCUSED | LVIS_SELECTED);
  if (At(change.iItem).IsMultiples()) AskForQuantity(change.iItem);
}

void CProductSelPage::AskForQuantity(int item) {
  CRect cell;
  if (!m_list.GetSubItemRect(item, columnQuantity, LVIR_BOUNDS, cell)) return;
  m_list.ClientToScreen(&cell);
  ScreenToClient(&cell);
  CEdit& quantity = GetEdit(IDC_QUANTITY);
  quantity.SetWindowPos(&CWnd::wndTop, cell.left, cell.top, cell.Width(), cell.Height(),
                        SWP_SHOWWINDOW);
  const CString typed = m_list.GetItemText(item, columnQuantity);
  quantity.SetWindowText(typed.IsEmpty() ? CString("1") : typed);
  m_nQuantityItem = item;
  quantity.SetFocus();
  quantity.SetSel(0, -1);
}

// Escape leaves the quantity as it was, and isn't meant for the wizard.
BOOL CProductSelPage::PreTranslateMessage(MSG* message) {
  const bool isEscape = message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE;
  if (m_nQuantityItem < 0 || !isEscape) return CWizardPage::PreTranslateMessage(message);
  SetDlgItemText(IDC_QUANTITY, m_list.GetItemText(m_nQuantityItem, columnQuantity));
  m_list.SetFocus();
  return TRUE;
}

void CProductSelPage::OnQuantityLeft() {
  const int item = std::exchange(m_nQuantityItem, -1);
  if (item < 0) return;
  SetQuantity(item, std::atoi(GetText(IDC_QUANTITY)));
  Show({IDC_QUANTITY}, false);
}

void CProductSelPage::SetQuantity(int item, int quantity) {
  CString number;
  number.Format("%d", std::max(quantity, 1));
  m_list.SetItemText(item, columnQuantity, number);
}

int CProductSelPage::GetQuantity(int item) const {
  return At(item).IsMultiples() ? std::max(std::atoi(m_list.GetItemText(item, columnQuantity)), 1)
                                : 1;
}

int CProductSelPage::ValidatePage(CString& message) {
  OnQuantityLeft();
  CProductList chosen;
  for (int item = 0; item < m_list.GetItemCount(); ++item) {
    if (!m_list.GetCheck(item)) continue;
    CProductData product = At(item);
    constexpr int mostOfAll = 99;  // of what has no limit of its own
    const int most = product.GetQuantity() > 0 ? product.GetQuantity() : mostOfAll;
    if (GetQuantity(item) > most) {
      SetQuantity(item, most);
      message.Format(IDS_TOO_MANY_PRODUCTS, most, product[CProductData::fieldName]);
      return IDC_PRODUCTS;
    }
    // Each line of an order is for one piece.
    for (int piece = GetQuantity(item); piece > 0; --piece) chosen.Add(product);
  }
  if (chosen.IsEmpty()) return Refuse(message, IDS_NO_PRODUCT, IDC_PRODUCTS);
  chosen.Save();
  Profile().SerializeEx(0);
  return 0;
}
