// A dispensary's guest may pay on a debit terminal that the register doesn't drive; it is recorded like cash.

export const DEBIT_READER_CAPABILITY_ID = -250;
export const DEBIT_READER_PAYMENT_TYPE = 'DEBIT_READER';
/** The service's configuration parameter that switches the tender on. */
export const DEBIT_READER_ENABLED_PARAMETER = 'debitReaderEnabled';

export function debitReaderEnabled(
  businessType: string | null | undefined,
  tenantSlug: string | null | undefined,
  setting?: unknown,
): boolean {
  const switchedOn = setting === true || setting === '1' || setting === 'true';
  return switchedOn && businessType?.trim().toLowerCase() === 'cannabis' && Boolean(tenantSlug?.trim());
}
