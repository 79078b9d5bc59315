#include "suite/dockbar/app.h"

static CDockBarApp theApp;
