import { asRecord, isRecord, trimmedText } from '@brivel/core/values';
import { Endpoint, type Id, path } from '../../paths';
import {
  mutation,
  NO_BODY,
  NO_CACHE,
  NO_RETRIES,
  type RequestBody,
  type ServiceCalls,
  staffMutation,
} from '../support';
import type { StoreRange } from './orders.types';

export interface KitchenSendCommit {
  readonly printed: boolean;
  readonly mode?: string;
  readonly source?: string;
}

export interface KitchenAutoPrintClaim {
  /** This caller is the first to ask, and so the one to print. */
  readonly firstAutoPrint: boolean;
  readonly claimToken: string | null;
}

export interface KitchenAutoPrintOutcome {
  readonly claimToken: string;
  readonly status: 'SUCCEEDED' | 'FAILED';
  readonly failureMessage: string | null;
}

function readAutoPrintClaim(reply: unknown): KitchenAutoPrintClaim {
  const { data } = asRecord(reply);
  const { firstAutoPrint, claimToken } = isRecord(data) ? data : asRecord(reply);
  return { firstAutoPrint: firstAutoPrint === true, claimToken: trimmedText(claimToken) || null };
}

export interface KitchenPrintRequestReply {
  /** For the cashier. */
  readonly message: string | null;
}

function readKitchenPrintRequest(reply: unknown): KitchenPrintRequestReply {
  return { message: trimmedText(asRecord(reply).message) || null };
}

/** Sending an order to the kitchen, and agreeing among the registers which of them prints it. */
export function orderKitchen(api: ServiceCalls) {
  return {
    previewKitchenSend: (orderId: Id) => api.get(Endpoint.ORDER_KITCHEN_SEND_PREVIEW(orderId)),
    commitKitchenSend: (orderId: Id, body: KitchenSendCommit, key?: string) =>
      api.post(Endpoint.ORDER_KITCHEN_SEND_COMMIT(orderId), body, mutation('commitKitchenSend', key)),

    async reserveKitchenAutoPrint(orderId: Id): Promise<KitchenAutoPrintClaim> {
      let wasRepeated = false;
      const options = { ...mutation('reserveKitchenAutoPrint'), mayRetry: async () => (wasRepeated = true) };
      const claim = readAutoPrintClaim(
        await api.post(Endpoint.ORDER_KITCHEN_AUTO_PRINT_RESERVE(orderId), NO_BODY, options),
      );
      // The first send may have got the claim, and its answer may be lost: then nobody would print the ticket.
      if (wasRepeated && !claim.firstAutoPrint) throw new Error('The service did not say who prints this ticket.');
      return claim;
    },
    completeKitchenAutoPrint: (orderId: Id, body: KitchenAutoPrintOutcome) =>
      api.post(Endpoint.ORDER_KITCHEN_AUTO_PRINT_COMPLETE(orderId), body, mutation('completeKitchenAutoPrint')),
    fetchPendingOnlineKitchenPrintOrders: ({ storeId, from, to, limit }: StoreRange & { readonly limit?: number }) =>
      api.get(Endpoint.ORDER_PENDING_ONLINE_KITCHEN_PRINT(storeId, from, to, limit)),

    requestKitchenPrint: (orderId: Id) =>
      api
        .post(path`order/${orderId}/kitchen-print-request`, {}, staffMutation('requestKitchenPrint'))
        .then(readKitchenPrintRequest),
    fetchKitchenPrintRequestStatus: (orderId: Id) => api.get(path`order/${orderId}/kitchen-print-request`, NO_CACHE),
    fetchPendingKitchenPrintRequests: (storeId: Id) =>
      api.get(path`order/cashier/kitchen-print-requests/pending?storeId=${storeId}`, NO_CACHE),
    claimKitchenPrintRequest(orderId: Id, storeId: Id) {
      const options = { ...mutation('claimKitchenPrintRequest'), ...NO_RETRIES };
      return api.post(path`order/${orderId}/kitchen-print-request/claim?storeId=${storeId}`, {}, options);
    },

    claimPreorderPrintJob: (storeId: Id, stationId?: Id | null) =>
      api.post(Endpoint.ORDER_PREORDER_PRINT_JOB_CLAIM(storeId, stationId), NO_BODY, mutation('claimPreorderPrintJob')),
    completePreorderPrintJob: (jobId: Id, body: RequestBody) =>
      api.post(Endpoint.ORDER_PREORDER_PRINT_JOB_COMPLETE(jobId), body, mutation('completePreorderPrintJob')),
  };
}
