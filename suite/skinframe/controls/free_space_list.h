// The computer's fixed and network drives with their free space.
#pragma once

#include <memory>

#include "platform/windows/framework/framework.h"

class EXPORTED CFreeSpaceCtrl : public CListCtrl {
 public:
  HRESULT Init();  // E_FAIL: there is no such drive

 private:
  std::unique_ptr<CImageList> m_pImages;
};
