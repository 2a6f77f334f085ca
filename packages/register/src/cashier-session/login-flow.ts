/*
 * Signs a register in by a pasted token, password, PIN, OTP or fingerprint. The email step
 * resolves and stores the tenant, then opens the credentials step; whichever way a token is
 * obtained, signInWith changes the account, closes the flow and hands over to onSignedIn. Tenant
 * lookup, OTP requests and sign-ins run through one wrapper, which clears the old error, marks the
 * flow busy and turns a throw into error text. The flow itself lives in the session state and is
 * null while no sign-in is open.
 */
import {
  ApiHttpError,
  authenticateMobileBiometric,
  bearerTokenOf,
  cashierApi,
  readBiometricToken,
  sessionRepository,
  type SessionRecord,
} from '@brivel/api';
import { authStore, getActiveCashierSession } from '@brivel/core';
import { errorMessage, trimmedText } from '@brivel/core/values';
import type { LoginFlowActions, WorkspaceLoginFlow, WorkspaceSignInMethod } from './session.types';
import type { SessionStore } from './session-state';

/** What the sign-in screens own, and the register's own sign-in shares with them. */
export interface SignInParts {
  readonly loginWithTypedPassword: (email: string, typed: string, tenant: string) => Promise<SessionRecord>;
  /** Signs the device in as the token's owner, in place of whoever the account belongs to. */
  readonly changeAccount: (token: string, at: SignInPlace) => Promise<void>;
  /** Why the account can't be left yet, or null. */
  readonly signOutBlocker: () => Promise<string | null>;
}

export interface SignInPlace {
  /**
   * A pasted token and a fingerprint both go in as 'password'.
   */
  readonly mode: WorkspaceSignInMethod;
  readonly workspace: string;
}

export function initialWorkspaceLoginFlow(): WorkspaceLoginFlow {
  return {
    phase: 'email',
    email: '',
    countryName: 'USA',
    method: 'password',
    password: '',
    pin: '',
    otp: '',
    busy: false,
    biometricAvailable: false,
  };
}

/**
 * The PIN is judged first because it needs no email. "123456" passes, while "12345" and "12a456"
 * don't. A password of blanks counts as missing, and an OTP needs at least four characters of
 * whatever kind.
 */
function credentialsIssue({ method, email, password, pin, otp }: WorkspaceLoginFlow): string | null {
  if (method === 'pin') return /^\d{6}$/.test(pin.trim()) ? null : 'PIN must be six digits.';
  if (!email.trim()) return 'Email is required for password or OTP sign-in.';
  if (method === 'password') return password.trim() ? null : 'Password is required.';
  return otp.trim().length >= 4 ? null : 'Enter the OTP code sent to your device.';
}

/** The client words every 401 as an expired session. Here nobody has one yet, so it refuses what was typed. */
function describeFailure(error: unknown, fallback: string): string {
  return error instanceof ApiHttpError && error.status === 401 ? fallback : errorMessage(error, fallback);
}

