import './android/polyfills';
import Constants from 'expo-constants';
import { randomUUID } from 'expo-crypto';
import { Platform } from 'react-native';
import { sqlite, storage } from './android/databases';
import { dialogs } from './android/dialogs';
import { androidFetch } from './android/fetch';
import { nativeModule, nativeOperation } from './android/native-modules';
import { loadPasskeys } from './android/passkeys';
import { permissions } from './android/permissions';
import { secrets } from './android/secrets';
import { system } from './android/system';
import { tcp } from './android/tcp';
import { systemClock, systemTimeZone } from './clock';
import type { Device } from './device.types';
import { createHttp } from './http';
import { consoleLog } from './log';
import { readBuildConstants, readDeviceInfo } from './native-facts';
import { isRecord } from './unknown';

/** A plain React Native module keeps its constants behind a call; an Expo module has them as members. */
function constantsOf(module: unknown): unknown {
  return isRecord(module) && typeof module.getConstants === 'function' ? module.getConstants() : module;
}

export const device: Device = {
  ...system,
  storage,
  secrets,
  sqlite,
  tcp,
  http: createHttp(androidFetch),
  permissions,
  dialogs,
  clock: systemClock,
  deviceInfo: {
    snapshot: async () => readDeviceInfo(await nativeOperation('BrivelDeviceInfo', 'getDeviceInfo')?.()),
  },
  buildConfig: {
    ...readBuildConstants(Constants.expoConfig?.extra?.buildSettings),
    ...readBuildConstants(constantsOf(nativeModule('BrivelBuildConfig'))),
  },
  log: consoleLog,
  randomUUID,
  timeZone: systemTimeZone,
  osVersion: () => String(Platform.Version),
  loadPasskeys,
  nativeModule,
};
