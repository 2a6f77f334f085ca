import { nativeOperation } from './native-modules';

/** Expo's fetch, React Native's requests and the web view all keep their cookies in Android's one cookie manager. */
export const clearCookies = (): Promise<void> =>
  new Promise((resolve, reject) => {
    const clear = nativeOperation('Networking', 'clearCookies');
    if (!clear) throw new Error('The cookies could not be cleared.');
    clear(() => resolve()).catch(reject);
  });
