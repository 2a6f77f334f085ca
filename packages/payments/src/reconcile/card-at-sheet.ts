import type { PaymentList } from './payment-list';
import { cardMoves, type StripeOfflinePayment, type TakenCardPayment, wasApproved } from './card-record';

/** What a card's answer says. After "unknown" Stripe may have the money all the same. */
export interface CardAnswered {
  readonly outcome: 'approved' | 'stored' | 'turned down' | 'unknown';
  readonly paymentIntentId?: string | null;
}

interface SheetParts {
  readonly list: PaymentList;
  readonly ownerKey: string;
  readonly newCard: (payment: TakenCardPayment, ownerKey: string) => StripeOfflinePayment;
  /** Has the queue put a card on its order that its sheet has given up. */
  readonly recordFromQueue: (card: StripeOfflinePayment) => Promise<unknown>;
}

/** A card that is charged without a note of it on the device may be charged again after a kill. */
export const paymentNotStored = (cause?: unknown) =>
  new Error("This device can't store the payment now, so no card can be charged. Free some space, or take cash.", {
    cause,
  });

/** For the sheet that takes one card. Open it before the card is asked for: the payment then stays its cashier's. */
export function createCardAtSheet({ list, ownerKey, newCard, recordFromQueue }: SheetParts) {
  let card: StripeOfflinePayment | null = null;
  let handingOver = Promise.resolve();

  /** A resumed card may be known already, also as another cashier's. */
  async function findKnown({ localPaymentIntentId }: TakenCardPayment): Promise<StripeOfflinePayment | undefined> {
    await list.load();
    return list.all().find((one) => one.localPaymentIntentId === localPaymentIntentId);
  }
  const cardOf = async (payment: TakenCardPayment) =>
    (await findKnown(payment)) ?? list.add(newCard(payment, ownerKey));

  /** After a kill, nobody else knows that the card was about to be charged. */
  async function noteAsked(payment: TakenCardPayment): Promise<StripeOfflinePayment> {
    const known = await findKnown(payment);
    const asked = known ?? list.add(newCard(payment, ownerKey));
    cardMoves.ask(asked);
    asked.inHandOf = 'reader';
    if (await list.save()) return asked;
    asked.inHandOf = undefined;
    if (!known) list.keepOnly((other) => other !== asked);
    throw paymentNotStored();
  }

  async function forget(paymentIntentId: string): Promise<void> {
    list.keepOnly((other) => other.localPaymentIntentId !== paymentIntentId);
    await list.save();
  }

  /** It is on the device from here on: else a kill would leave its order unpaid. */
  async function keep(approved: StripeOfflinePayment): Promise<void> {
    card = approved;
    cardMoves.approve(approved);
    if (approved.inHandOf !== 'request') approved.inHandOf = 'sheet';
    await list.save();
  }

  async function letGo(): Promise<void> {
    if (card?.inHandOf !== 'sheet') return;
    card.inHandOf = undefined;
    await list.save();
    await recordFromQueue(card);
  }

  async function handOver(record: () => unknown): Promise<void> {
    const answer = await record();
    if (answer === false) return letGo();
    const recorded = card;
    card = null;
    if (!recorded) return;
    if (answer !== 'told') return forget(recorded.localPaymentIntentId);
    recorded.inHandOf = undefined;
    cardMoves.tell(recorded);
    await list.save();
  }

  return {
    /** Runs the request that may take the customer's money. Closing the sheet doesn't end it. */
    async ask<Answer>(
      payment: TakenCardPayment,
      request: () => Promise<Answer>,
      read: (answer: Answer) => CardAnswered,
    ): Promise<Answer> {
      const asked = await noteAsked(payment);
      const answer = await request().finally(() => (asked.inHandOf = undefined));
      const { outcome, paymentIntentId } = read(answer);
      asked.localPaymentIntentId = paymentIntentId || asked.localPaymentIntentId;
      if (outcome === 'approved') await keep(asked);
      else if (outcome === 'turned down') await forget(asked.localPaymentIntentId);
      else if (outcome === 'stored') {
        cardMoves.store(asked);
        await list.save();
      }
      return answer;
    },

    /** For a PaymentIntent that can charge no card any more. */
    forget,

    /** For a card that is found approved. */
    approve: async (payment: TakenCardPayment): Promise<void> => keep(await cardOf(payment)),

    /**
     * True for a card that was approved at an earlier showing of its sheet, which a lock takes away. Asked for again, it
     * would be refused as paid, and forgotten as if nobody had charged it.
     */
    async resume(payment: TakenCardPayment): Promise<boolean> {
      const known = await findKnown(payment);
      if (!known || !wasApproved(known)) return false;
      await keep(known);
      return true;
    },

    /**
     * `record` has the payment put on its order, or answers false to leave that to the queue, or "told" when the hosted
     * page is to do it. A failed one is called again.
     */
    handOver(record: () => unknown): Promise<void> {
      // Not at once: `record` may take the sheet away, which must find it handing over.
      handingOver = Promise.resolve(record).then(handOver);
      return handingOver;
    },

    /** The sheet is gone. What it hasn't handed over is recorded by the queue. */
    giveUp: (): void => void handingOver.catch(() => undefined).then(letGo),
  };
}

export type CardAtSheet = ReturnType<typeof createCardAtSheet>;
