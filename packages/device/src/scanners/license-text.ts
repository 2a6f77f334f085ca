/** A scanner rests between the lines of a licence. */
export const LICENSE_GAP_MS = 500;
export const LICENSE_HEADER = /^@[\s\S]{0,32}ANSI /;

/** Scanners may send a control character first, or "]L0", which names the kind of barcode. */
const BEGINNING = /^[^!-~]*(?:\]L\d)?(?:@|ANSI |AAMVA|(?:DL|ID)?D[A-D][A-Z])/;
const HEADER_OR_ELEMENTS = /ANSI |AAMVA|(?:^(?:DL|ID)?(?:D[A-D]|Z[A-Z])[A-Z].*[\r\n]*){3}/m;

/**
 * Whether a scan that is still arriving may become a licence. Its lines must wait for each other: one by one they would be
 * looked up as products and coupons. Without the header, which some scanners leave out, a coupon's code may begin like it.
 */
export const mayBecomeLicense = (text: string): boolean => BEGINNING.test(text);

/** The same of a scan that has arrived. */
export const isLicenseText = (text: string): boolean => mayBecomeLicense(text) && HEADER_OR_ELEMENTS.test(text);
