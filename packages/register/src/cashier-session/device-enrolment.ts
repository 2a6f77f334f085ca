/*
 * Registers the phone as a cashier's personal handheld and enrols a fingerprint for sign-in,
 * reporting both through the session's message and error. Two reactions keep the offers current:
 * one asks whether fingerprints can be used for the tenant, the other loads the store's readers
 * once the session qualifies. Registration takes the cashier and station selected in the session
 * state, while enrolment goes by the active cashier session.
 */
import { enrollMobileBiometric, isMobileBiometricAvailable, isMobileBiometricEnabledForTenant } from '@brivel/api';
import { getActiveCashierSession, isCannabisBusinessType } from '@brivel/core';
import { errorMessage, trimmedText } from '@brivel/core/values';
import type { Reactor } from '../state/reactor';
import { personalDeviceRepository } from './personal-device';
import type { CashierSessionActions } from './session.types';
import {
  isHandheld,
  isPersonalDeviceEligible,
  selectedStation,
  SESSION_FAILED,
  sessionStoreId,
  type SessionStore,
  type StoreHints,
} from './session-state';

type DeviceEnrolment = Pick<
  CashierSessionActions,
  'onRegisterPersonalDevice' | 'onSelectPersonalDeviceReader' | 'onEnableBiometricSignIn'
>;

/**
 * The tenant's setting is asked for only after the device itself has said yes.
 */
async function offersFingerprint(tenant: string): Promise<boolean> {
  return (await isMobileBiometricAvailable()) && (await isMobileBiometricEnabledForTenant(tenant));
}

/** Makes this phone a cashier's own: as a personal handheld, and with a fingerprint for the PIN. */
export function createDeviceEnrolment(
  session: SessionStore,
  reactor: Reactor,
  getHints: () => StoreHints,
): DeviceEnrolment {
  const { getState, setState } = session;
  const storeId = () => sessionStoreId(getState(), getHints());
  const refuse = (error: string) => setState({ error });

  /** A business of unknown type may be a dispensary, which takes no cards. */
  function takesCards(): boolean {
    const { businessTypeHint } = getHints();
    return trimmedText(businessTypeHint) !== '' && !isCannabisBusinessType(businessTypeHint);
  }

  // The run uses the tenant alone; tokenConfigured is watched so that the question is put again
  // after signing in or out. The tenant can change while an answer is on its way, and
  // run.isCurrent() keeps the answer for the former one out of the state.
  reactor.react(
    () => [getState().tenantValue, getState().tokenConfigured],
    (run, [tenant]) => {
      // What can't be asked about isn't offered.
      void offersFingerprint(tenant)
        .catch(() => false)
        .then((biometricAvailable) => run.isCurrent() && setState({ biometricAvailable }));
    },
  );

  reactor.react(
    () => [takesCards() && getState().tokenConfigured && isPersonalDeviceEligible(getState()), storeId()],
    (run, [offersReaders, store]) => {
      // Once one of the conditions fails, the list and the choice go together, so no selected code
      // outlives the readers it came from.
      if (!offersReaders) return setState({ storeReaders: [], selectedReaderDeviceCode: null });
      if (store === null) return;
      void personalDeviceRepository.listStoreReaders(store).then((storeReaders) => {
        // A lone reader is preselected: one with code "R1" gives "R1", while none or two give null
        // and leave the choice to the cashier. A new load also replaces a choice made by hand.
        const selectedReaderDeviceCode = storeReaders.length === 1 ? (storeReaders[0]?.deviceCode ?? null) : null;
        if (run.isCurrent()) setState({ storeReaders, selectedReaderDeviceCode });
      });
    },
  );

  return {
    async onRegisterPersonalDevice() {
      const { selectedCashierId: employeeId, storeReaders, selectedReaderDeviceCode } = getState();
      const station = selectedStation(getState());
      // The station's own store steps in when the session yields none.
      const store = storeId() ?? station?.storeId ?? null;
      if (employeeId === null || !station || store === null) {
        return refuse('Select an acting cashier and mobile station before registering this personal device.');
      }
      if (!isHandheld(station)) return refuse('Choose a Mobile handheld station before registering this phone.');

      setState({ error: null, message: 'Registering this phone as a personal device…' });
      // A selected code that the list lacks finds nothing, and the phone is still registered, just
      // without a reader.
      const chosen = storeReaders.find(({ deviceCode }) => deviceCode === selectedReaderDeviceCode);
      try {
        await personalDeviceRepository.register({
          employeeId,
          station,
          storeId: store,
          reader: takesCards() ? chosen : null,
        });
      } catch (error) {
        return refuse(errorMessage(error, SESSION_FAILED));
      }
      // A printer without a host counts as none. With a host, the first name that isn't empty is
      // shown: no label and a station called "Bar 2" gives "Kitchen tickets route to Bar 2."
      const printer = station.kitchenPrinter;
      const message = printer?.host
        ? `Registered. Kitchen tickets route to ${printer.label || station.stationName || printer.host}.`
        : 'Registered as a personal device for this station.';
      setState({ isPersonalDevice: true, message });
    },

    onSelectPersonalDeviceReader: (selectedReaderDeviceCode) => setState({ selectedReaderDeviceCode }),

    async onEnableBiometricSignIn() {
      const { biometricAvailable, profile } = getState();
      if (!biometricAvailable) {
        return refuse('Fingerprint sign-in is disabled for this tenant or unavailable on this device.');
      }
      // Not the selection: a cashier whom the list lacks would enrol a finger for the profile, and gain its rights.
      const userId = getActiveCashierSession().cashierId ?? profile?.id;
      // The loose comparison also catches undefined, which is what a missing profile gives; an id
      // of 0 would still count.
      if (userId == null) return refuse('Select an acting cashier before enabling fingerprint sign-in.');

      setState({ error: null, message: 'Enrolling fingerprint sign-in for this cashier…' });
      try {
        // Unlike registration, enrolment goes ahead without a store and passes null on.
        await enrollMobileBiometric({ userId, storeId: storeId() });
        setState({ message: 'Fingerprint sign-in enabled. Next time, tap “Sign in with fingerprint”.' });
      } catch (error) {
        refuse(errorMessage(error, SESSION_FAILED));
      }
    },
  };
}
