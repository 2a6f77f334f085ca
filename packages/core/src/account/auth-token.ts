import { device, type Secrets } from '@brivel/device';

const UNAVAILABLE = 'Secure credential storage is unavailable. Sign in again.';

function secureStore(): Secrets {
  const { secrets } = device;
  if (!secrets) throw new Error(UNAVAILABLE);
  return secrets;
}

/**
 * Fails without a secure store, and with one that can't be read: the token is still in it. One that an earlier version
 * left in plain storage is moved there.
 */
export async function readAuthToken(key: string): Promise<string | null> {
  const secrets = secureStore();
  const token = await secrets.getItem(key);
  if (token) return token;

  const plainToken = await device.storage.getItem(key);
  if (!plainToken) return null;
  // If the move fails the token serves this run only: a new sign-in is better than a token left in the clear.
  await secrets.setItem(key, plainToken).catch(() => undefined);
  await device.storage.removeItem(key);
  return plainToken;
}

export async function writeAuthToken(key: string, token: string): Promise<void> {
  const secrets = secureStore();
  try {
    await secrets.setItem(key, token);
    await device.storage.removeItem(key);
  } catch (cause) {
    // The previous account's token must not come back at the next start. The user hears of the failure either way.
    await secrets.removeItem(key).catch(() => undefined);
    throw new Error(UNAVAILABLE, { cause });
  }
}

export async function clearAuthToken(key: string): Promise<void> {
  const { secrets } = device;
  try {
    await secrets?.removeItem(key).catch(() => secrets.setItem(key, ''));
  } catch (cause) {
    throw new Error('Could not clear secure credential storage.', { cause });
  }
  await device.storage.removeItem(key);
}
