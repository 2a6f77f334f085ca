import { device } from '@brivel/device';
import { createWriteChain } from '../sequencing';
import { createStore, type ReadableStore } from '../store';

/** "new" and "dark" both mean the dark appearance. */
export type NativeThemePreference = 'light' | 'dark' | 'new';

export interface NativeThemeState {
  /** Null while nothing is chosen: the screens then follow the device's colour scheme. */
  readonly preference: NativeThemePreference | null;
  readonly hydrated: boolean;
}

// Device-wide: sign-out and demo switches leave it alone.
const STORAGE_KEY = 'brivel_native_theme';

const store = createStore<NativeThemeState>({ preference: null, hydrated: false });
let hydration: Promise<void> | undefined;
const onWriteChain = createWriteChain();

export const nativeThemeStore: ReadableStore<NativeThemeState> = store;

export function isNativeTheme(value: unknown): value is NativeThemePreference {
  return value === 'light' || value === 'dark' || value === 'new';
}

async function restorePreference(): Promise<void> {
  try {
    const stored = await device.storage.getItem(STORAGE_KEY);
    // A choice made in this run is newer, even one made before the read began: its write may not have landed yet.
    if (store.getState().preference === null && isNativeTheme(stored)) store.setState({ preference: stored });
  } catch {
    // Without a readable preference the device's colour scheme serves.
  }
  store.setState({ hydrated: true });
}

export function hydrateNativeTheme(): Promise<void> {
  hydration ??= restorePreference();
  return hydration;
}

/** Takes effect at once and stays, even when the promise tells of a failed write. Other values are ignored. */
export function setNativeTheme(preference: unknown): Promise<void> {
  if (!isNativeTheme(preference)) return Promise.resolve();
  const written = onWriteChain(() => device.storage.setItem(STORAGE_KEY, preference));
  store.setState({ preference });
  return written;
}
