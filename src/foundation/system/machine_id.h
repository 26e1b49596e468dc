// An identifier of this machine that is drawn once and kept in a file, so that servers know it again.
//
//   0    240  the record's first bytes, enciphered with DES keyed from a text, in 24-byte blocks
//   240   20  its last bytes, plain: zero, because no identifier is that long
//
// The record is head marker + identifier + tail marker, filled up with zero bytes. The identifier has the form
// 1A2B3C4D-5E6F-7081-92A3B4C5D6E7F809.
#pragma once

#include <optional>
#include <string>

struct MachineId {
  std::string text;
  bool isNew = false;
};

// The identifier of the file, or a new one when there is none or when another key or marker made it. With
// `useKeyPiece` the program's own piece belongs to the key. Nothing when that piece is missing.
// An identifier that can't be written is new again at the next start.
std::optional<MachineId> clibLoadMachineIdFile(const std::string& path, bool useKeyPiece, const std::string& head,
                                               const std::string& tail, const std::string& keyText);
