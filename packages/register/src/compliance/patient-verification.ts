import { brivelApi } from '@brivel/api';
import { cacheGuests } from '@brivel/catalog';
import { trimmedText } from '@brivel/core/values';
import { acknowledgeFreshMedicalBalance } from '@brivel/offline';
import type { MedicalPatientVerification, PosGuest } from '@brivel/records';
import { verifyMobileMedicalPatient } from '@brivel/regulator';
import { medicalCardId } from '@brivel/sale-rules';
import type { RegisterCore } from '../register-core';
import type { Run } from '../state/reactor';
import { isCannabisStore, storeIdOf } from '../state/store-facts';
import { askAgain } from './ask-again';
import type { CartReadings } from './cart-facts';

const CLOCK_CATCH_UP_MS = 5000;

function isPatient(selectedGuest: PosGuest): boolean {
  const customerType = trimmedText(selectedGuest.rawGuest?.userOtherInfoModel?.customerType).toLowerCase();
  return customerType === 'medical' && medicalCardId({ selectedGuest }) !== '';
}

function withVerification(guest: PosGuest, verification: MedicalPatientVerification): PosGuest {
  const userOtherInfoModel = { ...guest.rawGuest?.userOtherInfoModel, ...verification };
  return { ...guest, rawGuest: { id: guest.id, ...guest.rawGuest, userOtherInfoModel } };
}

/** Keeps the ticket's patient checked against the statewide balance. */
export function keepPatientVerified(core: RegisterCore, { isPatientVerified }: CartReadings): void {
  const { reactor, getState } = core;
  /** Its verification didn't count on arrival, because the regulator's clock isn't the service's. */
  let offTheClock: PosGuest | null = null;

  async function verify(run: Run, storeId: number, asked: PosGuest): Promise<void> {
    const patient = { selectedGuest: asked };
    try {
      const verification = await verifyMobileMedicalPatient(brivelApi.cannabisCompliance, storeId, patient);
      const { ticket } = getState();
      const guest = ticket.selectedGuest;
      if (!run.isCurrent() || guest?.id !== asked.id || medicalCardId(ticket) !== medicalCardId(patient)) return;
      const selectedGuest = withVerification(guest, verification);
      core.stampTicket({ selectedGuest });
      offTheClock = isPatientVerified() ? null : selectedGuest;
    } catch (error) {
      if (!run.isCurrent()) return;
      core.setState({ complianceNotice: 'The statewide medical balance could not be verified.' });
      askAgain(run, error, () => void verify(run, storeId, asked));
    }
  }

  reactor.react(
    () => {
      const { snapshot, ticket, storeGapSalesEnabled, quoteExpiryCount } = getState();
      const mayAsk = isCannabisStore(snapshot) && storeGapSalesEnabled !== null && core.isNetworkOnline();
      // A payment belongs to the guest record that it began with.
      const isDue = mayAsk && !isPatientVerified() && !core.isPaymentInProgress();
      return [isDue, storeIdOf(snapshot), ticket.selectedGuest, storeGapSalesEnabled, quoteExpiryCount];
    },
    (run, [isDue, storeId, guest]) => {
      if (!isDue || storeId === null || !guest || !isPatient(guest)) return;
      if (guest !== offTheClock) return void verify(run, storeId, guest);
      // Asked again at once, the service would be asked without end.
      run.after(CLOCK_CATCH_UP_MS, () => (isPatientVerified() ? reactor.wake() : void verify(run, storeId, guest)));
    },
  );
}

/** Leaves on the device what a sale without a connection will need of this guest. */
export function rememberTicketGuest(core: RegisterCore, { isPatientVerified }: CartReadings): void {
  const { reactor, getState } = core;
  // The sale at hand needs neither write, and the next visit makes them again.
  const ignore = () => undefined;

  reactor.react(
    () => [core.isNetworkOnline(), getState().ticket.selectedGuest, storeIdOf(getState().snapshot)],
    (_, [online, selectedGuest]) => {
      if (!online || !selectedGuest) return;
      if (isPatientVerified()) acknowledgeFreshMedicalBalance({ selectedGuest }).catch(ignore);
      cacheGuests([selectedGuest]).catch(ignore);
    },
  );
}
