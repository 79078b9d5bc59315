// Numbers of the program's texts.
#pragma once

#define IDS_REGISTERED 1
#define IDS_UNREGISTERED 2
#define IDS_NOT_REGISTERED 3
#define IDS_NOT_UNREGISTERED 4
