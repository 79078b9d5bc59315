// Where the toolbar's buttons stand: cells in rows and columns, the first three for the logo.
#pragma once

#include "platform/windows/framework/framework.h"

struct BarGrid {
  int columns = 1;
  int rows = 1;
  // Over three columns, or else three rows.
  bool hasFlatLogo() const { return columns >= 3; }
};

inline constexpr int logoCells = 3;
inline constexpr int emptyBarColumns = 12;  // room for a text

// Of a floating bar with so many columns, 0: all buttons in one row. `most` fits on the screen.
BarGrid floatingGrid(int buttons, int columns, BarGrid most);
// Of a bar at an edge that has room for `most` cells; what doesn't fit goes into further lines.
BarGrid dockedGrid(int buttons, bool horizontal, int most);
CPoint buttonCell(const BarGrid& grid, int button);
