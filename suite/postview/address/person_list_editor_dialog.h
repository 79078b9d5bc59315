#pragma once

#include "suite/postview/address/edit_person_dialog.h"
#include "suite/postview/address/person_list_ctrl.h"

class CMail;

// What tells the editor of the address book from that of the blocked senders.
struct TPersonListTexts {
  UINT m_caption;
  UINT m_label;
  UINT m_addCaption;
  UINT m_editCaption;
  UINT m_deleteQuestion;
  UINT m_helpTopic;
  BOOL (CMail::*m_getDontWarn)() const;
  void (CMail::*m_setDontWarn)(BOOL dont);
};

// Adds, changes and deletes the persons of an address list.
class CPersonListEditorDlg : public CEDialog {
 public:
  static const TPersonListTexts addressBook;
  static const TPersonListTexts blockedSenders;

  CPersonListEditorDlg(const TPersonListTexts& texts, CPersonList& persons, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnAdd();
  void OnEdit();
  void OnDelete();
  LRESULT OnQueryDelete(WPARAM wParam, LPARAM lParam);
  void OnUpdateAdd(CCmdUI* item) { item->Enable(m_list.CanAdd()); }
  void OnUpdateEdit(CCmdUI* item) { item->Enable(m_list.CanEdit()); }
  void OnUpdateDelete(CCmdUI* item) { item->Enable(m_list.CanDelete()); }
  LRESULT OnKickIdle(WPARAM wParam, LPARAM lParam);
  LRESULT OnNewPerson(WPARAM, LPARAM) { return OnAdd(), 0; }
  LRESULT OnEditPerson(WPARAM, LPARAM) { return OnEdit(), 0; }
  LRESULT OnListDoubleClick(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  const TPersonListTexts& m_texts;
  CPersonListCtrl m_list;
};

// Lets a name and an address be entered and stores them. False: cancelled.
bool askForPerson(UINT captionID, const CPerson& person, CStorePerson store, CWnd* parent);

// Before the selected ones go; `single` asks for one.
CString getDeletionQuestion(const CPersonListCtrl& list, UINT single);

// "Edit Address Book" and "Edit Blocked Senders".
void editAddressBook(CWnd* parent);
void editBlockedSenders(CWnd* parent);
