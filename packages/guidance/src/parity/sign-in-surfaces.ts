// No caller in the app.
import type { ParitySurface } from './parity.types';

/**
 * Each web route stands in one entry, but a screen may stand in several: 'Login' covers get
 * started, login and forgotten password, so renaming it touches three entries. The two lists of an
 * entry are sets, not pairs; the onboarding gates have six routes for five screens. The read-only
 * authorization runs in the web shell and is the one entry marked 'one-to-one'. As none is
 * 'platform-specific', none may carry a platformReason. Screen names are plain strings, so the
 * type checker does not notice a misspelt one.
 */
export const AUTH_PARITY_SURFACES: readonly ParitySurface[] = [
  {
    id: 'auth-agent-readonly',
    label: 'Read-only assistant authorization',
    webRoutes: ['/agent-connectors/authorize'],
    mobileScreens: ['WebShell'],
    requiredStates: [
      'reuse active owner session',
      'expired session sign-in return',
      'location and read permission consent',
      'denial',
      'account change',
      'uncertain result',
    ],
    parityMode: 'one-to-one',
  },
  {
    id: 'auth-get-started',
    label: 'Landing and get started',
    webRoutes: ['/get-started', '/auth/landing'],
    mobileScreens: ['Login'],
    requiredStates: ['landing', 'tenant lookup', 'Google sign-in entry'],
    parityMode: 'mobile-adapted',
  },
  {
    id: 'auth-login',
    label: 'Password, OTP, PIN login',
    webRoutes: ['/auth/login'],
    mobileScreens: ['Login'],
    requiredStates: ['password', 'OTP request', 'OTP entry', 'PIN entry', 'loading', 'error'],
    parityMode: 'mobile-adapted',
  },
  {
    id: 'auth-forgot-password',
    label: 'Forgot password via OTP',
    webRoutes: ['/auth/forgot-password'],
    mobileScreens: ['ForgotPassword', 'Login'],
    requiredStates: ['workspace/account prefill', 'send reset code', 'code sent', 'return to OTP login'],
    parityMode: 'mobile-adapted',
  },
  {
    id: 'auth-signup',
    label: 'Signup and new business signup',
    webRoutes: ['/auth/signup'],
    mobileScreens: ['Signup', 'NewBusinessSignup'],
    requiredStates: ['existing tenant signup', 'new business workspace signup'],
    parityMode: 'mobile-adapted',
  },
  {
    id: 'auth-onboarding-gates',
    label: 'Post-auth onboarding and gates',
    webRoutes: ['/workspace-setup', '/store-selection', '/onboarding', '/setup-wizard', '/store-launch', '/setup'],
    mobileScreens: ['WorkspaceSetup', 'StoreSelection', 'Onboarding', 'SetupWizard', 'StoreLaunch'],
    requiredStates: ['workspace setup', 'store selection', 'policy acceptance', 'store launch'],
    parityMode: 'mobile-adapted',
  },
];
