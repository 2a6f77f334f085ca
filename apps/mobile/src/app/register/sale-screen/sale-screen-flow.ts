import {
  createStore,
  getActiveCashierSession,
  getNativeRegisterAccess,
  subscribeNativeRegisterAccess,
  tell,
} from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { CannabisRoomType } from '@brivel/records';
import type { PaneName } from '@brivel/ui';
import type { ReactNode } from 'react';
import { createCustomerDisplaySync } from '../../customer-display';
import { askToSwitchToAdultUse } from '../cannabis-prompts/adult-use-switch';
import { createCategoryPrompt } from '../cannabis-prompts/category-prompt';
import { createGramLimitPrompt } from '../cannabis-prompts/gram-limit-prompt';
import { createLineTaps } from '../cart/line-taps';
import { createCustomerFlow } from '../customer/customer-flow';
import { createReorder } from '../customer/reorder';
import { createDiscountsFlow } from '../discounts/discounts-flow';
import { createEmailOfferLookup } from '../email-offers/email-offer-lookup';
import { createLabelsFlow } from '../labels/labels-flow';
import { createPaymentFlow, type DeclinedOrder } from '../payment/payment-flow';
import { createBundleSetupFlow, type NeedsSetup } from '../product-setup/bundle-setup-flow';
import { isLoading, type SaleRegister } from '../sale-register';
import { createScanFlow } from '../scans/scan-flow';

export interface SaleWorkspace {
  readonly lockedCannabisRoomType?: CannabisRoomType;
  /** Stands in the place of "Register". */
  readonly workspaceLabel?: string;
}

export interface SaleParts {
  readonly bundleProductNeedsSetup: NeedsSetup;
  /** Stands in a restaurant's header, dense where it shares a row. */
  readonly deviceStatus?: (dense: boolean) => ReactNode;
  /** Shares a row that wraps, since a running break takes a whole line. */
  readonly breakStatus?: ReactNode;
  // The ways out of the register, which stays mounted behind them.
  readonly editProduct: (product: { menuId: number; productId: number; categoryId?: number }) => void;
  readonly openOrder: (orderId: number) => void;
  readonly openDeclinedOrder: (order: DeclinedOrder) => void;
}

/** Where the order setup opens. "guest" is the search for one, "form" the first field that has to be filled in. */
export type SetupPlace = 'top' | 'ticket' | 'guest' | 'form';

interface SaleScreenState {
  /** What a phone shows: the products are the main pane, the cart is the side. */
  readonly pane: PaneName;
  /** Null while the order setup is closed. */
  readonly setupAt: SetupPlace | null;
  readonly bulkMode: boolean;
  readonly addressBusy: boolean;
  /** False while another tab is in front. */
  readonly isFocused: boolean;
  /** Told until the next sale is over: the next line comes quickly, and would take the news along. */
  readonly leftOrderId: number | null;
}

