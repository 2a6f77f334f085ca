/*
 * Drives one opening of the cart discount sheet as a small state machine held in a store. Submit
 * runs the current step: the select step reads the entry and either reports the discount at once
 * or moves on to the cashier's PIN, whose quote may lead on to a manager's approval. A discount
 * that gets through ends in onAuthorized, with the quote and approval gathered on the way, or null
 * for those not needed. Submit does nothing while a request is out, and the props are read afresh
 * through inputs().
 */
import { brivelApi } from '@brivel/api';
import { actingCashierId, createLatest, createStore, getActiveCashierSession } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { CartDiscount, DiscountQuote } from '@brivel/records';
import { discountAuthorizationRequired, makeRequestKey, plainCents } from '@brivel/sale-rules';
import { createCouponEntry } from './coupon-entry';
import {
  entryFor,
  isCustom,
  isMilitary,
  readDiscount,
  type DiscountChoice,
  type DiscountEntry,
} from './discount-choice';
import type { DiscountSheetProps } from './discount-sheet.types';

export type DiscountSection = 'discount' | 'coupon' | 'email';

/**
 * Each later step carries what was settled before it, so the discount that was quoted is the one
 * that gets approved, whatever the entry holds by then.
 */
type Step =
  | { readonly name: 'select' }
  | { readonly name: 'cashier'; readonly discount: CartDiscount }
  | {
      readonly name: 'manager';
      readonly discount: CartDiscount;
      readonly quote: DiscountQuote;
      readonly overrideId: number;
    };

export interface DiscountSheetState extends DiscountEntry {
  readonly section: DiscountSection;
  readonly step: Step;
  readonly cashierPin: string;
  readonly managerId: string;
  readonly managerPin: string;
  readonly scanning: boolean;
  readonly busy: boolean;
  readonly error: string | null;
}

const NOT_AUTHORIZED = 'Discount authorization failed.';
const NOT_APPROVED = 'Manager approval failed.';

/**
 * Puts a discount in the terms of the quote call: 12.5 percent becomes a rate of 1250 basis
 * points, and 5 dollars off becomes 500 cents. A military discount is told by its label and still
 * sends its rate, as its mode is percent.
 */
function requested(discount: CartDiscount) {
  // A percent in basis points and dollars in cents are the same sum.
  const hundredths = plainCents(discount.value);
  const plainType = discount.mode === 'percent' ? 'PERCENT' : 'FIXED';
  return {
    discountType: isMilitary(discount) ? 'MILITARY' : plainType,
    ...(discount.mode === 'percent' ? { requestedRateBps: hundredths } : { requestedAmountCents: hundredths }),
  } as const;
}

