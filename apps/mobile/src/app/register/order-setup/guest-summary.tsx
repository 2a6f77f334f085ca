/*
 * One line saying whom the sale is for, which opens the guest part of the order setup when
 * pressed. It asks for attention once the cart has items and nobody was chosen; an anonymous guest
 * counts as chosen.
 */
import type { RestaurantPosViewModel } from '@brivel/register';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { SummaryStrip } from './summary-strip';

/** Null while nobody was chosen. */
export function guestNameOf(view: Pick<RestaurantPosViewModel, 'anonymousGuest' | 'selectedGuest'>): string | null {
  // The anonymous choice wins, even if a selected guest is still there.
  return view.anonymousGuest ? 'Anonymous guest' : (view.selectedGuest?.displayName ?? null);
}

/** A dispensary's limits, prices and report to the state all depend on whom it sells to, and anyone's points do. */
export function GuestSummary({ sale }: OfSale) {
  const { cartItemCount, cannabisCompliance, session, ...guest } = useRegisterFields(
    sale.register,
    'anonymousGuest',
    'selectedGuest',
    'cartItemCount',
    'cannabisCompliance',
    'session',
  );
  const name = guestNameOf(guest);
  // Every mode but MEDICAL reads as adult use, a missing one included. The badge is shown only for
  // a cannabis business, and only with a guest's name.
  const badge =
    cannabisCompliance?.mode === 'MEDICAL'
      ? ({ label: 'Medical', tone: 'success' } as const)
      : ({ label: 'Adult use', tone: 'muted' } as const);
  return (
    <SummaryStrip
      accessibilityHint="Opens the search for a guest"
      title="Sale for"
      main={name ?? 'Choose a guest'}
      badge={name && isCannabisBusiness(session.businessType) ? badge : undefined}
      isWanting={name === null && cartItemCount > 0}
      onPress={() => sale.openSetup('guest')}
    />
  );
}
