import { device, type ColorScheme, type Stop } from '@brivel/device';
import { useSyncExternalStore } from 'react';
import { useStore } from '../use-store';
import { nativeThemeForAppearance, type NativeTheme } from './native-theme';
import { hydrateNativeTheme, nativeThemeStore, type NativeThemePreference, type NativeThemeState } from './theme-store';

const deviceScheme = (): ColorScheme => device.appearance.colorScheme() ?? 'light';
const watchDeviceScheme = (onChange: () => void): Stop => device.appearance.subscribe(onChange);
const currentMode = (): NativeThemePreference => nativeThemeStore.getState().preference ?? deviceScheme();

function watchMode(onChange: () => void): Stop {
  void hydrateNativeTheme();
  const stopPreference = nativeThemeStore.subscribe(onChange);
  const stopScheme = watchDeviceScheme(onChange);
  return () => {
    stopPreference();
    stopScheme();
  };
}

export function useNativeThemeStore<Selected>(select: (state: NativeThemeState) => Selected): Selected {
  return useStore(nativeThemeStore, select);
}

/** The device's own scheme, whatever the person chose in the app. */
export function useDeviceColorScheme(): ColorScheme {
  return useSyncExternalStore(watchDeviceScheme, deviceScheme);
}

/** The chosen preference, else the device's colour scheme. */
export function useNativeThemeMode(): NativeThemePreference {
  return useSyncExternalStore(watchMode, currentMode);
}

export function useBrivelNativeTheme(): NativeTheme {
  return nativeThemeForAppearance(useNativeThemeMode());
}
