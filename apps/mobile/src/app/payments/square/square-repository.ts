import {
  brivelApi,
  readSquareSdkSession,
  readSquareStatus,
  readSquareVerification,
  type SquareSdkSessionRequest,
} from '@brivel/api';
import { squareMobilePaymentsService, type SquarePaymentResult } from './square-service';

export const squareMobilePaymentsRepository = {
  getStatus: async (storeId: number) => readSquareStatus(await brivelApi.square.getStatus(storeId)),

  /** Authorises this device. The session's secrets go to the reader and no further. */
  async bootstrap({ storeId, ...request }: SquareSdkSessionRequest & { readonly storeId: number }) {
    const session = readSquareSdkSession(await brivelApi.square.createMobileSdkSession(storeId, request));
    await squareMobilePaymentsService.authorize(session);
    return { environment: session.environment, locationId: session.locationId };
  },

  async verifyPayment(storeId: number, paymentAttemptId: string, result: SquarePaymentResult) {
    const { squarePaymentId, offlinePaymentLocalId } = result;
    const request = { paymentAttemptId, squarePaymentId, offlinePaymentLocalId };
    return readSquareVerification(await brivelApi.square.verifyMobilePayment(storeId, request));
  },
};
