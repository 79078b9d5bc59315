/*
 * Resource numbers shared by the notes page and its texts.
 */
#pragma once

#define IDI_NOTES 30000
#define IDS_NOTES 30001
#define IDD_NOTES 30002
#define IDC_NOTE 30003
#define IDS_NO_NOTE 30004
