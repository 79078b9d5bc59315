#pragma once

#define IDS_CANNOT_LAUNCH 13000
