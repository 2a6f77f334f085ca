import { cashierApi, sessionRepository } from '@brivel/api';
import {
  authStore,
  createLatest,
  createStore,
  getActiveCashierSession,
  isLocalCannabisDemoEmail,
  isLocalDemoEmail,
  type DemoBusinessType,
} from '@brivel/core';
import { failureMessage, trimmedText } from '@brivel/core/values';
import { requestDemoSessionActivation, startLocalMobileDemoSession } from '@brivel/demo';
import { device } from '@brivel/device';
import type { AuthMode, LoginParams } from '../../common';
import { forgetServiceCookies } from '../../session';
import { describeAccount } from '../account/identity';
import { signInFailureOf } from '../account/sign-in-failure';
import { findWorkspace } from '../account/workspace-lookup';
import { authTexts } from '../auth-texts';
import { briefMessage } from '../brief-message';
import { GOOGLE_UNAVAILABLE, isGoogleSignInOffered } from '../google/google-sign-in';
import { loginTexts } from './login-texts';
import { isSecretComplete, openAccount, requestToken, type Credentials } from './staff-sign-in';

export interface LoginState {
  readonly stage: 'landing' | 'credentials' | 'demoBusiness';
  readonly account: string;
  readonly workspace: string;
  readonly mode: AuthMode;
  readonly secrets: Readonly<Record<AuthMode, string>>;
  /** What is under way. Only one of these runs at a time. */
  readonly busy: 'lookup' | 'signIn' | 'google' | DemoBusinessType | null;
  /** A code may be requested while a sign-in is under way. */
  readonly codeBusy: boolean;
  readonly error: string | null;
  readonly message: string | null;
}

const LANDING = {
  stage: 'landing',
  workspace: '',
  mode: 'password',
  secrets: { password: '', otp: '', pin: '' },
  error: null,
  message: null,
} as const;

const CODE_ERROR_LIMIT = 120;

function stateFromParams({ username, tenantSlug, authMode = 'password' }: LoginParams): Partial<LoginState> {
  const opened = { ...LANDING, ...(username ? { account: username } : {}) };
  if (isLocalDemoEmail(username)) return { ...opened, stage: 'demoBusiness' };
  const workspace = trimmedText(tenantSlug);
  return { ...opened, workspace, mode: authMode, stage: workspace ? 'credentials' : 'landing' };
}

function describeSignInFailure(error: unknown, mode: AuthMode): string {
  const failure = signInFailureOf(error);
  if (failure === 'refused' && mode === 'password') return 'Incorrect password.';
  if (failure === 'refused' || failure === 'other') return authTexts.signInFailed;
  return loginTexts.notChecked[failure];
}

