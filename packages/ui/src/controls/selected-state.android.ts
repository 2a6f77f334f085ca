/*
 * Announces `selected` the same way for every role.
 */
import type { AccessibilityProps, Role } from 'react-native';

export function selectedState(_role: Role, selected: boolean | undefined): AccessibilityProps {
  return { 'aria-selected': selected };
}
