// Library-internal: the programs that an update closed, to be started again afterwards.
#pragma once

// Notes the toolbars that run now, unless an earlier note still waits.
void noteRunningToolbars();
void startNotedPrograms();
