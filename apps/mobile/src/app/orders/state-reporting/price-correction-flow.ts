/*
 * Holds the state of a price correction and makes its service calls, independent of any component.
 * Opening reads the saved status, preview turns the typed texts into figures with a token, and
 * confirm sends those previewed values back. Resume continues a correction that was begun but not
 * completed. All of these calls run through act, which lets one run at a time and turns a failure
 * into the error text. Once a confirm or resume succeeds, the host reloads the order.
 */
import {
  brivelApi,
  readPriceCorrectionPreview,
  readPriceCorrectionStatus,
  type RldPriceCorrectionPreview,
  type RldPriceCorrectionRequest,
  type RldPriceCorrectionStatus,
} from '@brivel/api';
import { createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';

export interface OrderPriceCorrectionProps {
  readonly orderId: number;
  /** Reloads the order. */
  readonly onChanged: () => Promise<unknown> | void;
}

interface CorrectionTexts {
  readonly totalText: string;
  readonly cashText: string;
  readonly reason: string;
}

export interface CorrectionState extends CorrectionTexts {
  readonly open: boolean;
  readonly preview: RldPriceCorrectionPreview | null;
  readonly saved: RldPriceCorrectionStatus | null;
  readonly busy: boolean;
  readonly error: string | null;
}

/**
 * Accepts 12, 12.5 and 0.00, but not .5, 12., 1,000 or 12.345. Signs and exponents fail as well,
 * so Number never yields NaN for a text that passed.
 */
const DOLLARS_AND_CENTS = /^\d+(\.\d{1,2})?$/;
const SHORTEST_REASON = 10;
const FAILED = 'The correction could not be completed.';

/**
 * Any saved status but COMPLETE counts as pending, including one this code doesn't know.
 */
export const isPending = ({ saved }: CorrectionState): boolean => saved !== null && saved.status !== 'COMPLETE';

export const canPreview = ({ busy, reason }: CorrectionState): boolean =>
  !busy && reason.trim().length >= SHORTEST_REASON;

function requestOf({ totalText, cashText, reason }: CorrectionTexts): RldPriceCorrectionRequest {
  const [total, cash] = [totalText.trim(), cashText.trim()];
  if (!DOLLARS_AND_CENTS.test(total) || Number(total) <= 0) {
    throw new Error('Enter a positive total with no more than two decimal places.');
  }
  if (cash && !DOLLARS_AND_CENTS.test(cash)) {
    throw new Error('Enter actual cash collected with no more than two decimal places, or leave it blank.');
  }
  // The cash is tested as text, so a typed 0 is sent as 0, while a blank field leaves the key out.
  return { totalIncludingTax: Number(total), reason, ...(cash && { actualCashCollected: Number(cash) }) };
}

/** Voids a sale's state ticket and submits it again at a corrected total. No money moves. */
export function createPriceCorrectionFlow(host: () => OrderPriceCorrectionProps) {
  const compliance = brivelApi.cannabisCompliance;
  const { getState, setState, subscribe } = createStore<CorrectionState>({
    open: false,
    totalText: '',
    cashText: '',
    reason: '',
    preview: null,
    saved: null,
    busy: false,
    error: null,
  });
  const readStatus = async () => readPriceCorrectionStatus(await compliance.priceCorrectionStatus(host().orderId));

  async function act(work: (orderId: number) => Promise<void>, failure = FAILED): Promise<void> {
    // No await stands between this check and setting busy, so the second of two quick presses
    // returns here. It is dropped, not queued.
    if (getState().busy) return;
    setState({ busy: true });
    try {
      await work(host().orderId);
    } catch (error) {
      setState({ error: errorMessage(error, failure) });
    }
    setState({ busy: false });
  }

  async function toggle(): Promise<void> {
    const { open, busy } = getState();
    if (busy) return;
    setState({ open: !open });
    // Here open is the value from before the flip, so the status is read on each opening and not
    // on closing.
    if (!open) await act(async () => setState({ saved: await readStatus() }), 'Unable to load correction status.');
  }

  async function preview(): Promise<void> {
    if (!canPreview(getState())) return;
    await act(async (orderId) => {
      setState({ error: null });
      const request = requestOf(getState());
      // The old figures go once the texts have passed requestOf. If the service then fails, none
      // are left to confirm.
      setState({ preview: null });
      setState({ preview: readPriceCorrectionPreview(await compliance.previewPriceCorrection(orderId, request)) });
    });
  }

  async function submit(call: Promise<unknown>): Promise<void> {
    try {
      setState({ saved: readPriceCorrectionStatus(await call), preview: null });
    } catch (error) {
      // The service may have got as far as the void. Without its word on that, the first failure is all there is to say.
      await readStatus().then(
        (saved) => setState({ saved, preview: null }),
        () => undefined,
      );
      // Passed on so that act shows the first failure, whether or not the status could be read. It
      // also skips onChanged.
      throw error;
    }
    await host().onChanged();
  }

  return {
    getState,
    subscribe,
    toggle,
    preview,
    // Any edit drops the preview, so figures that no longer match the texts can't be confirmed.
    type: (texts: Partial<CorrectionTexts>) => setState({ ...texts, preview: null }),
    confirm: () =>
      act((orderId) => {
        const previewed = getState().preview;
        if (!previewed) throw new Error('Preview the correction first.');
        setState({ error: null });
        // Taken from the preview and not from the fields, so what is confirmed is what was shown.
        const { totalIncludingTax, reason, previewToken, actualCashCollected } = previewed;
        const body = { totalIncludingTax, reason, previewToken, actualCashCollected };
        return submit(compliance.confirmPriceCorrection(orderId, body));
      }),
    resume: () =>
      act((orderId) => {
        setState({ error: null });
        return submit(compliance.resumePriceCorrection(orderId));
      }),
  };
}
