// Where a browser window shows its address and takes another one.
#pragma once

#include "platform/windows/framework/framework.h"

class CURLComboBox;

// The field inside the combo box.
class CComboBoxEdit : public CEdit {
 public:
  explicit CComboBoxEdit(CURLComboBox& owner) : m_owner(owner) {}
  // Escape brings back the address as it was. The click that leads here selects all of it.
  BOOL PreTranslateMessage(MSG* message) override;

 private:
  void SelectAllUnlessDragged();

  CURLComboBox& m_owner;
  bool m_bEntered = false;
};

// While a person types, it proposes the rest from the addresses that were visited. Its list holds
// what was typed before; it comes from the default profile and goes back to the same one.
class CURLComboBox : public CComboBoxEx {
 public:
  // What is being typed stays, unless it is forced.
  void SetURL(const CString& address, BOOL force = FALSE);
  void ClearModified();
  void RestoreURL();
  CString GetTyped();
  CString GetWanted();  // without a rest that was proposed and not accepted

  void InsertURL(const CString& address, int index);
  int FindURL(const CString& address, int first);  // -1: none, in any letter case
  bool GetURLAt(int index, CString& address);
  void RemoveAllURLs();
  void SaveList();

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  LRESULT OnSetText(WPARAM wParam, LPARAM text);
  void OnEditChange();
  DECLARE_MESSAGE_MAP()

 private:
  void ReplaceTyped(const CString& text, int selectedFrom);

  bool m_bCompleting = false;  // the text is changed by the program
  CString m_strLastText;       // before the last change
  CString m_strURL;
  CString m_strProfile;
  std::unique_ptr<CComboBoxEdit> m_edit;
};
