import { brivelApi, serviceClock } from '@brivel/api';
import { requestMobilePurchaseLimitQuote } from '@brivel/regulator';
import {
  canAttemptNormalCannabisQuote,
  cannabisGapFallbackCodesAllowed,
  cannabisQuoteFailureAllowsGap,
} from '@brivel/sale-rules';
import type { RegisterCore } from '../register-core';
import type { Run } from '../state/reactor';
import { isHeldByRegulator } from '../ticket';
import { askAgain } from './ask-again';
import type { CartFacts, CartReadings } from './cart-facts';

const QUIET_MS = 350;
const SHORTEST_QUOTE_MS = 1000;

/** Keeps the service's word on the cart's purchase limits, and marks the ticket that is sold without it. */
export function keepCartQuoted(core: RegisterCore, readings: CartReadings): void {
  const { reactor, getState, setState, stampTicket } = core;

  /** Its sale is under a quote already. A new one would be for a second dispense. */
  const isHeld = () => isHeldByRegulator(getState().ticket);

  function askAnew(): void {
    if (!isHeld()) setState({ quote: null, quoteExpiryCount: getState().quoteExpiryCount + 1 });
  }

  async function requestQuote(run: Run, storeId: number, facts: CartFacts): Promise<void> {
    const { context, gapKey } = facts;
    setState({ quotePending: true });
    try {
      const quote = await requestMobilePurchaseLimitQuote(brivelApi.cannabisCompliance, storeId, context);
      if (!run.isCurrent()) return;
      const codes = (quote.violations ?? []).map(({ code }) => code);
      const allowsGap = quote.status !== 'ALLOWED' && cannabisGapFallbackCodesAllowed(codes);
      // The notice is of an earlier try.
      setState({ quote, quotePending: false, gapFallbackKey: allowsGap ? gapKey : null, complianceNotice: null });
    } catch (error) {
      if (!run.isCurrent()) return;
      setState({
        quotePending: false,
        gapFallbackKey: cannabisQuoteFailureAllowsGap(error) ? gapKey : null,
        complianceNotice: 'Authoritative purchase-limit validation is unavailable.',
      });
      if (!readings.isGapEligible()) askAgain(run, error, () => void requestQuote(run, storeId, facts));
    }
  }

  reactor.react(
    () => {
      const { storeGapSalesEnabled, quoteExpiryCount } = getState();
      const facts = readings.getFacts();
      const awaitsPatient = facts?.mode === 'MEDICAL' && !readings.isPatientVerified();
      return [facts, storeGapSalesEnabled, awaitsPatient, quoteExpiryCount, isHeld()];
    },
    (run, [facts, storeGapSalesEnabled, awaitsPatient, , held]) => {
      if (held) return;
      setState({ quote: null, quotePending: false, gapFallbackKey: null, complianceNotice: null });

      if (!facts?.needsCompliance || !facts.online || storeGapSalesEnabled === null || awaitsPatient) return;
      const { storeId } = facts;
      if (storeId === null || !canAttemptNormalCannabisQuote(facts.evaluation)) return;
      run.after(QUIET_MS, () => void requestQuote(run, storeId, facts));
    },
  );

  reactor.react(
    // A timer stands still while the device sleeps, and misses a clock that is set. The minute tells of both.
    () => [getState().quote, getState().clockMinute],
    (run, [quote]) => {
      if (!quote) return;
      run.after(Math.max(SHORTEST_QUOTE_MS, quote.expiresAt - serviceClock.now() || 0), askAnew);
    },
  );

  // A refusal stands until something changes. What was put right elsewhere shows after a reload of the store.
  reactor.react(
    () => [getState().snapshot],
    () => getState().quote?.status !== 'ALLOWED' && askAnew(),
  );

  reactor.react(
    () => [readings.isGapEligible(), getState().ticket.cannabisGapSale === true],
    (_, [cannabisGapSale, isMarked]) => cannabisGapSale !== isMarked && stampTicket({ cannabisGapSale }),
  );
}
