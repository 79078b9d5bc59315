// The spelling checker: a control without a look of its own. Its host gives it a text and starts
// it; it stops at each problem and tells the host by an event, which the person answers by one of
// its methods. What is changed in its text it asks the host to change as well.
//
//   CWnd checker;
//   checker.CreateControl(CLSID_Spelling, "", 0, CRect(), this, id);
//   checker.SetProperty(SPELL_TEXT, "The the cta sat.");
//   checker.InvokeHelper(SPELL_START, DISPATCH_METHOD, VT_I2, &result);
#pragma once

#include "platform/com/com.h"

inline constexpr CLSID CLSID_Spelling = platform::guid("{ACEFFC26-4628-11D1-B14A-105C01C13001}");

enum SpellingMember : DISPID {
  SPELL_TEXT = -517,
  // Files with words that are right, with commas between; the first is the person's own.
  SPELL_WORD_LISTS = 39,
  // What is looked at beside words that no dictionary has. All begin as FALSE.
  SPELL_CHECKS_DOUBLE_WORDS = 20,
  SPELL_CHECKS_CAPITALS = 47,
  SPELL_CHECKS_MIXED_CASE = 48,
  SPELL_CHECKS_DIGITS = 19,
  SPELL_SKIPS_ABBREVIATIONS = 50,  // words in capitals

  // --- The problem that the check has stopped at
  SPELL_WORD = 7,
  SPELL_REPLACEMENT = 8,  // as proposed, or as the host sets it
  SPELL_POSITION = 9,
  SPELL_SUGGEST = 66,  // method: looks for suggestions
  SPELL_SUGGESTION_COUNT = 6,
  SPELL_SUGGESTION = 74,  // by its index

  // --- Methods. Those that return something give 0, or 1 when they could do nothing.
  SPELL_START = 65,  // at the beginning of the text
  SPELL_RESUME = 64,
  SPELL_CHANGE = 63,
  SPELL_CHANGE_ALL = 62,
  SPELL_DELETE = 71,
  SPELL_IGNORE = 58,
  SPELL_IGNORE_ALL = 57,
  SPELL_ADD_WORD = 72,  // word list, word, action 'i', an empty text
  SPELL_CAN_UNDO = 13,
  SPELL_UNDO = 68,  // the last change; the check goes on there

  // --- While the host is asked to undo a change
  SPELL_UNDONE_TEXT = 35,  // that stands in the text now
  SPELL_UNDONE_POSITION = 36,
  SPELL_RESTORED_TEXT = 37,
};

enum SpellingEvent : DISPID {
  SPELL_UNKNOWN_WORD = 1,
  SPELL_WORD_WITH_DIGITS = 2,
  SPELL_MIXED_CASE = 3,
  SPELL_DOUBLE_WORD = 4,
  SPELL_CAPITALS = 5,
  SPELL_CONSIDER_CHANGING = 6,
  SPELL_END_OF_TEXT = 7,
  SPELL_UNDO_CHANGE = 8,
  SPELL_REPLACE_WORD = 9,  // SPELL_WORD at SPELL_POSITION by SPELL_REPLACEMENT
  SPELL_DELETE_WORD = 10,  // SPELL_WORD; LONG position
};
