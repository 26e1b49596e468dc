#include "foundation/config/config_file.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

#include "foundation/config/ini/ini_config.h"
#include "foundation/config/json/json_config.h"
#include "foundation/config/stored_text.h"
#include "foundation/config/text_config.h"
#include "foundation/config/xml/xml_config.h"
#include "foundation/diagnostics/diagnostic_log.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/encoding.h"
#include "foundation/text/numbers.h"

namespace vyr::mobile {

std::shared_ptr<ILocalCfg> openLocalCfg(CfgKind kind, const std::string& path, CfgOptions options) {
  switch (kind) {
    case CfgKind::json:
    case CfgKind::jsonInMemory: return std::make_shared<CCfgJson>(kind, path, options);
    case CfgKind::xml: return std::make_shared<CCfgXML>(path, options);
    case CfgKind::ini: return std::make_shared<CCfgINI>(path, options);
    case CfgKind::other: break;
  }
  return std::make_shared<CCfgOther>(path, options);
}

ILocalCfg::ILocalCfg(CfgKind kind, std::string path, CfgOptions options)
    : kind_(kind), path_(std::move(path)), name_(clibGetFileTitle(path_)), options_(options) {}

// --- reading ---

std::optional<TClibStr> ILocalCfg::lookUp(const Place& place, bool reloadFirst) {
  const std::lock_guard held(lock_);
  refill();
  if (reloadFirst) reload();
  return find(place);
}

TClibStr ILocalCfg::GetString(std::string_view section, std::string_view key, int index, bool reloadFirst) {
  return GetStringDef(section, key, {}, index, reloadFirst);
}

TClibStr ILocalCfg::GetStringDef(std::string_view section, std::string_view key, std::string_view otherwise, int index,
                                 bool reloadFirst) {
  return lookUp({section, key, index}, reloadFirst).value_or(TClibStr(otherwise));
}

int ILocalCfg::GetInt(std::string_view section, std::string_view key, int index, bool reloadFirst) {
  return GetIntDef(section, key, 0, index, reloadFirst);
}

int ILocalCfg::GetIntDef(std::string_view section, std::string_view key, int otherwise, int index, bool reloadFirst) {
  const auto value = lookUp({section, key, index}, reloadFirst);
  return value && !value->IsEmpty() ? int(clibAtol(*value)) : otherwise;
}

float ILocalCfg::GetFloat(std::string_view section, std::string_view key, int index, bool reloadFirst) {
  return GetFloatDef(section, key, 0, index, reloadFirst);
}

float ILocalCfg::GetFloatDef(std::string_view section, std::string_view key, float otherwise, int index,
                             bool reloadFirst) {
  const auto value = lookUp({section, key, index}, reloadFirst);
  return value && !value->IsEmpty() ? float(clibAtof(*value)) : otherwise;
}

int ILocalCfg::GetItemCount(std::string_view section, std::string_view key, bool reloadFirst) {
  const std::lock_guard held(lock_);
  refill();
  if (reloadFirst) reload();
  return countItems({section, key});
}

// --- changing ---

int ILocalCfg::change(const Place& place, std::string_view value, ValueKind kind, bool saveAfter) {
  tellHooks([&](ICfgHook& hook) { hook.OnValueChanged(*this, place.section, place.key, value); });
  const std::lock_guard held(lock_);
  refill();
  return assign(place, value, kind) && (!saveAfter || save()) ? 0 : kCfgFailed;
}

int ILocalCfg::SetString(std::string_view section, std::string_view key, std::string_view value, int index,
                         bool saveAfter) {
  return change({section, key, index}, value, ValueKind::text, saveAfter);
}

int ILocalCfg::SetInt(std::string_view section, std::string_view key, int value, int index, bool saveAfter) {
  return change({section, key, index}, std::to_string(value), ValueKind::number, saveAfter);
}

int ILocalCfg::SetFloat(std::string_view section, std::string_view key, float value, int index, bool saveAfter) {
  if (!std::isfinite(value)) return kCfgFailed;
  return change({section, key, index}, TClibStr(STRPLH(), "%f", double(value)), ValueKind::number, saveAfter);
}

int ILocalCfg::AddItem(std::string_view section, std::string_view key, bool saveAfter) {
  tellHooks([&](ICfgHook& hook) { hook.OnItemChanged(*this, section, key); });
  const std::lock_guard held(lock_);
  refill();
  const int result = addItem({section, key});
  if (saveAfter) save();
  return result;
}

int ILocalCfg::AddArrayItem(std::string_view section, std::string_view key, bool saveAfter) {
  tellHooks([&](ICfgHook& hook) { hook.OnItemChanged(*this, section, key); });
  const std::lock_guard held(lock_);
  refill();
  const int result = addArrayItem({section, key});
  if (saveAfter) save();
  return result;
}

int ILocalCfg::RemoveItem(std::string_view section, std::string_view key, int index, bool saveAfter) {
  tellHooks([&](ICfgHook& hook) { hook.OnItemChanged(*this, section, key); });
  const std::lock_guard held(lock_);
  refill();
  return removeItem({section, key, index}) && (!saveAfter || save()) ? 0 : kCfgFailed;
}

// --- the whole content ---

TClibStr ILocalCfg::GetText() {
  const std::lock_guard held(lock_);
  return TClibStr(content(foundation::kGbkPage));
}

std::string ILocalCfg::GetData() {
  const std::lock_guard held(lock_);
  return content(foundation::kUtf8Page);
}

int ILocalCfg::SetText(std::string_view text) {
  tellHooks([&](ICfgHook& hook) { hook.OnReplaced(*this); });
  const std::lock_guard held(lock_);
  refill();
  return replaceContent(text) ? 0 : kCfgFailed;
}

int ILocalCfg::Reload() {
  const std::lock_guard held(lock_);
  return reload() ? 0 : kCfgFailed;
}

int ILocalCfg::Save() {
  const std::lock_guard held(lock_);
  return save() ? 0 : kCfgFailed;
}

void ILocalCfg::Empty() {
  const std::lock_guard held(lock_);
  isEmptied_ = clear();
}

// Reloads an emptied document: it would read as defaults, and saving a change would overwrite all that the file holds.
void ILocalCfg::refill() {
  if (std::exchange(isEmptied_, false)) reload();
}

// --- hooks ---

template <typename Tell>
void ILocalCfg::tellHooks(Tell tell) {
  std::vector<std::weak_ptr<ICfgHook>> hooks;
  {
    const std::lock_guard held(lock_);
    hooks = hooks_;
  }
  for (const auto& weak : hooks)
    if (const auto hook = weak.lock()) tell(*hook);
}

void ILocalCfg::AddHook(const std::shared_ptr<ICfgHook>& hook) {
  RemoveHook(nullptr);
  const std::lock_guard held(lock_);
  const bool isThere = std::ranges::any_of(hooks_, [&](const auto& weak) { return weak.lock() == hook; });
  if (!isThere) hooks_.push_back(hook);
}

// Those that were destroyed go too.
void ILocalCfg::RemoveHook(const ICfgHook* hook) {
  const std::lock_guard held(lock_);
  std::erase_if(hooks_, [hook](const auto& weak) {
    const auto present = weak.lock();
    return !present || present.get() == hook;
  });
}

void ILocalCfg::RemoveAllHooks() {
  const std::lock_guard held(lock_);
  hooks_.clear();
}

}  // namespace vyr::mobile

// --- documents in memory ---

bool CLocalCfgBase::reload() {
  const foundation::StoredText file = foundation::readStoredText(GetPath(), options().enciphered);
  isDamaged_ = file.isDamaged || !parse(file.text, foundation::encodingOf(file.text));
  if (isDamaged_)
    clibSafeVCRTLog("%s: damaged, taken as empty\n", GetPath().c_str());
  else
    isModified_ = false;
  return !isDamaged_;
}

bool CLocalCfgBase::save() {
  if (options().readOnly || !isModified_) return true;
  const bool setsAside = isDamaged_ && clibFileExists(GetPath());
  if (setsAside && !foundation::setDamagedFileAside(GetPath())) return false;
  if (!foundation::writeStoredText(GetPath(), content(foundation::kUtf8Page), options().enciphered)) {
    // Restore the file that was set aside: while the key is missing, an intact file looks damaged too.
    if (setsAside) std::rename((GetPath() + ".bad").c_str(), GetPath().c_str());
    return false;
  }
  isModified_ = isDamaged_ = false;
  return true;
}

bool CLocalCfgBase::replaceContent(std::string_view gbk) {
  if (!parse(gbk, foundation::kGbkPage)) return false;
  markModified();
  return save();
}
