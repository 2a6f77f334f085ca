/*
 * Decides whether a proposed cart may replace the present one, first by the stock known to the
 * device and then by the purchase limits worked out for the new cart. It reports a refusal itself
 * and returns false; making the change is left to the caller.
 */
import { cannabisCartChangeBlockingViolation } from '@brivel/cannabis';
import { mobileCartLocalStockViolation } from '@brivel/catalog';
import { device } from '@brivel/device';
import type { CartLineItem } from '@brivel/records';
import { notifyAdultEdibleLimitTransition } from '@brivel/regulator';
import { calculateCannabisCompliance, productStockWarning } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import type { RegisterCore } from '../register-core';
import type { CartFacts } from './cart-facts';
import { OPEN_QUESTIONS } from './unsellable-cart';

const CARD_UNCONFIRMED = 'The state has not confirmed this patient’s card yet. Wait a moment, or check the card.';

/** Whether a dispensary's cart may become this one. A refusal is shown. */
export function allowsCartChange(
  core: RegisterCore,
  facts: CartFacts,
  cart: readonly CartLineItem[],
  isCardUnconfirmed: boolean,
): boolean {
  const { snapshot, products } = core.getState();
  // Later entries win in a `Map`, so a product in both lists counts once, with the data from
  // `products`.
  const known = new Map([...(snapshot?.initialProducts ?? []), ...products].map((product) => [product.id, product]));
  const short = mobileCartLocalStockViolation([...known.values()], cart);
  if (short) {
    toastMessage.warningToastWithClose(productStockWarning(short));
    return false;
  }

  // Only the cart is exchanged. Guest, mode and room stay those of the present facts, so the facts
  // must be current when this is called.
  const next = calculateCannabisCompliance({ ...facts.context, cart }, facts.online, false, false, device.clock.now());
  const violation = cannabisCartChangeBlockingViolation(next);
  if (!violation) {
    // Needs the evaluation from before and the one after, since a transition shows only in
    // comparing them.
    notifyAdultEdibleLimitTransition(facts.evaluation, next);
    return true;
  }
  // The change is refused either way; this only picks the text. While the card is unconfirmed, a
  // violation among the open questions asks staff to wait instead of stating a limit.
  const isOpenQuestion = isCardUnconfirmed && OPEN_QUESTIONS.has(violation.code);
  const reason = isOpenQuestion ? CARD_UNCONFIRMED : violation.message;
  const text = reason || 'Cannabis purchase limits block this cart change.';
  core.setTicketError(text);
  toastMessage.warningToastWith10Seconds(text);
  return false;
}
