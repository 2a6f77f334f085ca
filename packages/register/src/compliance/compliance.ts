import { serviceClock } from '@brivel/api';
import type { CartLineItem } from '@brivel/records';
import type { RegisterCore } from '../register-core';
import { keepEqual, rememberLast } from '../state/remember';
import { isHeldByRegulator } from '../ticket';
import type { RestaurantPosCannabisCompliance } from '../view-model/compliance.types';
import { followAnonymousGuestSetting } from './anonymous-guests';
import { allowsCartChange } from './cart-check';
import { createCartReadings } from './cart-facts';
import { releaseCheckoutLock } from './checkout-lock';
import { complianceRecordOf, type Standing } from './compliance-record';
import { keepDispenseRoom } from './dispense-room';
import { keepLineProfilesCurrent } from './line-profiles';
import { keepPatientVerified, rememberTicketGuest } from './patient-verification';
import { keepCartQuoted } from './purchase-quote';
import { followStoreCapabilities } from './store-capabilities';
import { tellOfUnsellableCart } from './unsellable-cart';

/** What decides whether a dispensary may sell its cart. Any other store has no record, and no cart is refused. */
export function createCannabisCompliance(core: RegisterCore) {
  const readings = createCartReadings(core);
  const { takeStoreRoom, onCannabisRoomTypeChange } = keepDispenseRoom(core);
  followStoreCapabilities(core, takeStoreRoom);
  const isAnonymousGuestEnabled = followAnonymousGuestSetting(core);
  keepPatientVerified(core, readings);
  keepCartQuoted(core, readings);
  rememberTicketGuest(core, readings);
  keepLineProfilesCurrent(core);
  releaseCheckoutLock(core);

  const keepStanding = keepEqual<Standing>();
  const recordOf = rememberLast(complianceRecordOf);

  function getCannabisCompliance(): RestaurantPosCannabisCompliance | null {
    const facts = readings.getFacts();
    if (!facts) return null;
    const { quote, quotePending, complianceNotice, storeGapSalesEnabled } = core.getState();
    const standing = keepStanding({
      quote,
      quotePending,
      complianceNotice,
      storeGapSalesEnabled,
      isQuoteCurrent: quote !== null && quote.cartRevision === facts.revision && quote.expiresAt > serviceClock.now(),
      isPatientVerified: readings.isPatientVerified(),
      isGapEligible: readings.isGapEligible(),
      isHeld: isHeldByRegulator(core.getState().ticket),
    });
    return recordOf(facts, standing);
  }
  tellOfUnsellableCart(core, getCannabisCompliance);

  return {
    onCannabisRoomTypeChange,
    isAnonymousGuestEnabled,
    getCannabisCompliance,

    validateCannabisCartChange(cart: readonly CartLineItem[]): boolean {
      const facts = readings.getFacts();
      return !facts || allowsCartChange(core, facts, cart, readings.isCardUnconfirmed(facts));
    },
  };
}
