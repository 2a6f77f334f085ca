import { connectivityStore } from '@brivel/core';

/** Enough for a reply that the client has kept. One that it hasn't fails only after seven seconds of retries. */
const OFFLINE_PATIENCE_MS = 150;

/** For a read that has a substitute: while the service is known to be out of reach, it fails almost at once. */
export function withOfflinePatience<Value>(read: Promise<Value>): Promise<Value> {
  if (connectivityStore.isConnected()) return read;
  const end = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('The service is out of reach.')), OFFLINE_PATIENCE_MS),
  );
  return Promise.race([read, end]);
}

export function orAbsent<Value>(read: Promise<Value>): Promise<Value | undefined> {
  return withOfflinePatience(read).catch(() => undefined);
}
