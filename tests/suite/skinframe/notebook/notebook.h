// Numbers that the notebook's tests know.
#pragma once

#define IDR_NOTES 610
#define IDR_PEOPLE 611
#define IDR_SEARCH 612
// The icon of a kind has its number.
#define IDI_NOTES IDR_NOTES
#define IDI_PEOPLE IDR_PEOPLE
#define IDI_SEARCH IDR_SEARCH
#define IDI_PLACES 613
#define IDR_NOTES_MENU 620
#define IDD_SEARCH 630

#define ID_SIGN 6001
#define ID_SEND 6002
#define ID_STAR 6003
#define ID_CALL 6010
