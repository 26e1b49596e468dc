// `ILocalCfg`: typed values of one configuration file by section and key, whatever the file's format.
//
//   kind          section                                key            document
//   json          members from the root, "a/b"           member         read at once; written when asked and at the end
//   jsonInMemory  the same                               the same       never on the disk
//   xml           elements below the root, "a/b"         attribute      read at once; written when asked
//   ini           section                                key            the file itself, on every access
//   other         -                                      -              an opaque text
//
// An index addresses one of several: in XML the index-th element of the section's last name, in JSON the element
// `key` of the row `index` of an array of arrays. Texts are GBK here and UTF-8 on the disk.
//
// Files are replaced whole. One that can't be understood reads as empty, and is kept as NAME.bad before anything is
// written in its place. Enciphered files are the text, a zero byte and further ones up to a multiple of 8, under
// Blowfish with the key `ConfigFileKey`; nothing in a file tells that it is.
//
// Any thread may call. Hooks are told before a change, without a lock held.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/text/byte_text.h"
#include "foundation/text/gbk.h"

namespace vyr::mobile {

class ILocalCfg;

struct CfgOptions {
  bool enciphered = false;
  bool readOnly = false;  // changes stay in memory
};

enum class CfgKind { json = 0, xml = 1, ini = 2, jsonInMemory = 3, other = 4 };

// What changes answer: 0, or this when it couldn't be made, read or written.
constexpr int kCfgFailed = 22;

class ICfgHook {
 public:
  virtual ~ICfgHook() = default;
  virtual void OnItemChanged(ILocalCfg&, std::string_view /*section*/, std::string_view /*key*/) {}
  virtual void OnValueChanged(ILocalCfg&, std::string_view /*section*/, std::string_view /*key*/,
                              std::string_view /*value*/) {}
  virtual void OnReplaced(ILocalCfg&) {}
};
using CCfgHookBase = ICfgHook;

class ILocalCfg {
 public:
  static constexpr int kNoIndex = -1;

  virtual ~ILocalCfg() = default;
  ILocalCfg(const ILocalCfg&) = delete;
  ILocalCfg& operator=(const ILocalCfg&) = delete;

  CfgKind GetKind() const { return kind_; }
  const std::string& GetPath() const { return path_; }
  const std::string& GetName() const { return name_; }  // the file's name without its ending

  // `reload` reads the file first. A missing value, or an empty number, reads as empty, 0 or `otherwise`.
  TClibStr GetString(std::string_view section, std::string_view key, int index = kNoIndex, bool reload = false);
  TClibStr GetStringDef(std::string_view section, std::string_view key, std::string_view otherwise,
                        int index = kNoIndex, bool reload = false);
  int GetInt(std::string_view section, std::string_view key, int index = kNoIndex, bool reload = false);
  int GetIntDef(std::string_view section, std::string_view key, int otherwise, int index = kNoIndex,
                bool reload = false);
  float GetFloat(std::string_view section, std::string_view key, int index = kNoIndex, bool reload = false);
  float GetFloatDef(std::string_view section, std::string_view key, float otherwise, int index = kNoIndex,
                    bool reload = false);
  // How many members, elements or child elements `key` has.
  int GetItemCount(std::string_view section, std::string_view key, bool reload = false);

  // These make what is missing on the way to the value; `save` writes the file after the change.
  int SetString(std::string_view section, std::string_view key, std::string_view value, int index = kNoIndex,
                bool save = false);
  int SetInt(std::string_view section, std::string_view key, int value, int index = kNoIndex, bool save = false);
  int SetFloat(std::string_view section, std::string_view key, float value, int index = kNoIndex, bool save = false);
  // JSON: `key` becomes an empty object; gives the section's count of members. XML: adds a child element `key`; gives
  // its index among those of that name.
  int AddItem(std::string_view section, std::string_view key, bool save = false);
  // JSON: adds a row to an array of arrays and gives its index. Other kinds have no arrays.
  int AddArrayItem(std::string_view section, std::string_view key, bool save = false);
  // Empties the item, which stays.
  int RemoveItem(std::string_view section, std::string_view key, int index = kNoIndex, bool save = false);

  // The whole content, in GBK and as a plain file holds it, in UTF-8.
  TClibStr GetText();
  std::string GetData();
  // Replaces the content and saves it. A text that can't be understood changes nothing.
  int SetText(std::string_view text);
  int Reload();  // on failure the old content stays
  int Save();    // does nothing without changes, and for a read-only file
  // In memory only: what was changed is written first, and the file is read again before the next change.
  void Empty();

  // Hooks are kept weakly: one that is destroyed leaves by itself. Adding one twice adds it once.
  void AddHook(const std::shared_ptr<ICfgHook>& hook);
  void RemoveHook(const ICfgHook* hook);
  void RemoveAllHooks();

 protected:
  struct Place {
    std::string_view section;
    std::string_view key;
    int index = kNoIndex;
  };
  enum class ValueKind { text, number };

  ILocalCfg(CfgKind kind, std::string path, CfgOptions options);

  // What each kind does with its content. Called with the lock held.
  virtual std::optional<TClibStr> find(const Place& place) = 0;
  virtual bool assign(const Place& place, std::string_view value, ValueKind kind) = 0;
  virtual int countItems(const Place& place) = 0;
  virtual int addItem(const Place& place) = 0;
  virtual int addArrayItem(const Place&) { return 0; }
  virtual bool removeItem(const Place& place) = 0;
  virtual std::string content(foundation::CodePage encoding) = 0;
  virtual bool replaceContent(std::string_view gbk) = 0;
  virtual bool reload() = 0;
  virtual bool save() = 0;
  virtual bool clear() = 0;  // false when the content stays

  const CfgOptions& options() const { return options_; }

 private:
  std::optional<TClibStr> lookUp(const Place& place, bool reloadFirst);
  int change(const Place& place, std::string_view value, ValueKind kind, bool saveAfter);
  void refill();
  template <typename Tell>
  void tellHooks(Tell tell);

  const CfgKind kind_;
  const std::string path_;
  const std::string name_;
  const CfgOptions options_;
  std::mutex lock_;
  bool isEmptied_ = false;
  std::vector<std::weak_ptr<ICfgHook>> hooks_;
};

// Opens a file as the kind wants it. A missing file is an empty one.
std::shared_ptr<ILocalCfg> openLocalCfg(CfgKind kind, const std::string& path, CfgOptions options = {});

}  // namespace vyr::mobile

// The kinds that keep their file as a document in memory.
class CLocalCfgBase : public vyr::mobile::ILocalCfg {
 protected:
  using ILocalCfg::ILocalCfg;

  // `encoding` holds for a text that doesn't declare its own. On failure the old document stays.
  virtual bool parse(std::string_view text, foundation::CodePage encoding) = 0;

  bool replaceContent(std::string_view gbk) override;
  bool reload() override;
  bool save() override;
  // Gives `changed` back.
  bool markModified(bool changed = true) {
    isModified_ |= changed;
    return changed;
  }

 private:
  bool isModified_ = false;
  bool isDamaged_ = false;  // the file holds what couldn't be understood
};
