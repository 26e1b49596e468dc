// The shipped tree: `home.zip` of the installation, unpacked into the user's data folder.
//
// At each start it is compared with `home/syscfg/version.plist`, written after the last unpacking:
//
//   CFBundleShortVersionString, CFBundleVersion    the program's version and build number
//   md5_hqconfig, md5_domain2, md5_hqzone2, md5_syscfg    digests of four files that the program can't do without
//   md5_archive                                    digest of the archive that it came from
//
// When anything differs, the archive is unpacked beside the tree and then takes its place. A failure keeps the old one.
#pragma once

#include <QString>

#include "foundation/system/directories.h"

struct ProgramVersion {
  QString text;   // "1.02.3"
  int build = 0;  // grows with every release
};

enum class HomeTreeState {
  ready,    // nothing had changed
  renewed,  // unpacked and put into place
  keptOld,  // the archive or the disk failed: the program goes on with what is there
  missing,  // there is no tree at all
};

// For the start of the one running program. Also clears away what a killed one has left in the folders.
HomeTreeState prepareHomeTree(const foundation::AppDirectories& directories, const ProgramVersion& version);