/** One opening of the sheet: the choice, then the cashier's PIN and a manager's, where the store asks for them. */
export function createDiscountSheetFlow(inputs: () => DiscountSheetProps) {
  const store = createStore<DiscountSheetState>({
    ...entryFor(inputs().currentDiscount),
    section: 'discount',
    step: { name: 'select' },
    cashierPin: '',
    managerId: '',
    managerPin: '',
    scanning: false,
    busy: false,
    error: null,
  });
  // Gives each request a check of whether it is still wanted. The cleanup returned by start
  // cancels it, so that a late answer can be dropped.
  const requests = createLatest();
  const setError = (error: string | null) => store.setState({ error });

  function applySelection(): void {
    const { policy, onAuthorized } = inputs();
    const read = readDiscount(store.getState(), inputs());
    if ('refusal' in read) return setError(read.refusal);
    const { discount } = read;
    // The acting cashier's role goes first, then the profile's, and the policy's own role counts
    // when neither is known.
    const { cashierRole, profileRole } = getActiveCashierSession();
    // Only a total that equals the full price gets here with nothing off.
    const needsPin =
      discount.value > 0 && discountAuthorizationRequired(policy, cashierRole ?? profileRole ?? policy?.role);
    if (needsPin) store.setState({ step: { name: 'cashier', discount }, error: null });
    else onAuthorized(discount, null, null);
  }

  // Keeps the busy flag up around a request and turns a throw into the message shown. The finally
  // part also empties the manager's PIN, so a refused one must be typed again, while the manager's
  // id stays.
  async function ask(fallback: string, request: (isCurrent: () => boolean) => Promise<void>): Promise<void> {
    store.setState({ busy: true, error: null });
    try {
      await request(requests.begin());
    } catch (failure) {
      setError(errorMessage(failure, fallback));
    } finally {
      store.setState({ busy: false, managerPin: '' });
    }
  }

  async function authorizeCashier(discount: CartDiscount): Promise<void> {
    const { cashierPin } = store.getState();
    const { storeId, customerId, subtotal } = inputs();
    const cashierId = actingCashierId();
    if (!cashierId || !cashierPin.trim()) return setError('Enter the active cashier PIN.');

    await ask(NOT_AUTHORIZED, async (isCurrent) => {
      const quote = await brivelApi.posPolicy.quoteDiscount({
        storeId,
        deviceId: getActiveCashierSession().deviceId,
        cashierId,
        cashierPin,
        customerId,
        subtotalCents: plainCents(subtotal),
        ...requested(discount),
        currentDiscountCents: 0,
      });
      // After a cancelled run the answer must neither move the step on nor apply the discount.
      if (!isCurrent()) return;
      store.setState({ cashierPin: '' });
      if (!quote) throw new Error(NOT_AUTHORIZED);
      if (!quote.requiresManagerOverride) return inputs().onAuthorized(discount, quote, null);

      // The override is asked for in dollars, so a quote of 187 cents goes out as 1.87. The
      // manager step then holds its id, and a wrong PIN is tried again on that same override
      // instead of asking for another.
      const override = await brivelApi.posPolicy.requestDiscountOverride({
        cashierId,
        storeId,
        amount: quote.discountCents / 100,
        reason: `Manager approval required for ${quote.discountType} discount`,
        requestKey: makeRequestKey('discount-override'),
        discountFingerprint: quote.discountFingerprint,
      });
      if (!override?.id) throw new Error(NOT_AUTHORIZED);
      store.setState({ step: { name: 'manager', discount, quote, overrideId: override.id } });
    });
  }

  async function authorizeManager({ discount, quote, overrideId }: Extract<Step, { name: 'manager' }>): Promise<void> {
    const { managerId: idText, managerPin } = store.getState();
    // An empty id reads as 0 and letters as NaN, and the test below stops both.
    const managerId = Number(idText);
    if (!Number.isFinite(managerId) || managerId <= 0 || !managerPin.trim())
      return setError('Enter the approving manager user ID and PIN.');

    await ask(NOT_APPROVED, async (isCurrent) => {
      const approval = await brivelApi.posPolicy.approveDiscountOverride(overrideId, managerId, managerPin);
      // An answer without a token counts as a refusal, so the step stays and another PIN can be
      // tried.
      if (!approval?.approvalToken) throw new Error(NOT_APPROVED);
      if (isCurrent()) inputs().onAuthorized(discount, quote, approval);
    });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    coupons: createCouponEntry(inputs, setError),
    setError,

    showSection: (section: DiscountSection) =>
      store.setState(section === 'discount' ? { section } : { section, error: null }),
    typeAmount: (amountText: string) => store.setState({ amountText, error: null }),
    typeCredentials: (typed: Partial<Pick<DiscountSheetState, 'cashierPin' | 'managerId' | 'managerPin'>>) =>
      store.setState(typed),
    startScan: () => store.setState({ scanning: true, error: null }),
    stopScan: () => store.setState({ scanning: false }),

    /** Always with an empty field: 50 dollars must not turn into 50 percent. */
    choose: (choice: DiscountChoice) => store.setState({ choice, amountText: '', error: null }),

    /** A second tap on an option that has a field keeps what was typed. */
    chooseOption(option: DiscountChoice): void {
      // Custom counts as open for either kind, so a tap on it while percent is chosen keeps
      // percent and its number. Half and military have no text to keep and are simply chosen anew.
      const { choice } = store.getState();
      const isOpenAlready = isCustom(option) ? isCustom(choice) : option === 'inclusive' && choice === option;
      store.setState(isOpenAlready ? { error: null } : { choice: option, amountText: '', error: null });
    },

    /** The main button, and the done key of the step's last field. */
    async submit(): Promise<void> {
      const { busy, step } = store.getState();
      if (busy) return;
      if (step.name === 'select') applySelection();
      else if (step.name === 'cashier') await authorizeCashier(step.discount);
      else await authorizeManager(step);
    },

    /** Not while the service is asked: its answer would apply the discount that was just cancelled. */
    cancel(): void {
      if (!store.getState().busy) inputs().onCancel();
    },

    // Does nothing on opening but return the cleanup, which is to run when the sheet goes.
    start: () => () => requests.cancel(),
  };
}

export type DiscountSheetFlow = ReturnType<typeof createDiscountSheetFlow>;

export interface DiscountSectionProps {
  readonly flow: DiscountSheetFlow;
  readonly state: DiscountSheetState;
  readonly sheet: DiscountSheetProps;
}
