// Chinese for the texts that Qt shows by itself: in its file dialog, and in the menu of a text field.
#pragma once

// Once there is an application object; holds as long as that.
void translateQtTexts();
