// Numbers of the library's texts.
#pragma once

#define IDS_MISSING_COMPONENTS 3
#define IDS_DUN13 4
#define IDS_NO_NETWORK_CARD 9
