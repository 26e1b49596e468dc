// Whether the desktop shows dark windows. Windows get QEvent::ApplicationPaletteChange when it changes.
#pragma once

bool isSystemDark();
