/** How closely the phone must match the web app. Where the job itself differs by platform, the entry says why. */
export type Parity =
  | { readonly parityMode: 'one-to-one' | 'mobile-adapted'; readonly platformReason?: never }
  | { readonly parityMode: 'platform-specific'; readonly platformReason: string };

export type ParitySurface = Parity & {
  readonly id: string;
  readonly label: string;
  /** A segment that begins with a colon is a parameter. */
  readonly webRoutes: readonly string[];
  /** "WebShell" is for a surface that runs inside the web shell. */
  readonly mobileScreens: readonly string[];
  readonly requiredStates: readonly string[];
};

export type SettingsVisibility =
  | 'admin'
  | 'aiManager'
  | 'always'
  | 'brivelSchemaApprover'
  | 'brivelTenantManager'
  | 'cannabis'
  | 'cannabisAdmin'
  | 'dashboardAdmin'
  | 'deliveryManager'
  | 'nonCannabis'
  | 'paymentAdmin'
  | 'restaurantStoreConfig'
  | 'storeConfig';

export type SettingsParityItem = Parity & {
  readonly id: string;
  readonly iconText: string;
  readonly label: string;
  readonly webPath: string;
  readonly mobileRoute: string;
  readonly visibility: SettingsVisibility;
};
