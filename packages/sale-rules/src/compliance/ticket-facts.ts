import { ageFromDateOfBirth, cannabisProductClassification, type CannabisPurchaseLine } from '@brivel/cannabis';
import { trimmedText } from '@brivel/core/values';
import type {
  CannabisClassification,
  CannabisRecord,
  CannabisSaleMode,
  CannabisTicketContext,
  CartLineItem,
  GuestRecord,
  PosGuest,
} from '@brivel/records';

export function cannabisSaleMode(ticket: Pick<CannabisTicketContext, 'cannabisSaleMode'>): CannabisSaleMode {
  return ticket.cannabisSaleMode ?? 'ADULT_USE';
}

export function rawGuest(selectedGuest: PosGuest | null | undefined): Partial<GuestRecord> {
  return selectedGuest?.rawGuest ?? {};
}

/** In whole years on the device's calendar; null when the date of birth isn't known. */
export function guestAge({ selectedGuest }: Pick<CannabisTicketContext, 'selectedGuest'>, now: number): number | null {
  const { dateOfBirth, dateOfBirthUnit } = rawGuest(selectedGuest);
  return ageFromDateOfBirth(dateOfBirth, now, dateOfBirthUnit);
}

export function medicalCardId(ticket: Pick<CannabisTicketContext, 'selectedGuest'>): string {
  return trimmedText(rawGuest(ticket.selectedGuest).userOtherInfoModel?.mmjStateIDNumber);
}

export function cannabisRecordOf(line: CartLineItem): CannabisRecord | null {
  return line.productCannabisModel ?? line.productCannabis ?? null;
}

/** The lines that hand goods over. A bundle's parent only names the bundle. */
export function goodsLines(ticket: Pick<CannabisTicketContext, 'cart'>): CartLineItem[] {
  return ticket.cart.filter((line) => line.lineType !== 'bundle_parent');
}

/** A keypad line's product id 0 names no product, so the line is not an unclassified one. */
function catalogProductId(line: CartLineItem): number | null {
  return line.lineType === 'custom' && line.productId === 0 ? null : line.productId;
}

export function lineClassification(line: CartLineItem): CannabisClassification {
  return cannabisProductClassification({ ...line, productId: catalogProductId(line) });
}

export function purchaseLineOf(line: CartLineItem): CannabisPurchaseLine {
  // A bundle's child has no price for each mode: in both it costs its share of the bundle.
  const bundleShare = line.lineType === 'bundle_child' ? line.allocatedUnitPrice : undefined;
  return {
    name: line.name,
    qty: line.quantity,
    productId: catalogProductId(line),
    cannabisClassification: line.cannabisClassification,
    productCannabisModel: cannabisRecordOf(line),
    adultUseUnitPrice: line.adultUseUnitPrice ?? bundleShare,
    medicalUnitPrice: line.medicalUnitPrice ?? bundleShare,
  };
}

export function requiresCannabisCompliance(ticket: Pick<CannabisTicketContext, 'cart'>): boolean {
  return goodsLines(ticket).some((line) => lineClassification(line) !== 'MERCHANDISE');
}
