/*
 * Makes a page's view on first use and turns its changes of screen into the appearance calls, each
 * told once per change because the last known state is kept.
 */
#include "platform/view_controller.h"

ViewController::~ViewController() {
  endLife();
  delete m_view.get();
}

View* ViewController::view() {
  if (View* known = m_view.get()) return known;
  View* view = loadView().release();
  // Stored before viewDidLoad, so that a call of view() from there finds it and doesn't load
  // another.
  m_view = view;
  m_isOnScreen = false;
  view->m_screenChanged = Callback<>(this, &ViewController::followScreen);
  viewDidLoad();
  return view;
}

void ViewController::followScreen() {
  const View* view = m_view.get();
  const bool isOnScreen = view && view->isOnScreen();
  if (isOnScreen == m_isOnScreen) return;
  m_isOnScreen = isOnScreen;
  const Life life(this);
  isOnScreen ? viewWillAppear() : viewWillDisappear();
  // The first call may destroy the page or change the state again; the nested call has then told
  // the newer state.
  if (!life.lasts() || m_isOnScreen != isOnScreen) return;
  isOnScreen ? viewDidAppear() : viewDidDisappear();
}
