// The system's progress bar on the theme's ground.
#pragma once

#include "platform/windows/framework/framework.h"

class EXPORTED CCustomProgressCtrl : public CProgressCtrl {
 protected:
  BOOL OnEraseBkgnd(CDC* dc) override;

  DECLARE_MESSAGE_MAP()
};
