import type { ReactNode } from 'react';
import { ThemeScope, useDeviceTheme } from '../look/theme';

/** Draws the blocks inside in the device's colour scheme, whatever the person chose in the app. */
export function InDeviceTheme({ children }: { readonly children?: ReactNode }) {
  return <ThemeScope theme={useDeviceTheme()}>{children}</ThemeScope>;
}
