// The wizard's business with the registration server.
#pragma once

#include "suite/interfaces/registration_client.h"

class CRegWizardDlg;

// Runs one transaction (a tagModeType) with the account that the wizard is building, and as many
// tries as the user wants; then the account becomes this computer's. 0, or ERROR_CANCELLED.
LONG RegistrationProc(CRegWizardDlg& wizard, LONG type);
