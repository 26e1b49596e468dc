// GBK texts cut into fields and key-value pairs. No separator is found inside a character.
// Blanks are spaces and tabs.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "foundation/text/byte_text.h"
#include "foundation/text/gbk_steps.h"

// Views into the text, without the blanks or spaces at both ends.
std::string_view clibTrimBlanks(std::string_view text);
std::string_view clibTrim(std::string_view text);

// The text without any blank.
TClibStr clibRemoveBlanks(std::string_view text);

bool clibEndsWithChar(std::string_view text, char character);

// ASCII letters only, and none that is half of a character.
bool equalsIgnoringCase(std::string_view a, std::string_view b);

struct SplitRules {
  bool brackets = false;                // separators between `[` and `]` don't split; the outer pair turns to blanks
  size_t most = foundation::kNotFound;  // parts allowed
  bool stopAtMost = false;              // more parts than that: those so far instead of none
};

// The parts without blanks at their ends; an empty text has one empty part. Nothing when there are too many parts
// or a bracket stays open.
std::optional<std::vector<TClibStr>> clibSplitString(std::string_view text, char separator, const SplitRules& = {});
// An empty separator gives no parts.
std::optional<std::vector<TClibStr>> clibSplitByString(std::string_view text, std::string_view separator,
                                                       const SplitRules& = {});

// Field `number`, counted from 1, untrimmed; empty when there are fewer.
TClibStr clibGetField(std::string_view text, int number, char separator);
TClibStr clibGetFieldByString(std::string_view text, int number, std::string_view separator);

// The value of a key, compared without regard to case, in a text of pairs such as "Host = a;Port=80". An empty pair
// ends the search. Untrimmed, the value ends at the next `keySeparator`.
TClibStr clibGetKeyValue(std::string_view text, std::string_view key, std::string_view pairSeparator, char keySeparator,
                         bool trim = true);
