// Numbers of the program's resources.
#pragma once

#define IDD_ABOUT 30300
#define IDD_HELPER 30301
#define IDI_HELPER 30302
#define IDR_HELPER 30303
#define IDS_OLE_FAILED 31800
#define IDS_ABOUT 31801
