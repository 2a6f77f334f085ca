import { brivelApi, isSessionChangedError, serviceClock } from '@brivel/api';
import {
  actingCashierId,
  connectivityStore,
  createStore,
  getActiveCashierSession,
  getNativeRegisterAccess,
  lockNativeRegister,
  subscribeNativeRegisterAccess,
} from '@brivel/core';
import { errorMessage, numberOr } from '@brivel/core/values';
import { preparedOfflineOperator } from '@brivel/offline';
import type { PosPolicy } from '@brivel/records';
import { discountAuthorizationRequired } from '@brivel/sale-rules';
import type { Holdings } from '../state/holdings';
import type { Run } from '../state/reactor';
import { storeIdOf } from '../state/store-facts';
import { hasSaleAuthorization, hasUnauthorizedDiscount } from './authorizations';
import { createSalePinPrompt, PIN_FAILED } from './pin-prompt';
import { completePosPolicy, DEFAULT_POS_POLICY } from './pos-policy';
import { isRegisterUnlockedFor } from './register-access';

export interface SaleSecurityParts {
  /** False lets every sale pass, under the default policy. No caller in the app. */
  readonly enabled: boolean;
  readonly isTokenConfigured: () => boolean;
}

/** A secure store that can't be read authorises nobody. */
const readOperator = () => preparedOfflineOperator().catch(() => null);

/** The store's POS policy, and the gate that every payment passes before it takes money. */
export function createPosSaleSecurity(register: Holdings, { enabled, isTokenConfigured }: SaleSecurityParts) {
  const { reactor, snapshotRef, ticketRef, setRegisterError } = register;
  const held = createStore<{ policy: PosPolicy | null }>({ policy: enabled ? null : DEFAULT_POS_POLICY });
  const getPolicy = () => held.getState().policy;
  const prompt = createSalePinPrompt(register);
  let reauthTimer: ReturnType<typeof setTimeout> | undefined;
  let hasFailed = false;
  let reads = 0;

  async function fetchPolicy(run: Run, storeId: number): Promise<void> {
    try {
      const { deviceId } = getActiveCashierSession();
      const policy = completePosPolicy(await brivelApi.posPolicy.fetchPosPolicy(storeId, deviceId));
      if (!policy) throw new Error('The service sent no policy.');
      if (run.isCurrent()) held.setState({ policy });
    } catch (error) {
      if (!run.isCurrent()) return;
      // Somebody entered their PIN meanwhile. The answer was the last cashier's, and nobody else asks for theirs.
      if (isSessionChangedError(error)) return fetchPolicy(run, storeId);
      // The one that was read before still counts.
      if (getPolicy()) return;
      hasFailed = true;
      const reason = `POS security policy could not be loaded: ${errorMessage(error, PIN_FAILED)}`;
      // The status "error" would uncover a payment under way, and a tap on the ticket would void its result.
      if (register.isCovered()) register.setError(reason);
      else setRegisterError(reason);
    }
  }

  async function takeOperatorsPolicy(run: Run): Promise<void> {
    const operator = await readOperator();
    if (run.isCurrent()) held.setState({ policy: completePosPolicy(operator?.policy) });
  }

  reactor.follow(held.subscribe);
  const source = () => [connectivityStore.isConnected(), isTokenConfigured(), storeIdOf(snapshotRef.current)] as const;
  // What the prepared operator brought into an outage may be days old, and ends with it.
  reactor.react(source, (_, [online, tokenConfigured, storeId]) => {
    if (enabled && online && tokenConfigured && storeId !== null) held.setState({ policy: null });
  });
  reactor.react(
    () => [...source(), reads],
    (run, [online, tokenConfigured, storeId]) => {
      hasFailed = false;
      if (!enabled) return;
      if (!online) void takeOperatorsPolicy(run);
      else if (tokenConfigured && storeId !== null) void fetchPolicy(run, storeId);
    },
  );
  reactor.whileOpen((run) =>
    run.onEnd(() => {
      clearTimeout(reauthTimer);
      prompt.abandon();
    }),
  );

  /** The business may have changed it. Until the answer, and where none comes, the one that is held counts. */
  function readPolicyAgain(): void {
    // The prepared operator's stays the same for the whole outage.
    if (!connectivityStore.isConnected()) return;
    reads++;
    reactor.wake();
  }

  /** Without a policy nothing can be paid, so the next try at paying asks for it again. */
  function retryFailedPolicy(): void {
    if (hasFailed) readPolicyAgain();
  }

  reactor.whileOpen((run) => {
    let seen = getNativeRegisterAccess().revision;
    const readAfterUnlock = () => {
      const { locked, revision } = getNativeRegisterAccess();
      if (!locked && revision !== seen) readPolicyAgain();
      seen = revision;
    };
    run.onEnd(subscribeNativeRegisterAccess(readAfterUnlock));
  });

  function refuse(reason: string): false {
    setRegisterError(reason);
    return false;
  }

  async function ensureSaleAuthorization(): Promise<boolean> {
    if (!enabled) return true;
    const cashierId = actingCashierId();
    if (!isRegisterUnlockedFor(cashierId)) {
      lockNativeRegister();
      return refuse('Enter your employee PIN and open POS before taking payment.');
    }

    const online = connectivityStore.isConnected();
    if (!online && (await readOperator())?.cashierId !== cashierId) {
      return refuse('Offline operator authorization is missing or expired. Reconnect and prepare this register.');
    }
    if (!reactor.isOpen()) return false;

    const policy = getPolicy();
    if (!policy) {
      retryFailedPolicy();
      return refuse('Wait for the POS security policy to load before taking payment.');
    }

    const { cashierRole, profileRole } = getActiveCashierSession();
    const guardsDiscounts = discountAuthorizationRequired(policy, cashierRole ?? profileRole ?? policy.role);
    if (guardsDiscounts && hasUnauthorizedDiscount(ticketRef.current, serviceClock.now())) {
      return refuse('Reapply the total including tax to authorize its discount before payment.');
    }

    if (!policy.security.perSalePin) return true;
    if (!online) return prompt.ask('sale');
    if (storeIdOf(snapshotRef.current) === null) return false;
    return hasSaleAuthorization(ticketRef.current, cashierId, serviceClock.now()) || prompt.ask('sale');
  }

  async function reauthenticate(): Promise<void> {
    if (await prompt.ask('reauth')) register.setMessage('Cashier re-authenticated. Register unlocked.');
  }

  function schedulePostSaleReauth(): void {
    const security = getPolicy()?.security;
    if (!security?.postSaleReauth || !reactor.isOpen()) return;
    clearTimeout(reauthTimer);
    const seconds = numberOr(security.postSaleReauthDelaySeconds, 0) || 30;
    reauthTimer = setTimeout(() => void reauthenticate(), Math.max(0, seconds) * 1000);
  }

  return {
    ensureSaleAuthorization,
    schedulePostSaleReauth,
    prompt,
    getPolicy,
    readPolicyAgain,
    retryFailedPolicy,
  };
}
