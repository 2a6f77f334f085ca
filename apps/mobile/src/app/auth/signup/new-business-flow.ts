import { brivelApi, type TenantSignupReceipt } from '@brivel/api';
import { createLatest, createStore, isValidEmail, repeatInForeground } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { findWorkspace } from '../account/workspace-lookup';
import { authTexts } from '../auth-texts';
import { briefMessage } from '../brief-message';
import { clearSignupApprovalSession, loadSignupApprovalSession, saveSignupApprovalSession } from './approval-session';
import { openOwnerAccount, requestOwnerToken } from './first-sign-in';
import {
  comparableEmail,
  MIN_CODE_LENGTH,
  MIN_PASSWORD_LENGTH,
  openStatusToken,
  SIGNUP_ERROR_LIMIT,
} from './signup-rules';
import { signupTexts } from './signup-texts';

export interface NewBusinessState {
  /** The stored request is being read. */
  readonly loading: boolean;
  readonly step: 'email' | 'otp';
  readonly email: string;
  readonly tenant: string;
  readonly code: string;
  readonly password: string;
  /** With one, the screen shows where the request stands in place of the form. */
  readonly receipt: TenantSignupReceipt | null;
  readonly busy: boolean;
  readonly error: string | null;
  readonly message: string | null;
}

const POLL_INTERVAL_MS = 5000;
const FIRST_STEP = { step: 'email', code: '', password: '', error: null, message: null } as const;
const FRESH_FORM = { ...FIRST_STEP, tenant: '', receipt: null } as const;

/** The request lives on at the service, which also writes by e-mail; only the reminder on this device is off. */
const warnOfStorage = (error: unknown) => device.log.warn('The stored sign-up request is out of date.', error);

/** At once, every few seconds while the app is in front, and whenever it comes back there. */
function pollInForeground(check: () => void): Stop {
  const stop = repeatInForeground(POLL_INTERVAL_MS, check);
  check();
  return stop;
}

export function createNewBusinessFlow(initialEmail = '') {
  const { getState, subscribe, setState } = createStore<NewBusinessState>({
    ...FRESH_FORM,
    loading: true,
    email: initialEmail.trim(),
    busy: false,
  });

  /** The address that the route offers, until the person turns it down; then it is never taken again. */
  let routeEmail = '';
  const dismissedEmails = new Set<string>();
  /** Cancelled when the screen closes or turns to another address: what began before is no longer wanted. */
  const attempts = createLatest();
  let stopPolling: Stop | null = null;

  function endPolling(): void {
    stopPolling?.();
    stopPolling = null;
  }

  function dropAttempt(change: Partial<NewBusinessState> = {}): void {
    attempts.cancel();
    endPolling();
    setState({ ...change, busy: false });
  }

  function dismissRouteEmail(): void {
    dismissedEmails.add(routeEmail);
    routeEmail = '';
  }

  async function whileBusy(work: (isCurrent: () => boolean) => Promise<void>, describe: (error: unknown) => string) {
    const isCurrent = attempts.hold();
    setState({ busy: true, error: null });
    try {
      await work(isCurrent);
    } catch (error) {
      if (isCurrent()) setState({ error: describe(error) });
    }
    if (!isCurrent()) return;
    setState({ busy: false });
    followReceipt();
  }

  function followReceipt(): void {
    if (!openStatusToken(getState().receipt)) return endPolling();
    stopPolling ??= pollInForeground(() => void checkStatus());
  }

  async function keepReceipt(receipt: TenantSignupReceipt): Promise<void> {
    setState({ receipt });
    await saveSignupApprovalSession({ email: getState().email.trim(), receipt }).catch(warnOfStorage);
  }

  async function checkStatus(): Promise<void> {
    const statusToken = openStatusToken(getState().receipt);
    if (!statusToken || getState().busy) return;
    const { checkFailed } = signupTexts;
    await whileBusy(
      async (isCurrent) => {
        const reply = await brivelApi.auth.tenantSignupStatus(statusToken);
        if (!reply) throw new Error(checkFailed);
        if (isCurrent()) await keepReceipt({ ...reply, statusToken: reply.statusToken || statusToken });
      },
      (error) => failureMessage(error, checkFailed),
    );
  }

  async function restoreStoredRequest(): Promise<void> {
    const isCurrent = attempts.hold();
    const stored = await loadSignupApprovalSession();
    if (!isCurrent()) return;
    const applies = stored && (!routeEmail || routeEmail === comparableEmail(stored.email));
    setState({ loading: false, ...(applies ? stored : {}) });
    followReceipt();
  }

  return {
    getState,
    subscribe,
    checkStatus,

    /** Called when the screen opens and when its route offers another address. Stopping drops all that is under way. */
    open(offeredEmail = ''): Stop {
      const offered = comparableEmail(offeredEmail);
      routeEmail = dismissedEmails.has(offered) ? '' : offered;
      const isAnother = routeEmail && routeEmail !== comparableEmail(getState().email);
      dropAttempt({ loading: true, ...(isAnother ? { ...FRESH_FORM, email: offeredEmail.trim() } : {}) });
      void restoreStoredRequest();
      return () => dropAttempt();
    },

    setEmail: (email: string): void => {
      if (comparableEmail(email) === comparableEmail(getState().email)) return setState({ email });
      dismissRouteEmail();
      dropAttempt({ email });
    },
    setCode: (code: string): void => setState({ code }),
    setPassword: (password: string): void => setState({ password }),
    backToEmail: (): void => setState(FIRST_STEP),

    async sendCode(): Promise<void> {
      if (getState().busy) return;
      const email = getState().email.trim();
      if (!isValidEmail(email)) return setState({ error: authTexts.invalidEmail });
      await whileBusy(
        async (isCurrent) => {
          const tenant = await findWorkspace(email);
          if (!isCurrent()) return;
          if (!tenant) throw new Error('Could not create a workspace for this email. Contact Brivel support.');
          await brivelApi.auth.generateOtp(email, tenant);
          if (isCurrent()) setState({ tenant, step: 'otp', message: signupTexts.codeSent });
        },
        (error) => failureMessage(error, signupTexts.sendFailed),
      );
    },

    async createWorkspace(): Promise<void> {
      const { busy, tenant, code, password } = getState();
      if (busy) return;
      if (code.trim().length < MIN_CODE_LENGTH) return setState({ error: signupTexts.shortCode });
      if (password.length < MIN_PASSWORD_LENGTH) return setState({ error: signupTexts.shortPassword });

      const owner = { tenant, email: getState().email.trim(), password };
      await whileBusy(
        async (isCurrent) => {
          const receipt = await brivelApi.auth.verifyTenantSignup({ email: owner.email, otp: code.trim(), password });
          if (!isCurrent()) return;
          if (receipt && receipt.status !== 'READY') {
            setState({ message: null, password: '', code: '' });
            return keepReceipt(receipt);
          }
          await clearSignupApprovalSession().catch(warnOfStorage);
          if (!isCurrent()) return;
          const token = await requestOwnerToken(owner);
          if (isCurrent()) await openOwnerAccount(token, owner);
        },
        (error) => briefMessage(error, SIGNUP_ERROR_LIMIT, signupTexts.signupFailed),
      );
    },

    async startOver(): Promise<void> {
      dismissRouteEmail();
      dropAttempt({ ...FRESH_FORM, email: '' });
      await clearSignupApprovalSession().catch(warnOfStorage);
    },
  };
}
