// The diagnostic log "SafeVCRT.log": single texts from deep inside the core, without time stamp or line end.
#pragma once

// Appends a formatted text of up to 4095 characters; with a null format the first argument as it is.
// "open:PATH" writes nothing and names the file for all later texts. A log that can't be written is given up silently.
void clibSafeVCRTLog(const char* format, ...);
