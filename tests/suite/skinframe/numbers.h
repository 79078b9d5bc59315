// Numbers of the test program's resources.
#pragma once

#define IDR_SHELL 500
#define IDI_SHELL IDR_SHELL
#define ID_OPTIONS 1501
