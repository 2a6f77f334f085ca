export { bearerTokenOf } from './bearer-token';
export {
  type AccessStatusResult,
  type CompletionFlags,
  type LegalGate,
  onboardingRepository,
} from './onboarding-repository';
export { type SessionIdentity, sessionRepository, type StoredSession } from './session-repository';
export { staffName, staffRole } from './staff-identity';
export { getJwtExp, isTokenExpired, redactTokenForLog, shouldRefreshToken } from './token-expiry';
