#include "suite/skinframe/frames/base_html_view.h"

IMPLEMENT_DYNAMIC(CBaseHtmlView, CHtmlView)

BEGIN_MESSAGE_MAP(CBaseHtmlView, CHtmlView)
END_MESSAGE_MAP()
