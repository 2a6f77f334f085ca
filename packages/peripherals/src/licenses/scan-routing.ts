/*
 * Decides which guest a scanned licence belongs to and sends the register to the fitting screen.
 * The licence number is searched first, and the name with the birthday only if that gave no guest.
 * Each outcome passes through the callbacks of the context, which write the hand-off before the
 * screen that reads it is opened, and is returned as a result as well. Failures on the way become
 * an error result, apart from an abort.
 */
import { asRecord } from '@brivel/core/values';
import type { GuestRecord, LicenseData } from '@brivel/records';
import { isoDateToUtcMs } from './license-dates';
import { licenseDataToScanBridge, type GuestScanBridge } from './scan-bridge';

export type LicenseMatchedBy = 'license' | 'identity';

export type LicenseScanTarget =
  | { readonly kind: 'pos' }
  | { readonly kind: 'add' }
  | { readonly kind: 'edit'; readonly guestId: number; readonly reason: string | undefined }
  | { readonly kind: 'verify-identity'; readonly candidate: GuestRecord }
  | { readonly kind: 'disambiguate'; readonly candidates: GuestRecord[]; readonly matchedBy: LicenseMatchedBy };

export type LicenseScanResult =
  | { readonly kind: 'matched-attached'; readonly guest: GuestRecord }
  | { readonly kind: 'matched-needs-edit'; readonly guest: GuestRecord; readonly reason: string | undefined }
  | { readonly kind: 'multi-match'; readonly candidates: GuestRecord[] }
  | { readonly kind: 'identity-needs-verification'; readonly guest: GuestRecord }
  | { readonly kind: 'no-match'; readonly data: LicenseData }
  | { readonly kind: 'error'; readonly message: string; readonly timedOut: boolean };

/**
 * The entries are unknown because they come from outside, and guestsOf narrows them before they
 * are used.
 */
type Found = Promise<readonly unknown[] | null | undefined>;

/** The searches and the screens, which the routing doesn't know itself. */
export interface LicenseScanContext<StoreId = number> {
  readonly storeId: StoreId;
  readonly isCannabis: boolean;
  searchByLicense(licenseNumber: string, storeId: StoreId): Found;
  /**
   * The birthday is a UTC time in milliseconds, as isoDateToUtcMs gives it, and not the text from
   * the licence.
   */
  searchByIdentity(firstName: string, lastName: string, dateOfBirthMs: number, storeId: StoreId): Found;
  /** Whether the guest may go straight to an order. */
  gate(
    guest: GuestRecord,
    isCannabis: boolean,
    scanned: LicenseData,
    matchedBy: LicenseMatchedBy,
  ): { readonly proceed: boolean; readonly reason?: string };
  attachGuestForPos(guest: GuestRecord): void;
  navigate(target: LicenseScanTarget): void;
  writeScanBridge(bridge: GuestScanBridge): void;
}

export const CONFIRM_NAMESAKE_BY_PHONE =
  'Name and date of birth match an existing guest. Ask for their phone number and confirm it before updating this profile.';

/**
 * Only a numeric id counts, since the edit screen is opened by it. An entry with the id '7' is
 * dropped.
 */
const isGuest = (entry: unknown): entry is GuestRecord => typeof asRecord(entry).id === 'number';

/**
 * A search that answers null or undefined counts as one that found nobody. Entries are filtered
 * before they are counted, so one guest beside a broken entry is still a single match.
 */
async function guestsOf(found: Found): Promise<GuestRecord[]> {
  return (await found)?.filter(isGuest) ?? [];
}

async function route<StoreId>(data: LicenseData, context: LicenseScanContext<StoreId>): Promise<LicenseScanResult> {
  const { licenseNumber, firstName, lastName } = data;
  // Built once for all outcomes. Without isUpdate it stands for a new guest, and review adds that
  // flag.
  const bridge = { ...licenseDataToScanBridge(data), returnToPos: true };

  // The hand-off is written before the navigation, so that it is there when the screen opens.
  function review(reviewReason: string | undefined, target: LicenseScanTarget): void {
    context.writeScanBridge({ ...bridge, isUpdate: true, reviewReason });
    context.navigate(target);
  }

  function choose(candidates: GuestRecord[], matchedBy: LicenseMatchedBy): LicenseScanResult {
    const reason = `Multiple records matched this ${matchedBy}. Confirm and save the correct guest.`;
    review(reason, { kind: 'disambiguate', candidates, matchedBy });
    return { kind: 'multi-match', candidates };
  }

  // Handles the single holder of the number. A refusal by the gate still ends the routing here,
  // with the guest's edit form, and the identity search is not made.
  function admit(guest: GuestRecord): LicenseScanResult {
    const { proceed, reason } = context.gate(guest, context.isCannabis, data, 'license');
    if (!proceed) {
      review(reason, { kind: 'edit', guestId: guest.id, reason });
      return { kind: 'matched-needs-edit', guest, reason };
    }
    // The guest is attached before the register opens, so the order already has its guest by then.
    context.attachGuestForPos(guest);
    context.navigate({ kind: 'pos' });
    return { kind: 'matched-attached', guest };
  }

  // An empty or absent number makes no search and goes on to the name and birthday.
  const holders = licenseNumber ? await guestsOf(context.searchByLicense(licenseNumber, context.storeId)) : [];
  if (holders.length > 1) return choose(holders, 'license');
  if (holders[0]) return admit(holders[0]);

  const bornAt = isoDateToUtcMs(data.dateOfBirth);
  // All three parts are needed. If one is missing, or the birthday is not a valid date, the scan
  // ends as no match without a search.
  if (firstName && lastName && bornAt !== null) {
    const namesakes = await guestsOf(context.searchByIdentity(firstName, lastName, bornAt, context.storeId));
    if (namesakes.length > 1) return choose(namesakes, 'identity');
    // A name and a birthday may be someone else's too, so such a guest is never attached unasked.
    const [guest] = namesakes;
    if (guest) {
      review(CONFIRM_NAMESAKE_BY_PHONE, { kind: 'verify-identity', candidate: guest });
      return { kind: 'identity-needs-verification', guest };
    }
  }

  // Reached when no search found a guest, or when the scan had too little for one. The form opens
  // with whatever the licence did give.
  context.writeScanBridge(bridge);
  context.navigate({ kind: 'add' });
  return { kind: 'no-match', data };
}

/** Finds a scanned licence's guest, by number and then by name and birthday. Rejects only when it was aborted. */
export async function routeLicenseScan<StoreId>(
  data: LicenseData,
  context: LicenseScanContext<StoreId>,
): Promise<LicenseScanResult> {
  try {
    // The await keeps a rejection inside this try. It also covers the callbacks, so a throw from
    // the gate or a screen ends as an error result too.
    return await route(data, context);
  } catch (error) {
    // Checked before the instanceof test, so that an abort is passed on whatever class its error
    // has.
    if (asRecord(error).name === 'AbortError') throw error;
    if (!(error instanceof Error)) return { kind: 'error', message: 'Scan lookup failed.', timedOut: false };
    return { kind: 'error', message: error.message, timedOut: error.name === 'TimeoutError' };
  }
}
