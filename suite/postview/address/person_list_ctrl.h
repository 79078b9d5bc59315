// The persons of an address list, and the requests that change them.
#pragma once

#include "suite/postcore/persons/person_list.h"
#include "suite/skinframe/skinframe.h"

// To the parent. At the first two it lets somebody be entered, and stores him by this list.
inline constexpr UINT WM_PERSONLIST_NEW_PERSON = 13524;
inline constexpr UINT WM_PERSONLIST_EDIT_PERSON = 13525;   // lParam: the row
inline constexpr UINT WM_PERSONLIST_QUERY_DELETE = 13526;  // whether the selected ones may go
inline constexpr UINT WM_PERSONLIST_DBLCLK = 13547;

class CPersonListCtrl : public CListCtrl {
 public:
  explicit CPersonListCtrl(CPersonList& persons) : m_persons(persons) {}

  // Columns with their widths in per cent.
  virtual BOOL Initialize(int nameWidth, int addressWidth, BOOL readOnly);

  CPerson GetPerson(int row) const;
  void SelectAll();
  void SelectFirst();
  int GetSelectedRow() const { return GetNextItem(-1, LVNI_SELECTED); }
  BOOL CanAdd() const { return !m_bReadOnly; }
  BOOL CanEdit() const { return !m_bReadOnly && GetSelectedCount() == 1; }
  BOOL CanDelete() const { return !m_bReadOnly && GetSelectedCount() > 0; }
  // False: the entry couldn't be stored.
  [[nodiscard]] bool AddNewPerson(const CPerson& person);
  bool EditPersonAt(int row, const CPerson& person);
  void OnDelete();  // the selected ones, if the parent agrees
  void SortByColumn(int column, BOOL ascending);

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnSize(UINT kind, int width, int height) override;
  void OnContextMenu(CWnd* window, CPoint point) override;
  void OnKey(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  BOOL OnHeaderClick(UINT id, NMHDR* notice, LRESULT* result);
  void OnAdd();
  void OnEdit();
  LRESULT OnPersonAdded(WPARAM wParam, LPARAM id);
  LRESULT OnPersonEdited(WPARAM wParam, LPARAM id);
  LRESULT OnPersonDeleted(WPARAM wParam, LPARAM id);
  DECLARE_MESSAGE_MAP()

 private:
  int AddRow(unsigned int id, const CString& name, const CString& address);
  void Delete(const std::vector<unsigned int>& persons);
  void DeleteRow(int row, BOOL passSelectionOn);
  void RefreshRow(int row, const CPerson& person, BOOL show);
  int FindRow(unsigned int id) const;
  void FitColumns();
  unsigned int IdAt(int row) const { return static_cast<unsigned int>(GetItemData(row)); }

  CPersonList& m_persons;
  BOOL m_bReadOnly = FALSE;
  int m_nNameWidth = 0;  // in per cent
  int m_nAddressWidth = 0;
  int m_nSortColumn = 0;
  BOOL m_bAscending = TRUE;
  CEFlatHeaderCtrl m_header;
};
