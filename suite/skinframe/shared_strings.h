// Texts that the shell and its components show in common. They come with this library, so every
// module that uses it finds them by these numbers.
#pragma once

// Menus of the main window, by whose names components find them
#define IDS_MENU_FILE 53000
#define IDS_MENU_TOOLS 53001
#define IDS_MENU_NEW 53002
#define IDS_MENU_VIEW 53003
#define IDS_MENU_EDIT 53046
#define IDS_MENU_IMPORT 54003

// Items that components put into them
#define IDS_MAIL_MESSAGE 53006
#define IDS_MESSAGES 53007
#define IDS_WEB 53011
#define IDS_REFRESH_ITEM 53014
#define IDS_SELECT_ALL 53032
#define IDS_PRINT_ITEM 53034
#define IDS_WEBSPACE 53041
#define IDS_MAILBOX 53044
#define IDS_CHAT_ITEM 53050
#define IDS_CUT 54005
#define IDS_COPY 54006
#define IDS_PASTE 54007

// Buttons and side views
#define IDS_HOME 53012
#define IDS_REFRESH 53013
#define IDS_SEARCH 53015
#define IDS_FAVORITES 53016
#define IDS_ADDRESS 53017
#define IDS_OUTRIDER 53021
#define IDS_CHAT 53023
#define IDS_CONFIGURE 53025
#define IDS_PRINT 53049

// Menu of a tool bar
#define IDS_TEXT_LABELS 53020
#define IDS_VIEW_TOOLBAR 53022
#define IDS_SMALL_TOOLBAR 53026
#define IDS_LARGE_TOOLBAR 53027
#define IDS_NAMED_TOOLBAR 53029

#define IDS_PRODUCT 53028

// System menu of the main window
#define IDS_SYSTEM_RESTORE 53035
#define IDS_SYSTEM_MOVE 53036
#define IDS_SYSTEM_SIZE 53037
#define IDS_SYSTEM_MINIMIZE 53038
#define IDS_SYSTEM_MAXIMIZE 53039
#define IDS_SYSTEM_CLOSE 53040

#define IDS_LOW_ON_RESOURCES 54001
#define IDS_LOW_ON_DISK_SPACE 54002
