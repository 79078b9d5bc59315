#pragma once

#include <memory>
#include <vector>

#include "suite/import/convert/conversion_progress.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/dialogs/narration.h"

inline constexpr char converterTitle[] = "Quorvanta Converter 5.0";

enum ConvertMode : int { convertAll = 0, convertAddresses = 1, convertBookmarks = 2 };

// Lists what can be copied from other programs into a profile, and copies what the user checks.
class CConvertDlg : public CEDialog {
 public:
  // `caller`: "setup" and "bramble" stand for the default profile and need no password.
  CConvertDlg(int mode, const CString& caller);

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  void OnTimer(UINT_PTR timer) override;
  void OnDestroy() override;
  void OnOK() override;
  void OnProfileChanged();
  void OnComponentChanged(NMHDR* notice, LRESULT* result);
  LRESULT OnShown(WPARAM, LPARAM);
  LRESULT OnExitNow(WPARAM level, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  static int TakeConverter(IConverter* converter, void* context);
  bool IsForDefaultProfile() const { return m_strCaller == "setup" || m_strCaller == "bramble"; }
  void HidePassword();
  void FillProfiles();
  CString GetSelectedProfile() const;
  void FindConverters();
  void FindConverters(const char* kind);
  void AddPairs();
  void PlayClip();
  bool IsPasswordRight();
  void OfferNotice(CAddressList& addresses);
  void WriteAddresses(CAddressList& addresses);
  int Tell(UINT textId, UINT type) {
    return MessageBox(CString(MAKEINTRESOURCE(static_cast<int>(textId))), converterTitle, type);
  }

  const int m_nMode;
  const CString m_strCaller;
  HICON m_hIcon;
  CComboBoxEx m_cboProfiles;
  CListCtrlEx m_lstComponents;
  CImageList m_images;
  CNarration m_narration;
  CString m_strProfile;
  std::vector<CComPtr<IConverter>> m_sources;
  std::vector<CComPtr<IConverter>> m_destinations;
  std::vector<std::unique_ptr<ConversionPair>> m_pairs;  // the list's items
  BOOL m_bConverting = FALSE;
  BOOL m_bConverted = FALSE;
};
