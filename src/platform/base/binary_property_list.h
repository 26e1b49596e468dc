// Reads binary property lists. `PropertyList` tells what becomes of their values.
//
//   "bplist00"
//   objects            a marker byte, for some a count, then the content; numbers are big-endian
//   offset table       where each object begins
//   trailer, 32 bytes  6 unused, u8 bytes of an offset, u8 bytes of a reference,
//                      u64 objects, u64 number of the top object, u64 where the offset table begins
//
//   marker  content                      marker  content
//   08, 09  false, true                  5n      n ASCII characters
//   1n      integer of 2^n bytes         6n      n UTF-16 characters
//   2n      real of 2^n bytes            An, Cn  n references: a list, a set
//   33      seconds since 2001 as real   Dn      n references to keys, n to values
//   4n      n bytes                      n = F   an integer object with the count follows
#pragma once

#include <QByteArray>
#include <QVariant>

bool isBinaryPropertyList(const QByteArray& content);
// Invalid when the list is damaged.
QVariant parseBinaryPropertyList(const QByteArray& content);
