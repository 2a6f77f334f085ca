import { isPositiveId, isRecord } from '@brivel/core/values';

/** Not used in the app. */
export const PHONE_ORDER_PHONE_REASON =
  'Use the customer’s own phone number so they can find the amount due and pay securely on their device.';
/** Not used in the app. */
export const PHONE_ORDER_PENDING_VERIFICATION = 'Phone number recorded. Ownership has not been verified.';

/** The number as "+1" and ten digits, or what is wrong with it. */
export type PhoneOrderMobile = { normalized: string; error: null } | { normalized: null; error: string };

export type PhoneOrderContact = PhoneOrderMobile & { customerId: number | null };

function refused(error: string): PhoneOrderMobile {
  return { normalized: null, error };
}

/** The numbers that get typed to be done with the field. */
function isPlaceholder(digits: string): boolean {
  const local = digits.slice(3);
  return (
    digits.startsWith('555') ||
    local.startsWith('555') ||
    /^(\d)\1{6}$/.test(local) ||
    '0123456789012345'.includes(local) ||
    '9876543210987654'.includes(local) ||
    /^(\d\d)\1{4}$/.test(digits)
  );
}

export function validatePhoneOrderMobile(phone: unknown): PhoneOrderMobile {
  const text = typeof phone === 'string' ? phone.trim() : '';
  if (!text) return refused('Enter the customer’s phone number for this phone order.');
  if (text.length > 32 || !/^\+?[\d\s().-]+$/.test(text)) {
    return refused('Enter a 10-digit US phone number, with an optional +1 country code.');
  }

  const digits = text.replace(/\D/g, '').replace(/^1(?=\d{10}$)/, '');
  if (!/^[2-9]\d\d[2-9]\d{6}$/.test(digits)) return refused('Enter a valid US-format area code and phone number.');
  if (isPlaceholder(digits)) {
    return refused('This looks like a placeholder or test number. Enter the customer’s own phone number.');
  }
  return { normalized: `+1${digits}`, error: null };
}

/** A phone order needs a saved guest with a real number. No caller in the app. */
export function phoneOrderCustomerContact(guest: unknown): PhoneOrderContact {
  if (isRecord(guest) && guest.guestSelection !== 'ANONYMOUS') {
    const customerId = Number(guest.id);
    if (isPositiveId(customerId)) {
      return { customerId, ...validatePhoneOrderMobile(guest.mobileNumber ?? guest.phoneNumber) };
    }
  }
  const error = 'Select or add the customer’s real phone number before saving this phone order.';
  return { customerId: null, normalized: null, error };
}
