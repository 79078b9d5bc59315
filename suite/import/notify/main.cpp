/*
 * Holds the application object through which the framework starts the program.
 */
#include "suite/import/notify/app.h"

static CNotifyApp theApp;
