import { device } from '@brivel/device';

/** A marker in the key-value storage records that a one-time step has been done. */
export const isMarked = async (key: string): Promise<boolean> => (await device.storage.getItem(key)) === 'true';

export const setMarker = (key: string): Promise<void> => device.storage.setItem(key, 'true');
