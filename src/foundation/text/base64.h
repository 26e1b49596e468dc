// Bytes as base64 text and back: the standard alphabet, with "=" at the end.
#pragma once

#include <string>
#include <string_view>

std::string clibBase64Encode(std::string_view bytes);

// Characters outside the alphabet (padding, line ends, blanks) are passed over.
std::string clibBase64Decode(std::string_view text);
