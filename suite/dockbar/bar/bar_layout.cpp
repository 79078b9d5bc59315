#include "suite/dockbar/bar/bar_layout.h"

namespace {

int linesOf(int cells, int perLine) { return (cells + perLine - 1) / perLine; }

// An upright logo needs its three rows.
int rowsFor(int cells, int columns) {
  const int rows = linesOf(cells, columns);
  return columns < 3 ? std::max(rows, logoCells) : rows;
}

}  // namespace

BarGrid floatingGrid(int buttons, int columns, BarGrid most) {
  const int cells = buttons + logoCells;
  if (buttons == 0) return {emptyBarColumns, 1};
  BarGrid grid;
  grid.columns = std::clamp(columns > 0 ? columns : cells, 1, cells);
  grid.columns = std::max(1, std::min(grid.columns, most.columns));
  while (rowsFor(cells, grid.columns) > most.rows && grid.columns < most.columns) ++grid.columns;
  grid.rows = rowsFor(cells, grid.columns);
  return grid;
}

BarGrid dockedGrid(int buttons, bool horizontal, int most) {
  const int cells = buttons + logoCells;
  const int along = std::clamp(most, logoCells, std::max(cells, logoCells));
  const int lines = linesOf(cells, along);
  return horizontal ? BarGrid{along, lines} : BarGrid{lines, along};
}

CPoint buttonCell(const BarGrid& grid, int button) {
  if (grid.hasFlatLogo()) {
    const int cell = button + logoCells;
    return {cell % grid.columns, cell / grid.columns};
  }
  const int besideLogo = (grid.columns - 1) * logoCells;
  if (button < besideLogo) return {1 + button % (grid.columns - 1), button / (grid.columns - 1)};
  const int cell = button - besideLogo;
  return {cell % grid.columns, logoCells + cell / grid.columns};
}
