/*
 * Gathers a folder into a map of paths and contents, then judges each file by its name and, if the
 * name passes, by what it holds. readTree and checkTree both append to the caller's list of faults
 * and go on, so one run reports on the whole tree. The helpers return null for no fault or a fixed
 * text, which checkTree puts behind the path. Contents pass general tests for encoding and secrets
 * before the reader for their ending sees them.
 */
#include "make/home_rules.h"

#include <algorithm>
#include <filesystem>
#include <regex>
#include <set>

#include "foundation/config/json/json_parser.h"
#include "foundation/config/xml/xml.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/text/gbk.h"

namespace fs = std::filesystem;

namespace {

std::string lowered(std::string text) {
  // Changes ASCII letters alone, whatever the locale; other bytes stay as they are.
  std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
  return text;
}

// --- names ---

struct Rule {
  const char* pattern;  // of the whole path in lower case
  const char* reason;
};

constexpr const char* kOwnFile = "the program writes this file itself";
constexpr const char* kCode = "code doesn't ship in the tree";
constexpr const char* kKey = "private keys don't ship";

constexpr Rule kNeverShips[] = {
    {"*/version.plist", kOwnFile},
    {"*/controllercustomsetting*.plist", kOwnFile},
    {"*/tabpersistent.plist", kOwnFile},
    {"*/zjll.plist", kOwnFile},
    {"*.blk", kOwnFile},
    {"*.blkdict", kOwnFile},
    {"*/blocknew.cfg", kOwnFile},
    {"*/prigs.dat", kOwnFile},
    {"*/prics.dat", kOwnFile},
    {"*/datacache.json", kOwnFile},
    {"*.db", kOwnFile},
    {"*.sqlite", kOwnFile},
    {"*.log", kOwnFile},
    {"*/drawtool/*", kOwnFile},
    {"/user/*", kOwnFile},
    {"*/dynalib/*", kCode},
    {"*.so", kCode},
    {"*.so.*", kCode},
    {"*.sh", kCode},
    {"*.py", kCode},
    {"*.js", kCode},
    {"*.pem", kKey},
    {"*.key", kKey},
};
constexpr const char* kMayShip[] = {"/user/customsetting.plist", "/webapp/*.js"};

const char* nameFault(const std::string& path) {
  constexpr std::string_view kAllowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789._-@/";
  if (path.find_first_not_of(kAllowed) != path.npos) return "only letters, digits and . _ - @ may stand in a name";
  const std::string name = '/' + lowered(path);
  const auto matches = [&](const char* pattern) { return clibMatchWildcard(name, pattern); };
  if (std::ranges::any_of(kMayShip, matches)) return nullptr;
  const auto rule = std::ranges::find_if(kNeverShips, matches, &Rule::pattern);
  return rule == std::end(kNeverShips) ? nullptr : rule->reason;
}

// --- contents ---

bool isBinary(const std::string& path) { return path.ends_with(".png") || path.ends_with(".pfx"); }

const char* secretFault(const std::string& content) {
  // Four groups of digits, unless they start with 127. or are all zero. The character before is
  // matched because this regex dialect can't look behind. Neither side may go on with a digit or
  // dot, so a number of five parts such as 1.2.3.4.5 passes.
  static const std::regex address(R"((^|[^0-9.])(?!127\.|0\.0\.0\.0)[0-9]{1,3}(\.[0-9]{1,3}){3}(?![0-9.]))");
  static const std::regex mail(R"([A-Za-z0-9._]+@[A-Za-z][A-Za-z0-9-]*\.[A-Za-z]{2,})");
  // Finds scripts and programs by their first bytes, whatever their names say.
  if (content.starts_with("#!") || content.starts_with("\177ELF")) return kCode;
  if (content.find("PRIVATE KEY") != content.npos) return kKey;
  if (std::regex_search(content, address)) return "holds the address of a real server";
  return std::regex_search(content, mail) ? "holds somebody's mail address" : nullptr;
}

bool isLoopback(std::string_view host) { return host.empty() || host.starts_with("127.") || host == "localhost"; }

const char* attributeFault(const CXML& document, const XMLNODE* node) {
  // Siblings are walked in this loop and children by recursion, so the depth of calls is that of
  // the nesting. A null node, as under a leaf, holds no fault.
  for (; node; node = document.GetNextSibling(node)) {
    for (const char* name : {"Addr", "Server"})
      if (const TClibStr* host = document.GetAttribute(node, name); host && !isLoopback(*host))
        return "names a real server";
    for (const char* name : {"Username", "Password"})
      if (const TClibStr* value = document.GetAttribute(node, name); value && !value->IsEmpty())
        return "holds an account";
    if (const char* fault = attributeFault(document, node->firstChild)) return fault;
  }
  return nullptr;
}

const char* xmlFault(const std::string& content) {
  CXMLPro document("home");
  if (!document.LoadFromBuffer(content)) return "isn't well-formed XML";
  // Looks only at what stands before the first "?>", and letter for letter: single quotes or a
  // lower-case utf-8 are refused.
  if (content.substr(0, content.find("?>")).find("encoding=\"UTF-8\"") == content.npos)
    return "doesn't declare encoding=\"UTF-8\"";
  return attributeFault(document, document.GetRootElement());
}

const char* propertyListFault(const std::string& content) {
  CXMLPro document("home");
  // The root is tested for null before its name is read.
  const bool isList = document.LoadFromBuffer(content) && document.GetRootElement() &&
                      document.GetRootElement()->text == "plist" && document.FindPath("//dict");
  return isList ? nullptr : "isn't a property list";
}

const char* jsonFault(const std::string& content) {
  return CJson().Parse(content, foundation::kUtf8Page) ? nullptr : "isn't JSON";
}

// Lines without their end; blank ones are left out.
bool everyLine(std::string_view content, bool (*test)(std::string_view line)) {
  while (!content.empty()) {
    const std::string_view line = content.substr(0, content.find('\n'));
    if (!line.empty() && !test(line)) return false;
    // The last line may have no line end. Then size + 1 would reach past the text, which
    // remove_prefix doesn't allow, so the cut is held to what is left.
    content.remove_prefix(std::min(line.size() + 1, content.size()));
  }
  return true;
}

const char* iniFault(const std::string& content) {
  const auto isKnown = [](std::string_view line) {
    // everyLine skips blank lines, so front() and back() have a character to read.
    if (line.front() == '[') return line.back() == ']';
    // The search starts at 1 because a key needs at least one character: "a=" passes, "=a"
    // doesn't.
    return line.front() == ';' || line.find('=', 1) != line.npos;
  };
  return everyLine(content, isKnown) ? nullptr : "has a line that is no section, key or comment";
}

const char* sessionsFault(const std::string& content) {
  const auto isSession = [](std::string_view line) { return line.front() == '\''; };
  return everyLine(content, isSession) ? nullptr : "has a line that doesn't begin with a market";
}

struct Format {
  std::string_view ending;
  const char* (*fault)(const std::string& content);
};
// The first that fits holds.
constexpr Format kFormats[] = {
    {"/timecfg.ini", sessionsFault}, {"/index.dat", jsonFault}, {".xml", xmlFault}, {".plist", propertyListFault},
    {".dict", propertyListFault},    {".json", jsonFault},      {".ini", iniFault}, {".res", iniFault}};

const char* contentFault(const std::string& path, const std::string& content) {
  if (content.empty()) return "is empty";
  if (isBinary(path)) return nullptr;
  // The mark is valid UTF-8 itself, so it needs its own test.
  if (!foundation::isUtf8(content) || content.starts_with("\xEF\xBB\xBF")) return "isn't UTF-8 without a mark";
  // The length 2 is given because the literal would otherwise end at its zero byte.
  if (content.find_first_of(std::string_view("\r\0", 2)) != content.npos)
    return "has other line ends than LF, or zero bytes";
  if (const char* fault = secretFault(content)) return fault;
  // "/timecfg.ini" stands before ".ini" in the table, otherwise its lines would be judged as keys
  // and sections. A text with an ending not listed has passed by now.
  const auto format = std::ranges::find_if(kFormats, [&](const Format& f) { return path.ends_with(f.ending); });
  return format == std::end(kFormats) ? nullptr : format->fault(content);
}

}  // namespace

