import { brivelApi, mobilePlatformAdapter, readRldProductionReadiness } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { RldTransitionStatus } from '@brivel/records';
import {
  isRldProductionSetupReady,
  normalizeRldBearerToken,
  RLD_PRODUCTION_CONNECTION_COPY as COPY,
} from '@brivel/sale-rules';
import { RldSetupRecovery, type RldSetupPhase } from './setup-recovery';

export interface RldSetupFormState {
  readonly tokenText: string;
  readonly tokenShown: boolean;
  /** A request or a read is on its way. */
  readonly setupBusy: boolean;
  /** The request has been sent, and its outcome is open. */
  readonly setupAwaiting: boolean;
  readonly infoMessage: string | null;
  readonly errorMessage: string | null;
}

export interface RldSetupFormParts {
  readonly storeId: number;
  /** With the saved status, where closing has read it. */
  readonly onCancel: (status: RldTransitionStatus | null) => void;
  readonly onConnected: (status: RldTransitionStatus) => void | Promise<void>;
}

const EMPTY_FORM: RldSetupFormState = {
  tokenText: '',
  tokenShown: false,
  setupBusy: false,
  setupAwaiting: false,
  infoMessage: null,
  errorMessage: null,
};

export const canSubmitRldSetup = ({ tokenText, setupBusy, setupAwaiting }: RldSetupFormState): boolean =>
  isRldProductionSetupReady({ bearerToken: tokenText }) && !setupBusy && !setupAwaiting;

function holdSession(): () => boolean {
  const { tenantName, bearerToken } = mobilePlatformAdapter.getSession();
  return () => {
    const session = mobilePlatformAdapter.getSession();
    return session.tenantName === tenantName && session.bearerToken === bearerToken;
  };
}

/** Takes one store's regulator token. The token leaves the form's state as it is sent. */
export function createRldSetupForm({ storeId, onCancel, onConnected }: RldSetupFormParts) {
  const { getState, setState, subscribe } = createStore(EMPTY_FORM);
  const generations = createLatest();
  let recovery: RldSetupRecovery | null = null;

  function show(phase: RldSetupPhase, message?: string): void {
    setState({
      setupBusy: phase === 'verifying' || phase === 'checking',
      setupAwaiting: phase === 'pending' || phase === 'checking',
    });
    if (phase === 'failed') setState({ errorMessage: message || COPY.setupError, infoMessage: null });
    else if (message || phase === 'complete') setState({ infoMessage: message ?? null });
  }

  async function submit(): Promise<void> {
    if (!canSubmitRldSetup(getState())) return;
    const api = brivelApi.cannabisCompliance;
    const isLatest = generations.begin();
    const isSameSession = holdSession();
    const token = normalizeRldBearerToken(getState().tokenText);
    setState(EMPTY_FORM);
    recovery = new RldSetupRecovery({
      storeId,
      token,
      isCurrent: () => isLatest() && isSameSession(),
      setup: () => api.setupProduction(storeId, { accountManagerToken: token }),
      status: (signal) => api.transitionStatus(storeId, signal),
      readiness: (signal) => api.productionReadiness(storeId, signal).then(readRldProductionReadiness),
      progress(phase, message) {
        if (isLatest()) show(phase, message);
      },
      connected: onConnected,
    });
    await recovery.start();
  }

  async function close(): Promise<void> {
    if (!getState().setupAwaiting || !recovery) return onCancel(null);
    const isCurrent = generations.hold();
    const status = await recovery.close();
    if (isCurrent()) onCancel(status);
  }

  return {
    getState,
    subscribe,
    submit,
    close,
    check: async (): Promise<void> => recovery?.check(),
    type: (tokenText: string): void => setState({ tokenText }),
    toggleToken: (): void => setState({ tokenShown: !getState().tokenShown }),
    start: (): Stop => () => {
      generations.cancel();
      recovery = null;
      setState(EMPTY_FORM);
    },
  };
}
