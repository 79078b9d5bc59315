// What a stranger's page says of its look, so that it holds for his text alone when that is quoted:
// only what is understood stays, and nothing of it reaches beyond the element around the quotation.
#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>

class CQuotedStyle {
 public:
  using CChange = std::function<std::string(std::string_view)>;

  // `name` is the class of the element that stands for the page's body; `others` are those of
  // quotations in the page. `address` makes of a picture's address what may stay of it, `anchor` of
  // an element's ID its new one.
  CQuotedStyle(const std::string& name, const std::set<std::string>& others, CChange address,
               CChange anchor)
      : m_strName(name),
        m_others(others),
        m_address(std::move(address)),
        m_anchor(std::move(anchor)) {}

  // Of a style attribute.
  std::string LimitAttribute(std::string_view style) const;
  // Of an element <style>, whose "media" may say where it holds.
  std::string LimitSheet(std::string_view sheet, std::string_view media) const;

 private:
  const std::string m_strName;
  const std::set<std::string> m_others;
  const CChange m_address;
  const CChange m_anchor;
};
