// What the user types ahead of a window. The window system gives a window the keys only a moment after it was shown, or
// after the alert above it has closed. Until then they come to the old one, and of a quantity only the last digits
// would reach a ticket.
#pragma once

class QWidget;

// For a window that is about to become the active one: it then gets all that is typed from now on. What was held until
// now for another window is dropped, for it was meant for that one. Nothing is held back any more when the user clicks
// or another window opens, and what no window has taken after a second is dropped, too.
void holdKeysFor(QWidget& window);

// The window that gets what is typed now: the one that it is held for, or else the active one. It may be null.
QWidget* typingWindow();
