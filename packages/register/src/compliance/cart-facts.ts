import { device } from '@brivel/device';
import type { CannabisTicketContext } from '@brivel/records';
import {
  createCannabisTicketContext,
  hasCurrentMedicalVerification,
  routeMobileCannabisCartInventory,
} from '@brivel/regulator';
import {
  calculateCannabisCompliance,
  cannabisCartRevision,
  guestAge,
  medicalCardId,
  requiresCannabisCompliance,
} from '@brivel/sale-rules';
import type { RegisterCore } from '../register-core';
import { rememberLast } from '../state/remember';
import { isCannabisStore, storeIdOf } from '../state/store-facts';

/** The age is among the inputs because a guest's birthday may begin while their cart is open. */
function cartFactsOf(context: CannabisTicketContext, storeId: number | null, online: boolean, _age: number | null) {
  const now = device.clock.now();
  const revision = cannabisCartRevision(context, now);
  return {
    context,
    storeId,
    online,
    revision,
    mode: context.cannabisSaleMode ?? 'ADULT_USE',
    needsCompliance: requiresCannabisCompliance(context),
    evaluation: calculateCannabisCompliance(context, online, false, false, now),
    routing: routeMobileCannabisCartInventory(context.cart),
    /** A refusal opens a gap sale for this very cart, room and patient, and for no other. */
    gapKey: [storeId, revision, context.cannabisRoomType, medicalCardId(context)].join(':'),
  };
}

/** What the device itself can say about a dispensary's cart. */
export type CartFacts = Readonly<ReturnType<typeof cartFactsOf>>;

export function createCartReadings({ getState, isNetworkOnline }: RegisterCore) {
  const contextOf = createCannabisTicketContext();
  const factsOf = rememberLast(cartFactsOf);
  const allowsGapOrder = rememberLast(
    ({ context, online }: CartFacts) =>
      calculateCannabisCompliance(context, online, true, false, device.clock.now()).allowed,
  );

  /** Null outside a dispensary. The same record until cart, guest, age, mode, room, store or connection changes. */
  function getFacts(): CartFacts | null {
    const { snapshot, ticket } = getState();
    if (!isCannabisStore(snapshot)) return null;
    const context = contextOf(ticket);
    return factsOf(context, storeIdOf(snapshot), isNetworkOnline(), guestAge(context, device.clock.now()));
  }

  /** Runs out with time, so it is no part of the facts. */
  function isPatientVerified(): boolean {
    const { snapshot, ticket } = getState();
    return hasCurrentMedicalVerification(ticket, storeIdOf(snapshot) ?? -1);
  }

  /** The state may still be asked: that no valid card is known doesn't mean that there is none. */
  function isCardUnconfirmed({ context, online, mode }: CartFacts): boolean {
    const isAsked = online && mode === 'MEDICAL' && medicalCardId(context) !== '';
    return isAsked && getState().complianceNotice === null && !isPatientVerified();
  }

  function isGapEligible(): boolean {
    const { storeGapSalesEnabled, gapFallbackKey, quotePending } = getState();
    const facts = getFacts();
    if (!facts || storeGapSalesEnabled !== true || gapFallbackKey !== facts.gapKey || quotePending) return false;
    return allowsGapOrder(facts) && (facts.mode !== 'MEDICAL' || (facts.online && isPatientVerified()));
  }

  return { getFacts, isPatientVerified, isCardUnconfirmed, isGapEligible };
}

export type CartReadings = ReturnType<typeof createCartReadings>;
