import { createContext } from 'react';

/** The overlay that a view stands in; null on a screen. */
export const OverlayLayer = createContext<{ readonly id: string; readonly isSettled: boolean } | null>(null);

/** True inside a `Coverable` that is covered. */
export const UnderCover = createContext(false);
