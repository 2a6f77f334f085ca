/**
 * Translates the stored code of a guest's origin into a label for people. Codes must match
 * exactly, case included; any other value, null among them, reads "Unknown". The keys are typed
 * unknown so that an unchecked value can be looked up without a cast.
 */
const LABELS = new Map<unknown, string>([
  ['CUSTOMER_ANDROID', 'Customer Android app'],
  ['CUSTOMER_IOS', 'Customer iPhone app'],
  ['CUSTOMER_WEB', 'Customer website'],
  ['CUSTOMER_DESKTOP', 'Customer desktop app'],
  ['POS_ANDROID', 'Android register'],
  ['POS_IOS', 'iPhone register'],
  ['POS_WEB', 'Web register'],
  ['POS_DESKTOP', 'Desktop register'],
  ['GUEST_CHECKOUT_ANDROID', 'Guest checkout · Android'],
  ['GUEST_CHECKOUT_IOS', 'Guest checkout · iPhone'],
  ['GUEST_CHECKOUT_WEB', 'Guest checkout · website'],
  ['GUEST_CHECKOUT_DESKTOP', 'Guest checkout · desktop'],
  ['GOOGLE', 'Google sign-in'],
  ['GOOGLE_ANDROID', 'Google sign-in · Android'],
  ['GOOGLE_IOS', 'Google sign-in · iPhone'],
  ['GOOGLE_WEB', 'Google sign-in · website'],
]);

/** The channel through which a guest was created or signed up. */
export function guestCreationSourceLabel(source: unknown): string {
  return LABELS.get(source) ?? 'Unknown';
}
