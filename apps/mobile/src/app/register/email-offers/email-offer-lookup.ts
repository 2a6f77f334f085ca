import { brivelApi, type PersonalOfferSource } from '@brivel/api';
import { createLatest, createStore, type ReadableStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { offerCodeFromScan } from '@brivel/marketing';
import type { EmailOfferResolution } from '@brivel/records';
import type { RestaurantPosViewModel } from '@brivel/register';

export interface EmailOfferLookupState {
  /** What the review sheet shows. */
  readonly resolved: EmailOfferResolution | null;
  readonly busy: boolean;
  /** The text of the code field. */
  readonly code: string;
}

export interface OfferLookupFollowUp {
  /** The caller's own reason to drop the answer. */
  readonly isCurrent?: () => boolean;
  readonly beforePresent?: () => void;
  /** In place of the review sheet. */
  readonly onResolved?: (resolution: EmailOfferResolution, isCurrent: () => boolean) => unknown;
}

export interface EmailOfferLookupParts {
  /** An offer is resolved for one store and order type; a change of either resets the lookup. */
  readonly register: ReadableStore<Pick<RestaurantPosViewModel, 'operatingStoreId' | 'selectedOrderTypeId'>>;
  readonly onError: (message: string) => void;
}

const NOT_REDEEMABLE = 'This email special cannot be redeemed.';

/** Turns a scanned, typed or chosen code into the offer behind it. It never changes the ticket. */
export function createEmailOfferLookup({ register, onError }: EmailOfferLookupParts) {
  const store = createStore<EmailOfferLookupState>({ resolved: null, busy: false, code: '' });
  const lookups = createLatest();

  function close(): void {
    lookups.cancel();
    store.setState({ resolved: null, busy: false });
  }

  async function lookUp(
    text: string,
    followUp: OfferLookupFollowUp = {},
    allowManualAlias = false,
    source: PersonalOfferSource = 'LOOKUP',
    productId?: number,
  ): Promise<void> {
    const code = offerCodeFromScan(text, { allowManualAlias });
    const before = store.getState();
    if (before.busy && code === before.code) return;

    const isNewest = lookups.begin();
    // The sheet stays open on the earlier answer while another gift is looked up.
    const resolved = productId === undefined ? null : before.resolved;
    const { operatingStoreId, selectedOrderTypeId } = register.getState();
    if (!code || !operatingStoreId) {
      store.setState({ resolved, busy: false });
      return onError('Enter the complete offer code from the email and select a store.');
    }

    store.setState({ resolved, code, busy: true });
    const isCurrent = () => isNewest() && (followUp.isCurrent?.() ?? true);
    try {
      const { resolvePersonalOffer } = brivelApi.marketing;
      const resolution = await resolvePersonalOffer(
        code,
        operatingStoreId,
        source,
        selectedOrderTypeId,
        productId,
        true,
      );
      if (!isCurrent()) return;
      // The review sheet is drawn from both, and would take the whole register down without one.
      if (!resolution?.offer || !resolution.customer) throw new Error(NOT_REDEEMABLE);
      if (followUp.onResolved) {
        await followUp.onResolved(resolution, isCurrent);
      } else {
        followUp.beforePresent?.();
        store.setState({ resolved: resolution });
      }
    } catch (error) {
      if (isCurrent()) onError(errorMessage(error, NOT_REDEEMABLE));
    } finally {
      // After a reset the flag is another lookup's.
      if (isNewest()) store.setState({ busy: false });
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    lookUp,
    close,

    setCode(code: string): void {
      if (code === store.getState().code) return;
      close();
      store.setState({ code });
    },

    async chooseProduct(productId: number): Promise<void> {
      const { resolved } = store.getState();
      const choice = resolved?.productChoices?.find((each) => each.productId === productId);
      if (resolved && choice && choice.available !== false)
        await lookUp(resolved.offer.code, {}, false, 'LOOKUP', productId);
    },

    isCurrentOffer(resolution: EmailOfferResolution): boolean {
      const { busy, resolved } = store.getState();
      return !busy && resolved === resolution;
    },

    start(): Stop {
      const stop = register.subscribe((now, before) => {
        if (now.operatingStoreId !== before.operatingStoreId || now.selectedOrderTypeId !== before.selectedOrderTypeId)
          close();
      });
      return () => {
        stop();
        close();
      };
    },
  };
}

export type EmailOfferLookup = ReturnType<typeof createEmailOfferLookup>;
