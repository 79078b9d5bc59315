#pragma once
#define IDD_SIGN_ON 2100
#define IDC_NAME 2101
#define IDC_PASSWORD 2102
#define IDS_GREETING 300
#define IDB_DOT (IDS_GREETING + 1)
