// Takes path texts apart and puts them together. Nothing here looks at the disk.
//
// Paths are UTF-8 and of any length. The separator is "/"; "\" is understood as well.
#pragma once

#include <string>
#include <string_view>

// Up to and including the last separator; empty without one.
std::string clibGetParentDir(std::string_view path);
// The last component.
std::string clibGetFileName(std::string_view path);
// The last component without its ending: "archive.tar" for "dir/archive.tar.gz".
std::string clibGetFileTitle(std::string_view path);
// The ending without its dot: "gz".
std::string clibGetFileExt(std::string_view path);

// One kind of separator, none doubled but at the start, no blanks beside them.
std::string clibNormalizePath(std::string_view path);
// The same, ending with "/" unless it is empty.
std::string clibMakeDirPath(std::string_view path);
// `path` as seen from `base`, a folder that ends with "/": quotes, doubled separators and "./" gone, "../" applied,
// each further dot one folder more. A path that begins with a separator or holds ":" isn't joined to the base.
std::string clibResolvePath(std::string_view base, std::string_view path);

// "?" is any one character, "*" any number of them; a null pattern and "*" match all. Letter case counts.
bool clibMatchWildcard(std::string_view text, const char* pattern);
// The same for names of files: one without a dot matches as if it ended with one, so that "*.*" finds all.
bool clibMatchFileName(std::string_view name, const char* pattern);

std::string clibReplaceAll(std::string_view text, std::string_view pattern, std::string_view replacement);
