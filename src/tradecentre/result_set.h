// `CTcResultSet`: the answer of one call, with the rows of all its pages. The summary is that of the latest page.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "ix/page_merge.h"
#include "ix/record.h"
#include "tradecentre/dictionary.h"

class CTcResultSet {
 public:
  // Empties the set for a new call. A single request isn't paged, whatever its answer says.
  void Prepare(bool isSingleRequest = false);
  // Adds a page that was opened with that dictionary. False, with nothing changed, when it doesn't fit those before.
  [[nodiscard]] bool AppendAnswer(const CIXCommon& page, std::shared_ptr<const CTcDict> dictionary);
  [[nodiscard]] bool MergeFrom(CTcResultSet& other);  // its rows, unless it is a refusal
  void SetRawContent(std::int32_t returnCode, std::string_view bytes);

  std::int32_t GetReturnNo() const { return returnCode_; }
  const std::string& GetErrmsg() const { return errorText_; }
  std::int32_t GetRowNum() const;
  const std::string& GetRawContent() const { return raw_; }
  // All rows as one record; null before the first page. The pages are joined when it is asked for.
  CIXCommon* GetIXCommon();

  bool HasMoreRows() const;
  // What field 1207 of the next request says: "P" at first, then the server's name of the page or the rows received.
  std::string GetNextPos() const;

 private:
  bool isSingleRequest_ = false;
  std::int32_t returnCode_ = 0, totalRows_ = 0, rowsReceived_ = 0;
  std::string errorText_, nextPageId_, structure_, raw_;
  ix::MergedPages pages_;
  std::shared_ptr<const CTcDict> dictionary_;
  std::optional<CIXCommon> record_;
};
