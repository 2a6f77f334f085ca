import { useContext } from 'react';
import { KeyboardAvoidingView, type ViewProps } from 'react-native';
import { ScreensTop } from './screens-top';
import { useKeyboardHeight } from './use-keyboard-height';

/**
 * Ends above the on-screen keyboard. Android reports a keyboard that has gone as if it still covered the system's bars,
 * and so the view must not listen then: a sheet would stay that much above the screen's edge.
 */
export function AboveKeyboard(props: ViewProps) {
  return (
    <KeyboardAvoidingView
      {...props}
      behavior="padding"
      enabled={useKeyboardHeight() > 0}
      keyboardVerticalOffset={useContext(ScreensTop)}
    />
  );
}
