import { brivelApi, tenantApprovalMessage, type TenantSignupReceipt } from '@brivel/api';
import { createLatest, createStore, isValidEmail } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import type { LoginParams } from '../../common';
import { findWorkspace } from '../account/workspace-lookup';
import { authTexts } from '../auth-texts';
import { briefMessage } from '../brief-message';
import {
  comparableEmail,
  MIN_CODE_LENGTH,
  MIN_PASSWORD_LENGTH,
  openStatusToken,
  SIGNUP_ERROR_LIMIT,
  signupLoginHandoff,
} from './signup-rules';
import { signupTexts } from './signup-texts';

export interface SignupState {
  readonly step: 'email' | 'otp' | 'password';
  readonly email: string;
  readonly code: string;
  readonly password: string;
  readonly busy: boolean;
  readonly error: string | null;
  readonly message: string | null;
}

export interface SignupExits {
  readonly toLogin: (params: LoginParams) => void;
  readonly toNewBusiness: (email: string) => void;
  readonly leave: () => void;
}

const POLL_INTERVAL_MS = 30_000;
const NOTHING_TO_SAY = { error: null, message: null };

/** Signs up an address that a workspace already knows. Nothing of it is stored: the wait ends with the screen. */
export function createSignupFlow(exits: SignupExits) {
  const { getState, subscribe, setState } = createStore<SignupState>({
    ...NOTHING_TO_SAY,
    step: 'email',
    email: '',
    code: '',
    password: '',
    busy: false,
  });

  /** Cancelled by another address, a step back and the screen's end: what began before is no longer wanted. */
  const attempts = createLatest();
  let poll: ReturnType<typeof setInterval> | undefined;

  function endPolling(): void {
    if (poll !== undefined) clearInterval(poll);
    poll = undefined;
  }

  function dropAttempt(): void {
    attempts.cancel();
    endPolling();
  }

  function finish(receipt: TenantSignupReceipt | null): void {
    dropAttempt();
    setState({ password: '', code: '', busy: false });
    exits.toLogin(signupLoginHandoff(getState().email, receipt));
  }

  function awaitApproval(receipt: TenantSignupReceipt): void {
    endPolling();
    setState({ message: tenantApprovalMessage(receipt.status), password: '' });
    const statusToken = openStatusToken(receipt);
    if (!statusToken) return;

    const thisPoll = setInterval(() => void check(statusToken), POLL_INTERVAL_MS);
    poll = thisPoll;

    async function check(token: string): Promise<void> {
      const { pollFailed } = signupTexts;
      try {
        const reply = await brivelApi.auth.tenantSignupStatus(token);
        if (poll !== thisPoll) return;
        if (!reply) throw new Error(pollFailed);
        setState({ message: tenantApprovalMessage(reply.status), error: null });
        if (reply.status === 'READY') finish(reply);
        if (reply.status === 'REJECTED') endPolling();
      } catch (error) {
        if (poll === thisPoll) setState({ error: failureMessage(error, pollFailed) });
      }
    }
  }

  async function mailCode(sent: Partial<SignupState>, failed: string): Promise<void> {
    if (getState().busy) return;
    const email = getState().email.trim();
    if (!isValidEmail(email)) return setState({ error: authTexts.invalidEmail });
    setState({ busy: true, error: null });
    try {
      const tenant = await findWorkspace(email);
      if (!tenant) return exits.toNewBusiness(email);
      await brivelApi.auth.generateOtp(email, tenant);
      setState(sent);
    } catch (error) {
      setState({ error: failureMessage(error, failed), message: null });
    } finally {
      setState({ busy: false });
    }
  }

  return {
    getState,
    subscribe,
    close: dropAttempt,

    setEmail: (email: string): void => {
      if (comparableEmail(email) !== comparableEmail(getState().email)) dropAttempt();
      setState({ email });
    },
    setCode: (code: string): void => setState({ code }),
    setPassword: (password: string): void => setState({ password }),

    sendCode: () => mailCode({ step: 'otp', message: signupTexts.codeSent }, signupTexts.sendFailed),
    resendCode: () => mailCode({ message: 'A new code was sent to your email.' }, 'Could not resend code.'),

    /** The code is sent later, together with the password. */
    verifyCode: (): void => {
      const { busy, code } = getState();
      if (busy) return;
      if (code.trim().length < MIN_CODE_LENGTH) return setState({ error: signupTexts.shortCode });
      setState({ ...NOTHING_TO_SAY, step: 'password' });
    },

    async completeSignup(): Promise<void> {
      const { busy, email, code, password } = getState();
      if (busy) return;
      // It is sent trimmed, so blanks alone would set an empty password.
      if (password.length < MIN_PASSWORD_LENGTH || !password.trim())
        return setState({ error: signupTexts.shortPassword });

      const isCurrent = attempts.hold();
      setState({ busy: true, error: null });
      try {
        const request = { email: email.trim(), otp: code.trim(), password: password.trim() };
        const receipt = await brivelApi.auth.verifyTenantSignup(request);
        if (!isCurrent()) return;
        if (receipt && receipt.status !== 'READY') awaitApproval(receipt);
        else finish(receipt);
      } catch (error) {
        if (isCurrent()) setState({ error: briefMessage(error, SIGNUP_ERROR_LIMIT, signupTexts.signupFailed) });
      } finally {
        if (isCurrent()) setState({ busy: false });
      }
    },

    signIn: (): void => finish(null),

    back: (): void => {
      dropAttempt();
      setState({ ...NOTHING_TO_SAY, busy: false });
      const { step } = getState();
      if (step === 'password') setState({ step: 'otp', password: '' });
      else if (step === 'otp') setState({ step: 'email', code: '' });
      else exits.leave();
    },
  };
}
