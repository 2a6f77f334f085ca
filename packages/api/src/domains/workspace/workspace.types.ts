// The service sends more than the app reads, and some records are written back whole, so each of these is open.

export interface StoreRecord {
  /** Null for an entry that can't be used. */
  readonly id: number | null;
  readonly storeName?: string | null;
  readonly address?: string | null;
  readonly menuId?: number | null;
  readonly active?: boolean | null;
  readonly [member: string]: unknown;
}

export interface TableRecord {
  readonly id: number;
  readonly tableNumber?: number | string | null;
  readonly minCovers?: number | null;
  readonly maxCovers?: number | null;
  readonly shape?: string | null;
  readonly size?: number | string | null;
  readonly x?: number | null;
  readonly y?: number | null;
  readonly rotation?: number | null;
  readonly width?: number | null;
  readonly height?: number | null;
  readonly roomId?: number | null;
  readonly [member: string]: unknown;
}

export interface StationRecord {
  readonly id: number;
  readonly storeId?: number | null;
  readonly stationName?: string | null;
  readonly stationCode?: string | null;
  /** Exactly "MOBILE" for a handheld. */
  readonly stationType?: string | null;
  readonly kitchenPrinter?: {
    readonly label?: string | null;
    readonly host?: string | null;
    readonly port?: number | null;
  } | null;
  /** The drawer assigned to the station. */
  readonly drawerId?: number | null;
  readonly drawerName?: string | null;
  readonly [member: string]: unknown;
}

export interface DrawerRecord {
  readonly id: number;
  readonly storeId?: number | null;
  readonly name?: string | null;
  /** "OPEN", "CLOSED", or "LOCKED" for a drawer that may not be used. */
  readonly status?: string | null;
  readonly [member: string]: unknown;
}

export interface OrderTypeRecord {
  readonly id?: number | null;
  readonly orderTypeId?: number | null;
  readonly type?: string | null;
  readonly orderTypeName?: string | null;
  readonly kind?: string | null;
  readonly active?: boolean | null;
  readonly [member: string]: unknown;
}

/** The flags tell of a contact whose text the service doesn't show. */
export interface EmployeeContact {
  readonly emailId?: string | null;
  readonly mobileNumber?: string | null;
  readonly hasEmail?: boolean | null;
  readonly hasMobileNumber?: boolean | null;
}

/** A cashier, an employee, or the signed-in user's own profile. */
export interface UserRecord extends EmployeeContact {
  readonly id: number;
  readonly employeeName?: string | null;
  readonly firstName?: string | null;
  readonly lastName?: string | null;
  readonly userName?: string | null;
  readonly role?: string | null;
  readonly userRole?: string | { readonly userRole?: string | null } | null;
  readonly storeId?: number | null;
  /** Absent counts as set. */
  readonly hasPin?: boolean | null;
  readonly isLocked?: boolean | null;
  readonly [member: string]: unknown;
}

export interface RosterUserPayload {
  readonly firstName: string;
  readonly lastName?: string;
  /** Digits only. */
  readonly mobileNumber?: string;
  readonly emailId?: string;
  /** Left out, an edited user keeps theirs. */
  readonly pin?: string;
  /** The label itself, such as "Shift Leader". */
  readonly userRole: string;
}

export interface NewStaffRequest extends RosterUserPayload {
  readonly storeId: number;
  readonly password: string;
}

export interface StaffUpdateRequest extends RosterUserPayload {
  readonly id: number;
  readonly storeId: number;
}

/** Moves the sales and tips of a duplicate user to another. The service checks the admin's PIN. */
export interface CashierMergeRequest {
  readonly sourceUserId: number;
  readonly targetUserId: number;
  readonly adminUserId: number;
  readonly adminPin: string;
  readonly reason: string;
}

export interface OwnContactRequest {
  readonly emailId?: string | null;
  readonly mobileNumber?: string | null;
}

export interface AccountSettings {
  /** The business's name, whatever it sells. */
  readonly restaurantName?: string | null;
  readonly businessType?: string | null;
  readonly timezone?: string | null;
  readonly currencyCode?: string | null;
  readonly [member: string]: unknown;
}
