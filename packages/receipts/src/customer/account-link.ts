import { trimmedText } from '@brivel/core/values';
import type { AdminOrderPayload } from '../order/admin-order';
import type { ReceiptFormattingContext } from './context';

function parseAddress(text: string): URL | undefined {
  try {
    return new URL(/^[a-z][a-z0-9+.-]*:\/\//i.test(text) ? text : `https://${text}`);
  } catch {
    // No address, no invitation; the receipt prints without one.
    return undefined;
  }
}

/** The customer panel's address with `claim=1`; nothing for what is no web address. */
export function buildAccountClaimUrl(address: string | null | undefined): string | undefined {
  const url = parseAddress(trimmedText(address));
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:') return undefined;
  url.searchParams.set('claim', '1');
  return url.href;
}

/** Where a customer who is known only by phone finishes their account. */
export function customerAccountSetupUrl(
  { customer }: AdminOrderPayload,
  context: ReceiptFormattingContext,
): string | undefined {
  const given = trimmedText(context.customerAccountSetupUrl);
  if (given) return given;
  if (!customer) return undefined;
  const phone = trimmedText(customer.mobileNumber ?? customer.phone ?? customer.userOtherInfoModel?.mobileNumber);
  const isUnfinished = customer.accountSetupRequired === true || (phone !== '' && trimmedText(customer.email) === '');
  return isUnfinished ? buildAccountClaimUrl(context.dirazeruDivudUrl) : undefined;
}
