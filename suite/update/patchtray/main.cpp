#include "suite/update/patchtray/app.h"

static CPatchTrayApp theApp;
