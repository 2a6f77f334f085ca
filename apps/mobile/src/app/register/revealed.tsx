import { createContext, useContext, useRef, type ReactNode } from 'react';
import { View } from 'react-native';

/** Scrolls until this height of the window, in points from its top, is in sight. */
export const RevealDownTo = createContext<((windowY: number) => void) | null>(null);

/** Of a long list only the beginning, so that the field above it stays in sight too. */
const MOST_REVEALED = 200;

/** An answer that would otherwise appear below the window's edge, unseen. */
export function Revealed({ children }: { readonly children: ReactNode }) {
  const revealDownTo = useContext(RevealDownTo);
  const view = useRef<View>(null);
  const reveal = () =>
    view.current?.measureInWindow((_x, y, _width, height) => revealDownTo?.(y + Math.min(height, MOST_REVEALED)));
  return (
    <View ref={view} onLayout={reveal}>
      {children}
    </View>
  );
}
