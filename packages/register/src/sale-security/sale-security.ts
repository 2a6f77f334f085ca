import { brivelApi, isSessionChangedError, serviceClock } from '@brivel/api';
import {
  actingCashierId,
  connectivityStore,
  createStore,
  getActiveCashierSession,
  lockNativeRegister,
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
  let retries = 0;

  async function fetchPolicy(run: Run, storeId: number): Promise<void> {
    held.setState({ policy: null });
    try {
      const { deviceId } = getActiveCashierSession();
      const policy = completePosPolicy(await brivelApi.posPolicy.fetchPosPolicy(storeId, deviceId));
      if (!policy) throw new Error('The service sent no policy.');
      if (run.isCurrent()) held.setState({ policy });
    } catch (error) {
      if (!run.isCurrent()) return;
      // Somebody entered their PIN meanwhile. The answer was the last cashier's, and nobody else asks for theirs.
      if (isSessionChangedError(error)) return fetchPolicy(run, storeId);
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
  reactor.react(
    () => [connectivityStore.isConnected(), isTokenConfigured(), storeIdOf(snapshotRef.current), retries],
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

  /** Without a policy nothing can be paid, so a refresh of the store and the next try at paying ask for it again. */
  function retryFailedPolicy(): void {
    if (!hasFailed) return;
    retries++;
    reactor.wake();
  }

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
    retryFailedPolicy,
  };
}
