#include "tradecentre/result_set.h"

#include <algorithm>

void CTcResultSet::Prepare(bool isSingleRequest) {
  *this = CTcResultSet();
  isSingleRequest_ = isSingleRequest;
}

bool CTcResultSet::AppendAnswer(const CIXCommon& page, std::shared_ptr<const CTcDict> dictionary) {
  if (!page.MergeTo(pages_)) return false;
  record_.reset();
  dictionary_ = std::move(dictionary);
  structure_ = page.GetStructID();
  returnCode_ = page.GetReturnNo();
  errorText_ = page.GetErrmsg().value_or(TClibStr()).view();
  nextPageId_ = page.GetNextPageID().value_or("");
  rowsReceived_ += std::int32_t(page.GetDataLineCount());
  totalRows_ = isSingleRequest_ ? rowsReceived_ : std::max(page.GetTotalReturn(), 0);
  return true;
}

bool CTcResultSet::MergeFrom(CTcResultSet& other) {
  const CIXCommon* rows = other.GetIXCommon();
  return rows && other.returnCode_ >= 0 && AppendAnswer(*rows, other.dictionary_);
}

void CTcResultSet::SetRawContent(std::int32_t returnCode, std::string_view bytes) {
  returnCode_ = returnCode;
  raw_ = bytes;
}

std::int32_t CTcResultSet::GetRowNum() const { return std::max(rowsReceived_, totalRows_); }

CIXCommon* CTcResultSet::GetIXCommon() {
  if (!record_ && dictionary_) {
    CIXCommon joined(&dictionary_->dictionary);
    if (joined.CreateStructToNodeRead(structure_, pages_.text())) record_ = std::move(joined);
  }
  return record_ ? &*record_ : nullptr;
}

bool CTcResultSet::HasMoreRows() const {
  if (isSingleRequest_) return false;
  return nextPageId_.starts_with('P') ? nextPageId_.size() > 1 : rowsReceived_ < totalRows_;
}

std::string CTcResultSet::GetNextPos() const {
  if (isSingleRequest_) return "0";
  if (rowsReceived_ == 0) return "P";
  return nextPageId_.starts_with('P') ? nextPageId_ : std::to_string(rowsReceived_);
}
