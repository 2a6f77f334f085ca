import { device, type Stop } from '@brivel/device';

export const isAppInForeground = (): boolean => device.appState.current() === 'active';

/** The listener is called each time the app comes back to the front. */
export function subscribeToForeground(listener: () => void): Stop {
  return device.appState.subscribe((status) => {
    if (status === 'active') listener();
  });
}

/** Once a period while the app is in front, and whenever it comes back there. A run at once is the caller's to make. */
export function repeatInForeground(periodMs: number, work: () => void): Stop {
  const timer = setInterval(() => {
    if (isAppInForeground()) work();
  }, periodMs);
  const stopWatching = subscribeToForeground(work);
  return () => {
    clearInterval(timer);
    stopWatching();
  };
}
