#pragma once

#include "suite/profilestore/profile.h"
#include "suite/skinframe/skinframe.h"

// Shows which data the registration server refused and lets the user correct them. IDOK: the
// account was corrected and handed over anew.
class CServerMessageDlg : public CEDialog {
 public:
  // `transaction`: a tagModeType; `command`: the server's last one, whose upper bits name the data.
  CServerMessageDlg(LONG transaction, DWORD command, const char* message, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  // A value of the profile: of ProfileStringEncodeEnum or ProfileStringEnum.
  struct Field {
    int value;
    UINT caption;
    int edit;
    int sent;
    int group;
  };

  void ChooseFields();
  void AddFields(std::initializer_list<std::pair<int, UINT>> values, UINT instructions,
                 const char* usualMessage);
  void AddLoginFields();
  void ShowFields();
  void AttachPhones();
  void ArrangeLogin();
  void CutBehindFields();
  void ShowSent(const Field& field);

  CString GetValue(int value) const;
  void SetValue(int value, const CString& text);
  CString GetEntered(const Field& field);
  CString GetEntered(int index) { return GetEntered(m_fields[static_cast<std::size_t>(index)]); }

  // The index of a field that can't be right, or -1.
  int FindFault(CString& message, UINT& icon);
  int FindLoginFault(CString& message);
  int FindCheckFault(CString& message);
  void StoreCard();

  const LONG m_nTransaction;
  const DWORD m_dwCommand;
  CString m_strMessage;
  CString m_strInstructions;
  std::vector<Field> m_fields;
  bool m_bHasLogin = false;
  CString m_strCardType;
  CTime m_cardExpiry;
  CMaskEdit m_phones[2];
};
