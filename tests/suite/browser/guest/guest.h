// Numbers of the component's resources and commands.
#pragma once

#define IDR_GUEST 700
#define ID_GREET 701
#define IDB_GUEST 7001
#define IDB_GUEST_HOT 7002
#define IDB_GUEST_GRAY 7003
#define IDB_GUEST_SMALL 7004
