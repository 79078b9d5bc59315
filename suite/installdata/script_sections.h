// Library-internal: the sections of INI files.
#pragma once

#include <map>

#include "platform/classlib/classlib.h"
#include "platform/kernel/initialization_text.h"

// Reads each section from its file once for the length of a call, however many values the call
// asks for.
class ScriptSections {
 public:
  // The outermost one forgets everything when it ends: the files may change between calls.
  class Reading {
   public:
    explicit Reading(ScriptSections& sections) : m_sections(sections) { ++sections.m_nReadings; }
    ~Reading() {
      if (--m_sections.m_nReadings == 0) m_sections.m_read.clear();
    }
    Reading(const Reading&) = delete;
    Reading& operator=(const Reading&) = delete;

    // As they stand in the file, comments included.
    std::vector<std::string> lines(const CString& file, const char* section) const;
    // Empty when there is none.
    CString value(const CString& file, const char* section, const char* key) const;

   private:
    ScriptSections& m_sections;
  };

 private:
  const platform::IniText& Read(const CString& file, const char* section);

  std::map<std::pair<CString, CString>, platform::IniText> m_read;
  int m_nReadings = 0;
};
