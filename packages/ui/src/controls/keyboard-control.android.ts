import { useState } from 'react';
import { useTheme } from '../look/theme';
import type { UseKeyboardControl } from './keyboard-control.types';

/** Android presses the focused view by itself, and focuses one only for a keyboard, never for a finger. */
export const useKeyboardControl: UseKeyboardControl = () => {
  const ringColor = useTheme().primary;
  const [focused, setFocused] = useState(false);
  return {
    props: { onFocus: () => setFocused(true), onBlur: () => setFocused(false) },
    style: focused ? { outlineColor: ringColor, outlineWidth: 2, outlineOffset: 2 } : undefined,
  };
};
