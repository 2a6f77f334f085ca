import { device, getDeviceInfoSnapshot } from '@brivel/device';
import { buildSettings } from './build-settings';
import { asRecord } from './values';

const nativeMember = (name: string): unknown => asRecord(device.nativeModule('BrivelBuildConfig'))[name];

function flag(name: string, fallback: boolean): boolean {
  const value = nativeMember(name);
  return typeof value === 'boolean' ? value : fallback;
}

function text(name: string, fallback: string): string {
  const value = nativeMember(name);
  return typeof value === 'string' ? value.trim() : fallback;
}

/** What this flavour of the app may offer. The native build has the last word; the build settings fill its gaps. */
export const mobileBuildConfig = Object.freeze({
  get distribution(): string {
    return text('distribution', buildSettings.DISTRIBUTION);
  },
  get googleSignInEnabled(): boolean {
    return flag('googleSignInEnabled', buildSettings.GOOGLE_SIGN_IN_ENABLED);
  },
  get passkeysEnabled(): boolean {
    return flag('passkeysEnabled', buildSettings.PASSKEYS_ENABLED);
  },
  get overlayPermissionEnabled(): boolean {
    return flag('overlayPermissionEnabled', buildSettings.OVERLAY_PERMISSION_ENABLED);
  },
  get googlePayEnabled(): boolean {
    return flag('googlePayEnabled', buildSettings.GOOGLE_PAY_ENABLED);
  },
  get tapToPayEnabled(): boolean {
    return flag('tapToPayEnabled', buildSettings.TAP_TO_PAY_ENABLED);
  },
  get accountDeletionUrl(): string {
    return text('accountDeletionUrl', buildSettings.ACCOUNT_DELETION_URL);
  },
  get supportContactEmail(): string {
    return text('supportContactEmail', buildSettings.SUPPORT_CONTACT_EMAIL);
  },
});

/** Whether this app runs on a smart reader, known by its build or by the device's own facts. */
export const runsOnSmartReader = async (): Promise<boolean> =>
  buildSettings.APPS_ON_DEVICES || (await getDeviceInfoSnapshot())?.isStripeReader === true;

export function supportsTapToPay(deviceSupportsIt: boolean): boolean {
  return mobileBuildConfig.tapToPayEnabled && deviceSupportsIt;
}
