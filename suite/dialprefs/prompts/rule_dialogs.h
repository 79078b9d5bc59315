// What area-code rules are made of.
#pragma once

#include "suite/skinframe/skinframe.h"

// Asks for an area code.
class CNewAreaCodeDlg : public CEDialog {
 public:
  explicit CNewAreaCodeDlg(CWnd* parent);
  const CString& GetAreaCode() const { return m_strAreaCode; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  CString m_strAreaCode;
};

// Asks for an exchange inside the location's own area code.
class CNewPrefixDlg : public CEDialog {
 public:
  CNewPrefixDlg(const CString& areaCode, CWnd* parent);
  const CString& GetPrefix() const { return m_strPrefix; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  const CString m_strAreaCode;
  CString m_strPrefix;
  CFont m_boldFont;
};
