import type { Fetch } from '@brivel/device';

let localDemoFetch: Fetch | null = null;

/** The app's entry hands in the on-device demo's answers before the first request. Null takes them away again. */
export function registerLocalDemoFetch(answer: Fetch | null): void {
  localDemoFetch = answer;
}

/** A demo without answers fails: its requests must never fall through to the real service. */
export const askLocalDemo: Fetch = async (address, init) => {
  if (!localDemoFetch) throw new Error('The local demo is not available in this app build.');
  return localDemoFetch(address, init);
};
