import { createLatest, createStore } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import {
  getScaleQuantity,
  INITIAL_QUANTITY_BINDING,
  loadMobileScaleConfig,
  mobileScaleSession,
  nextManualOverrideState,
  type MobileScaleConfig,
  type QuantityBinding,
  type ScaleQuantity,
  type ScaleSessionSnapshot,
} from '@brivel/peripherals';
import { toastMessage } from '@brivel/ui/messages';
import { getScaleProductEligibility, isSoldInWholePackages, type ScaleProduct } from './eligibility';

export interface ScaleContext {
  readonly visible: boolean;
  readonly product: ScaleProduct | null;
  readonly storeId?: number | null;
  readonly stationId?: number | null;
  readonly onQuantity: (quantity: number) => void;
  /** While it answers true the quantity stands, whatever is lifted off the scale or put on it. */
  readonly isHeld?: () => boolean;
}

/** "scale" follows the readings; "applied" took one reading for a product that is not sold by weight. */
export type ScaleChoice = 'pending' | 'scale' | 'manual' | 'applied';

export interface ProductScaleState {
  /** What is being weighed; null while the sheet is out of sight or knows no station. */
  readonly product: ScaleProduct | null;
  readonly config: MobileScaleConfig | null;
  readonly snapshot: ScaleSessionSnapshot;
  readonly choice: ScaleChoice;
}

/** The quantity that the scale's reading stands for; null until it may be committed. */
export function scaleQuantityOf({ product, config, snapshot }: ProductScaleState): ScaleQuantity | null {
  if (!product || !config?.configured || isSoldInWholePackages(product)) return null;
  return getScaleQuantity(snapshot, product.saleUnit, config.lockMode);
}

/** Runs the station's scale for one open sheet, and sets the sheet's quantity once the cashier has agreed to that. */
export function createProductScale() {
  const session = mobileScaleSession;
  const { getState, subscribe, setState } = createStore<ProductScaleState>({
    product: null,
    config: null,
    snapshot: session.getSnapshot(),
    choice: 'pending',
  });
  const cycles = createLatest();
  let context: ScaleContext | null = null;
  let cycleKey: string | null = null;
  let binding: QuantityBinding = INITIAL_QUANTITY_BINDING;
  let lastPushed: string | null = null;
  let toldOfDisconnect = false;

  const isWeighable = () => getScaleProductEligibility(getState().product).eligible;

  function push({ quantity, formatted }: ScaleQuantity): void {
    lastPushed = formatted;
    context?.onQuantity(quantity);
  }

  function followReading(): void {
    const state = getState();
    const { reading } = state.snapshot;
    const weighed = state.choice === 'scale' && isWeighable() ? scaleQuantityOf(state) : null;
    if (!weighed || !reading || context?.isHeld?.()) return;
    const next = nextManualOverrideState(binding, reading.grams, device.clock.now());
    binding = next.state;
    // The scale is asked three times a second; a steady reading sets the quantity once.
    if (next.resume && weighed.formatted !== lastPushed) push(weighed);
  }

  function tellOfDisconnect(): void {
    const { config, snapshot } = getState();
    if (snapshot.connection === 'connected') toldOfDisconnect = false;
    if (snapshot.connection !== 'disconnected' || toldOfDisconnect || !config?.configured || !isWeighable()) return;
    toldOfDisconnect = true;
    toastMessage.warningToastWithClose('Scale disconnected. Quantity remains manual.');
  }

  async function beginCycle({ visible, product, storeId, stationId }: ScaleContext): Promise<void> {
    const isCurrent = cycles.begin();
    const hasContext = visible && product && storeId && stationId;
    binding = INITIAL_QUANTITY_BINDING;
    lastPushed = null;
    setState({ product: hasContext ? product : null, config: null, choice: 'pending' });
    void session.stop();
    if (!hasContext) return;

    function weighWith(config: MobileScaleConfig | null): void {
      if (!isCurrent()) return;
      setState({ config });
      if (config && device.appState.current() !== 'background') void session.start(config);
    }
    // Without one, the row says that no scale is configured, and the quantity is set by hand.
    weighWith(await loadMobileScaleConfig(storeId, stationId, weighWith).catch(() => null));
  }

  function follow(next: ScaleContext): void {
    const { visible, product, storeId, stationId } = (context = next);
    const key = JSON.stringify([visible, product?.id, product?.saleUnit, product?.soldByWeight, storeId, stationId]);
    if (key === cycleKey) return;
    cycleKey = key;
    void beginCycle(next);
  }

  function start(): Stop {
    const stopReadings = session.subscribe(() => {
      setState({ snapshot: session.getSnapshot() });
      followReading();
      tellOfDisconnect();
    });
    const stopAppState = device.appState.subscribe((status) => {
      const { config } = getState();
      if (config?.configured) void (status === 'active' ? session.start(config) : session.stop());
    });
    return () => {
      stopReadings();
      stopAppState();
      cycles.cancel();
      cycleKey = null;
      void session.stop();
    };
  }

  function markManualOverride(): void {
    const manualBaselineGrams = getState().snapshot.reading?.grams ?? null;
    binding = { manualOverride: true, manualBaselineGrams, changedSince: null };
    lastPushed = null;
    setState({ choice: 'manual' });
  }

  function acceptDetectedWeight(): void {
    const state = getState();
    const { reading } = state.snapshot;
    const weighed = scaleQuantityOf(state);
    if (!weighed || !reading) return;
    binding = INITIAL_QUANTITY_BINDING;
    setState({ choice: isWeighable() ? 'scale' : 'applied' });
    push(weighed);
    toastMessage.successToast(`Scale weight applied · ${reading.sourceValue} ${reading.unit}`);
  }

  return {
    getState,
    subscribe,
    start,
    follow,
    markManualOverride,
    acceptDetectedWeight,
    reviewDetectedWeight: (): void => setState({ choice: 'pending' }),
  };
}
