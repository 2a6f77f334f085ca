import type { DeviceInfoSnapshot, DeviceNetworkInterface } from '../device-info.types';
import type { AndroidBuild, NativeInterface } from './hardware/modules.types';

/** Makers of registers and payment terminals only, and the register models of other makers. */
const POS_TERMINAL = /sunmi|\bimin\b|\bpax\b|\belo\b|elo touch|verifone|ingenico|bbpos|telpo|landi|\bpos\b/i;
const INTERFACE_TYPES = { wifi: /^wlan/, ethernet: /^eth/, cellular: /^(v4-)?(rmnet|ccmni|seth)/ };

/** What kind of device this is, by the names that it gives itself. */
export function classifyDevice(build: AndroidBuild, isTablet: boolean): DeviceInfoSnapshot {
  const { manufacturer, brand, model } = build;
  const names = [manufacturer, brand, model, build.device, build.product].join(' ');
  const isStripeReader = /stripe/i.test(names) || (/bbpos/i.test(names) && /s7[01]0/i.test(names));
  const isPosTerminal = isStripeReader || POS_TERMINAL.test(names);
  const form = isTablet ? 'tablet' : 'phone';
  return {
    manufacturer,
    brand,
    model,
    androidApiLevel: build.sdkInt,
    deviceType: isPosTerminal ? 'pos-terminal' : form,
    isStripeReader,
    isDevKit: isStripeReader && /dev.?kit|userdebug|test-keys/i.test(`${names} ${build.fingerprint}`),
    isPosTerminal,
    isTablet,
    isPhone: !isTablet && !isPosTerminal,
  };
}

export function installerSourceOf(installerPackage: string | null): string {
  return installerPackage === 'com.android.vending' ? 'google-play' : (installerPackage ?? 'sideload');
}

export function toNetworkInterface(port: NativeInterface): DeviceNetworkInterface {
  return { ...port, type: Object.entries(INTERFACE_TYPES).find(([, name]) => name.test(port.name))?.[0] ?? 'other' };
}