export function createLoginFlow(initialParams: LoginParams = {}) {
  const { getState, subscribe, setState } = createStore<LoginState>({
    ...LANDING,
    account: '',
    busy: null,
    codeBusy: false,
    ...stateFromParams(initialParams),
  });
  const typedAccount = () => describeAccount(getState().account);
  const emptied = (mode: AuthMode) => ({ ...getState().secrets, [mode]: '' });
  const codeWorkspace = () => getState().workspace || trimmedText(getActiveCashierSession().tenantName);

  let hasStartedCannabisDemo = false;
  /** Ends when the person turns to another account, so that a late reply for the one before shows nothing. */
  const visits = createLatest();

  function whileVisiting(): (change: Partial<LoginState>) => void {
    const isSameVisit = visits.hold();
    return (change) => {
      if (isSameVisit()) setState(change);
    };
  }

  function endVisit(): void {
    visits.cancel();
    const { busy } = getState();
    // The service may still accept the abandoned sign-in, and its cookie must not go out with the next person's.
    if (busy === 'signIn') void forgetServiceCookies();
    setState({ codeBusy: false, ...(busy === 'signIn' || busy === 'lookup' ? { busy: null } : {}) });
  }

  /** Stays busy after a success: the app's root replaces the screen. */
  async function startDemo(kind: DemoBusinessType): Promise<void> {
    if (getState().busy) return;
    setState({ busy: kind, error: null });
    try {
      requestDemoSessionActivation(await startLocalMobileDemoSession(kind));
    } catch (error) {
      setState({ busy: null, error: failureMessage(error, 'Could not open demo.') });
    }
  }

  /** The two demo addresses never reach the service. */
  function divertToDemo(): boolean {
    const { account } = getState();
    if (!isLocalDemoEmail(account)) return false;
    setState({ stage: 'demoBusiness', error: null });
    if (isLocalCannabisDemoEmail(account) && !hasStartedCannabisDemo) {
      hasStartedCannabisDemo = true;
      void startDemo('cannabis');
    }
    return true;
  }

  async function sendCode(sent: () => Partial<LoginState>, describeFailure: (error: unknown) => string) {
    const show = whileVisiting();
    const { identifier } = typedAccount();
    const workspace = codeWorkspace();
    setState({ codeBusy: true, error: null });
    try {
      await cashierApi.auth.generateOtp(identifier, workspace);
      show(sent());
    } catch (error) {
      show({ error: describeFailure(error), message: null });
    } finally {
      show({ codeBusy: false });
    }
  }

  const canSendCode = () => Boolean(codeWorkspace() && typedAccount().identifier);

  return {
    getState,
    subscribe,
    startDemo,

    /** Called when the screen opens, and again whenever another screen returns to it with parameters. */
    open(params: LoginParams = {}): void {
      endVisit();
      setState(stateFromParams(params));
      const { stage, workspace } = getState();
      if (stage === 'demoBusiness') divertToDemo();
      if (stage !== 'credentials') return;
      // The sign-in saves it once more if this fails.
      sessionRepository
        .saveTenantSlug(workspace)
        .catch((error: unknown) => device.log.warn('The workspace could not be saved.', error));
    },

    setAccount: (account: string): void => setState({ account }),

    setSecret(mode: AuthMode, secret: string): void {
      setState({ secrets: { ...getState().secrets, [mode]: secret } });
    },

    switchToPin: (): void => setState({ mode: 'pin', error: null }),

    switchToPassword(): void {
      setState({ mode: 'password', secrets: emptied(getState().mode), error: null, message: null });
    },

    back: (): void => {
      endVisit();
      setState(LANDING);
    },

    async next(): Promise<void> {
      if (getState().busy) return;
      const { isValid, type, identifier } = typedAccount();
      if (!isValid)
        return setState({
          error: type === 'mobile' ? authTexts.invalidMobile : 'Enter a valid email address (6+ characters).',
        });
      if (divertToDemo()) return;

      const show = whileVisiting();
      setState({ busy: 'lookup', error: null });
      try {
        const workspace = await findWorkspace(identifier);
        if (!workspace) throw new Error('No tenant found for this account.');
        await sessionRepository.saveTenantSlug(workspace);
        show({ workspace, stage: 'credentials', mode: 'password', message: null });
      } catch (error) {
        show({ error: failureMessage(error, 'Could not find your workspace.') });
      } finally {
        show({ busy: null });
      }
    },

    async requestCode(): Promise<void> {
      if (getState().codeBusy || divertToDemo()) return;
      if (!canSendCode()) return setState({ error: 'Account and workspace are required for OTP.' });
      const message = `Check your ${typedAccount().channel} for your login code.`;
      await sendCode(
        () => ({ mode: 'otp', secrets: emptied('otp'), message }),
        (error) => {
          const said = briefMessage(error, CODE_ERROR_LIMIT, loginTexts.codeFailed);
          // The service's catch-all sentence tells no next step.
          return said.includes('went wrong') ? loginTexts.codeFailed : said;
        },
      );
    },

    async resendCode(): Promise<void> {
      if (getState().codeBusy || !canSendCode()) return;
      await sendCode(
        () => ({ message: 'A new code was sent.' }),
        (error) => briefMessage(error, CODE_ERROR_LIMIT, 'Could not resend code.'),
      );
    },

    async signIn(): Promise<void> {
      const { busy, mode, workspace, secrets } = getState();
      if (busy || divertToDemo()) return;
      const credentials: Credentials = {
        mode,
        workspace,
        identifier: typedAccount().identifier,
        secret: secrets[mode],
      };
      if (!isSecretComplete(credentials)) return setState({ error: loginTexts.missingSecret[mode] });

      const show = whileVisiting();
      const isSameVisit = visits.hold();
      setState({ busy: 'signIn', error: null });
      try {
        const token = await requestToken(credentials);
        if (!isSameVisit()) return;
        if (token) await openAccount(token, credentials);
        else show({ error: authTexts.noToken });
      } catch (error) {
        show({ error: describeSignInFailure(error, mode) });
      } finally {
        show({ busy: null });
      }
    },

    async signInWithGoogle(): Promise<void> {
      if (getState().busy || !isGoogleSignInOffered()) return;
      setState({ busy: 'google', error: null });
      try {
        const { runGoogleLoginFlow } = await import('../google/google-login-flow');
        await runGoogleLoginFlow({
          setAuth: (token, workspace) => authStore.setAuth(token, workspace),
          setProfile: (profile) => authStore.setProfile(profile),
          setError: (error) => setState({ error }),
        });
      } catch {
        setState({ error: GOOGLE_UNAVAILABLE });
      } finally {
        setState({ busy: null });
      }
    },
  };
}

export type LoginFlow = ReturnType<typeof createLoginFlow>;

export interface LoginStageProps {
  readonly flow: LoginFlow;
  readonly state: LoginState;
}
