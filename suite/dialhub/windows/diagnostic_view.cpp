#include "suite/dialhub/windows/diagnostic_view.h"

#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/devices/collections.h"
#include "suite/dialhub/devices/device_info.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/windows/trace.h"
#include "suite/dialhub/windows/trace_queue.h"

namespace {

constexpr int listHeight = 100;
constexpr UINT devicesId = 8240;
constexpr DWORD sharedSize = 260;
constexpr int mostLines = 10000;
constexpr char ownSource[] = "dialhub";

struct NamedProperty {
  DWORD number;
  const char* name;
};
constexpr NamedProperty properties[] = {
    {0, "Description"},    {1, "Hardware ID"},
    {7, "Class"},          {8, "Class GUID"},
    {9, "Driver"},         {11, "Manufacturer"},
    {12, "Friendly Name"}, {257, "Registry Subkey"},
    {258, "Device Type"},  {259, "Hardware Revision"},
    {260, "Device ID"},    {261, "HasExtraConfig"},
    {262, "Has TcpIp"},    {263, "Is Cable Modem"},
    {265, "DevNotInRoot"}, {266, "NetTransKey"},
    {267, "NetKey"},
};

void addColumns(CListCtrl& list, std::initializer_list<std::pair<const char*, int>> columns) {
  int index = 0;
  for (const auto& [title, width] : columns) list.InsertColumn(index++, title, LVCFMT_LEFT, width);
}

void addRow(CListCtrl& list, std::initializer_list<CString> texts) {
  int column = 0;
  const int row = list.GetItemCount();
  for (const CString& text : texts) {
    if (column == 0) {
      list.InsertItem(row, text);
    } else {
      list.SetItemText(row, column, text);
    }
    ++column;
  }
}

bool traceProperties(CDeviceInfo::Kind kind, DWORD nameProperty, const CString& wanted) {
  CDeviceInfo device(kind);
  while (device.Next()) {
    CString value;
    if (!device.GetProperty(nameProperty, value) || value.CompareNoCase(wanted) != 0) continue;
    for (const auto& [number, name] : properties) {
      if (!device.GetProperty(number, value)) continue;
      if (value.GetLength() == 1) {
        Trace("        ", "%s = %s (%d)", name, value, static_cast<BYTE>(value[0]));
      } else {
        Trace("        ", "%s = %s", name, value);
      }
    }
    return true;
  }
  return false;
}

}  // namespace

void CDiagnosticView::Create() {
  if (m_trace.m_hWnd) return;
  TraceQueue::instance().want(true);
  constexpr DWORD list = WS_CHILD | WS_VISIBLE | WS_BORDER | LVS_REPORT | LVS_SHOWSELALWAYS;
  const CRect nowhere(0, 0, 0, 0);
  if (m_connections.Create(list, nowhere, &m_frame, devicesId - 1)) {
    addColumns(m_connections, {{"Connected Device", 240},
                               {"IP Address", 115},
                               {WindowsNT() ? "Lease Expires" : "", 150}});
  }
  if (m_devices.Create(list, nowhere, &m_frame, devicesId)) {
    addColumns(m_devices, {{"Installed Device", 240}});
  }
  m_trace.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_HSCROLL |
                     LBS_NOINTEGRALHEIGHT | LBS_NOTIFY,
                 nowhere, &m_frame, devicesId + 1);

  m_trace.SendMessage(WM_SETFONT, GetStockObject(DEFAULT_GUI_FONT).number(), FALSE);

  const HMENU menu = ::GetSystemMenu(m_frame.m_hWnd, FALSE);
  CString clear;
  clear.LoadString(IDS_CLEAR);
  ::InsertMenu(menu, 0, MF_BYPOSITION | MF_STRING, ID_TRACE_CLEAR, clear);
  ::InsertMenu(menu, 1, MF_BYPOSITION | MF_SEPARATOR, 0, nullptr);
  const HICON icon = AfxGetApp()->LoadIcon(IDR_MAINFRAME);
  m_frame.SetIcon(icon, TRUE);
  m_frame.SetIcon(icon, FALSE);
  m_frame.ShowWindow(SW_SHOW);
  m_frame.UpdateWindow();
  ::AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
  ShowDevices();
}

void CDiagnosticView::Arrange(int width, int height) {
  if (!m_trace.m_hWnd) return;
  m_connections.MoveWindow(0, 0, width / 2, listHeight);
  m_devices.MoveWindow(width / 2, 0, width - width / 2, listHeight);
  m_trace.MoveWindow(0, listHeight, width, std::max(0, height - listHeight));
}

