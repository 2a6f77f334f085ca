/*
 * Translates between a cart discount and the pair that the sheet edits, a choice and the text
 * typed for it. entryFor goes from the discount in force to that pair, and readDiscount goes back,
 * answering with a discount or with the words of a refusal. Totals including tax are tried out on
 * the checkout draft, while the others are built from the table of terms and then checked against
 * their limits. Nothing is kept between calls.
 */
import { errorMessage } from '@brivel/core/values';
import type { CartDiscount } from '@brivel/records';
import {
  applyPosDiscountToCheckout,
  cannabisPennySubtotalFloor,
  createTaxInclusiveDiscount,
  MILITARY_DISCOUNT_LABEL,
  ORDER_DISCOUNT_LABELS,
} from '@brivel/sale-rules';
import { plainMoney } from '@brivel/ui';
import type { DiscountSheetProps } from './discount-sheet.types';

/**
 * The rate travels inside the string in percent, so 1250 basis points make 'military:12.5'.
 */
type MilitaryChoice = `military:${number}`;
export type LabelledChoice = keyof typeof ORDER_DISCOUNT_LABELS;
export type DiscountChoice = LabelledChoice | MilitaryChoice | 'inclusive';

export interface DiscountEntry {
  readonly choice: DiscountChoice;
  readonly amountText: string;
}

type Ticket = Pick<
  DiscountSheetProps,
  'subtotal' | 'checkoutDraft' | 'hasOtherDiscounts' | 'cartLines' | 'minimumLineAmount'
>;

/** Whatever its name says. */
export const HALF_ORDER_PERCENT = 20;

/** Where the value isn't given, the cashier enters it. */
const TERMS: Record<LabelledChoice, { readonly mode: CartDiscount['mode']; readonly value?: number }> = {
  half: { mode: 'percent', value: HALF_ORDER_PERCENT },
  custom_fixed: { mode: 'fixed' },
  custom_percent: { mode: 'percent' },
};

export const isMilitary = ({ label }: CartDiscount): boolean => label.startsWith(MILITARY_DISCOUNT_LABEL);
const isMilitaryChoice = (choice: DiscountChoice): choice is MilitaryChoice => choice.startsWith('military:');
export const isCustom = (choice: DiscountChoice): boolean => choice === 'custom_fixed' || choice === 'custom_percent';

/** What the sheet opens on. A Half Order in force comes back as a custom 20 %. */
export function entryFor(current: CartDiscount | null): DiscountEntry {
  if (!current) return { choice: 'half', amountText: '' };
  // Comes before the mode test, as such a discount has a mode too. A total of 0 also counts as
  // given.
  if (current.totalIncludingTax != null) return { choice: 'inclusive', amountText: String(current.totalIncludingTax) };
  if (isMilitary(current)) return { choice: `military:${current.value}`, amountText: '' };
  return { choice: current.mode === 'fixed' ? 'custom_fixed' : 'custom_percent', amountText: String(current.value) };
}

export type ReadDiscount = { readonly discount: CartDiscount } | { readonly refusal: string };

function totalIncludingTax(total: number, ticket: Ticket): ReadDiscount {
  const { checkoutDraft, hasOtherDiscounts, cartLines, minimumLineAmount } = ticket;
  const unavailable = 'Tax configuration is unavailable.';
  if (hasOtherDiscounts) return { refusal: 'Remove promo and loyalty discounts before setting a total including tax.' };
  if (!checkoutDraft) return { refusal: unavailable };
  try {
    const discount = createTaxInclusiveDiscount(checkoutDraft, total);
    const minimumNetSubtotal = minimumLineAmount ? cannabisPennySubtotalFloor(cartLines) : 0;
    // A trial run: just the error is used, and the discounted checkout is dropped.
    const { taxInclusiveError } = applyPosDiscountToCheckout(checkoutDraft, discount, { minimumNetSubtotal });
    return taxInclusiveError ? { refusal: taxInclusiveError } : { discount };
  } catch (failure) {
    return { refusal: errorMessage(failure, unavailable) };
  }
}

function plainDiscount(choice: Exclude<DiscountChoice, 'inclusive'>, entered: number): CartDiscount {
  // The terms are spread last, so the fixed 20 of a Half Order replaces the 0 read from its empty
  // field, while the custom choices keep what was entered.
  if (!isMilitaryChoice(choice)) return { label: ORDER_DISCOUNT_LABELS[choice], value: entered, ...TERMS[choice] };
  const rate = Number(choice.slice('military:'.length));
  return { label: `${MILITARY_DISCOUNT_LABEL} ${rate}%`, mode: 'percent', value: rate };
}

/** The discount that the entry stands for, or why this ticket can't have it. */
export function readDiscount({ choice, amountText }: DiscountEntry, ticket: Ticket): ReadDiscount {
  // Surrounding spaces are ignored, an empty field gives 0, and '1,50' gives NaN, which the finite
  // check below catches for plain discounts.
  const amount = Number(amountText);
  if (choice === 'inclusive') return totalIncludingTax(amount, ticket);
  if (ticket.subtotal <= 0) return { refusal: 'Add items before applying a cart discount.' };

  const discount = plainDiscount(choice, amount);
  const { mode, value } = discount;
  if (!Number.isFinite(value) || value <= 0)
    return { refusal: mode === 'fixed' ? 'Enter an amount greater than $0.00.' : 'Enter a percent greater than 0.' };
  if (mode === 'percent' && value > 100) return { refusal: 'Percent discounts cannot be more than 100%.' };
  // The whole subtotal may go: on 10.00 an entry of 10 passes and 10.01 is refused.
  if (mode === 'fixed' && value > ticket.subtotal)
    return { refusal: `Discount cannot be more than ${plainMoney(ticket.subtotal)}.` };
  return { discount };
}
