// Numbers of the program's texts; "%s" in them stands for the title of what is removed.
#pragma once

#define IDS_LOG_MISSING 1
#define IDS_ERROR_TITLE 2
#define IDS_TITLE 3
#define IDS_COMPONENT_REMOVED 4
#define IDS_SUITE_REMOVED 5
#define IDS_NO_ENGINE 6
#define IDS_CONFIRM 7
#define IDS_PROGRAMS_RUN 8
#define IDS_KEEP_PROFILES 10
#define IDS_PROGRAMS_STAY 11
#define IDS_PROFILE_CONTENT 12
