/*
 * Makes the four guests of a demo business from a short table of ids, names and phone numbers.
 * Every guest starts as a recreational customer, and in a dispensary one of them is then turned
 * into a medical patient. Creation and expiry times count from the seeding time that is passed in,
 * so documents are valid for a year however late the demo is started.
 */
import type { DemoBusinessType } from '@brivel/core';
import type { GuestRecord } from '@brivel/records';
import { YEAR_MS } from '../state';

const GUEST_ROWS = [
  [101, 'Elena', 'Montoya', '5755550101'],
  [102, 'Marcus', 'Whitfield', '5755550102'],
  [103, 'Priya', 'Raman', '5755550103'],
  [104, 'Tomas', 'Archuleta', '5755550104'],
] as const;

/**
 * Has to match an id in the table above, or the dispensary would have no patient and no medical
 * sales.
 */
const PATIENT_ID = 102;
/**
 * Months count from 0 in Date.UTC, so 0 is January. The text date of birth in the guest's other
 * information must be kept in step with this.
 */
const BORN_AT = Date.UTC(1990, 0, 15);

/** A patient's medical units for 90 days. */
export const DEMO_CARD_LIMIT = 425;

/**
 * Several facts are written more than once, under the different member names of a guest record,
 * and need changing together. Loyalty points grow with the id: 101 gets 25 and 104 gets 100.
 */
function guest(id: number, firstName: string, lastName: string, mobileNumber: string, seededAt: number): GuestRecord {
  const documentNumber = `DEMO-ID-${id}`;
  const street = `${id} Sample Street`;
  const town = { city: 'Las Cruces', state: 'NM', postalCode: '88001', country: 'USA' };
  return {
    id,
    firstName,
    lastName,
    mobileNumber,
    emailId: `${firstName}.${lastName}@example.test`.toLowerCase(),
    active: true,
    isActive: true,
    userRole: 'CUSTOMER',
    role: 'CUSTOMER',
    dateOfBirth: BORN_AT,
    licenceNumber: documentNumber,
    licenceExpiryDate: seededAt + YEAR_MS,
    countryName: 'United States',
    storeId: 1,
    sex: 'Not specified',
    createdDate: seededAt,
    modifiedDate: seededAt,
    loyaltyPoints: (id - 100) * 25,
    userOtherInfoModel: {
      mobileNumber,
      customerType: 'Recreational',
      dateOfBirth: '1990-01-15',
      dob: BORN_AT,
      birthDate: BORN_AT,
      governmentId: documentNumber,
      idNumber: documentNumber,
      idExpirationDate: seededAt + YEAR_MS,
      mmjStateIDNumber: '',
      verified: true,
      // A dispensary's checkout reads the address from here.
      street,
      ...town,
    },
    addressList: [
      {
        id,
        userId: id,
        addressLine1: street,
        ...town,
        addressType: 'Home',
      },
    ],
  };
}

/**
 * Returns a copy and leaves the given record alone. The inner model is spread again because
 * replacing it outright would lose the address and identity members; the medical values come after
 * the spread so that they override the recreational ones.
 */
function asPatient(record: GuestRecord, seededAt: number): GuestRecord {
  return {
    ...record,
    userOtherInfoModel: {
      ...record.userOtherInfoModel,
      customerType: 'Medical',
      mmjStateIDNumber: 'DEMO-MMJ-0102',
      mmjStateIDExpDate: seededAt + YEAR_MS,
      cardType: 'Patient',
      cardLimit: DEMO_CARD_LIMIT,
    },
  };
}

export function seedGuests(businessType: DemoBusinessType, seededAt: number): GuestRecord[] {
  return GUEST_ROWS.map(([id, firstName, lastName, mobileNumber]) => {
    const record = guest(id, firstName, lastName, mobileNumber, seededAt);
    return businessType === 'cannabis' && id === PATIENT_ID ? asPatient(record, seededAt) : record;
  });
}
