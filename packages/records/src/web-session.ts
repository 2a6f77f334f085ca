/** The sign-in of the web register, mirrored to the device. */
export type WebSessionUpdate = {
  tenantSlug: string;
  token: string;
  /** A new value means another sign-in. */
  loginIdentity?: string | null;
  profileId?: number | null;
  profileName?: string | null;
  profileRole?: string | null;
  /** Present, even as null, it replaces the account's value; so does `selectedStoreId`. */
  businessType?: string | null;
  selectedStoreId?: number | null;
  actingCashierId?: number | null;
  stationId?: number | null;
  drawerId?: number | null;
};
