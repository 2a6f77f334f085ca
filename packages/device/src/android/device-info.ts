import { nativeApplicationVersion, nativeBuildVersion } from 'expo-application';
import { DeviceType, deviceType } from 'expo-device';
import {
  AuthenticationType,
  hasHardwareAsync,
  isEnrolledAsync,
  supportedAuthenticationTypesAsync,
} from 'expo-local-authentication';
import { Linking } from 'react-native';
import type { DeviceInfoSnapshot } from '../device-info.types';
import type { DeviceInfo } from '../device.types';
import { consoleLog } from '../log';
import { classifyDevice, installerSourceOf, toNetworkInterface } from './device-facts';
import { infoModule } from './hardware/modules';

/** The library tells neither Android's status code nor which kind of biometrics is enrolled. */
async function readBiometrics(): Promise<DeviceInfoSnapshot> {
  const [hasHardware, isEnrolled, kinds] = await Promise.all([
    hasHardwareAsync(),
    isEnrolledAsync(),
    supportedAuthenticationTypesAsync(),
  ]);
  const hasFingerprintHardware = kinds.includes(AuthenticationType.FINGERPRINT);
  const lack = hasHardware ? 'BIOMETRIC_ERROR_NONE_ENROLLED' : 'BIOMETRIC_ERROR_NO_HARDWARE';
  return {
    hasFingerprintHardware,
    isFingerprintReady: hasFingerprintHardware && isEnrolled,
    hasFaceHardware: kinds.includes(AuthenticationType.FACIAL_RECOGNITION),
    biometricStatus: isEnrolled ? 'BIOMETRIC_SUCCESS' : lack,
  };
}

/** One fact that can't be read must not hide the others: whether this is a card reader is asked only once. */
function leaveOut(error: unknown): DeviceInfoSnapshot {
  consoleLog.warn('Some device information could not be read.', error);
  return {};
}

export const createDeviceInfo = (distribution: string): DeviceInfo => ({
  async snapshot() {
    const [biometrics, installer, network] = await Promise.all([
      readBiometrics().catch(leaveOut),
      infoModule.installerPackage().then((name) => ({ installerSource: installerSourceOf(name) }), leaveOut),
      infoModule.interfaces().then((ports) => ({ interfaces: ports.map(toNetworkInterface) }), leaveOut),
    ]);
    return {
      ...classifyDevice(infoModule.build(), deviceType !== DeviceType.PHONE),
      appVersionName: nativeApplicationVersion ?? undefined,
      appVersionCode: Number(nativeBuildVersion) || undefined,
      distribution,
      ...biometrics,
      ...installer,
      ...network,
    };
  },
  openStripeDeviceSettings: () => Linking.openURL('stripe://settings/').then(() => true),
  waitForWebViewVisualState: (viewTag) => infoModule.waitForWebViewVisualState(viewTag),
});