void readTree(const std::string& folder, HomeTree& tree, std::vector<std::string>& faults) {
  // A folder that can't be opened throws instead of adding a fault.
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    const std::string path = fs::relative(entry.path(), folder).string();
    // Links are asked about first, since is_directory and is_regular_file answer for the target of
    // a link.
    if (entry.is_symlink() || !(entry.is_directory() || entry.is_regular_file())) {
      faults.push_back(path + ": only plain files ship");
    } else if (entry.is_regular_file()) {
      const auto content = foundation::readFile(entry.path());
      if (!content)
        faults.push_back(path + ": can't be read");
      else if (!tree.emplace(path, *content).second)
        faults.push_back(path + ": comes twice");
    }
  }
}

void checkTree(const HomeTree& tree, std::vector<std::string>& faults) {
  std::set<std::string> names;
  for (const auto& [path, content] : tree) {
    // The map is sorted with capitals first, so of "Keys.ini" and "keys.ini" the second is
    // reported. This doesn't end the checks for the file, which can get two lines.
    if (!names.insert(lowered(path)).second) faults.push_back(path + ": another name differs only in letter case");
    const char* fault = nameFault(path);
    if (!fault) fault = contentFault(path, content);
    if (fault) faults.push_back(path + ": " + fault);
  }
}
