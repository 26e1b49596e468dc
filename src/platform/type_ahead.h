// What the user types ahead of a window. The window system gives a new window the keys only a moment after it was
// shown; until then they come to the old one, and of a quantity only the last digits would reach a new ticket.
#pragma once

class QWidget;

// For a window that was just shown: it gets all that is typed from now on, as soon as it is the active one. Nothing is
// held back any more when the user clicks, and what no window has taken after a second is dropped.
void holdKeysFor(QWidget& window);
