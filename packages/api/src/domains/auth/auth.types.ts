export interface SignInRequest {
  readonly method: 'password' | 'otp' | 'pin';
  /** The e-mail address or user name. */
  readonly email?: string | null;
  readonly password?: string | null;
  readonly otp?: string | null;
  readonly pin?: string | null;
  /** Needed for every sign-in but the local demo's. */
  readonly tenant?: string | null;
  readonly remember?: boolean;
  readonly device?: object;
}

/** The reply to a sign-in. The bearer token stands under `token` or, without that, under `jwttoken`. */
export interface SessionRecord {
  readonly token?: string | null;
  readonly jwttoken?: string | null;
  readonly userRole?: string | null;
  readonly username?: string | null;
  readonly roles?: readonly string[] | null;
  readonly [member: string]: unknown;
}

export interface RefreshSessionRequest {
  readonly refreshToken: string;
  readonly device?: object;
  readonly tenant?: string | null;
}

/** Sent as it is; its tenant also names the tenant of the request. */
export interface PasskeyRequest {
  readonly tenant?: string | null;
  readonly [member: string]: unknown;
}

export interface PasskeyChallenge {
  /** What to ask of the platform's passkey facility. */
  readonly options?: unknown;
  readonly challengeId: string;
  readonly expiresAt?: number | string | null;
}

export interface PasskeyRegistration {
  readonly credentialId?: string | null;
  readonly [member: string]: unknown;
}

export interface TenantSignupRequest {
  readonly email: string;
  readonly mobileNumber: string;
  readonly restaurantName: string;
  readonly countryName: string;
  readonly businessType: string;
  readonly domainName?: string | null;
  readonly referralCode?: string | null;
}

export interface TenantSignupVerification {
  readonly email: string;
  readonly otp: string;
  readonly password: string;
}

export type TenantSignupStatus = 'PENDING_APPROVAL' | 'APPROVED' | 'PROVISIONING' | 'READY' | 'FAILED' | 'REJECTED';

export interface TenantSignupReceipt {
  readonly status: TenantSignupStatus;
  /** The key for later status reads. */
  readonly statusToken?: string | null;
  /** The workspace's tenant slug, once it is ready. */
  readonly domainName?: string | null;
}
