import { createContext } from 'react';

/**
 * How far below the window's top the screens begin, where a banner stands above them. A view that avoids the keyboard
 * knows only its place in its parent.
 */
export const ScreensTop = createContext(0);
