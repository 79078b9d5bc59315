// Numbers of the library's texts. Those of the step lists are also the setup actions
// (CSetupData::GetSetupAction).
#pragma once

#define IDS_START_PAGE 11017
#define IDS_SETUP_SUFFIX 11043
#define IDS_TECHNICAL_SUPPORT_PHONE 11098
#define IDS_COMPANY 11099
#define IDS_SALES_PHONE 11133

// Step lists of the setup wizard
#define IDS_INSTALL_ORDER 11083
#define IDS_ACCOUNT_ORDER 11084
#define IDS_RETRIEVE_ORDER 11085
#define IDS_UPDATE_ORDER 11093
#define IDS_OEM_SETUP_ORDER 11094
#define IDS_PM_ADD_ORDER 11100
#define IDS_MAILBOX_ORDER 11101
#define IDS_UPGRADE_ORDER 11102
#define IDS_REINSTALL_ORDER 11103
#define IDS_CUSTOM_ORDER_1 11113
#define IDS_CUSTOM_ORDER_2 11114
