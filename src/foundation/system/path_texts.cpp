#include "foundation/system/path_texts.h"

#include <algorithm>
#include <vector>

namespace {

constexpr std::string_view kSeparators = "/\\";
constexpr std::string_view kBlanks = " \t";

bool isSeparator(char character) { return kSeparators.find(character) != std::string_view::npos; }

std::string_view trimmed(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

// Takes out the blanks that stand beside one of `marks`.
std::string closedUp(std::string_view text, std::string_view marks) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (kBlanks.find(text[i]) == std::string_view::npos) {
      result += text[i];
      continue;
    }
    const std::size_t next = text.find_first_not_of(kBlanks, i);
    const bool besideMark = (!result.empty() && marks.find(result.back()) != std::string_view::npos) ||
                            (next != std::string_view::npos && marks.find(text[next]) != std::string_view::npos);
    if (!besideMark) result += text.substr(i, next - i);
    i = next - 1;
  }
  return result;
}

bool isDots(std::string_view component) { return component.find_first_not_of('.') == std::string_view::npos; }

// Applies the components that are only dots. The last one is a name, whatever it looks like.
std::string withoutDots(std::string_view path) {
  std::vector<std::string> kept;
  std::size_t begin = 0;
  for (std::size_t end; (end = path.find('/', begin)) != std::string_view::npos; begin = end + 1) {
    const std::string_view component = path.substr(begin, end - begin);
    if (component.empty()) continue;
    if (!isDots(component)) {
      kept.emplace_back(component);
      continue;
    }
    std::size_t up = component.size() - 1;
    for (; up > 0 && !kept.empty() && !isDots(kept.back()); --up) kept.pop_back();
    if (up > 0) kept.emplace_back(up + 1, '.');
  }
  std::string result;
  for (const std::string& component : kept) result += component + "/";
  return result.append(path.substr(begin));
}

// How much of a joined path stands before the part whose dots are applied: a server's name or the first "/".
std::size_t rootSize(std::string_view path) {
  if (path.size() >= 2 && isSeparator(path[0]) && isSeparator(path[1])) {
    const std::size_t end = path.find_first_of(kSeparators, 2);
    return end == std::string_view::npos ? path.size() : end + 1;
  }
  return !path.empty() && isSeparator(path[0]) ? 1 : 0;
}

}  // namespace

std::string clibGetParentDir(std::string_view path) {
  return std::string(path.substr(0, path.find_last_of(kSeparators) + 1));
}

std::string clibGetFileName(std::string_view path) {
  return std::string(path.substr(path.find_last_of(kSeparators) + 1));
}

std::string clibGetFileTitle(std::string_view path) {
  const std::string name = clibGetFileName(path);
  return name.substr(0, name.rfind('.'));
}

std::string clibGetFileExt(std::string_view path) {
  const std::string name = clibGetFileName(path);
  const std::size_t dot = name.rfind('.');
  return dot == std::string::npos ? "" : name.substr(dot + 1);
}

std::string clibNormalizePath(std::string_view path) {
  std::string text(trimmed(path));
  std::replace(text.begin(), text.end(), '\\', '/');
  text = closedUp(text, "/:");
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool repeats = i > 0 && text[i] == text[i - 1] && (text[i] == '/' || text[i] == ':');
    if (!repeats || (i == 1 && text[i] == '/')) result += text[i];
  }
  return result;
}

std::string clibMakeDirPath(std::string_view path) {
  std::string result = clibNormalizePath(path);
  if (!result.empty() && result.back() != '/') result += '/';
  return result;
}

std::string clibResolvePath(std::string_view base, std::string_view path) {
  std::string_view given = trimmed(path);
  if (given.size() >= 2 && given.front() == '"' && given.back() == '"') given = given.substr(1, given.size() - 2);
  std::string joined = closedUp(trimmed(given), "/\\:?\";|<>");

  const bool isRooted = !joined.empty() && isSeparator(joined[0]);
  if (!isRooted && joined.find(':') == std::string::npos) joined.insert(0, base);
  const std::size_t root = rootSize(joined);
  std::string rest = joined.substr(root);
  std::replace(rest.begin(), rest.end(), '\\', '/');
  return joined.substr(0, root) + withoutDots(rest);
}

bool clibMatchWildcard(std::string_view text, const char* pattern) {
  if (!pattern) return true;
  const std::string_view wanted = pattern;
  std::size_t at = 0, in = 0;
  std::size_t star = std::string_view::npos, resume = 0;
  while (at < text.size()) {
    if (in < wanted.size() && wanted[in] == '*') {
      star = in++;
      resume = at;
    } else if (in < wanted.size() && (wanted[in] == '?' || wanted[in] == text[at])) {
      ++in;
      ++at;
    } else if (star != std::string_view::npos) {
      in = star + 1;
      at = ++resume;
    } else {
      return false;
    }
  }
  return wanted.find_first_not_of('*', in) == std::string_view::npos;
}

bool clibMatchFileName(std::string_view name, const char* pattern) {
  if (!pattern || name.find('.') != std::string_view::npos) return clibMatchWildcard(name, pattern);
  return std::string_view(pattern) == "*" || clibMatchWildcard(std::string(name) + ".", pattern);
}

std::string clibReplaceAll(std::string_view text, std::string_view pattern, std::string_view replacement) {
  if (pattern.empty()) return std::string(text);
  std::string result;
  std::size_t begin = 0;
  for (std::size_t at; (at = text.find(pattern, begin)) != std::string_view::npos; begin = at + pattern.size())
    result.append(text.substr(begin, at - begin)).append(replacement);
  return result.append(text.substr(begin));
}
