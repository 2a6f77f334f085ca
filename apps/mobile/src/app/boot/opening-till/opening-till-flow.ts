import { brivelApi, type DrawerRecord } from '@brivel/api';
import {
  authStore,
  connectivityStore,
  createStore,
  currentTexts,
  getActiveCashierSession,
  subscribeActiveCashierSession,
  workspaceStore,
} from '@brivel/core';
import { asRecord, errorMessage, isFiniteNumber, isRecord, numberOr, textOf } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import {
  openingTillAmount,
  openingTillState,
  requiresOpeningCount,
  supportsOpeningTill,
  type OpeningTillState,
} from './opening-till-rules';
import { openingTillTexts } from './opening-till-texts';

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

const texts = () => currentTexts(openingTillTexts);

/** Null while a check runs. Where no count is required, the last answer stands meanwhile, so the register stays in view. */
export function shownTillState({ context, check }: OpeningTillFlowState): OpeningTillState | null {
  if (check?.key === context.key) return check.state;
  return check?.contextKey === context.contextKey && check.required === false ? check.state : null;
}

export function isTillGateOpen(state: OpeningTillFlowState): boolean {
  return !state.context.supported || shownTillState(state)?.kind === 'ready';
}

export function canChangeTill({ context, check }: OpeningTillFlowState): boolean {
  return check?.key === context.key && check.required === true;
}

function readContext(refreshes: number): TillContext {
  const { businessType, storeId } = authStore.getState();
  const { selectedDrawerId: drawerId, selectedCashierId } = workspaceStore.getState();
  const { cashierId, deviceId } = getActiveCashierSession();
  const supported = supportsOpeningTill(businessType);
  const contextKey = JSON.stringify([supported, storeId, drawerId, selectedCashierId, cashierId, deviceId]);
  const key = JSON.stringify([contextKey, refreshes]);
  return { supported, storeId, drawerId, deviceId, connected: connectivityStore.isConnected(), contextKey, key };
}

async function fetchDrawer(drawerId: number): Promise<DrawerRecord | null> {
  const drawer = asRecord(await brivelApi.settings.fetchCashDrawer(drawerId));
  if (!isFiniteNumber(drawer.id)) return null;
  const storeId = drawer.storeId == null ? null : numberOr(drawer.storeId, 0);
  return { id: drawer.id, storeId, name: textOf(drawer.name), status: textOf(drawer.status) };
}

async function checkTill(context: TillContext): Promise<Pick<OpeningTillCheck, 'required' | 'state'>> {
  const { storeId, drawerId, deviceId, connected } = context;
  if (!connected) return { required: false, state: { kind: 'blocked', message: texts().notPrepared } };
  try {
    const policy = await brivelApi.posPolicy.fetchPosPolicy(storeId, deviceId);
    if (!isRecord(policy)) throw new Error(texts().checkFailed);
    const required = requiresOpeningCount(policy);
    const drawer = required && drawerId ? await fetchDrawer(drawerId) : null;
    return { required, state: openingTillState(policy, storeId, drawerId, drawer) };
  } catch (error) {
    return { required: null, state: { kind: 'blocked', message: errorMessage(error, texts().checkFailed) } };
  }
}

async function isDrawerOpen({ storeId, drawerId }: TillContext, drawer: DrawerRecord): Promise<boolean> {
  return openingTillState(COUNT_REQUIRED, storeId, drawerId, await fetchDrawer(drawer.id)).kind === 'ready';
}

export function createOpeningTillFlow() {
  let refreshes = 0;
  let latestCheck = 0;
  /** The drawer whose count was sent but never confirmed. The service may have it. */
  let drawerInDoubt: number | null = null;
  const store = createStore<OpeningTillFlowState>({
    context: readContext(refreshes),
    check: null,
    amount: '',
    amountRefused: false,
    note: '',
    error: '',
    saving: false,
  });

  async function runCheck(context: TillContext): Promise<void> {
    const thisCheck = ++latestCheck;
    store.setState({ context, amount: '', amountRefused: false, note: '', error: '' });
    // A sign-out or a change of cashier announces itself several times in a row. Only the last one asks the service.
    await Promise.resolve();
    if (thisCheck !== latestCheck || !context.supported) return;
    const result = await checkTill(context);
    if (thisCheck !== latestCheck) return;
    store.setState({ check: { key: context.key, contextKey: context.contextKey, ...result } });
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

  function start(): Stop {
    const stops = [
      authStore.subscribe(followContext),
      workspaceStore.subscribe(followContext),
      connectivityStore.subscribe(followContext),
      subscribeActiveCashierSession(refresh),
      // The till may have been closed elsewhere meanwhile.
      device.appState.subscribe((status) => status === 'active' && refresh()),
    ];
    void runCheck(readContext(refreshes));
    return () => {
      latestCheck++;
      for (const stop of stops) stop();
    };
  }

  async function recordCount(context: TillContext, drawer: DrawerRecord, amount: number, notes: string) {
    // Sending it again blindly would put a second count into the till's history.
    const hasArrived = drawerInDoubt === drawer.id && (await isDrawerOpen(context, drawer));
    if (!hasArrived) {
      drawerInDoubt = drawer.id;
      await brivelApi.settings.openCashDrawer(drawer.id, { amount, totalAmount: amount, notes });
      if (!(await isDrawerOpen(context, drawer))) throw new Error(texts().notConfirmed);
    }
    drawerInDoubt = null;
  }

  async function saveCount(): Promise<void> {
    const state = store.getState();
    const shown = shownTillState(state);
    if (shown?.kind !== 'count' || state.saving) return;
    const amount = openingTillAmount(state.amount);
    if (amount === null) return store.setState({ amountRefused: true, error: '' });

    store.setState({ saving: true, error: '' });
    try {
      await recordCount(state.context, shown.drawer, amount, state.note.trim() || DEFAULT_NOTE);
    } catch (error) {
      return store.setState({ saving: false, error: errorMessage(error, texts().saveFailed) });
    }

    store.setState({ saving: false });
    // A check that began meanwhile may have seen the drawer still closed, or be about another drawer.
    if (store.getState().context !== state.context) return refresh();
    latestCheck++;
    const { key, contextKey } = state.context;
    store.setState({ check: { key, contextKey, required: true, state: { kind: 'ready' } } });
  }

  async function changeTill(): Promise<void> {
    try {
      await workspaceStore.clearWorkspace();
    } catch (error) {
      store.setState({ error: errorMessage(error, texts().changeFailed) });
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