/** What the screen holds beside the register: which pane, which sheet, and the flows that span several sheets. */
export function createSaleScreenFlow(register: SaleRegister, workspace: SaleWorkspace, parts: SaleParts) {
  const store = createStore<SaleScreenState>({
    pane: 'main',
    setupAt: null,
    bulkMode: false,
    addressBusy: false,
    isFocused: true,
    leftOrderId: null,
  });
  const payment = createPaymentFlow(register, parts.openDeclinedOrder);
  const bundleSetup = createBundleSetupFlow(register, parts.bundleProductNeedsSetup);
  const offerLookup = createEmailOfferLookup({
    register,
    onError: (message) => void tell('Email special unavailable', message),
  });
  const discounts = createDiscountsFlow(register, offerLookup);
  const showPane = (pane: PaneName) => store.setState({ pane });
  const reorder = createReorder({ register, identityKey, isBusy, isFocused: () => store.getState().isFocused });
  const customer = createCustomerFlow(register, reorder);
  const categoryPrompt = createCategoryPrompt(register);
  const gramLimit = createGramLimitPrompt({ register, payment, showPane, openOrder });
  const scans = createScanFlow({ register, offerLookup, discounts, takesScans });
  const display = createCustomerDisplaySync(register);

  /** Equal while the same person sells from the same menu and room. It holds the token: only ever compare it. */
  function identityKey(): string {
    const { tenantName, bearerToken, cashierId, profileId, stationId } = getActiveCashierSession();
    const { operatingStoreId, operatingMenuId, cannabisRoomType } = register.getState();
    const place = [operatingStoreId, operatingMenuId, workspace.lockedCannabisRoomType, cannabisRoomType];
    return JSON.stringify([tenantName, bearerToken, cashierId, profileId, stationId, ...place]);
  }

  /** Something is under way that counts on the ticket staying as it is. */
  function isBusy(): boolean {
    const view = register.getState();
    const { busy, resolved } = offerLookup.getState();
    const hasOffer = busy || resolved !== null || Boolean(view.emailOfferFulfillment);
    const hasProduct = view.productDetailModal.visible || bundleSetup.getState().step !== null;
    return payment.isOpen() || isLoading(view) || hasProduct || hasOffer;
  }

  function takesScans(): boolean {
    const isWaiting =
      payment.getState().preflightRunning || reorder.getState().preparing || categoryPrompt.getState().organizing;
    return !getNativeRegisterAccess().locked && !isWaiting && !isBusy() && !discounts.getState().pickerRequest;
  }

  /** Sheets lie over every tab, so those that lead to an order close first. */
  function openOrder(orderId: number): void {
    customer.closeContext();
    customer.closeHistory();
    store.setState({ setupAt: null });
    if (orderId === store.getState().leftOrderId) store.setState({ leftOrderId: null });
    parts.openOrder(orderId);
  }

  function askForSignIn(): Stop {
    const isSignedOut = (view = register.getState()) => view.workspaceSession.status === 'missing_token';
    if (isSignedOut()) store.setState({ setupAt: 'top' });
    return register.subscribe((now, before) => {
      if (isSignedOut(now) && !isSignedOut(before)) store.setState({ setupAt: 'top' });
    });
  }

  /** A sheet stays open behind the lock, for whoever comes back to it. The next person begins without it. */
  function closeSetupAtHandover(): Stop {
    let { cashierId } = getNativeRegisterAccess();
    return subscribeNativeRegisterAccess(() => {
      const now = getNativeRegisterAccess();
      if (now.locked || now.cashierId === cashierId) return;
      cashierId = now.cashierId;
      store.setState({ setupAt: null });
    });
  }

  /** On a phone the next ticket begins with the products, also if the last one was charged or saved from the cart. */
  const showProductsForNextTicket = (): Stop =>
    register.subscribe((now, before) => {
      if (before.ticketCart.length > 0 && now.ticketCart.length === 0) showPane('main');
    });

  const followLeftOrders = (): Stop =>
    register.subscribe((now, before) => {
      const { leftOrderId, ticketCart } = now;
      const isLeftNow = leftOrderId !== null && leftOrderId !== before.leftOrderId;
      const hasSaleEnded = leftOrderId === null && before.ticketCart.length > 0 && ticketCart.length === 0;
      if (isLeftNow || hasSaleEnded) store.setState({ leftOrderId });
    });

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    register,
    workspace,
    editProduct: parts.editProduct,
    deviceStatus: parts.deviceStatus,
    breakStatus: parts.breakStatus,
    bundleSetup,
    payment,
    offerLookup,
    discounts,
    customer,
    reorder,
    categoryPrompt,
    gramLimit,
    scans,
    display,
    labels: createLabelsFlow(register),
    lineTaps: createLineTaps(register),

    identityKey,
    openOrder,
    showPane,
    switchToAdultUse: () => void askToSwitchToAdultUse(register),
    setFocused: (isFocused: boolean) => store.setState({ isFocused }),
    openSetup: (setupAt: SetupPlace) => store.setState({ setupAt }),
    closeSetup: () => store.setState({ setupAt: null }),
    setBulkMode: (bulkMode: boolean) => store.setState({ bulkMode }),
    setAddressBusy: (addressBusy: boolean) => store.setState({ addressBusy }),

    /** All that runs for as long as the screen is shown. */
    start(): Stop {
      const flows = [payment, offerLookup, bundleSetup, discounts, customer, categoryPrompt, gramLimit, scans, display];
      const ownStops = [
        askForSignIn(),
        closeSetupAtHandover(),
        showProductsForNextTicket(),
        followLeftOrders(),
        reorder.cancel,
      ];
      const stops = [...ownStops, ...flows.map((flow) => flow.start())];
      return () => stops.forEach((stop) => stop());
    },
  };
}

export type SaleScreenFlow = ReturnType<typeof createSaleScreenFlow>;

export interface OfSale {
  readonly sale: SaleScreenFlow;
}
