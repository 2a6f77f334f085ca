import { asRecord, trimmedText } from '@brivel/core/values';
import { isSessionChangedError } from '../../client';
import { encoded, Endpoint, type Id, path } from '../../paths';
import { mutation, NO_BODY, NO_CACHE, type ServiceCalls, STAFF_WAITS, staffMutation, withoutReply } from '../support';
import type {
  CashierMergeRequest,
  EmployeeContact,
  NewStaffRequest,
  OwnContactRequest,
  StaffUpdateRequest,
  UserRecord,
} from './workspace.types';

const ACCOUNT_CHANGED = 'Your account changed. Please try again.';

export function hasEmployeeEmail(user: EmployeeContact | null | undefined): boolean {
  return user?.hasEmail === true || trimmedText(user?.emailId) !== '';
}

export function hasEmployeeMobile(user: EmployeeContact | null | undefined): boolean {
  return user?.hasMobileNumber === true || trimmedText(user?.mobileNumber) !== '';
}

/** Cashiers and employees, their PINs, and the signed-in user's own contact details. */
export function staffOperations(api: ServiceCalls) {
  const fetchOwnContact = () => api.get<UserRecord>(Endpoint.USER_PROFILE, NO_CACHE);

  /**
   * Fills in only what the profile lacks. The writes name no user and go to whoever is signed in,
   * so `isCurrent` is asked before each step: one person's number must not land on the next one's account.
   */
  async function fillInOwnContact(
    contact: OwnContactRequest,
    isCurrent: () => boolean = () => true,
    expectedUserId?: number | null,
  ): Promise<UserRecord> {
    const assertCurrent = () => {
      if (!isCurrent()) throw new Error(ACCOUNT_CHANGED);
    };
    const emailId = trimmedText(contact.emailId);
    const mobileNumber = trimmedText(contact.mobileNumber);

    const profile = await fetchOwnContact();
    assertCurrent();
    if (expectedUserId != null && expectedUserId !== asRecord(profile).id) throw new Error(ACCOUNT_CHANGED);

    if (emailId && !hasEmployeeEmail(profile))
      await api.patch(path`user/email/${encoded(emailId)}`, NO_BODY, STAFF_WAITS);
    assertCurrent();
    if (mobileNumber && !hasEmployeeMobile(profile)) {
      await api.patch(path`user/mobile-number/${encoded(mobileNumber)}`, NO_BODY, STAFF_WAITS);
    }
    assertCurrent();
    return fetchOwnContact();
  }

  return {
    fetchOwnContact,
    completeOwnContact: (...request: Parameters<typeof fillInOwnContact>) =>
      fillInOwnContact(...request).catch((error: unknown) => {
        throw isSessionChangedError(error) ? new Error(ACCOUNT_CHANGED, { cause: error }) : error;
      }),
    verifyUserPin: (userId: Id, pin: string) =>
      api.post(Endpoint.USER_VERIFY_PIN(userId), { pin }, mutation('verifyUserPin')),
    setupUserPin: (userId: Id, pin: string, confirmPin: string) =>
      api.put(Endpoint.USER_SETUP_PIN(userId), { pin, confirmPin }, mutation('updateCashier')),

    fetchCashiersForStore: (storeId: Id, options?: { readonly skipCache?: boolean }) =>
      api.get<UserRecord[]>(Endpoint.USER_CASHIERS(storeId), { skipCache: options?.skipCache }),
    createCashier: (body: NewStaffRequest, idempotencyKey?: string) =>
      withoutReply(api.post(Endpoint.USER_CASHIER_CREATE, body, staffMutation('createCashier', idempotencyKey))),
    updateCashier: (body: StaffUpdateRequest) =>
      withoutReply(api.put(Endpoint.USER_CASHIER_UPDATE, body, staffMutation('updateCashier'))),
    deleteCashier: (cashierId: Id, idempotencyKey?: string) =>
      api.delete(Endpoint.USER_CASHIER_DELETE(cashierId), staffMutation('deleteCashier', idempotencyKey)),
    mergeCashier: (body: CashierMergeRequest, idempotencyKey?: string) =>
      withoutReply(api.post(Endpoint.USER_CASHIER_MERGE, body, staffMutation('mergeCashier', idempotencyKey))),

    fetchEmployeesForStore: (storeId: Id, options?: { readonly skipCache?: boolean }) =>
      api.get<UserRecord[]>(Endpoint.USER_EMPLOYEES(storeId), { skipCache: options?.skipCache }),
    createEmployee: (body: NewStaffRequest, idempotencyKey?: string) =>
      api.post<UserRecord>(Endpoint.USER_EMPLOYEE_CREATE, body, staffMutation('createEmployee', idempotencyKey)),
    updateEmployee: (body: StaffUpdateRequest) =>
      withoutReply(api.put(Endpoint.USER_EMPLOYEE_UPDATE, body, staffMutation('updateEmployee'))),
    deleteEmployee: (employeeId: Id, idempotencyKey?: string) =>
      api.delete(Endpoint.USER_EMPLOYEE_DELETE(employeeId), staffMutation('deleteEmployee', idempotencyKey)),
  };
}
