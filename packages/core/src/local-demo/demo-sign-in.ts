import { buildSettings } from '../build-settings';

const isAddress = (value: unknown, address: string): boolean =>
  typeof value === 'string' && value.trim().toLowerCase() === address;

export function isLocalCannabisDemoEmail(value: unknown): boolean {
  return isAddress(value, buildSettings.LOCAL_CANNABIS_DEMO_EMAIL);
}

export function isLocalDemoEmail(value: unknown): boolean {
  return isAddress(value, buildSettings.LOCAL_DEMO_EMAIL) || isLocalCannabisDemoEmail(value);
}

/** Where the web register starts the demo of this sign-in address. No caller in the app. */
export function localDemoEntryPath(email: unknown): string {
  return isLocalCannabisDemoEmail(email) ? '/demo/local?business=cannabis' : '/demo/local';
}
