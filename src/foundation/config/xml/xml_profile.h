// An XML document read and written like an INI file: sections are elements, keys are their attributes.
//
//   <Proxy Type="1" Server="10.0.0.1"/>            key "Server" of the section Proxy
//   <Net><Port Val="8080"/></Net>                  value "Port" of the section Net
//
// Sections and enumerators are values that borrow their profile; they own nothing. A missing section isn't an error:
// reading it gives the default, writing to it gives false. Build a profile after its document is loaded.
#pragma once

#include <cstdint>
#include <ctime>
#include <memory>
#include <optional>
#include <string_view>

#include "foundation/config/xml/xml.h"

class CXMLProfile {
 public:
  // While reading, missing sections aren't made unless a call asks for it.
  enum class Mode { reading, writing };
  // Whether a value "[default]" counts as missing.
  enum class DefaultMark { isText, isMissing };

  // The document belongs to the caller.
  CXMLProfile(CXML& document, Mode mode, DefaultMark mark = DefaultMark::isText);
  // With a document of its own.
  CXMLProfile(std::string_view rootName, int codePage, Mode mode, DefaultMark mark = DefaultMark::isText);

  bool IsLoading() const { return mode_ == Mode::reading; }
  CXML& document() const { return *document_; }
  XMLNODE* root() const { return root_; }
  DefaultMark defaultMark() const { return mark_; }

 private:
  std::unique_ptr<CXML> owned_;
  CXML* document_;
  XMLNODE* root_;
  Mode mode_;
  DefaultMark mark_;
};

class CXMLProfileSection {
 public:
  // How a section is opened; joined with the flags of CXMLCore.
  enum Flags : unsigned {
    kFind = 0,    // made when it is missing, but only while writing
    kCreate = 1,  // made when it is missing
    kFresh = kCreate | CXMLCore::kEmptyFound
  };

  // The root element.
  explicit CXMLProfileSection(CXMLProfile& profile) : CXMLProfileSection(profile, profile.root()) {}
  CXMLProfileSection(CXMLProfile& profile, XMLNODE* node) : profile_(&profile), node_(node) {}
  static CXMLProfileSection ByName(CXMLProfile& profile, std::string_view name, unsigned flags = kFind);
  // Steps separated by "/", from the root element.
  static CXMLProfileSection ByPath(CXMLProfile& profile, std::string_view path, unsigned flags = kFind);
  CXMLProfileSection Child(std::string_view name, unsigned flags = kFind) const;

  explicit operator bool() const { return node_ != nullptr; }
  CXMLProfile& profile() const { return *profile_; }
  XMLNODE* node() const { return node_; }

  // Nothing when the key is missing.
  std::optional<TClibStr> Find(std::string_view key) const;
  TClibStr GetString(std::string_view key, std::string_view otherwise = {}) const;
  int GetInt(std::string_view key, int otherwise = 0) const;

  // A key of a child element. Numbers may be decimal or, after 0x, hexadecimal; true is YES, TRUE or 1.
  TClibStr GetStringVal(std::string_view child, std::string_view key = "Val", std::string_view otherwise = {}) const;
  int GetIntVal(std::string_view child, std::string_view key = "Val", int otherwise = 0) const;  // decimal only
  std::uint16_t GetWordVal(std::string_view child, std::string_view key = "Val", std::uint16_t otherwise = 0) const;
  std::uint32_t GetUIntVal(std::string_view child, std::string_view key = "Val", std::uint32_t otherwise = 0) const;
  std::uint32_t GetDwordVal(std::string_view child, std::string_view key = "Val", std::uint32_t otherwise = 0) const {
    return GetUIntVal(child, key, otherwise);
  }
  bool GetBoolVal(std::string_view child, std::string_view key = "Val", bool otherwise = false) const;

  bool SetString(std::string_view key, std::string_view value);
  bool SetInt(std::string_view key, std::int64_t value);
  bool SetShort(std::string_view key, std::int16_t value) { return SetInt(key, value); }
  bool SetLong(std::string_view key, std::int32_t value) { return SetInt(key, value); }
  bool SetWord(std::string_view key, std::uint16_t value) { return SetInt(key, value); }
  bool SetUInt(std::string_view key, std::uint32_t value) { return SetInt(key, value); }
  bool SetBool(std::string_view key, bool value) { return SetString(key, value ? "YES" : "NO"); }
  bool SetTime(std::string_view key, std::time_t value);  // 2024-02-29 09:30:00

  // Adds the sections of an INI text as children, and their keys as children of those with the value in "Val".
  // Lines that begin with ; # or \ are comments. False without a section or without a text.
  bool ImportIniText(std::string_view text, int codePage = 936);

 private:
  CXMLProfile* profile_;
  XMLNODE* node_;
};

// The children of a section that have one name, or match a pattern with * and ?; an empty name takes all.
class CXMLProfileEnumerator {
 public:
  // While writing, `count` children of this name are made anew in place of the old ones; -1 leaves them.
  CXMLProfileEnumerator(const CXMLProfileSection& section, std::string_view name, int count = -1);

  int GetCount() const;
  // for (XMLNODE* at = items.GetHeadPosition(); at;) { CXMLProfileSection item = items.GetNext(at); ... }
  XMLNODE* GetHeadPosition() const { return parent_ ? matchFrom(parent_->firstChild) : nullptr; }
  CXMLProfileSection GetNext(XMLNODE*& position) const;

 private:
  XMLNODE* matchFrom(XMLNODE* node) const;

  CXMLProfile* profile_;
  XMLNODE* parent_;
  TClibStr pattern_;
  bool isPattern_;
};
