// No caller in the app.
import { isPositiveId, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { DriverAccount, DriverAccountForm, DriverSetupSnapshot, NewDriverAccount } from './driver-setup.types';

/** A US mobile number as the service stores it: "1" and ten digits. */
export function driverSetupMobile(text: string): string {
  // Punctuation goes first, then a leading 1 is optional before exactly ten digits: "+1 (505)
  // 555-0100" gives "15055550100". Ten digits that themselves start with 1 are kept whole, so
  // "1234567890" becomes "11234567890".
  const digits = /^1?(\d{10})$/.exec(text.replace(/[\s()+.-]/g, ''))?.[1];
  if (!digits) throw new Error('Enter a valid 10-digit US mobile number.');
  return `1${digits}`;
}

const isEmail = (text: string) => text.length >= 6 && text.length <= 255 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

/** The account to create, or the first thing that is wrong with the form. */
export function validateDriverSetupAccount(form: DriverAccountForm): NewDriverAccount {
  const { storeId, operationId } = form;
  const firstName = trimmedText(form.firstName);
  const lastName = trimmedText(form.lastName);
  // The `||` turns a blank field into undefined, so the checks below treat it as not given.
  const email = trimmedText(form.email).toLowerCase() || undefined;
  const pin = trimmedText(form.pin) || undefined;
  // This can throw before any check below runs, so a malformed number is reported ahead of a
  // missing store. A blank one is skipped.
  const mobileNumber = form.mobileNumber?.trim() ? driverSetupMobile(form.mobileNumber) : undefined;

  if (!isPositiveId(storeId)) throw new Error('Select a store before setting up a driver.');
  // The length is taken before trimming, so surrounding spaces count towards the 128.
  if (!operationId?.trim() || operationId.length > 128) throw new Error('A valid setup operation is required.');
  // Only the first name is required; a missing last name is sent as an empty string.
  if (!firstName || firstName.length > 100 || lastName.length > 100) {
    throw new Error('Enter a driver name of up to 100 characters.');
  }
  if (email && !isEmail(email)) throw new Error('Enter a valid email address.');
  // Either one is enough, since each can serve as the login.
  if (!email && !mobileNumber) throw new Error('Enter an email or US mobile number so the driver can sign in.');
  if (pin && !/^\d{6}$/.test(pin)) throw new Error('Driver PIN must be exactly 6 digits.');

  return withoutAbsent({ storeId, operationId: operationId.trim(), firstName, lastName, email, mobileNumber, pin });
}

export function driverSetupLoginIdentifier({ email, mobileNumber }: DriverAccount): string {
  // The email wins. Otherwise "15055550100" is shown as "5055550100", a number of another shape is
  // left as it is, and an account with neither gives an empty string.
  return email || (mobileNumber ?? '').replace(/^1(\d{10})$/, '$1');
}

export function driverSetupLoginLink(workspace: string): string {
  const name = trimmedText(workspace);
  // Throwing here also stops `driverSetupInstructions`, so no text is produced around an unusable
  // link.
  if (!/^[\w-]+$/.test(name)) throw new Error('The assigned workspace is unavailable. Refresh setup.');
  return `brivel-driver://login?workspace=${encodeURIComponent(name)}`;
}

/** The text that a manager hands to a new driver. */
export function driverSetupInstructions(setup: DriverSetupSnapshot, account: DriverAccount): string {
  const lines = [
    `Brivel Driver — ${setup.storeName}`,
    `Assigned workspace: ${setup.workspace}`,
    `Login: ${driverSetupLoginIdentifier(account)}`,
    `Open the installed app: ${driverSetupLoginLink(setup.workspace)}`,
    account.hasPin
      ? 'Sign in with your 6-digit PIN, or request a one-time code.'
      : 'Request a one-time code to sign in.',
    'Allow location and notifications. Select your vehicle and start your shift to receive delivery offers.',
  ];
  // This note and the next are independent, so a setup can get both, in this order.
  if (!setup.dispatchEnabled) {
    lines.push('Your account is prepared. Your administrator still needs to activate delivery availability.');
  }
  if (setup.cannabisStore && !setup.cannabisReady) {
    lines.push('Cannabis delivery is awaiting regulatory integration and approval.');
  }
  return lines.join('\n');
}
