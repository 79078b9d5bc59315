// What the updater does for those who start the suite without a log-on, and end the programs that
// only wait in the notification area.
#pragma once

// Whether a download, an installation or an undo was broken off.
bool isUpdateUnfinished();

// Returns once the updater neither works nor shows anything.
void waitForUpdater();
