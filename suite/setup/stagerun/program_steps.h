// The programs and library functions that an install script runs at its stages.
#pragma once

#include "suite/installdata/installdata.h"

// The result of a step of an installation. Negative numbers are errors.
enum StepResult : int {
  stepDone = 0,
  stepBack = 1,
  stepCancelled = 2,
  stepSkipped = 3,
  stepUnreadable = 1006,  // the script's list couldn't be read, which stops nothing
};

// When in its course an installation runs a program, as scripts number it.
enum RunProgramsAt : BYTE { runAtStart = 0, runAfterCopy = 1, runAfterRegistry = 2, runAtEnd = 3 };

// Runs them in the script's order. A failure counts as the script says: it is passed over, ends
// this pass, or cancels the installation.
int runPrograms(CSetupCfg& script, RunProgramsAt when);
