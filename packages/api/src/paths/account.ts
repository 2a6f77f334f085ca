/*
 * Builds the service's relative paths for accounts, staff and legal policies. Fixed paths are
 * plain strings, and those that need values are functions that return the finished string. No
 * entry carries an HTTP method, so the caller picks it. Free text goes through encoded, and
 * optional parameters go through andParameter or withQuery, which leave out null.
 */
import { andParameter, encoded, path, withQuery, type Id, type Moment } from './escape';

export const ACCOUNT_PATHS = {
  // Sign-in and sessions
  AUTH_AUTHENTICATE: 'authenticate',
  AUTH_REFRESH: 'auth/refresh',
  AUTH_LOGOUT: 'auth/logout',
  AUTH_LOGOUT_ALL: 'auth/logout-all',
  AUTH_GOOGLE: 'auth/google',
  // The username is one segment of the path, so a slash in it has to become %2F.
  AUTH_GENERATE_OTP: (username: string) => path`user/generateOTP/username/${encoded(username)}`,
  // The username is a segment and the country a parameter. 'Trinidad & Tobago' is sent as
  // 'Trinidad%20%26%20Tobago'.
  AUTH_TENANT_RESOLVE: (username: string, countryName: string) =>
    path`tenant/username/${encoded(username)}?countryName=${encoded(countryName)}`,
  AUTH_TENANT_START_OTP: 'tenant/signup/otp',
  AUTH_TENANT_RESEND_OTP: 'tenant/signup/otp/resend',
  AUTH_TENANT_VERIFY_OTP: 'tenant/verifyOTP',

  // Passkeys
  BIOMETRIC_REGISTRATION_OPTIONS: 'biometric/registration/options',
  BIOMETRIC_REGISTRATION_VERIFY: 'biometric/registration/verify',
  BIOMETRIC_AUTHENTICATION_OPTIONS: 'biometric/authentication/options',
  BIOMETRIC_AUTHENTICATION_VERIFY: 'biometric/authentication/verify',
  BIOMETRIC_PIN_REPLACEMENT_OPTIONS: 'biometric/pin-replacement/options',
  BIOMETRIC_PIN_REPLACEMENT_VERIFY: 'biometric/pin-replacement/verify',
  BIOMETRIC_CREDENTIALS: 'biometric/credentials',
  // Encoded as one URI component, so a credential id that holds '/', '=' or '&' still fills
  // exactly one segment.
  BIOMETRIC_CREDENTIAL_REVOKE: (credentialId: Id) => path`biometric/credentials/${encoded(credentialId)}/revoke`,
  BIOMETRIC_CREDENTIAL_DELETE: (credentialId: Id) => path`biometric/credentials/${encoded(credentialId)}`,
  BIOMETRIC_LOST_DEVICE_REVOKE_ALL: 'biometric/lost-device/revoke-all',

  // Users, cashiers and employees
  USER_PROFILE: 'user/profile',
  // The store is a parameter here. USER_CASHIER_DELETE puts an id after the same base as a
  // segment, and there it is a cashier's.
  USER_CASHIERS: (storeId: Id) => path`user/cashier?storeId=${storeId}`,
  USER_EMPLOYEES: (storeId: Id) => path`user/employee?storeId=${storeId}`,
  USER_DELIVERY_BOYS: (storeId: Id) => path`user/delivery-boy?storeId=${storeId}`,
  // Takes the user's id alone. The PIN is no argument, which keeps it out of the address.
  USER_VERIFY_PIN: (userId: Id) => path`user/${userId}/verify-pin`,
  USER_SETUP_PIN: (userId: Id) => path`user/${userId}/setup-pin`,
  USER_CASHIER_CREATE: 'user/create/cashier',
  USER_CASHIER_UPDATE: 'user/update/cashier',
  USER_CASHIER_DELETE: (cashierId: Id) => path`user/cashier/${cashierId}`,
  USER_CASHIER_MERGE: 'user/cashier/merge',
  USER_EMPLOYEE_CREATE: 'user/create/employee',
  USER_EMPLOYEE_UPDATE: 'user/update/employee',
  USER_EMPLOYEE_DELETE: (employeeId: Id) => path`user/employee/${employeeId}`,

  // Workforce
  WORKFORCE_EMPLOYEES: (storeId: Id) => path`workforce/employees?storeId=${storeId}`,
  // Both ids have the same type, so swapping them would compile: the store comes first.
  WORKFORCE_TIME_CLOCK_STATUS: (storeId: Id, userId: Id) =>
    path`workforce/time-clock/status?storeId=${storeId}&userId=${userId}`,
  WORKFORCE_CLOCK_IN: 'workforce/time-clock/clock-in',
  WORKFORCE_CLOCK_OUT: 'workforce/time-clock/clock-out',
  WORKFORCE_BREAK_START: 'workforce/time-clock/breaks/start',
  WORKFORCE_BREAK_END: 'workforce/time-clock/breaks/end',
  // andParameter adds its part with '&', so it relies on the '?' that storeId has already opened.
  // A null employee adds nothing, while an id of 0 is kept.
  WORKFORCE_ATTENDANCE: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null) =>
    path`workforce/attendance/live?storeId=${storeId}&from=${from}&to=${to}` + andParameter('employeeId', employeeId),
  WORKFORCE_TIMESHEETS: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null) =>
    path`workforce/timesheets?storeId=${storeId}&from=${from}&to=${to}` + andParameter('employeeId', employeeId),
  // Takes the same arguments as WORKFORCE_TIMESHEETS, as the PDF path does, so one set of filters
  // serves the list and both exports. A new filter belongs in all three.
  WORKFORCE_TIMESHEETS_CSV: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null) =>
    path`workforce/timesheets/export.csv?storeId=${storeId}&from=${from}&to=${to}` +
    andParameter('employeeId', employeeId),
  WORKFORCE_TIMESHEETS_PDF: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null) =>
    path`workforce/timesheets/export.pdf?storeId=${storeId}&from=${from}&to=${to}` +
    andParameter('employeeId', employeeId),
  WORKFORCE_TIMESHEETS_EMAIL: 'workforce/timesheets/export/email',
  // Narrowed by store and employee but not by time. The bare path without a query is
  // WORKFORCE_CORRECTION_CREATE.
  WORKFORCE_CORRECTIONS: (storeId: Id, employeeId?: Id | null) =>
    path`workforce/corrections?storeId=${storeId}` + andParameter('employeeId', employeeId),
  WORKFORCE_CORRECTION_CREATE: 'workforce/corrections',
  WORKFORCE_CORRECTION_APPROVE: (correctionId: Id) => path`workforce/corrections/${correctionId}/approve`,
  WORKFORCE_CORRECTION_REJECT: (correctionId: Id) => path`workforce/corrections/${correctionId}/reject`,

  // Account, tenant status, card-processing approval and operator tools
  ACCOUNT_SETTINGS: 'account-settings',
  // The store is the only parameter and may be absent, so withQuery decides whether there is a '?'
  // at all. andParameter would have nothing to follow.
  TENANT_ACCESS_STATUS: (storeId?: Id | null) => withQuery('tenant-access/status', { storeId }),
  STRIPE_APPROVAL_REQUEST: 'account-settings/stripe-approval-request',
  STRIPE_APPROVAL_STATUS: (tenantSlug: string) => path`stripe-approval-status/${encoded(tenantSlug)}`,
  BUGS: 'dev/bugs',
  BUGS_OPEN: 'dev/bugs/open',
  BUGS_SUMMARY: 'dev/bugs/summary',
  BUGS_LOG: 'dev/bugs/log',
  // The id stands where 'open', 'summary' and 'log' stand in the fixed paths above, so an id
  // spelled like one of them would give that path.
  BUG_BY_ID: (bugId: Id) => path`dev/bugs/${bugId}`,
  ACTIVE_FEATURES: 'dev/active-features',
  ACTIVE_FEATURES_ALL: 'dev/active-features/all',

  // Legal policies
  LEGAL_POLICY_ACTIVE: (locale = 'en-US') => path`legal/policies/active?locale=${encoded(locale)}`,
  // An empty string becomes null and is left out like a missing value: ('', 'CA') gives
  // 'legal/policies/versions?locale=en-US&state=CA'. As locale comes last, a caller who sets it
  // must also pass the first two, with null where there is no filter.
  LEGAL_POLICY_VERSIONS: (businessType?: string | null, state?: string | null, locale = 'en-US') =>
    withQuery('legal/policies/versions', { locale, businessType: businessType || null, state: state || null }),
  // Keep the arguments in step with LEGAL_POLICY_VERSIONS, which has the same filters in the same
  // order.
  LEGAL_POLICY_DISCLOSURES: (businessType?: string | null, state?: string | null, locale = 'en-US') =>
    withQuery('legal/policies/disclosures', { locale, businessType: businessType || null, state: state || null }),
  LEGAL_POLICY_ACCEPTANCE_STATUS: (locale = 'en-US') =>
    path`legal/policies/acceptance-status?locale=${encoded(locale)}`,
  LEGAL_POLICY_ACCEPT: 'legal/policies/acceptance',
  // Without arguments this is 'legal/admin/acceptances?page=0&size=50'.
  LEGAL_POLICY_ADMIN_ACCEPTANCES: (page = 0, size = 50) => path`legal/admin/acceptances?page=${page}&size=${size}`,
} as const;
