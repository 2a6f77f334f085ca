import { isFiniteNumber, parseIsoTime, trimmedText } from '@brivel/core/values';
import { refused, type Verdict } from '../verdict';

export interface SalesLeadForm {
  readonly companyName: string;
  readonly email?: string;
  readonly phone?: string;
}

export interface SalesTaskForm {
  readonly title: string;
  /** ISO 8601. A time without a zone is the device's; a date alone is midnight UTC. */
  readonly dueAt?: string;
}

export interface SalesSetupForm {
  readonly businessName: string;
  readonly businessType: string;
  readonly legalName?: string;
  readonly ownerName?: string;
  readonly ownerEmail?: string;
  readonly ownerPhone?: string;
  readonly street?: string;
  readonly city?: string;
  readonly state?: string;
  readonly zip?: string;
  readonly website?: string;
  readonly stripeEmail?: string;
  readonly menuNotes?: string;
  readonly biotrackLicense?: string;
  readonly biotrackUsername?: string;
  readonly lastConversation?: string;
}

export interface PairingForm {
  readonly tenantName: string;
  readonly storeId: number | string;
  readonly stationId: number | string;
}

const EMAIL_ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function validateSalesLeadForm(form: SalesLeadForm): Verdict<SalesLeadForm> {
  const companyName = trimmedText(form.companyName);
  const email = trimmedText(form.email);
  const phone = trimmedText(form.phone);
  if (!companyName) return refused('Company name is required.');
  if (email && !EMAIL_ADDRESS.test(email)) return refused('Enter a valid email address.');
  if (!email && !phone) return refused('Add an email or phone number.');
  return { ok: true, companyName, ...(email && { email }), ...(phone && { phone }) };
}

/** No caller in the app. */
export function validateSalesTaskForm(form: SalesTaskForm): Verdict<{ title: string; dueAt?: number }> {
  const title = trimmedText(form.title);
  const due = trimmedText(form.dueAt);
  if (!title) return refused('Task title is required.');
  if (!due) return { ok: true, title };
  const dueAt = parseIsoTime(due);
  return Number.isNaN(dueAt) ? refused('Enter a valid due date.') : { ok: true, title, dueAt };
}

export function buildSalesSetupNotes(form: SalesSetupForm): string {
  const answers = Object.entries({
    'Legal name': form.legalName,
    Owner: form.ownerName,
    'Owner email': form.ownerEmail,
    'Owner phone': form.ownerPhone,
    Address: [form.street, form.city, form.state, form.zip].map(trimmedText).filter(Boolean).join(', '),
    Website: form.website,
    'Stripe email': form.stripeEmail,
    'Menu notes': form.menuNotes,
    'BioTrack license': form.biotrackLicense,
    'BioTrack username': form.biotrackUsername,
    'Last conversation': form.lastConversation,
  }).flatMap(([label, answer]) => (trimmedText(answer) ? `${label}: ${trimmedText(answer)}` : []));
  return [`Guided mobile setup for ${form.businessType}.`, ...answers].join('\n');
}

/** No caller in the app. */
export function validateSalesSetupForm(form: SalesSetupForm): Verdict<SalesLeadForm & { notes: string }> {
  if (!trimmedText(form.businessName)) return refused('Business name is required.');
  const lead = validateSalesLeadForm({
    companyName: form.businessName,
    email: form.ownerEmail,
    phone: form.ownerPhone,
  });
  return lead.ok ? { ...lead, notes: buildSalesSetupNotes(form) } : lead;
}

const isAboveZero = (number: number) => isFiniteNumber(number) && number > 0;

/** No caller in the app. */
export function validatePairingForm(
  form: PairingForm,
): Verdict<{ tenantName: string; storeId: number; stationId: number }> {
  const tenantName = trimmedText(form.tenantName);
  const [storeId, stationId] = [Number(form.storeId), Number(form.stationId)];
  if (!tenantName) return refused('Tenant is required.');
  if (!isAboveZero(storeId)) return refused('Store must be a positive number.');
  if (!isAboveZero(stationId)) return refused('Station must be a positive number.');
  return { ok: true, tenantName, storeId, stationId };
}
