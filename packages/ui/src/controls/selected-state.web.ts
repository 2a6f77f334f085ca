import type { AccessibilityProps, Role } from 'react-native';

/** A browser knows no selected button: it tells the same by "pressed". */
export function selectedState(role: Role, selected: boolean | undefined): AccessibilityProps {
  const state = { [role === 'button' ? 'aria-pressed' : 'aria-selected']: selected };
  return state;
}
