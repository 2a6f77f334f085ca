/** A scanned driver licence. What could not be read is absent. Dates are "YYYY-MM-DD". */
export type LicenseData = {
  issuerIdentificationNumber?: string;
  aamvaVersion?: number;
  jurisdictionVersion?: number;
  firstName?: string;
  middleName?: string;
  lastName?: string;
  nameSuffix?: string;
  firstNameTruncated?: boolean;
  middleNameTruncated?: boolean;
  lastNameTruncated?: boolean;
  dateOfBirth?: string;
  sex?: 'M' | 'F' | 'X';
  street?: string;
  street2?: string;
  city?: string;
  state?: string;
  postalCode?: string;
  country?: string;
  licenseNumber?: string;
  expirationDate?: string;
  issueDate?: string;
  documentDiscriminator?: string;
  vehicleClass?: string;
  restrictions?: string;
  endorsements?: string;
  cardRevisionDate?: string;
  heightInches?: number;
  eyeColor?: string;
  hairColor?: string;
  organDonor: boolean;
  veteran: boolean;
  /** Every element that was read, by its code. */
  raw: Record<string, string>;
};
