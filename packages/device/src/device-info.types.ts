/** One of the device's IPv4 network interfaces. */
export interface DeviceNetworkInterface {
  /** "wifi", "cellular", "ethernet" or another kind. */
  readonly type: string;
  readonly name: string;
  readonly ipAddress: string;
  /** This interface carries the active connection. */
  readonly isConnected: boolean;
}

/** What the device tells about itself. Any field may be missing; a missing flag counts as false. */
export interface DeviceInfoSnapshot {
  readonly manufacturer?: string;
  readonly model?: string;
  readonly brand?: string;
  readonly deviceType?: string;
  readonly isStripeReader?: boolean;
  readonly isDevKit?: boolean;
  readonly isPosTerminal?: boolean;
  readonly isTablet?: boolean;
  readonly isPhone?: boolean;
  readonly androidApiLevel?: number;
  readonly appVersionName?: string;
  readonly appVersionCode?: number;
  readonly distribution?: string;
  readonly installerSource?: string;
  readonly hasFingerprintHardware?: boolean | null;
  readonly isFingerprintReady?: boolean | null;
  readonly hasFaceHardware?: boolean | null;
  readonly biometricStatus?: string;
  readonly biometricStatusCode?: number;
  readonly interfaces?: readonly DeviceNetworkInterface[];
}
