#include "ix/field_dictionary.h"

#include <algorithm>
#include <utility>

#include "foundation/bytes/byte_reader.h"
#include "ix/error_report.h"
#include "ix/record_format.h"

using foundation::ByteReader;
using ix::Columns;
using ix::FieldInfo;
using ix::refuse;

namespace {

constexpr std::size_t kInfoSize = 35;
constexpr std::size_t kNameSize = 21;
constexpr std::size_t kArrangementSize = 19;
constexpr std::size_t kOwnerBlockSize = 32;

FieldInfo readInfo(ByteReader& in) {
  FieldInfo info{.fieldId = in.u16(), .dataType = in.u8(), .displayFlag = in.u8(), .extendedType = in.u16()};
  info.name = TClibStr(in.text(kNameSize));
  info.showFlag = in.u8();
  info.cacheFlag = in.u8();
  info.structId = in.u16();
  in.skip(4);
  return info;
}

// Nothing is sized by a count before its bytes are known to be there.
std::vector<FieldInfo> readInfos(ByteReader& in, std::size_t count) {
  ByteReader records = in.part(count * kInfoSize);
  std::vector<FieldInfo> infos;
  while (records.left() > 0) infos.push_back(readInfo(records));
  return infos;
}

std::vector<std::uint16_t> readIds(ByteReader& in, std::size_t count) {
  ByteReader numbers = in.part(count * 2);
  std::vector<std::uint16_t> ids;
  while (numbers.left() > 0) ids.push_back(numbers.u16());
  return ids;
}

Columns readReferences(ByteReader& in, std::size_t count, bool onlyIds) {
  ByteReader references = in.part(count * (onlyIds ? 2 : 6));
  Columns columns;
  while (references.left() > 0) {
    ix::Column column{.position = std::uint16_t(columns.size())};
    if (!onlyIds) column.structId = references.u16();
    column.fieldId = references.u16();
    if (!onlyIds) references.skip(2);
    columns.push_back(std::move(column));
  }
  return columns;
}

template <typename Item>
std::span<const Item> partOf(const std::vector<Item>& items, std::uint64_t first, std::uint64_t count) {
  return first + count <= items.size() ? std::span(items).subspan(first, count) : std::span<const Item>();
}

}  // namespace

bool CIXDict::ImportDictBuf(std::string_view block, bool fieldList, std::size_t* used) {
  Clear();
  if (used) *used = 0;
  if (block.empty()) return refuse("CIXDict::ImportFromBuf", "缓冲区参数无效");

  ByteReader in(block);
  format_ = 0;
  const auto finish = [&] {
    if (used) *used = in.position();
    return true;
  };
  if (!fieldList) {
    if (in.left() < 2) return finish();
    format_ = in.u16();
  }

  const std::vector<FieldInfo> infos = readInfos(in, in.u16());
  if (!in.ok()) return refuse("CIXDict::ImportFromBuf", "缓冲区不足");
  if (!infos.empty() && !RegisterFieldInfos(infos, fieldList))
    return refuse("CIXDict::ImportFromBuf", "导入字段表失败");

  if (HasStructures()) {
    for (std::size_t left = in.u16(); left > 0 && in.ok(); --left) {
      const std::size_t count = in.u16();
      const std::uint16_t number = in.u16();
      structures_.try_emplace(number, readReferences(in, count, formatNibble() == 0));
    }
    if (!in.ok()) return refuse("CIXDict::ImportFromBuf", "缓冲区不足");
  }

  if (in.left() < 2) return finish();
  firstTail_ = in.u16();
  if (in.left() < 2) return finish();
  secondTail_ = in.u16();
  if (in.left() < 4) return finish();
  thirdTail_ = in.u32();
  if (!importMapping(in)) return refuse("CIXDict::ImportFromBuf", "数据映射表导入失败");
  if (formatNibble() >= 3 && in.left() >= kOwnerBlockSize) ownerBlock_ = in.bytes(kOwnerBlockSize);
  return finish();
}

bool CIXDict::importMapping(ByteReader& in) {
  for (FieldInfo& info : readInfos(in, in.u16())) {
    const std::pair key(info.structId, info.fieldId);
    mappedInfos_.try_emplace(key, std::move(info));
  }
  for (std::size_t left = in.u16(); left > 0 && in.ok(); --left) {
    const std::size_t count = in.u16();
    const std::uint16_t number = in.u16();
    Columns columns = readReferences(in, count, true);
    const std::vector<std::uint16_t> positions = readIds(in, count);
    if (!in.ok()) break;
    for (std::size_t i = 0; i < columns.size(); ++i) columns[i].position = positions[i];
    mappedStructures_.try_emplace(number, std::move(columns));
  }
  return in.ok() && (formatNibble() < 3 || importArrangements(in));
}