/** The register's own sign-in, for a device without a stored token. `onSignedIn` follows once one is stored. */
export function createLoginFlow(
  session: SessionStore,
  parts: SignInParts,
  onSignedIn: () => Promise<void>,
): LoginFlowActions {
  const openFlow = () => session.getState().workspaceLoginFlow;
  const refuse = (error: string) => session.setState({ error });

  // Reads the flow anew and does nothing once it is null. Without that check, the busy: false that
  // follows a successful sign-in would bring the closed flow back.
  function changeFlow(change: Partial<WorkspaceLoginFlow>): void {
    const flow = openFlow();
    if (flow) session.setState({ workspaceLoginFlow: { ...flow, ...change } });
  }

  // Work can fail in two ways: it returns after refuse() when the answer is an expected one, or it
  // throws. The error is cleared before work starts, so the text from either way stays, and the
  // flow stops being busy in both.
  async function request(fallback: string, work: () => Promise<void>): Promise<void> {
    session.setState({ error: null });
    changeFlow({ busy: true });
    try {
      await work();
    } catch (error) {
      refuse(describeFailure(error, fallback));
    } finally {
      changeFlow({ busy: false });
    }
  }

  /** The account may still be another business's, whose unfinished work nobody else could finish. */
  async function openWorkspace(): Promise<string> {
    const workspace = session.getState().tenantValue.trim();
    const { tenantSlug } = authStore.getState();
    // No stored tenant, or the same one, means nobody's account is being left, so the blocker
    // isn't asked for.
    const blocker = tenantSlug && tenantSlug !== workspace ? await parts.signOutBlocker() : null;
    // Thrown rather than refused, so that the caller stops before it sends or stores anything;
    // request() catches it.
    if (blocker) throw new Error(blocker);
    return workspace;
  }

  // The account changes before the flow closes: if changeAccount throws, the flow is still there
  // with what was typed, ready for another try. If onSignedIn throws, the flow is already gone and
  // only the error shows. Emptying tokenValue keeps a pasted token from staying in the state.
  async function signInWith(token: string, place: SignInPlace, message: string): Promise<void> {
    await parts.changeAccount(token, place);
    session.setState({ tokenValue: '', workspaceLoginFlow: null, error: null, message });
    await onSignedIn();
  }

  // The password goes out exactly as typed, since blanks at its ends may belong to it; email, PIN
  // and code are trimmed.
  function sendCredentials(flow: WorkspaceLoginFlow, workspace: string): Promise<SessionRecord> {
    const { method, email, password, pin, otp } = flow;
    if (method === 'pin') return cashierApi.auth.loginWithPin(pin.trim(), workspace);
    if (method === 'otp') return cashierApi.auth.loginWithOtp(email.trim(), otp.trim(), workspace);
    return parts.loginWithTypedPassword(email.trim(), password, workspace);
  }

  return {
    onTenantChange: (tenantValue) => session.setState({ tenantValue }),
    onTokenChange: (tokenValue) => session.setState({ tokenValue }),

    async onSaveToken() {
      const tenant = session.getState().tenantValue.trim();
      const token = session.getState().tokenValue.trim();
      if (!tenant) {
        return refuse(
          'Tenant slug is required (header tenant-name). Match legacy cashier login domain, e.g. MAINSTREETDELI.',
        );
      }
      if (!token) return refuse('A bearer token is required before Brivel V2 can call the existing cashier API.');

      // The same text goes on to signInWith, so it still stands while the profile loads.
      const message = 'Saving tenant, bearer token, and loading session context from the legacy API.';
      session.setState({ message });
      await request('Save failed.', async () => {
        await signInWith(token, { mode: 'password', workspace: await openWorkspace() }, message);
      });
    },

    onWorkspaceLoginEmailChange: (email) => changeFlow({ email }),

    async onWorkspaceResolveTenant() {
      const flow = openFlow();
      if (!flow) return;
      const email = flow.email.trim();
      if (!email) return refuse('Email is required.');

      await request('Tenant resolution failed.', async () => {
        const slug = trimmedText(await cashierApi.resolveTenantForUsername(email, flow.countryName));
        // The lookup may answer with the word itself: "null" or "NULL" is treated as no tenant,
        // not stored as a slug.
        if (!slug || slug.toLowerCase() === 'null') {
          return refuse('No tenant found for this email. If you are new, complete signup in the admin app first.');
        }
        // Storing comes first: if it fails, the flow stays at the email step and tenantValue keeps
        // its former value.
        await sessionRepository.saveTenantSlug(slug);
        session.setState({ tenantValue: slug, message: `Tenant resolved (${slug}). Choose password, PIN, or OTP.` });
        changeFlow({ phase: 'credentials' });
      });
    },

    async onWorkspaceBackToEmailStep() {
      try {
        // Storage changes first here too, so a failed save leaves the credentials step as it was,
        // with just an error added.
        await sessionRepository.saveTenantSlug('');
      } catch (error) {
        return refuse(errorMessage(error, 'Save failed.'));
      }
      // Of what was typed only the email survives; password, PIN and code go back to their initial
      // values.
      session.setState({
        tenantValue: '',
        workspaceLoginFlow: { ...initialWorkspaceLoginFlow(), email: openFlow()?.email ?? '' },
        error: null,
        message: 'Enter your email again to resolve a different tenant.',
      });
    },

    onWorkspaceSignInMethodChange: (method) => changeFlow({ method }),
    // The field is a key of the flow, so ('pin', '1234') replaces the PIN and leaves the email and
    // password alone.
    onWorkspaceCredentialFieldChange: (field, value) => changeFlow({ [field]: value }),

    async onWorkspaceGenerateOtp() {
      const email = openFlow()?.email.trim();
      // Taken from the active cashier session, not from tenantValue, which onTenantChange sets
      // without storing it.
      const { tenantName } = getActiveCashierSession();
      if (!email) return refuse('Email is required to send an OTP.');
      if (!tenantName) return refuse('Resolve your tenant first, then request an OTP.');

      await request('OTP failed.', async () => {
        await cashierApi.auth.generateOtp(email, tenantName);
        session.setState({ message: 'OTP sent. Use the code from your email or SMS.' });
      });
    },

    async onWorkspaceSignInSubmit() {
      const flow = openFlow();
      // This also returns when no flow is open, as the phase is then undefined.
      if (flow?.phase !== 'credentials') return;
      const issue = credentialsIssue(flow);
      if (issue) return refuse(issue);

      await request('Login failed.', async () => {
        // Asked before the credentials go out, so a blocked change of account sends no password,
        // PIN or code.
        const workspace = await openWorkspace();
        // The flow is the record read at submit. Changes replace the record in the state, so
        // typing during the request alters neither what is sent nor the mode passed on.
        const token = bearerTokenOf(await sendCredentials(flow, workspace));
        if (!token) return refuse('Login succeeded but no token was returned.');
        await signInWith(token, { mode: flow.method, workspace }, 'Signed in. Loading cashier profile…');
      });
    },

    async onWorkspaceBiometricSignIn() {
      const flow = openFlow();
      if (!flow) return;
      if (!getActiveCashierSession().tenantName) {
        return refuse('Resolve your tenant first, then sign in with your fingerprint.');
      }

      await request('Fingerprint sign-in failed.', async () => {
        const workspace = await openWorkspace();
        // The email is optional here: one that is empty or all blanks goes as null.
        const reply = await authenticateMobileBiometric({ email: flow.email.trim() || null, pinReplacement: true });
        const token = readBiometricToken(reply);
        if (!token) return refuse('Fingerprint verified but no session token was returned.');
        await signInWith(
          token,
          { mode: 'password', workspace },
          'Signed in with fingerprint. Loading cashier profile…',
        );
      });
    },
  };
}
