/*
 * Rules are equal when flags, both texts and the prefixes agree; the prefixes' order counts too.
 */
#include "suite/accessbook/area_code_rule.h"

bool CAreaCodeRule::operator==(const CAreaCodeRule& other) const {
  return m_dwFlags == other.m_dwFlags && m_strAreaCodeToCall == other.m_strAreaCodeToCall &&
         m_strNumberToDial == other.m_strNumberToDial &&
         std::ranges::equal(m_prefixes, other.m_prefixes);
}
