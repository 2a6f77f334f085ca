import { PermissionsAndroid, Platform, type Permission } from 'react-native';
import type { PermissionName, Permissions } from '../device.types';

const ANDROID_NAMES: Record<PermissionName, Permission> = {
  camera: 'android.permission.CAMERA',
  microphone: 'android.permission.RECORD_AUDIO',
  location: 'android.permission.ACCESS_FINE_LOCATION',
  bluetoothScan: 'android.permission.BLUETOOTH_SCAN',
  bluetoothConnect: 'android.permission.BLUETOOTH_CONNECT',
};

/** Before Android 12 Bluetooth is granted at installation, and asking for it is always refused. */
const comesWithInstallation = (name: PermissionName) => name.startsWith('bluetooth') && Number(Platform.Version) < 31;

export const permissions: Permissions = {
  check: async (name) => comesWithInstallation(name) || PermissionsAndroid.check(ANDROID_NAMES[name]),
  async request(name) {
    if (comesWithInstallation(name)) return 'granted';
    const wanted = ANDROID_NAMES[name];
    // From Android 12 on, a request for the precise location alone is ignored.
    const alongside: Permission[] = name === 'location' ? ['android.permission.ACCESS_COARSE_LOCATION'] : [];
    return (await PermissionsAndroid.requestMultiple([wanted, ...alongside]))[wanted];
  },
};
