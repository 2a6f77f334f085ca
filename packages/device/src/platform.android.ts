import './android/polyfills';
import { applicationId } from 'expo-application';
import Constants from 'expo-constants';
import { getRandomBytes, randomUUID } from 'expo-crypto';
import { Platform } from 'react-native';
import { cardReader, keyedCard } from './android/cards';
import { clearCookies } from './android/cookies';
import { sqlite, storage } from './android/databases';
import { createDeviceInfo } from './android/device-info';
import { dialogs } from './android/dialogs';
import { documents } from './android/documents';
import { androidFetch } from './android/fetch';
import { readFile } from './android/files';
import { googleSignIn } from './android/google-sign-in';
import { customerScreen } from './android/hardware/customer-screen';
import { infoModule, keyModule, printerModule, tcpModule } from './android/hardware/modules';
import { createAttachedPrinters } from './android/hardware/printers';
import { createScanners } from './android/hardware/scanners';
import { createAndroidTcp } from './android/hardware/tcp';
import { nativeModule } from './android/native-modules';
import { overlayPermission } from './android/overlay-permission';
import { passkeys } from './android/passkeys';
import { permissions } from './android/permissions';
import { secrets } from './android/secrets';
import { starPrinters } from './android/star-printers';
import { system } from './android/system';
import { systemClock, systemTimeZone } from './clock';
import type { BuildConfig, Device } from './device.types';
import { USB_CHANGE_EVENT } from './event-names';
import { gateHardware } from './hardware-gate';
import { createHttp } from './http';
import { consoleLog } from './log';
import { readBuildConstants } from './native-facts';

const buildConfig: BuildConfig = {
  PLACES_APP_ID: applicationId ?? undefined,
  ...readBuildConstants(Constants.expoConfig?.extra?.buildSettings),
};

const printers = createAttachedPrinters(printerModule, () => infoModule.build());
printerModule.addListener('onUsbChange', (change) => system.events.emit(USB_CHANGE_EVENT, change));

export const device: Device = {
  ...system,
  storage,
  secrets,
  sqlite,
  ...gateHardware({ tcp: createAndroidTcp(tcpModule), printers, starPrinters, cardReader, keyedCard }),
  ...createScanners(keyModule, system.events, consoleLog),
  http: createHttp(androidFetch, clearCookies),
  documents,
  secondScreen: customerScreen.secondScreen,
  googleSignIn,
  overlayPermission,
  permissions,
  dialogs,
  clock: systemClock,
  deviceInfo: createDeviceInfo(buildConfig.DISTRIBUTION?.trim() || 'standard'),
  buildConfig,
  log: consoleLog,
  randomUUID,
  randomBytes: getRandomBytes,
  readFile,
  timeZone: systemTimeZone,
  osVersion: () => infoModule.build().release,
  osApiLevel: () => String(Platform.Version),
  loadPasskeys: () => passkeys,
  nativeModule,
};
