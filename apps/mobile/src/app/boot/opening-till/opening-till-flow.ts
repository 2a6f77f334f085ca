import { brivelApi, createRequestKeeper, hasHttpStatus, waitAtMost, WAIT_MS, type DrawerRecord } from '@brivel/api';
import {
  authStore,
  connectivityStore,
  createLatest,
  createStore,
  getActiveCashierSession,
  getNativeRegisterAccess,
  subscribeActiveCashierSession,
  subscribeNativeRegisterAccess,
  subscribeToForeground,
  workspaceStore,
} from '@brivel/core';
import { asRecord, failureMessage, isFiniteNumber, isRecord, numberOr, textOf } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { markOfflineTillReady, preparedOfflineOperator } from '@brivel/offline';
import { formatCurrency } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import {
  openingTillAmount,
  openingTillState,
  requiresOpeningCount,
  supportsOpeningTill,
  type OpeningTillState,
} from './opening-till-rules';

const CHECK_FAILED = 'The opening till requirement could not be checked. Refresh to try again.';

interface TillContext {
  readonly supported: boolean;
  readonly storeId: number | null;
  readonly drawerId: number | null;
  readonly deviceId: string | null;
  readonly connected: boolean;
  /** Names who works where. */
  readonly contextKey: string;
  /** Names one check of that context. */
  readonly key: string;
}

export interface OpeningTillCheck extends Pick<TillContext, 'key' | 'contextKey'> {
  /** Whether the policy asks for a count; null when the check failed. */
  readonly required: boolean | null;
  readonly state: OpeningTillState;
}

export interface OpeningTillFlowState {
  readonly context: TillContext;
  readonly check: OpeningTillCheck | null;
  readonly amount: string;
  /** What was typed is no amount. */
  readonly amountRefused: boolean;
  readonly note: string;
  readonly error: string;
  readonly saving: boolean;
}

const COUNT_REQUIRED = { security: { requireOpeningTillCount: true } };
/** Goes into the till's history, which is kept in English. */
const DEFAULT_NOTE = 'Opening till count';

/** Staff go by the amount that they typed last, and another may stand. */
const tellOfOpenTill = () =>
  toastMessage.warningToastWith10Seconds('This till is open already. Its history shows the count that stands.');
const tellOfEither = (first: number, corrected: number) =>
  toastMessage.warningToastWith10Seconds(
    `The till may have been opened with the first count of ${formatCurrency(first)}, not with ${formatCurrency(corrected)}. Check its history.`,
  );

/** Null while a check runs. Where no count is required, the last answer stands meanwhile, so the register stays in view. */
export function shownTillState({ context, check }: OpeningTillFlowState): OpeningTillState | null {
  if (check?.key === context.key) return check.state;
  return check?.contextKey === context.contextKey && check.required === false ? check.state : null;
}

export function isTillGateOpen(state: OpeningTillFlowState): boolean {
  return !state.context.supported || shownTillState(state)?.kind === 'ready';
}

/** Also after a failed check: the drawer may no longer exist. */
export function canChangeTill({ context, check }: OpeningTillFlowState): boolean {
  return check?.key === context.key && check.required !== false;
}

function readContext(refreshes: number): TillContext {
  const { businessType, storeId } = authStore.getState();
  const { selectedDrawerId: drawerId, selectedCashierId } = workspaceStore.getState();
  const { cashierId, deviceId } = getActiveCashierSession();
  // A type that could not be read is no shop's: the policy says whether a count is due.
  const supported = !businessType || supportsOpeningTill(businessType);
  const contextKey = JSON.stringify([supported, storeId, drawerId, selectedCashierId, cashierId, deviceId]);
  const key = JSON.stringify([contextKey, refreshes]);
  return { supported, storeId, drawerId, deviceId, connected: connectivityStore.isConnected(), contextKey, key };
}

interface OpeningCount {
  readonly drawerId: number;
  /** One that never got an answer says nothing of the next day's. */
  readonly day: string;
  readonly amount: number;
  readonly notes: string;
}

const isOpen = (drawer: DrawerRecord | null) => drawer?.status?.toUpperCase() === 'OPEN';

const today = () => new Date(device.clock.now()).toDateString();

