import { root } from '../run.mjs';

export const app = `${root}apps/mobile`;
export const ownModule = `${app}/modules/brivel-hardware`;
/** Ignored by git, and outside node_modules, so that the downloads outlast `npm ci`. */
export const workFolder = `${root}.expo/android-check`;
export const expoEnv = { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' };
