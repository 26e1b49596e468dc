// Texts as the synchronised items carry them: compressed by zlib, then in base64.
#pragma once

#include <string>
#include <string_view>

// Empty only for an empty text.
std::string TextToZipBase64(std::string_view text);

// Empty for anything that isn't such a text, and for one longer than 16 MiB.
std::string ZipBase64ToText(std::string_view packed);
