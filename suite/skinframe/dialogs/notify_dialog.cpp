/*
 * Gives notification dialogs their two ways of construction and neutral replies for derived
 * classes to override.
 */
#include "suite/skinframe/dialogs/notify_dialog.h"

CENotifyDlg::CENotifyDlg(CWnd* parent) { m_pParentWnd = parent; }
CENotifyDlg::CENotifyDlg(UINT templateId, CWnd* parent) : CEDialog(templateId, parent) {}

LONG CENotifyDlg::Update() { return E_NOTIMPL; }
LONG CENotifyDlg::Done() { return E_NOTIMPL; }
