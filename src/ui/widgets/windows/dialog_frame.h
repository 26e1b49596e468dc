// Gives Qt's dialogs, that is alerts and the choice of a file, the frame and font of all other windows.
#pragma once

class QDialog;

// Before it is shown; a second call does nothing. The program's style calls it for every dialog.
void frameDialog(QDialog& dialog);
