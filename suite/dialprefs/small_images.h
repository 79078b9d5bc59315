// Library-internal: the small pictures of profiles, devices and telephone numbers.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/accessbook/device.h"

enum SmallImage : int {
  imageNetworkAdapter = 1,
  imagePhoneNumber = 2,
  imageModem = 3,
  imageProfile = 4,
  imageOtherDevice = 6,
  imageMailbox = 7,
  imageWirelessModem = 8,
};

// One list for all windows.
CImageList& smallImages();
int imageOf(const CDevice& device);

// A list of 16 x 16 pictures from a strip whose ground is white.
void loadSmallImages(CImageList& images, UINT stripId);
