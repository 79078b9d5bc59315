#include "suite/skinframe/frames/base_views.h"

IMPLEMENT_DYNAMIC(CBaseView, CView)
IMPLEMENT_DYNAMIC(CBaseFormView, CFormView)

BEGIN_MESSAGE_MAP(CBaseView, CView)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CBaseFormView, CFormView)
END_MESSAGE_MAP()
