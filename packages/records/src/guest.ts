/** What a verification of a medical patient adds to the guest's other-info block on the ticket. */
export type MedicalPatientVerification = {
  medicalCardValidationProvider: string;
  medicalCardValidationStatus: string;
  medicalBalanceAuthoritative: boolean;
  /** Epoch milliseconds. */
  medicalBalanceCheckedAt: number;
  medicalVerificationId: string;
  medicalVerificationStoreId: number;
  medicalVerificationCustomerId: number;
  medicalVerificationCardId: string;
  medicalCardType: string | null;
  medicalUnitsUsedLast90Days: number | null;
  medicalUnitsRemaining: number | null;
};

export type GuestOtherInfo = Partial<MedicalPatientVerification> & {
  id?: number;
  /** "Medical" or "Recreational"; anything else counts as not set. */
  customerType?: string | null;
  /** The alternate phone. */
  phoneNumber?: string | null;
  street?: string | null;
  street2?: string | null;
  city?: string | null;
  state?: string | null;
  postalCode?: string | null;
  country?: string | null;
  /** The older place of `licenceNumber`. */
  driverLicenseNumber?: string | null;
  driverLicenseExpDate?: number | null;
  mmjStateIDNumber?: string | null;
  mmjStateIDExpDate?: number | null;
  card_limit?: number | null;
  [member: string]: unknown;
};

/** The service's guest. It is sent back whole, so members that are not named here travel along. */
export type GuestRecord = {
  id: number;
  storeId?: number | null;
  firstName?: string | null;
  lastName?: string | null;
  mobileNumber?: string | null;
  emailId?: string | null;
  gender?: string | null;
  /** Milliseconds when `dateOfBirthUnit` is "MILLIS"; older records hold seconds or milliseconds. */
  dateOfBirth?: number | string | null;
  dateOfBirthUnit?: string | null;
  /** May come masked with "*". */
  licenceNumber?: string | null;
  licenceExpiryDate?: number | string | null;
  loyaltyPoints?: number | null;
  onlineOrderingBanned?: boolean | null;
  onlineOrderingBannedReason?: string | null;
  creationSource?: string | null;
  signupSource?: string | null;
  signupCompletedAt?: number | string | null;
  userOtherInfoModel?: GuestOtherInfo | null;
  [member: string]: unknown;
};

/** A guest as the register shows it. */
export type PosGuest = {
  id: number;
  displayName: string;
  phoneNumber?: string | null;
  email?: string | null;
  loyaltyPoints: number | null;
  rawGuest?: GuestRecord;
};
