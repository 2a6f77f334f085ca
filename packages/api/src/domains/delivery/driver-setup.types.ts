export interface DeliveryPaymentOptions {
  /** The store that the reply describes: compare it with the one asked for. */
  readonly storeId: number;
  readonly cashOnDeliveryEnabled: boolean;
}

/** A service area. Its drivers' user ids come as a list or, without one, as JSON text. */
export interface DriverSetupZone {
  readonly id?: number | null;
  readonly name?: string | null;
  readonly enabled?: boolean;
  readonly driverIds?: readonly number[] | null;
  readonly driverIdsJson?: string | null;
}

export interface DriverSetupSnapshot {
  readonly drivers: readonly { readonly userId: number; readonly displayName?: string | null }[];
  readonly vehicles: readonly { readonly id: number; readonly active: boolean; readonly label?: string | null }[];
  readonly zones: readonly DriverSetupZone[];
  readonly settings: { readonly enabled: boolean; readonly liveLocationEnabled: boolean };
  readonly storeLatitude: number | null;
  readonly storeLongitude: number | null;
  readonly dispatchEnabled: boolean;
  readonly cannabisStore: boolean;
  /** The regulator's integration and approval for cannabis delivery are in place. */
  readonly cannabisReady: boolean;
  readonly storeName: string;
  /** The workspace that a driver signs in to. */
  readonly workspace: string;
}

export interface DriverSetupCheck {
  readonly key: 'account' | 'settings' | 'coordinates' | 'vehicle' | 'zone' | 'availability' | 'compliance';
  readonly label: string;
  readonly ready: boolean;
  readonly detail: string;
}

export interface DriverAccountForm {
  readonly storeId?: number | null;
  /** Names one setup operation, so that sending it twice creates one driver. */
  readonly operationId?: string | null;
  readonly firstName?: string | null;
  readonly lastName?: string | null;
  readonly email?: string | null;
  readonly mobileNumber?: string | null;
  readonly pin?: string | null;
}

export interface NewDriverAccount {
  readonly storeId: number;
  readonly operationId: string;
  readonly firstName: string;
  readonly lastName: string;
  readonly email?: string;
  readonly mobileNumber?: string;
  readonly pin?: string;
}

export interface DriverAccount {
  readonly email?: string | null;
  /** Normally "1" and ten digits. */
  readonly mobileNumber?: string | null;
  readonly hasPin?: boolean;
}
