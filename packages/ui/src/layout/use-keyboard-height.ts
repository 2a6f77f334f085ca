import { useEffect, useState } from 'react';
import { Keyboard } from 'react-native';
import { toastStore } from '../toasts/toast-store';

const HIDDEN = { height: 0, isForSheet: false };

/** A hardware keyboard or a scanner brings up a strip of suggestions, which is lower and covers next to nothing. */
const LEAST_KEYBOARD_HEIGHT = 100;

function useKeyboard() {
  const [keyboard, setKeyboard] = useState(HIDDEN);
  useEffect(() => {
    const subscriptions = [
      Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) =>
        setKeyboard({ height: endCoordinates.height, isForSheet: toastStore.getState().sheetHosts.length > 0 }),
      ),
      Keyboard.addListener('keyboardDidHide', () => setKeyboard(HIDDEN)),
    ];
    return () => subscriptions.forEach((subscription) => subscription.remove());
  }, []);
  return keyboard;
}

/** What the on-screen keyboard covers above the system's bar. Android lays it over the window, which keeps its size. */
export const useKeyboardHeight = (): number => useKeyboard().height;

/** The on-screen keyboard is up for a field of a screen, or of a sheet: nothing moves behind the one that is typed in. */
export function useTypingIn(layer: 'screen' | 'sheet'): boolean {
  const { height, isForSheet } = useKeyboard();
  return height >= LEAST_KEYBOARD_HEIGHT && isForSheet === (layer === 'sheet');
}
