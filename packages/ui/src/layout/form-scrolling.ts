import { Platform, type ScrollViewProps } from 'react-native';

/** Taps work while the keyboard is up, and a drag puts it away. */
export const FORM_SCROLLING = {
  keyboardShouldPersistTaps: 'handled',
  // A browser takes every scroll for a drag, even the one that brings a focused field into view.
  keyboardDismissMode: Platform.select<'on-drag' | 'none'>({ android: 'on-drag', default: 'none' }),
} satisfies ScrollViewProps;
