#include "suite/sitedrop/lists/found_list.h"

BEGIN_MESSAGE_MAP(CFoundList, sitedrop::CFileListCtrl)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()
