import type { PermissionName, Permissions } from '../device.types';

// The app has no Bluetooth in a browser, so there is nothing to grant.
const BROWSER_NAMES: Partial<Record<PermissionName, 'camera' | 'geolocation'>> = {
  camera: 'camera',
  location: 'geolocation',
};

async function stateOf(permission: PermissionName): Promise<PermissionState> {
  const name = BROWSER_NAMES[permission];
  if (!name) return 'denied';
  // Some browsers won't tell about the camera until it has been asked for.
  return navigator.permissions.query({ name }).then(
    ({ state }) => state,
    () => 'prompt',
  );
}

/** A browser asks the person only when the thing is used. */
function tryToUse(permission: PermissionName): Promise<boolean> {
  if (permission === 'camera') {
    return navigator.mediaDevices.getUserMedia({ video: true }).then(
      (stream) => {
        for (const track of stream.getTracks()) track.stop();
        return true;
      },
      () => false,
    );
  }
  return new Promise((resolve) =>
    navigator.geolocation.getCurrentPosition(
      () => resolve(true),
      (error) => resolve(error.code !== error.PERMISSION_DENIED),
      { timeout: 0 },
    ),
  );
}

export const permissions: Permissions = {
  check: async (name) => (await stateOf(name)) === 'granted',
  async request(name) {
    const state = await stateOf(name);
    if (state === 'denied') return 'never_ask_again';
    return state === 'granted' || (await tryToUse(name)) ? 'granted' : 'denied';
  },
};
