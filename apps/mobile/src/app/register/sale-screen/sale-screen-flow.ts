import { createStore, getActiveCashierSession } from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { CannabisRoomType } from '@brivel/records';
import type { PaneName } from '@brivel/ui';
import type { ReactNode } from 'react';
import { tell } from '../../common';
import { createDiscountsFlow } from '../discounts/discounts-flow';
import { createEmailOfferLookup } from '../email-offers/email-offer-lookup';
import { createPaymentFlow, type DeclinedOrder } from '../payment/payment-flow';
import { createBundleSetupFlow, type NeedsSetup } from '../product-setup/bundle-setup-flow';
import type { SaleRegister } from '../sale-register';

export interface SaleWorkspace {
  readonly lockedCannabisRoomType?: CannabisRoomType;
  /** Stands in the place of "Register". */
  readonly workspaceLabel?: string;
}

export interface SaleParts {
  readonly bundleProductNeedsSetup: NeedsSetup;
  /** Stands in a restaurant's header. */
  readonly deviceStatus?: ReactNode;
  /** Shares a row that wraps, since a running break takes a whole line. */
  readonly breakStatus?: ReactNode;
  // The ways out of the register, which stays mounted behind them.
  readonly editProduct: (product: { menuId: number; productId: number; categoryId?: number }) => void;
  readonly openDeclinedOrder?: (order: DeclinedOrder) => void;
}

interface SaleScreenState {
  /** What a phone shows: the products are the main pane, the cart is the side. */
  readonly pane: PaneName;
  /** Where the order setup opened; null while it is closed. */
  readonly setupAt: 'top' | 'ticket' | null;
  readonly bulkMode: boolean;
  readonly addressBusy: boolean;
}

/** What the screen holds beside the register: which pane, which sheet, and the flows that span several sheets. */
export function createSaleScreenFlow(register: SaleRegister, workspace: SaleWorkspace, parts: SaleParts) {
  const store = createStore<SaleScreenState>({ pane: 'main', setupAt: null, bulkMode: false, addressBusy: false });
  const payment = createPaymentFlow(register, parts.openDeclinedOrder);
  const bundleSetup = createBundleSetupFlow(register, parts.bundleProductNeedsSetup);
  const offerLookup = createEmailOfferLookup({
    register,
    onError: (message) => void tell('Email special unavailable', message),
  });
  const discounts = createDiscountsFlow(register, offerLookup);

  function askForSignIn(): Stop {
    const isSignedOut = (view = register.getState()) => view.workspaceSession.status === 'missing_token';
    if (isSignedOut()) store.setState({ setupAt: 'top' });
    return register.subscribe((now, before) => {
      if (isSignedOut(now) && !isSignedOut(before)) store.setState({ setupAt: 'top' });
    });
  }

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

    showPane: (pane: PaneName) => store.setState({ pane }),
    openSetup: (setupAt: 'top' | 'ticket') => store.setState({ setupAt }),
    closeSetup: () => store.setState({ setupAt: null }),
    setBulkMode: (bulkMode: boolean) => store.setState({ bulkMode }),
    setAddressBusy: (addressBusy: boolean) => store.setState({ addressBusy }),

    /** Equal while the same person sells from the same menu and room. It holds the token: only ever compare it. */
    identityKey(): string {
      const { tenantName, bearerToken, cashierId, profileId, stationId } = getActiveCashierSession();
      const { operatingStoreId, operatingMenuId, cannabisRoomType } = register.getState();
      const place = [operatingStoreId, operatingMenuId, workspace.lockedCannabisRoomType, cannabisRoomType];
      return JSON.stringify([tenantName, bearerToken, cashierId, profileId, stationId, ...place]);
    },

    /** All that runs for as long as the screen is shown. */
    start(): Stop {
      const stops = [askForSignIn(), offerLookup.start(), bundleSetup.start(), discounts.start()];
      return () => stops.forEach((stop) => stop());
    },
  };
}

export type SaleScreenFlow = ReturnType<typeof createSaleScreenFlow>;

export interface OfSale {
  readonly sale: SaleScreenFlow;
}
