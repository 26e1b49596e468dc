// `VyrZXGViewController`: the page of the user's watch lists, "ZXG" in the frame configuration.
//
// With `m_bgggnflag` it is the compact list beside the stock page. The security that the user selects goes to
// `vcdelegate`.
#pragma once

#include "platform/owned.h"
#include "ui/shell/page/page.h"

class VyrZXGGroupView;

class VyrZXGViewController : public VyrMacBaseViewController {
 public:
  explicit VyrZXGViewController(const VyrItemInfo& item = {}, const QVariantMap& param = {});
  ~VyrZXGViewController() override;

  VyrZXGGroupView* groupView() const;  // null before the page was on screen

  void RefreshView() override;  // every list on screen is read again
  void changeScheme() override;

 protected:
  void viewDidLoad() override;
  void viewDidAppear() override;
  void viewDidDisappear() override;

 private:
  void OnRestoreZxg();

  Owned<VyrZXGGroupView> m_groupView;
};
