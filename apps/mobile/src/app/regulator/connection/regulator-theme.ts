import { lightNativeTheme, type NativeTheme } from '@brivel/core';

/** The connection's screens are always light, with the regulator's dark green in place of the accent. */
export const REGULATOR_THEME: NativeTheme = {
  ...lightNativeTheme,
  primary: '#1f5c43',
  primaryRgb: '31, 92, 67',
  primaryShade: '#174834',
  accentLight: 'rgba(31, 92, 67, 0.08)',
  goldLight: 'rgba(31, 92, 67, 0.16)',
  brandBorderStrong: 'rgba(31, 92, 67, 0.45)',
};
