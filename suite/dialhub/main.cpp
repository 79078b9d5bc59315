#include "suite/dialhub/app.h"

static CDialHubApp theApp;
