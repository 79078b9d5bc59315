// Whoever ends the programs that only wait in the notification area leaves the updater its time.
#pragma once

// Returns once it neither installs nor shows anything.
void waitForUpdater();
