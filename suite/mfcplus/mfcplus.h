// Windows, menus and controls that mail, browser and web space share.
#pragma once

#include "suite/mfcplus/directory_tree.h"
#include "suite/mfcplus/doc_host_ui_handler.h"
#include "suite/mfcplus/file_list.h"
#include "suite/mfcplus/runtime_class.h"
#include "suite/mfcplus/text_menu.h"
#include "suite/mfcplus/window_state.h"
