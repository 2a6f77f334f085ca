/** Shown in previews. Neither fits its grammar, so neither can be redeemed. Not used in the app. */
export const DEMO_OFFER_CODE = 'KQ-0-DEMO-NOT-REDEEMABLE';
export const DEMO_MANUAL_OFFER_CODE = 'DEMO-CODE';

const FULL_CODE = /^KQ-(?:[1-9]\d*-)?[\w-]{22}$/;
/** The short code under the e-mail's QR: Crockford's base 32, which has no I, L, O or U. */
const CASHIER_CODE = /^([\dA-HJKMNP-TV-Z]{4})-?([\dA-HJKMNP-TV-Z]{4})$/i;

function codeInLink(link: string): string {
  try {
    const segments = new URL(link).pathname.split('/');
    const offers = segments.indexOf('offers');
    return offers < 0 ? '' : decodeURIComponent(segments[offers + 1] ?? '');
  } catch {
    // Every scan passes through here, and a broken link is simply no offer.
    return '';
  }
}

/** The offer code in a scan, a typed text or a link. Short codes count only on request: they look like barcodes. */
export function offerCodeFromScan(text: string, options: { allowManualAlias?: boolean } = {}): string | null {
  const trimmed = text.trim();
  if (options.allowManualAlias && CASHIER_CODE.test(trimmed))
    return trimmed.replace(CASHIER_CODE, '$1-$2').toUpperCase();
  const candidate = /^https?:\/\//i.test(trimmed) ? codeInLink(trimmed) : trimmed;
  return FULL_CODE.test(candidate) ? candidate : null;
}

/** Puts the dash in while the cashier types: "abcd2" is "abcd-2". */
export function formatManualOfferCode(text: string): string {
  return text.replace(/^([a-z\d]{4})-?([a-z\d]{1,4})$/i, '$1-$2');
}
