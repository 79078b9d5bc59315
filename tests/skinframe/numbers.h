// Numbers of the test program's resources.
#pragma once

#define IDR_SHELL 500
#define IDI_SHELL 501
#define ID_OPTIONS 1501