async function fetchDrawer(drawerId: number, onLateCount?: () => void): Promise<DrawerRecord | null> {
  const record = asRecord(await brivelApi.settings.fetchCashDrawer(drawerId));
  if (!isFiniteNumber(record.id)) return null;
  const storeId = record.storeId == null ? null : numberOr(record.storeId, 0);
  const drawer = { id: record.id, storeId, name: textOf(record.name), status: textOf(record.status) };
  // Or a count after the next closeout would be taken for a repetition. Nobody waits for a slow disk.
  const seenBy = (count: OpeningCount) => {
    if (count.drawerId !== drawer.id) return null;
    if (isOpen(drawer) && count.day === today()) onLateCount?.();
    return isOpen(drawer);
  };
  void counts.settle(seenBy).catch(() => undefined);
  return drawer;
}

/** A second one, or one that arrives late, would start the till's day anew after its first sales. */
const counts = createRequestKeeper<OpeningCount, boolean>({
  name: 'opening till count',
  thing: 'the opening count',
  keptIn: 'storage',
  look: async ({ drawerId }) => isOpen(await fetchDrawer(drawerId)),
  isDone: (_count, _before, isOpenNow) => isOpenNow,
  isSame: (earlier, count) => earlier.drawerId === count.drawerId && earlier.day === count.day,
});

/** Without a connection, only what was settled online for this cashier and drawer opens the gate. */
async function offlineTillState(drawerId: number | null): Promise<OpeningTillState> {
  const operator = await preparedOfflineOperator();
  const { cashierId, profileId } = getActiveCashierSession();
  const isReady =
    operator?.cashierId === (cashierId ?? profileId) &&
    operator.drawerId === drawerId &&
    (!requiresOpeningCount(operator.policy) || operator.openingTillVerified);
  if (isReady) return { kind: 'ready' };
  return {
    kind: 'blocked',
    message: 'This drawer was not prepared while online. Reconnect and complete the required opening till count.',
  };
}

type TillAnswer = Pick<OpeningTillCheck, 'required' | 'state'>;

/** An overtaken check reads no drawer. A register that loads begins several at once. */
async function onlineTillState(
  { storeId, drawerId, deviceId }: TillContext,
  isCurrent: () => boolean,
): Promise<TillAnswer> {
  const policy = await brivelApi.posPolicy.fetchPosPolicy(storeId, deviceId);
  if (!isRecord(policy)) throw new Error(CHECK_FAILED);
  const required = requiresOpeningCount(policy);
  const drawer = required && drawerId && isCurrent() ? await fetchDrawer(drawerId, tellOfOpenTill) : null;
  return { required, state: openingTillState(policy, storeId, drawerId, drawer) };
}

async function checkTill(context: TillContext, isCurrent: () => boolean): Promise<TillAnswer> {
  try {
    if (!context.connected) return { required: false, state: await offlineTillState(context.drawerId) };
    // The cover that lies over the register meanwhile has no control.
    return await waitAtMost(WAIT_MS.staff, onlineTillState(context, isCurrent));
  } catch (error) {
    // Behind the hosted page an outage may outlast the token, which only that page renews.
    if (context.connected && hasHttpStatus(error, 401)) return checkTill({ ...context, connected: false }, isCurrent);
    return { required: null, state: { kind: 'blocked', message: failureMessage(error, CHECK_FAILED) } };
  }
}

async function recordCount({ storeId, drawerId }: TillContext, count: OpeningCount): Promise<void> {
  const readTill = async () => openingTillState(COUNT_REQUIRED, storeId, drawerId, await fetchDrawer(count.drawerId));
  // Another station may have counted it since, and sold.
  const before = await readTill();
  if (before.kind === 'ready') return tellOfOpenTill();
  if (before.kind === 'blocked') throw new Error(before.message);

  // Also one that was corrected while the first had no answer: under the first one's key, only one of them can count.
  const { amount, notes } = count;
  const keys = new Set<string>();
  const { instead } = await counts.send(count, false, async (key) => {
    keys.add(key);
    // Refused under the first one's key: that one may have been carried out just now.
    if (keys.size > 1 && (await readTill()).kind === 'ready') return tellOfOpenTill();
    await brivelApi.settings.openCashDrawer(count.drawerId, { amount, totalAmount: amount, notes }, key);
  });
  if (instead && instead.amount !== amount) tellOfEither(instead.amount, amount);
  const { kind } = await readTill();
  if (kind !== 'ready') throw new Error('The opening count was not confirmed. Refresh and try again.');
}

