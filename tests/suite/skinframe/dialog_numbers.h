// Numbers of the dialogs that these tests open.
#pragma once

// Gives the test dialogs and their controls distinct numbers, grouped by dialog: IDD_ACCOUNT is
// 700, and its controls run from 701 to 711.
#define IDD_ACCOUNT 700
#define IDC_NAME 701
#define IDC_PASSWORD 702
#define IDC_SAVE_PASSWORD 703
#define IDC_COUNTRY 704
#define IDC_ADDRESS 705
#define IDC_SPEED 706
#define IDC_MODEM 707
#define IDC_NETWORK 708
#define IDC_DEVICE_GROUP 709
#define IDC_CHANGE 710
#define IDC_NOTES 711

#define IDD_SETTINGS 720
#define IDC_PAGES 721
#define IDD_PAGE_GENERAL 730
#define IDD_PAGE_MAIL 731
#define IDD_PAGE_DIALING 732
#define IDC_PAGE_FIELD 733
#define IDC_PAGE_TEXT 734
#define IDC_PAGE_OPTION 735
#define IDD_WIZARD 740
#define IDC_BUTTONS 741
#define IDD_NOTICE 750
#define IDC_DONT_SHOW 751
