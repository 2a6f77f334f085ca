/** What a coupon label's barcode holds before the code. */
export const COUPON_SCAN_PREFIX = 'BRIVEL-COUPON:';

const PREFIXED = new RegExp(`^${COUPON_SCAN_PREFIX}(.+)$`, 'i');
const LINK_START = /^https?:\/\//i;
const LINK = /^https?:\/\/[^/?#\s]+([^?#]*)(?:\?([^#]*))?(?:#[\s\S]*)?$/i;
const COUPON_PATH = /\/(?:coupons?|promo|redeem)(?:\/|$)/i;
const COUPON_KEYS = ['couponCode', 'coupon', 'promoCode'];
/** Any link may have a "code", so that key yields a code without making the link a coupon. */
const CODE_KEYS = [...COUPON_KEYS, 'code'];
const LONGEST_CODE = 128;
// oxlint-disable-next-line no-control-regex -- these are the very characters that a code may not hold
const CONTROL_CHARACTER = /[\u0000-\u001f\u007f]/;

export interface CouponLink {
  /** Not decoded. */
  path: string;
  query: ReadonlyMap<string, string>;
}

function decoded(text: string): string | null {
  try {
    return decodeURIComponent(text.replace(/\+/g, ' '));
  } catch {
    // Throwing is how the decoder says that an escape is malformed.
    return null;
  }
}

export function couponLink(text: string): CouponLink | null {
  const match = LINK.exec(text);
  if (!match) return null;
  const [, path = '', queryText = ''] = match;

  const query = new Map<string, string>();
  for (const piece of queryText.split('&')) {
    const [keyText = '', ...valueParts] = piece.split('=');
    const key = decoded(keyText);
    const value = decoded(valueParts.join('='));
    if (key === null || value === null) return null;
    if (valueParts.length > 0 && !query.has(key)) query.set(key, value);
  }
  return { path, query };
}

function codeInLink(text: string): string {
  const query = couponLink(text)?.query;
  return CODE_KEYS.map((key) => query?.get(key)).find((value) => value !== undefined) ?? '';
}

/** The coupon code, in upper case, in a typed text, a label's barcode or a link. Null when it holds none. */
export function couponCodeFromScan(scan: string): string | null {
  const text = scan.trim();
  const candidate = PREFIXED.exec(text)?.[1]?.trim() ?? text;
  const code = (LINK_START.test(candidate) ? codeInLink(candidate) : candidate).trim();
  if (code === '' || code.length > LONGEST_CODE || CONTROL_CHARACTER.test(code)) return null;
  return code.toUpperCase();
}

/** Whether the scan says itself that it is a coupon, so that no product with the same barcode may take it. */
export function isExplicitCouponScan(scan: string): boolean {
  const text = scan.trim();
  if (couponCodeFromScan(text) === null) return false;
  if (text.toUpperCase().startsWith(COUPON_SCAN_PREFIX)) return true;
  const link = couponLink(text);
  return link !== null && (COUPON_KEYS.some((key) => link.query.has(key)) || COUPON_PATH.test(link.path));
}