export function createOpeningTillFlow() {
  let refreshes = 0;
  const checks = createLatest();
  const store = createStore<OpeningTillFlowState>({
    context: readContext(refreshes),
    check: null,
    amount: '',
    amountRefused: false,
    note: '',
    error: '',
    saving: false,
  });

  /** So that a later start without a connection finds the till settled. */
  function rememberOpenGate(): void {
    const state = store.getState();
    // Unmarked, the till is only blocked offline; online the register works all the same.
    if (state.context.connected && isTillGateOpen(state)) void markOfflineTillReady().catch(() => undefined);
  }

  async function runCheck(context: TillContext): Promise<void> {
    const isCurrent = checks.begin();
    store.setState({ context, amount: '', amountRefused: false, note: '', error: '' });
    // A sign-out or a change of cashier announces itself several times in a row. Only the last one asks the service.
    await Promise.resolve();
    if (!isCurrent()) return;
    if (!context.supported) return rememberOpenGate();
    const result = await checkTill(context, isCurrent);
    if (!isCurrent()) return;
    store.setState({ check: { key: context.key, contextKey: context.contextKey, ...result } });
    rememberOpenGate();
  }

  function followContext(): void {
    const held = store.getState().context;
    const context = readContext(refreshes);
    if (context.key !== held.key || context.connected !== held.connected) void runCheck(context);
  }

  function refresh(): void {
    refreshes++;
    followContext();
  }

  /** Opening the register prepares its offline operator anew, and that one knows nothing of an earlier check. */
  function rememberAtEachUnlock(): Stop {
    let wasLocked = getNativeRegisterAccess().locked;
    return subscribeNativeRegisterAccess(() => {
      const { locked } = getNativeRegisterAccess();
      if (wasLocked && !locked) rememberOpenGate();
      wasLocked = locked;
    });
  }

  function start(): Stop {
    const stops = [
      rememberAtEachUnlock(),
      authStore.subscribe(followContext),
      workspaceStore.subscribe(followContext),
      connectivityStore.subscribe(followContext),
      subscribeActiveCashierSession(refresh),
      // The till may have been closed elsewhere meanwhile.
      subscribeToForeground(refresh),
    ];
    void runCheck(readContext(refreshes));
    return () => {
      checks.cancel();
      for (const stop of stops) stop();
    };
  }

  async function saveCount(): Promise<void> {
    const state = store.getState();
    const shown = shownTillState(state);
    if (shown?.kind !== 'count' || state.saving) return;
    const amount = openingTillAmount(state.amount);
    if (amount === null) return store.setState({ amountRefused: true, error: '' });

    store.setState({ saving: true, error: '' });
    try {
      const count = { drawerId: shown.drawer.id, day: today(), amount, notes: state.note.trim() || DEFAULT_NOTE };
      await recordCount(state.context, count);
    } catch (error) {
      return store.setState({ saving: false, error: failureMessage(error, 'The count could not be saved.') });
    }

    store.setState({ saving: false });
    // A check that began meanwhile may have seen the drawer still closed, or be about another drawer.
    if (store.getState().context !== state.context) return refresh();
    checks.cancel();
    const { key, contextKey } = state.context;
    store.setState({ check: { key, contextKey, required: true, state: { kind: 'ready' } } });
    rememberOpenGate();
  }

  async function changeTill(): Promise<void> {
    try {
      await workspaceStore.clearWorkspace();
    } catch (error) {
      store.setState({ error: failureMessage(error, 'The till could not be changed.') });
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start,
    refresh,
    saveCount,
    changeTill,
    setAmount: (amount: string): void => store.setState({ amount, amountRefused: false }),
    setNote: (note: string): void => store.setState({ note }),
  };
}

export type OpeningTillFlow = ReturnType<typeof createOpeningTillFlow>;
