#pragma once

#include <vector>

#include "suite/basekit/basekit.h"
#include "suite/import/shared/check_list.h"
#include "suite/import/shared/entry_fields.h"
#include "suite/skinframe/skinframe.h"

// Data that can go from one program to another.
struct ConversionPair : CheckItem {
  CComPtr<IConverter> source;
  CComPtr<IConverter> destination;
};

ConverterInfo infoOf(IConverter& converter);  // all zeros when it doesn't say
CString kindLabel(DWORD kind);

// Does the conversions one after the other. Cancel ends between two entries; what came over until
// then stays.
class CConversionProgressDlg : public CEDialog {
 public:
  CConversionProgressDlg(std::vector<const ConversionPair*> pairs, CWnd* parent);

  // Of the people who came over.
  CAddressList& GetAddresses() { return m_addresses; }

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override { m_bCancelled = TRUE; }
  LRESULT OnConvert(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  void Announce(const ConversionPair& pair, DWORD kind);
  void Convert(const ConversionPair& pair);
  void CollectAddress(const ConverterEntry* entry);
  void TakeInput();

  const std::vector<const ConversionPair*> m_pairs;
  CEntryFields m_fields;
  CAddressList m_addresses;
  BOOL m_bCancelled = FALSE;
};