bool CIXDict::importArrangements(ByteReader& in) {
  ByteReader records = in.part(std::size_t{in.u32()} * kArrangementSize);
  const std::vector<std::uint16_t> fieldIds = readIds(in, in.u32());
  const std::vector<FieldInfo> infos = readInfos(in, in.u32());
  if (!in.ok()) return false;

  while (records.left() > 0) {
    const std::uint16_t structure = records.u16();
    const std::uint32_t firstId = records.u32(), idCount = records.u32();
    const std::uint32_t firstInfo = records.u32(), infoCount = records.u32();
    Arrangement arrangement{.dropsOthers = records.u8() != 0};
    // One that reaches beyond the lists stays without fields, and is refused when it is used.
    const auto listed = partOf(fieldIds, firstId, idCount);
    if (idCount <= ix::kMaxFields && std::uint64_t{firstInfo} + infoCount <= infos.size())
      arrangement.fieldIds.assign(listed.begin(), listed.end());
    for (const FieldInfo& info : partOf(infos, firstInfo, infoCount)) arrangement.infos.try_emplace(info.fieldId, info);
    arrangements_.try_emplace(structure, std::move(arrangement));
  }
  return true;
}

bool CIXDict::RegisterFieldInfos(std::span<const FieldInfo> infos, bool replace) {
  if (infos.empty()) return refuse("CIXDict::RegisterFieldInfos", "字段参数无效");
  for (const FieldInfo& info : infos) {
    const auto [place, added] = infos_.try_emplace({info.structId, info.fieldId}, info);
    if (added) continue;
    if (!replace) {
      VerifyTrace("CIXDict::RegisterFieldInfos:第%d个字段被重载,字段ID:%d,字段:%s\n", int(&info - infos.data()),
                  info.fieldId, info.name.ToUTF8().c_str());
      return false;
    }
    place->second = info;
  }
  return true;
}

const FieldInfo* CIXDict::findInfo(std::uint16_t structId, std::uint16_t fieldId, bool forReading) const {
  for (const std::uint16_t structure : {structId, std::uint16_t{0}}) {  // then what all structures share
    for (const Infos* infos : {&mappedInfos_, &infos_}) {
      if (infos == &mappedInfos_ && !forReading) continue;
      if (const auto found = infos->find({structure, fieldId}); found != infos->end()) return &found->second;
    }
  }
  return nullptr;
}

std::optional<Columns> CIXDict::GetStructInfoWithMap(std::uint16_t structure, bool forReading) const {
  const Columns* found = nullptr;
  for (const Structures* structures : {&mappedStructures_, &structures_}) {
    if (found || (structures == &mappedStructures_ && !forReading)) continue;
    if (const auto place = structures->find(structure); place != structures->end()) found = &place->second;
  }
  if (!found) return refuse("CIXDict::GetStructInfoWithMap", "结构定义不存在"), std::nullopt;
  if (found->size() > ix::kMaxFields) return refuse("CIXDict::GetStructInfoWithMap", "字段数太多"), std::nullopt;

  Columns columns = *found;
  for (ix::Column& column : columns) {
    const FieldInfo* info = findInfo(column.structId, column.fieldId, forReading);
    if (!info) return refuse("CIXCommon::InitFieldInfosFromDict", "字段不存在"), std::nullopt;
    column.info = *info;
  }
  return columns;
}

bool CIXDict::RemapMappedStructInfo(std::uint16_t structure, bool withInfos, Columns& columns) const {
  const auto found = arrangements_.find(structure);
  if (found == arrangements_.end()) return true;
  const Arrangement& arrangement = found->second;

  Columns arranged, others = columns;
  for (const std::uint16_t fieldId : arrangement.fieldIds) {
    const auto column = std::ranges::find(others, fieldId, &ix::Column::fieldId);
    if (column == others.end()) continue;
    arranged.push_back(std::move(*column));
    others.erase(column);
  }
  if (!arrangement.dropsOthers && !arrangement.fieldIds.empty())
    std::ranges::move(others, std::back_inserter(arranged));
  if (arranged.empty()) return refuse("CIXDict::RemapMappedStructInfo", "字段数为0");

  for (ix::Column& column : arranged)
    if (const auto info = arrangement.infos.find(column.fieldId); withInfos && info != arrangement.infos.end())
      column.info = info->second;
  columns = std::move(arranged);
  return true;
}
