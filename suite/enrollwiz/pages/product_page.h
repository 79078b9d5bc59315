#pragma once

#include "suite/basekit/programs/products.h"
#include "suite/enrollwiz/pages/wizard_page.h"

// What can be ordered with the account.
class CProductSelPage : public CWizardPage {
  DECLARE_DYNCREATE(CProductSelPage)
 public:
  CProductSelPage() : CWizardPage(IDD_PRODUCTS) {}
  static std::vector<CProductData> ReadList();  // what is offered now

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  BOOL PreTranslateMessage(MSG* message) override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;
  void OnItemChanging(NMHDR* notice, LRESULT* result);
  void OnItemChanged(NMHDR* notice, LRESULT* result);
  void OnQuantityLeft();
  DECLARE_MESSAGE_MAP()

 private:
  void MakeColumns();
  void FitColumns();
  void AddProduct(const CProductData& product);
  void CheckOrdered();
  const CProductData& At(int item) const;
  int FindOtherExclusive(int item) const;
  void AskForQuantity(int item);
  void SetQuantity(int item, int quantity);
  int GetQuantity(int item) const;

  CEListCtrl m_list;
  std::vector<CProductData> m_products;
  int m_nQuantityItem = -1;  // whose quantity is being typed
  bool m_bChanging = true;
};
