// JSON values of the core. Texts are GBK; numbers keep the text in which they were written.
//
// A handle shares its value: changes are seen through every handle, and the value lives as long as one of them.
// All operations take a null handle for a null value. A tree has no lock; different trees know nothing of each other.
//
// What doesn't exist can be asked for with `create`. The answer is a null value that isn't part of the tree yet;
// assigning to it puts it into its place, together with everything missing on the way:
//
//   clibJsonAssign(clibJsonGetChild(clibJsonGetChild(root, "login", true), "name", true), clibJsonNewString("x"));
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "foundation/text/byte_text.h"

enum JsonType { JT_ANY, JT_NULL, JT_OBJECT, JT_ARRAY, JT_STRING, JT_BOOL, JT_NUMBER };

struct clibJsonValue;
using JsonHandle = std::shared_ptr<clibJsonValue>;

// The record behind a handle, for the parser and the writer; everybody else uses the functions.
struct clibJsonValue {
  struct Place {
    JsonHandle parent;
    int index;  // in an array
  };
  using KeyIndex = std::unordered_map<std::string_view, size_t>;

  JsonType type = JT_NULL;
  TClibStr key;                      // the name in its object; never changes once the value stands there
  TClibStr text;                     // of a string, number or truth value
  std::vector<JsonHandle> children;  // in their order
  std::unique_ptr<KeyIndex> keys;    // positions of the first child of each key, once there are many
  std::unique_ptr<Place> place;      // where the value goes when something is assigned to it
};

JsonHandle clibJsonNewString(TClibStr text);
JsonHandle clibJsonNewBool(bool value);
JsonHandle clibJsonNewInt(int value);
JsonHandle clibJsonNewUInt64(uint64_t value);
JsonHandle clibJsonNewDouble(int decimals, double value);  // null for what isn't finite
// A new value of the type, appended to `parent` when there is one. Null when that isn't an object or array.
JsonHandle clibJsonNewChild(const JsonHandle& parent, std::string_view key, JsonType type);

JsonType clibJsonGetType(const JsonHandle& value);
int clibJsonGetCount(const JsonHandle& value);
std::span<const JsonHandle> clibJsonChildren(const JsonHandle& value);
TClibStr clibJsonGetKey(const JsonHandle& value);

// Objects and arrays give their JSON text, null gives "" or "<null>".
TClibStr clibJsonGetString(const JsonHandle& value, bool emptyForNull = true);
bool clibJsonGetBool(const JsonHandle& value);  // "true" in any case, or digits that aren't 0
int clibJsonGetInt(const JsonHandle& value);    // longer numbers: clibStrToLong of the text
double clibJsonGetDouble(const JsonHandle& value);
// The value as JSON, strings in quotes. A null handle gives "".
TClibStr clibJsonToText(const JsonHandle& value);

// The member or element of this key; keys are compared byte by byte. Asking a null value makes it an empty object.
JsonHandle clibJsonGetChild(const JsonHandle& value, std::string_view key, bool create = false);
std::string clibJsonGetText(const JsonHandle& value, std::string_view key);  // of that member; empty without it
// The element at the index, or the member at that position. Asking a null value makes it an empty array.
JsonHandle clibJsonGetItem(const JsonHandle& value, int index, bool create = false);

// Appends the child itself; in an object it takes the place of a member with the same key.
bool clibJsonAddChild(const JsonHandle& container, const JsonHandle& child);
// Gives the member a copy of the source.
bool clibJsonSetChild(const JsonHandle& object, std::string_view key, const JsonHandle& source);
// Makes the target a copy of the source, under its own key. False when the target has a place that can't take it.
bool clibJsonAssign(const JsonHandle& target, const JsonHandle& source);
JsonHandle clibJsonClone(const JsonHandle& value);

// The value itself when it has the type. An object becomes an array and an array an object with the same children;
// a null value gives a new one; all else gives a null handle.
JsonHandle clibJsonConvertType(const JsonHandle& value, JsonType wanted);
