import './android/polyfills';
import Constants from 'expo-constants';
import { getRandomBytes, randomUUID } from 'expo-crypto';
import { Platform } from 'react-native';
import { sqlite, storage } from './android/databases';
import { clearCookies } from './android/cookies';
import { dialogs } from './android/dialogs';
import { androidFetch } from './android/fetch';
import { readFile } from './android/files';
import { deviceInfoOperations, documents } from './android/module-operations';
import { nativeModule, nativeOperation } from './android/native-modules';
import { loadPasskeys } from './android/passkeys';
import { permissions } from './android/permissions';
import { secrets } from './android/secrets';
import { system } from './android/system';
import { tcp } from './android/tcp';
import { noCardReader, noKeyedCard } from './cards/no-cards';
import { systemClock, systemTimeZone } from './clock';
import type { Device } from './device.types';
import { gateHardware } from './hardware-gate';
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
  ...gateHardware({ tcp, printers: null, starPrinters: null, cardReader: noCardReader, keyedCard: noKeyedCard }),
  http: createHttp(androidFetch, clearCookies),
  documents,
  secondScreen: null,
  licenseScanner: null,
  permissions,
  dialogs,
  clock: systemClock,
  deviceInfo: {
    ...deviceInfoOperations,
    snapshot: async () => readDeviceInfo(await nativeOperation('BrivelDeviceInfo', 'getDeviceInfo')?.()),
  },
  buildConfig: {
    ...readBuildConstants(Constants.expoConfig?.extra?.buildSettings),
    ...readBuildConstants(constantsOf(nativeModule('BrivelBuildConfig'))),
  },
  log: consoleLog,
  randomUUID,
  randomBytes: getRandomBytes,
  readFile,
  timeZone: systemTimeZone,
  osVersion: () => String(Platform.Version),
  loadPasskeys,
  nativeModule,
};
