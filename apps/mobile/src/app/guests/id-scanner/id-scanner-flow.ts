import { cashierApi } from '@brivel/api';
import { listReply, mapGuest } from '@brivel/catalog';
import { authStore, createLatest, createStore } from '@brivel/core';
import { errorMessage, failureMessage, withoutAbsent } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { setPendingGuestForPos } from '@brivel/guests';
import {
  CONFIRM_NAMESAKE_BY_PHONE,
  parsePdf417,
  routeLicenseScan,
  type LicenseScanContext,
  type LicenseScanTarget,
} from '@brivel/peripherals';
import type { GuestRecord, LicenseData } from '@brivel/records';
import { isCannabisBusiness } from '@brivel/sale-rules';
import type { AddGuestParams, ScannedGuestParams } from '../../common';
import type { GuestNavigation } from '../frame/guest-navigation';
import { createScreenLife } from '../frame/screen-life';
import { orderGate } from './order-gate';
import { createWedgeReader } from './wedge-reader';

export type ScanMode = 'wedge' | 'camera' | 'manual';

interface IdScannerState {
  readonly mode: ScanMode;
  readonly license: LicenseData | null;
  readonly message: string;
  readonly lookingUp: boolean;
  readonly pasted: string;
  /** Guests to pick from, and what the form will say about the pick. */
  readonly choice: { readonly candidates: readonly GuestRecord[]; readonly reviewReason: string } | null;
  /** Rises with each scan of the wedge, whose field then starts empty. */
  readonly wedgeScans: number;
}

const GENDERS = new Map([
  ['M', 'Male'],
  ['F', 'Female'],
]);

function scannedValues(license: LicenseData): ScannedGuestParams {
  return withoutAbsent({
    parsedFirstName: license.firstName,
    parsedLastName: license.lastName,
    parsedDateOfBirth: license.dateOfBirth,
    parsedLicenseNumber: license.licenseNumber,
    parsedLicenseExpiration: license.expirationDate,
    parsedGender: license.sex ? (GENDERS.get(license.sex) ?? 'Other') : undefined,
    parsedStreet: license.street,
    parsedStreet2: license.street2,
    parsedCity: license.city,
    parsedState: license.state,
    parsedPostalCode: license.postalCode,
    parsedCountry: license.country,
  });
}

export function createIdScannerFlow(go: GuestNavigation) {
  const { getState, setState, subscribe } = createStore<IdScannerState>({
    mode: 'camera',
    license: null,
    message: '',
    lookingUp: false,
    pasted: '',
    choice: null,
    wedgeScans: 0,
  });
  const life = createScreenLife();
  const lookups = createLatest();
  const wedge = createWedgeReader((text) => {
    setState({ wedgeScans: getState().wedgeScans + 1 });
    scan(text);
  });

  function openForm(review: Pick<AddGuestParams, 'guestId' | 'scanReviewReason'> = {}): void {
    const { license } = getState();
    if (license && life.isCurrent()) go.toForm({ ...scannedValues(license), ...review, returnToPos: true });
  }

  function follow(target: LicenseScanTarget): void {
    switch (target.kind) {
      case 'pos':
        return go.toRegister();
      case 'add':
        return openForm();
      case 'edit':
        return openForm({ guestId: target.guestId, scanReviewReason: target.reason });
      case 'verify-identity':
        return setState({
          choice: { candidates: [target.candidate], reviewReason: CONFIRM_NAMESAKE_BY_PHONE },
          message: 'Confirm the matching customer identity before continuing.',
        });
      case 'disambiguate': {
        const { candidates, matchedBy } = target;
        const reviewReason = `Multiple records matched this ${matchedBy}. Confirm and save the correct guest.`;
        const message = `Found ${candidates.length} matches — select the correct customer.`;
        return setState({ choice: { candidates, reviewReason }, message });
      }
    }
  }

  function contextFor(storeId: number, isWanted: () => boolean): LicenseScanContext {
    async function ifWanted(search: () => Promise<unknown>): Promise<unknown[]> {
      if (!isWanted()) throw new Error('Workspace changed.');
      // Whoever takes a failure for "nobody" is given the form for a new guest.
      const found = await search().catch((error: unknown) => {
        throw error instanceof TypeError ? new Error(failureMessage(error, 'Scan lookup failed.')) : error;
      });
      return listReply(found, 'Scan lookup failed.');
    }
    return {
      storeId,
      isCannabis: isCannabisBusiness(authStore.getState().businessType),
      searchByLicense: (number) => ifWanted(() => cashierApi.guests.searchByLicenseList(number, storeId)),
      searchByIdentity: (firstName, lastName, dateOfBirthMs) =>
        ifWanted(() => cashierApi.guests.searchByIdentity({ firstName, lastName, dateOfBirthMs, storeId })),
      gate: orderGate,
      attachGuestForPos(record) {
        const guest = mapGuest(record);
        if (guest && isWanted()) setPendingGuestForPos(guest, life.owner);
      },
      navigate(target) {
        if (isWanted()) follow(target);
      },
      // The scan travels in the form's route parameters.
      writeScanBridge() {},
    };
  }

  async function lookUp(): Promise<void> {
    const { license, lookingUp } = getState();
    if (!license || lookingUp || !life.isCurrent()) return;
    const { storeId } = authStore.getState();
    if (!storeId) return setState({ message: 'Select a store before scanning an ID.' });
    const isNewest = lookups.begin();
    const isWanted = () => isNewest() && life.isCurrent();
    setState({ lookingUp: true, message: '', choice: null });
    const failure = await routeLicenseScan(license, contextFor(storeId, isWanted)).then(
      (result) => (result.kind === 'error' ? result.message : null),
      (error: unknown) => errorMessage(error, 'Scan lookup failed.'),
    );
    // A lock ends the lookup, but whoever comes back after it must find the button free.
    if (isNewest()) setState({ lookingUp: false });
    if (isWanted() && failure !== null) setState({ message: `Lookup failed: ${failure}` });
  }

  /** The cashier has moved on: the outcome would now stand under another licence, or close the open form. */
  function endLookup(): void {
    lookups.cancel();
    setState({ lookingUp: false });
  }

  function scan(text: string): void {
    const license = parsePdf417(text);
    endLookup();
    if (!license || !(license.firstName || license.lastName || license.licenseNumber)) {
      return setState({ license: null, message: 'Could not parse this barcode. Try again or use manual entry.' });
    }
    setState({ license, message: '', choice: null });
    void lookUp();
  }

  function start(): Stop {
    const close = life.open();
    return () => {
      close();
      wedge.reset();
    };
  }

  return {
    getState,
    subscribe,
    start,
    scan,
    readWedge: wedge.read,
    readWedgeLineEnd: wedge.readLineEnd,
    setMode(mode: ScanMode): void {
      wedge.reset();
      setState({ mode });
    },
    paste: (pasted: string) => setState({ pasted }),
    parsePasted: () => scan(getState().pasted.trim()),
    showCameraError: (message: string) => setState({ message }),
    findExisting: () => void lookUp(),
    createNew(): void {
      endLookup();
      openForm();
    },
    pick: (guestId: number) => openForm({ guestId, scanReviewReason: getState().choice?.reviewReason }),
    scanAnother(): void {
      endLookup();
      wedge.reset();
      setState({ license: null, message: '', pasted: '', choice: null });
    },
  };
}

export type IdScannerFlow = ReturnType<typeof createIdScannerFlow>;
