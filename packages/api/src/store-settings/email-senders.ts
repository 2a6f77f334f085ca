// No caller in the app.
export type EmailSenderPurpose = 'SYSTEM' | 'MARKETING';

export interface EmailSenderStatus {
  readonly status: string;
  readonly purpose: EmailSenderPurpose;
  readonly [member: string]: unknown;
}

export interface EmailSenderSettings {
  readonly system: EmailSenderStatus;
  readonly marketing: EmailSenderStatus;
  readonly marketingUsesSystemSender: boolean;
}

/** Messages a day. */
export const DEFAULT_EMAIL_LIMIT = 500;

export const emptyEmailSenderSettings: EmailSenderSettings = {
  system: { status: 'NOT_CONFIGURED', purpose: 'SYSTEM' },
  marketing: { status: 'NOT_CONFIGURED', purpose: 'MARKETING' },
  marketingUsesSystemSender: true,
};

/** What is wrong with the address, or null. */
export function validateEmail(value: string, label: string): string | null {
  const address = value.trim();
  if (!address) return `${label} is required.`;
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address) ? null : `${label} must be a valid email address.`;
}

const PROVIDER_LABELS = new Map([
  ['GOOGLE_GMAIL', 'Google Workspace Gmail'],
  ['MICROSOFT_365', 'Microsoft 365 Outlook'],
  ['SMTP', 'SMTP'],
]);

export function labelProvider(provider: string | null | undefined): string {
  return PROVIDER_LABELS.get(provider ?? '') ?? 'Not connected';
}

export function purposeLabel(purpose: EmailSenderPurpose): string {
  return purpose === 'SYSTEM' ? 'System / cashier' : 'Marketing';
}

export function selectedEmailStatus(settings: EmailSenderSettings, purpose: EmailSenderPurpose): EmailSenderStatus {
  return purpose === 'SYSTEM' ? settings.system : settings.marketing;
}

/** The sender that marketing mail really goes out from. */
export function effectiveMarketingStatus(settings: EmailSenderSettings): EmailSenderStatus {
  return settings.marketingUsesSystemSender ? settings.system : settings.marketing;
}
