import type { PressableProps, Role, ViewStyle } from 'react-native';

/** What a platform's pressable view lacks for someone at a keyboard. */
export type UseKeyboardControl = (
  role: Role,
  press: (() => void) | undefined,
) => { readonly props: PressableProps; readonly style: ViewStyle | undefined };
