// The address book beside the header of a message that is being written.
#pragma once

#include "suite/postview/address/person_list_ctrl.h"

// A child window that owns the list of persons and holds it at a fixed width, while the height
// follows the window. It asks its parent for nothing but sends it messages, so the parent has to
// handle those for Tab and double clicks.
class CMailHeaderAddressWnd : public CWnd {
 public:
  static constexpr UINT id = 7024;

  CMailHeaderAddressWnd();

  bool Create(CWnd* parent, const RECT& area);
  // The list and a margin of 5 on either side.
  int GetWidth() const { return m_nListWidth + 10; }
  CPersonListCtrl& GetList() { return m_list; }
  void FocusList();

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  BOOL OnEraseBkgnd(CDC* context) override;
  BOOL PreTranslateMessage(MSG* message) override;
  LRESULT OnNewPerson(WPARAM wParam, LPARAM lParam);
  LRESULT OnEditPerson(WPARAM wParam, LPARAM row);
  LRESULT OnQueryDelete(WPARAM wParam, LPARAM lParam);
  LRESULT OnListDoubleClick(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  int m_nListWidth = 0;
  CPersonListCtrl m_list;
};
