// The provider's list of access numbers, fetched anew from time to time.
#pragma once

// After a sign-on, while the computer is on line: nothing is shown, and a failure is tried again
// the next time.
void updatePhoneListIfDue();
