/** The number of labels to print, or null when the entry is no whole number above 0. */
export function validateLabelCopies(value: unknown): number | null {
  const copies = Number(value);
  return Number.isInteger(copies) && copies > 0 ? copies : null;
}

/** "DO_NOT_SERVE" reads "Do Not Serve". */
export function formatCustomerFlagTitle(flagCode: string): string {
  const words = flagCode.split('_').map((word) => word.charAt(0) + word.slice(1).toLowerCase());
  return words.join(' ');
}
