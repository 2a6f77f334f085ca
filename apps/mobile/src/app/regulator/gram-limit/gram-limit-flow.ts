import { brivelApi, type MetadataGapLine, type MetadataGapSalePreview } from '@brivel/api';
import {
  createLatest,
  createStore,
  getActiveCashierSession,
  getNativeRegisterAccess,
  subscribeActiveCashierSession,
  subscribeNativeRegisterAccess,
} from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { CannabisComplianceStatus, CannabisRoomType } from '@brivel/records';
import { authorizeMobileMetadataGapSale, previewMobileMetadataGapSale } from '@brivel/regulator';

export type GapLineHandler = (orderDetailId: number, productId: number) => unknown;

/** What the manager and the cashier fill in. */
export interface GapSaleForm {
  readonly reason: string;
  readonly cashierConfirmed: boolean;
  readonly managerId: string;
  readonly managerPin: string;
}

export interface GramLimitState extends GapSaleForm {
  /** Only ever one that proves the rejection and has an affected line. */
  readonly preview: MetadataGapSalePreview | null;
  readonly verifying: boolean;
  readonly refreshing: boolean;
  readonly authorizing: boolean;
  readonly reviewOpen: boolean;
  readonly errorText: string | null;
}

export interface GramLimitParts {
  /** Null for a ticket that isn't saved, which has nothing to verify. */
  readonly orderId: number | null;
  readonly reportedGrams: number;
  readonly onAuthorized: (reply: CannabisComplianceStatus) => unknown;
}

/** Another after every lock and unlock, and with another cashier. */
const turnAtRegister = () => `${getNativeRegisterAccess().revision}:${getActiveCashierSession().cashierId}`;

/** One rejection of one order. Another gets another flow, so that no late preview is shown or authorised for it. */
export function createGramLimitFlow({ orderId, reportedGrams, onAuthorized }: GramLimitParts) {
  const { getState, setState, subscribe } = createStore<GramLimitState>({
    preview: null,
    verifying: false,
    refreshing: false,
    authorizing: false,
    reviewOpen: false,
    errorText: null,
    reason: '',
    cashierConfirmed: false,
    managerId: '',
    managerPin: '',
  });
  const verifications = createLatest();

  async function verify(): Promise<void> {
    if (orderId === null) return;
    const isCurrent = verifications.begin();
    setState({ verifying: true, errorText: null });
    const outcome = await previewMobileMetadataGapSale(orderId, reportedGrams).then(
      (preview) => ({ preview }),
      (error: unknown) => ({ preview: null, errorText: errorMessage(error, 'The RLD failure could not be verified.') }),
    );
    if (isCurrent()) setState({ ...outcome, verifying: false });
  }

  function start(): Stop {
    void verify();
    // The sheet outlasts a lock. Who comes next must find neither a tick beside their name nor a manager's PIN.
    let turn = turnAtRegister();
    function forgetApproval(): void {
      if (turn === turnAtRegister()) return;
      turn = turnAtRegister();
      setState({ cashierConfirmed: false, managerPin: '' });
    }
    const stops = [
      verifications.cancel,
      subscribeActiveCashierSession(forgetApproval),
      subscribeNativeRegisterAccess(forgetApproval),
    ];
    return () => stops.forEach((stop) => stop());
  }

  /** Runs a step, and shows its failure as the one error text. */
  async function attempt(step: () => unknown, fallback: string): Promise<void> {
    setState({ errorText: null });
    try {
      await step();
    } catch (error) {
      setState({ errorText: errorMessage(error, fallback) });
    }
  }

  async function refreshInventory(storeId: number | null | undefined, roomType: CannabisRoomType): Promise<void> {
    if (storeId == null || getState().refreshing) return;
    const isShown = verifications.hold();
    setState({ refreshing: true });
    await attempt(async () => {
      await brivelApi.cannabisCompliance.refreshProductionInventory(storeId, roomType);
      if (isShown()) await verify();
    }, 'RLD inventory could not be refreshed.');
    setState({ refreshing: false });
  }

  function runLineAction(handler: GapLineHandler, { orderDetailId, productId }: MetadataGapLine): Promise<void> {
    return attempt(() => handler(orderDetailId, productId), 'The affected cart line could not be changed.');
  }

  async function authorize(): Promise<void> {
    const { preview, cashierConfirmed, reason, managerId, managerPin, authorizing } = getState();
    if (authorizing) return;
    if (!preview || orderId === null || !cashierConfirmed)
      return setState({ errorText: 'Confirm the active cashier before continuing.' });

    setState({ authorizing: true });
    const request = { orderId, expectedReportedGrams: reportedGrams, reason, managerId, managerPin, preview };
    await attempt(
      async () => onAuthorized(await authorizeMobileMetadataGapSale(request)),
      'The gap sale could not be authorized.',
    );
    setState({ managerPin: '', authorizing: false });
  }

  return {
    getState,
    subscribe,
    start,
    refreshInventory,
    runLineAction,
    authorize,
    openReview: () => setState({ reviewOpen: true }),
    fill: (fields: Partial<GapSaleForm>) => setState(fields),
  };
}

export type GramLimitFlow = ReturnType<typeof createGramLimitFlow>;
