#include "suite/dialprefs/locations/location_item.h"

#include "suite/dialprefs/resource.h"
#include "suite/dialprefs/small_images.h"

CDevice deviceOf(const CLocation& location) {
  CDevice device;
  location.GetDevice(device);
  return device;
}

bool needsNumbers(const CLocation& location) {
  return deviceOf(location).RequiresPOPPhoneNumbers() != 0;
}

int CLocationTreeItem::GetImage() const {
  return isNumber ? imagePhoneNumber : imageOf(deviceOf(location));
}

CString CLocationTreeItem::GetText() const {
  if (isNumber) {
    CString text = GetDisplayPhoneNumber(number) + " " + number.m_strCity;
    if (!number.m_strState.IsEmpty()) text += ", " + number.m_strState;
    return text;
  }
  CString suffix, text;
  if (needsNumbers(location))
    suffix.Format(IDS_AREA_CODE, location.m_entry.m_strAreaCode.GetString());
  else if (deviceOf(location).IsPPPOE())
    suffix.LoadString(IDS_HIGH_SPEED);
  if (suffix.IsEmpty()) return location.m_entry.m_strName;
  text.Format(IDS_LOCATION_WITH_SUFFIX, location.m_entry.m_strName.GetString(), suffix.GetString());
  return text;
}
