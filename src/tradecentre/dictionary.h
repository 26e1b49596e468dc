// `CTcDict`: one field dictionary of a trading centre, with the values that answers leave for later requests.
//
// A dictionary is never changed, only replaced: a job keeps the one that it began with.
#pragma once

#include <memory>
#include <string_view>

#include "crypto/digest/md5.h"
#include "ix/field_dictionary.h"
#include "ix/tagged_items.h"

struct CTcDict {
  // An empty block gives an empty dictionary, a damaged one null.
  static std::shared_ptr<CTcDict> import(std::string_view block);

  CIXDict dictionary;
  CWtCache cacheFields;  // under the lock of the client that holds it
  // Of the block. The server is told both, and leaves out what the client has.
  MD5Digest digest = {};
  std::uint32_t length = 0;
};
