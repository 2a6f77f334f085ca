/**
 * Declares what passes between the cashier session and the screens: the typed contents of a
 * sign-in, a read-only view and the actions that change it. Control runs one way round, from an
 * action to the state and from there to a new view, since the properties are all readonly.
 * `WorkspaceSession` bundles view and actions, and repeats some flags for callers that need no
 * more. Actions that return a promise can be awaited, while those for plain edits return nothing.
 */
export type WorkspaceSessionStatus = 'hydrating' | 'loading' | 'ready' | 'missing_token' | 'error';
export type WorkspaceSignInMethod = 'password' | 'pin' | 'otp';

/** Holds what was typed: never log or store it. */
export interface WorkspaceLoginFlow {
  readonly phase: 'email' | 'credentials';
  readonly email: string;
  readonly countryName: string;
  /**
   * The three methods are also the names of the credential fields below.
   * `onWorkspaceCredentialFieldChange` relies on that by taking a method as its field, so rename
   * them together.
   */
  readonly method: WorkspaceSignInMethod;
  readonly password: string;
  readonly pin: string;
  readonly otp: string;
  readonly busy: boolean;
  /**
   * `sessionView` overwrites this with the session's own value when it copies the flow.
   */
  readonly biometricAvailable: boolean;
}

/**
 * One row of a picker. `meta` is secondary text and may be empty; station and drawer labels fall
 * back to the id, as in "Drawer 5".
 */
export interface SessionOption {
  readonly id: number;
  readonly label: string;
  readonly meta: string;
}

export interface WorkspaceSessionView {
  readonly status: WorkspaceSessionStatus;
  readonly tenantValue: string;
  readonly tokenValue: string;
  readonly tokenConfigured: boolean;
  /** Null once a token is configured. */
  readonly workspaceLoginFlow: WorkspaceLoginFlow | null;
  /**
   * Empty rather than null when neither the profile nor the caller's fallback has a name.
   */
  readonly profileName: string;
  readonly profileRole: string;
  readonly storeId: number | null;
  readonly selectedCashierId: number | null;
  readonly selectedStationId: number | null;
  readonly selectedDrawerId: number | null;
  /**
   * 'FIXED' also covers no selection and a selected id that isn't listed, so it doesn't prove that
   * a station is chosen.
   */
  readonly selectedStationType: 'MOBILE' | 'FIXED';
  readonly cashiers: readonly SessionOption[];
  readonly stations: readonly SessionOption[];
  readonly drawers: readonly SessionOption[];
  /**
   * `sessionView` sets this to true whatever the state is.
   */
  readonly isMobileDevice: boolean;
  readonly personalDeviceEligible: boolean;
  readonly isPersonalDevice: boolean;
  /**
   * The label keeps the device code behind the station's name, so that two readers at one station
   * can be told apart.
   */
  readonly personalDeviceReaders: readonly { readonly deviceCode: string; readonly label: string }[];
  readonly selectedReaderDeviceCode: string | null;
  readonly biometricAvailable: boolean;
  readonly message: string | null;
  readonly error: string | null;
}

export interface LoginFlowActions {
  readonly onTenantChange: (text: string) => void;
  readonly onTokenChange: (text: string) => void;
  readonly onSaveToken: () => Promise<void>;
  readonly onWorkspaceLoginEmailChange: (email: string) => void;
  readonly onWorkspaceResolveTenant: () => Promise<void>;
  readonly onWorkspaceBackToEmailStep: () => Promise<void>;
  readonly onWorkspaceSignInMethodChange: (method: WorkspaceSignInMethod) => void;
  readonly onWorkspaceCredentialFieldChange: (field: WorkspaceSignInMethod, value: string) => void;
  readonly onWorkspaceGenerateOtp: () => Promise<void>;
  readonly onWorkspaceSignInSubmit: () => Promise<void>;
  readonly onWorkspaceBiometricSignIn: () => Promise<void>;
}

/** None rejects: each reports in the session's own message and error. */
export interface CashierSessionActions extends LoginFlowActions {
  readonly onClearSession: () => Promise<void>;
  readonly onCashierContextSelect: (id: number) => Promise<void>;
  readonly onStationSelectContext: (id: number) => Promise<void>;
  readonly onDrawerSelectContext: (id: number) => Promise<void>;
  readonly onRegisterPersonalDevice: () => Promise<void>;
  /** Null stands for Tap to Pay or no reader. */
  readonly onSelectPersonalDeviceReader: (deviceCode: string | null) => void;
  readonly onEnableBiometricSignIn: () => Promise<void>;
}

export interface WorkspaceSession {
  readonly workspaceView: WorkspaceSessionView;
  readonly actions: CashierSessionActions;
  /** The stored session has been restored, or that has failed. */
  readonly hydrated: boolean;
  readonly tokenConfigured: boolean;
  readonly isPersonalDevice: boolean;
}
