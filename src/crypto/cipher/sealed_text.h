// A constant that isn't readable as it lies in a file or in the program. The record carries its own key: it hides
// the text from a search, not from someone who knows this format.
//
//   offset    width   content
//   0         1       length k of the key text
//   1         1       length n of the text
//   2         k       key text, each byte XOR the mask
//   2 + k     n + p   text and up to 7 zero bytes, enciphered with DES under the key text, each byte XOR the mask
#pragma once

#include <string>
#include <string_view>

#include "crypto/bytes.h"

// The text; empty for a damaged record or a text of more than `limit` bytes.
std::string DESUnsealBlob(crypto::Bytes blob, std::uint8_t mask, std::size_t limit = 255);

// The record of a text and a key text of at most 255 bytes each.
std::string DESSealBlob(std::string_view text, std::string_view keyText, std::uint8_t mask);
