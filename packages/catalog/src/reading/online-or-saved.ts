import { connectivityStore } from '@brivel/core';
import type { Stop } from '@brivel/device';

function connectionLoss(): { readonly happened: Promise<null>; readonly stopWatching: Stop } {
  let stopWatching: Stop = () => undefined;
  const happened = new Promise<null>((resolve) => {
    stopWatching = connectivityStore.subscribe(() => {
      if (!connectivityStore.isConnected()) resolve(null);
    });
  });
  return { happened, stopWatching };
}

/** Asks the service while there is a connection. When that goes meanwhile, the device's copy answers at once. */
export async function onlineOrSaved<Result>(
  online: () => Promise<Result>,
  saved: () => Promise<Result>,
): Promise<Result> {
  if (!connectivityStore.isConnected()) return saved();
  const loss = connectionLoss();
  try {
    const reply = await Promise.race([online().then((result) => ({ result })), loss.happened]);
    if (reply) return reply.result;
  } catch (error) {
    if (connectivityStore.isConnected()) throw error;
  } finally {
    loss.stopWatching();
  }
  return saved();
}
