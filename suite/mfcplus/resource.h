// Numbers of the library's own resources.
#pragma once

#define IDB_FOLDERS 3901
#define IDS_NAME 3902
