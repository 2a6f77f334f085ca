import type { ApiClient } from '../client';
import { Endpoint, type Id } from '../paths';
import type {
  SquareDeviceCodeRequest,
  SquarePaymentAttemptRequest,
  SquareSdkSessionRequest,
  SquareTerminalCheckoutRequest,
  SquareVerificationRequest,
} from './square-payments';
import { mutation, NO_CACHE, NO_KEY, operations, type RequestBody, serviceCalls, STAFF_WAITS } from './support';

/** A store's Square account, its terminals and the records of a Square charge. The service talks to Square. */
export function createSquareDomain(client: ApiClient) {
  const reads = serviceCalls(client, { domain: 'payments', ...NO_CACHE });
  const payments = serviceCalls(client, { domain: 'payments', ...mutation('updatePayment') });
  const settings = serviceCalls(client, { domain: 'settings', ...mutation('updateSettings') });

  return operations({
    startOAuth: (storeId: Id, returnUrl: string) => settings.post(Endpoint.SQUARE_OAUTH_START(storeId), { returnUrl }),
    /** Read the reply with `readSquareStatus`. */
    getStatus: (storeId: Id) => reads.get(Endpoint.SQUARE_STATUS(storeId)),
    listLocations: (storeId: Id) => reads.get(Endpoint.SQUARE_LOCATIONS(storeId)),
    bindLocation: (storeId: Id, locationId: string) => settings.put(Endpoint.SQUARE_LOCATIONS(storeId), { locationId }),
    unmapStore: (storeId: Id) => settings.delete(Endpoint.SQUARE_MAPPING(storeId)),
    revokeAuthorization: (storeId: Id, confirmSharedAuthorization?: boolean) =>
      settings.post(Endpoint.SQUARE_REVOKE(storeId), { confirmSharedAuthorization }),
    getWebConfig: (storeId: Id) => reads.get(Endpoint.SQUARE_WEB_CONFIG(storeId)),
    /** Read the reply with `readSquareSdkSession`. */
    createMobileSdkSession: (storeId: Id, request: SquareSdkSessionRequest) =>
      payments.post(Endpoint.SQUARE_MOBILE_SDK_SESSION(storeId), request, NO_KEY),

    /** Read this reply and the next with `readSquareDeviceCode`. */
    createDeviceCode: (storeId: Id, request: SquareDeviceCodeRequest) =>
      payments.post(Endpoint.SQUARE_TERMINAL_DEVICE_CODES(storeId), request, STAFF_WAITS),
    getDeviceCode: (storeId: Id, deviceCodeId: string) =>
      reads.get(Endpoint.SQUARE_TERMINAL_DEVICE_CODE(storeId, deviceCodeId)),
    /** Read the reply with `readSquareTerminalDevices`. */
    listTerminalDevices: (storeId: Id) => reads.get(Endpoint.SQUARE_TERMINAL_DEVICES(storeId)),
    assignTerminalToStation: (storeId: Id, deviceId: string, stationId: Id | null) =>
      settings.put(Endpoint.SQUARE_TERMINAL_DEVICE_STATION(storeId, deviceId), { stationId }),

    /** Read the reply with `readSquarePaymentAttempt`. */
    createPaymentAttempt: (storeId: Id, request: SquarePaymentAttemptRequest) =>
      payments.post(Endpoint.SQUARE_PAYMENT_ATTEMPTS(storeId), request),
    createWebPayment: (storeId: Id, request: RequestBody) =>
      payments.post(Endpoint.SQUARE_WEB_PAYMENTS(storeId), request),
    /** Read the reply with `readSquareVerification`. */
    verifyMobilePayment: (storeId: Id, request: SquareVerificationRequest) =>
      payments.post(Endpoint.SQUARE_MOBILE_PAYMENTS_VERIFY(storeId), request),
    /** Read this reply and the next two with `readSquareTerminalCheckout`. */
    createTerminalCheckout: (storeId: Id, request: SquareTerminalCheckoutRequest) =>
      payments.post(Endpoint.SQUARE_TERMINAL_CHECKOUTS(storeId), request),
    getTerminalCheckout: (storeId: Id, checkoutId: string) =>
      reads.get(Endpoint.SQUARE_TERMINAL_CHECKOUT(storeId, checkoutId)),
    /** A reply with the status "COMPLETED" means that the guest had paid before the cancel took effect. */
    cancelTerminalCheckout: (storeId: Id, checkoutId: string) =>
      payments.post(Endpoint.SQUARE_TERMINAL_CHECKOUT_CANCEL(storeId, checkoutId), {}),
    refund: (storeId: Id, request: RequestBody) => payments.post(Endpoint.SQUARE_REFUNDS(storeId), request),
  });
}
