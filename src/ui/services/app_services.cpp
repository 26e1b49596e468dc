/*
 * Holds the application's services weakly, so callers get a do-nothing object when none was set or
 * the set one is gone.
 */
#include "ui/services/app_services.h"

static Weak<VYRCoreSDKDelegate>& running() {
  static Weak<VYRCoreSDKDelegate> services;
  return services;
}

VYRCoreSDKDelegate& appServices() {
  static VYRCoreSDKDelegate nobody;
  VYRCoreSDKDelegate* services = running().get();
  return services ? *services : nobody;
}

void setAppServices(VYRCoreSDKDelegate* services) { running() = services; }
