import { createListeners, device, type ColorScheme, type Stop } from '@brivel/device';
import { useSyncExternalStore } from 'react';
import { useStore } from '../use-store';
import { nativeThemeForAppearance, type NativeTheme } from './native-theme';
import { hydrateNativeTheme, nativeThemeStore, type NativeThemePreference, type NativeThemeState } from './theme-store';

const deviceScheme = (): ColorScheme => device.appearance.colorScheme() ?? 'light';
const watchDeviceScheme = (onChange: () => void): Stop => device.appearance.subscribe(onChange);
const currentMode = (): NativeThemePreference => nativeThemeStore.getState().preference ?? deviceScheme();

/** Every text on a screen follows the mode. They share one listener at the device, and one reading of it. */
function createModeWatch() {
  const changes = createListeners<void>();
  let watchers = 0;
  let watched: { mode: NativeThemePreference; readonly stops: readonly Stop[] } | null = null;

  function readAgain(): void {
    if (watched) watched.mode = currentMode();
    changes.emit();
  }

  function subscribe(onChange: () => void): Stop {
    if (!watched) {
      void hydrateNativeTheme();
      watched = { mode: currentMode(), stops: [nativeThemeStore.subscribe(readAgain), watchDeviceScheme(readAgain)] };
    }
    watchers += 1;
    const stopListening = changes.subscribe(onChange);
    return () => {
      stopListening();
      watchers -= 1;
      if (watchers > 0) return;
      for (const stop of watched?.stops ?? []) stop();
      watched = null;
    };
  }

  return { subscribe, mode: () => watched?.mode ?? currentMode() };
}

const modeWatch = createModeWatch();

export function useNativeThemeStore<Selected>(select: (state: NativeThemeState) => Selected): Selected {
  return useStore(nativeThemeStore, select);
}

/** The device's own scheme, whatever the person chose in the app. */
export function useDeviceColorScheme(): ColorScheme {
  return useSyncExternalStore(watchDeviceScheme, deviceScheme);
}

/** The chosen preference, else the device's colour scheme. */
export function useNativeThemeMode(): NativeThemePreference {
  return useSyncExternalStore(modeWatch.subscribe, modeWatch.mode);
}

export function useBrivelNativeTheme(): NativeTheme {
  return nativeThemeForAppearance(useNativeThemeMode());
}
