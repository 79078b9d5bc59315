#pragma once

#include "suite/dialprefs/location_page.h"
#include "suite/dialprefs/numbers/available_list.h"
#include "suite/dialprefs/numbers/number_lists.h"
#include "suite/dialprefs/numbers/round_button.h"
#include "suite/dialprefs/numbers/selected_list.h"

// Chooses the access numbers that are dialed from a location, and their order: out of all of the
// provider's numbers by country and state, or out of those that it recommends for the user's own
// telephone number.
class CPhoneNumbersPage : public CLocationPage {
 public:
  CPhoneNumbersPage() : CLocationPage(IDD_NUMBER_SELECTION) {}
  void SetStoreOnOK(BOOL store) { m_bStoreOnOK = store; }

  BOOL IsPageComplete() override;

 protected:
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  LRESULT OnFill(WPARAM wParam, LPARAM lParam);
  void OnSwitchView();
  void OnCountryChanged();
  void OnStateChanged();
  void OnAdd();
  void OnRemove();
  void OnUp() { Move(-1); }
  void OnDown() { Move(1); }
  void OnCustom();
  void OnUpdate();
  void OnDoubleClickAvailable(NMHDR* notice, LRESULT* result);
  void OnDoubleClickSelected(NMHDR* notice, LRESULT* result);
  void OnSelectionChanged(NMHDR* notice, LRESULT* result);
  void OnKeyAvailable(NMHDR* notice, LRESULT* result);
  void OnKeySelected(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  struct Place {
    DWORD country = 1;
    CString state;
    CString areaCode;
  };

  // What the available list shows.
  struct Filter {
    DWORD country;
    CString state;  // empty: all
    bool Passes(const CPhoneNumber& number) const;
  };

  void ShowView();
  void ShowRecommendation();
  bool ReadList();  // false: there is none, and the user was told
  void SetBusy(bool busy);
  Place GetUsualPlace();
  CString FindState(DWORD country, const CString& areaCode);

  void FillCountries();
  void FillStates(const CString& state);
  void FillAvailable(const CString& areaCode);
  Filter GetFilter();

  bool MayAdd(const CPhoneNumber& number);  // tells and asks what is to be known of it
  bool ShowMessageOf(const CPhoneNumber& number);
  void Move(int step);
  void DeleteCustomNumber();
  void UpdateButtons();
  int Tell(const CString& text, UINT type, const char* checkText = nullptr);

  dialprefs::NumberList& GetNumbers() {
    return m_bViewAll ? dialprefs::allNumbers() : dialprefs::recommendedNumbers();
  }
  CComboBox& GetCountry() { return *static_cast<CComboBox*>(GetDlgItem(IDC_COUNTRY)); }
  CComboBox& GetState() { return *static_cast<CComboBox*>(GetDlgItem(IDC_STATE)); }

  CAvailableList m_available;
  CSelectedList m_selected;
  CRoundButton m_up, m_down;
  CHyperLink m_viewLink;
  DWORD m_dwMostNumbers = 10;
  BOOL m_bViewAll = FALSE;
  BOOL m_bStoreOnOK = TRUE;
  BOOL m_bWarnOfAreaCode = TRUE;
  BOOL m_bWarnedOfOneNumber = FALSE;
};
