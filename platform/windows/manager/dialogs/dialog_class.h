// The class of dialogs and their keyboard rules.
#pragma once

#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/state.h"

namespace platform {

inline constexpr char dialogClass[] = "#32770";
void registerDialogClass();

std::shared_ptr<DialogState> dialogState(HWND dialog);  // null: not a dialog

// Creates a modal dialog and runs it until EndDialog; `opened` tells a watcher what it is.
struct ModalOpening;
INT_PTR openModal(HINSTANCE module, const DialogTemplate& source, HWND parent, DLGPROC procedure,
                  LPARAM parameter, const ModalOpening& opened);
INT_PTR runDialog(HWND dialog, HWND owner, const ModalOpening& opened);
// The top-level window that a modal dialog of `parent` disables, null if there is none.
HWND ownerFor(HWND parent);
void chooseDefaultButton(HWND dialog, HWND focus);
std::vector<HWND> tabStops(HWND dialog);  // what the Tab key reaches, in its order
void selectText(HWND control);            // of an edit
void focusControl(HWND control);          // an edit gets its text selected

}  // namespace platform