void CDiagnosticView::ShowConnections(const std::vector<CCxnStatus::Connection>& connections) {
  if (!m_connections.m_hWnd) return;
  m_connections.DeleteAllItems();
  for (const auto& [name, address, lease] : connections)
    addRow(m_connections, {name, address, lease});
}

void CDiagnosticView::ShowDevices() {
  CDeviceList found;
  collectAccessDevices(found);
  bool isNew = false;
  while (found.Next()) {
    const CString name = found.GetName();
    if (std::ranges::any_of(m_deviceNames,
                            [&](const CString& known) { return known.CompareNoCase(name) == 0; })) {
      continue;
    }
    m_deviceNames.Add(name);
    isNew = true;
  }
  if (!isNew || !m_devices.m_hWnd) return;
  m_devices.DeleteAllItems();
  for (const CString& name : m_deviceNames) addRow(m_devices, {name});
}

void CDiagnosticView::OnDeviceClicked() {
  const int chosen = m_devices.GetNextItem(-1, LVNI_SELECTED);
  if (chosen < 0) return ShowDevices();
  const CString name = m_devices.GetItemText(chosen, 0);
  Trace("***** PROPERTIES for", "%s", name);
  if (!traceProperties(CDeviceInfo::Kind::modems, SPDRP_FRIENDLYNAME, name)) {
    traceProperties(CDeviceInfo::Kind::all, SPDRP_DEVICEDESC, name);
  }
}

// --- Trace ---

// A new source is enabled and gets a checked item in the system menu.
bool CDiagnosticView::IsEnabled(const CString& source) {
  const HMENU menu = ::GetSystemMenu(m_frame.m_hWnd, FALSE);
  for (int i = 0; i < m_sources.GetSize(); ++i) {
    if (m_sources[i] != source) continue;
    return ::GetMenuState(menu, firstSource + static_cast<UINT>(i), MF_BYCOMMAND) & MF_CHECKED;
  }
  const UINT command = firstSource + static_cast<UINT>(m_sources.Add(source));
  ::AppendMenu(menu, MF_STRING | MF_CHECKED, command, source);
  return true;
}

bool CDiagnosticView::ToggleSource(UINT command) {
  if (command < firstSource || command >= firstSource + static_cast<UINT>(m_sources.GetSize())) {
    return false;
  }
  const HMENU menu = ::GetSystemMenu(m_frame.m_hWnd, FALSE);
  const bool isChecked = ::GetMenuState(menu, command, MF_BYCOMMAND) & MF_CHECKED;
  ::CheckMenuItem(menu, command, MF_BYCOMMAND | (isChecked ? MF_UNCHECKED : MF_CHECKED));
  return true;
}

void CDiagnosticView::AddLine(const CString& line) {
  if (m_trace.GetCount() >= mostLines) m_trace.DeleteString(0);
  m_trace.AddString(line);
  CClientDC context(&m_trace);
  m_traceWidth = std::max(m_traceWidth, static_cast<int>(context.GetTextExtent(line).cx) + 10);
  m_trace.SetHorizontalExtent(m_traceWidth);
}

void CDiagnosticView::AddForeignLine(DWORD thread) {
  CString name;
  name.Format("_TraceSharedFile%d", thread);
  const HANDLE mapping = OpenFileMapping(FILE_MAP_READ, FALSE, name);
  if (!mapping) return;
  if (const auto* const shared =
          static_cast<const char*>(MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, sharedSize))) {
    const CString line(std::string_view(shared, ::strnlen(shared, sharedSize)));
    UnmapViewOfFile(shared);
    const int open = line.Find('(');
    const int close = line.Find(')');
    if (IsEnabled(close > open ? line.Mid(open + 1, close - open - 1) : CString())) AddLine(line);
  }
  CloseHandle(mapping);
}

void CDiagnosticView::ReadTrace(DWORD thread) {
  const int last = m_trace.GetCount() - 1;
  const bool follows = last < 0 || m_trace.GetCurSel() == last;
  if (thread != 0) {
    AddForeignLine(thread);
  } else {
    const CStringArray lines = TraceQueue::instance().takeAll();
    if (!lines.IsEmpty() && IsEnabled(ownSource))
      for (const CString& line : lines) AddLine(line);
  }
  if (follows) m_trace.SetCurSel(m_trace.GetCount() - 1);
}
