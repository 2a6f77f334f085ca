import type { PrintTemplateProvenance } from '../templates/template.types';
import type { ReceiptPrintRetryTarget } from '../transports/transport.types';

export interface PrintQueueOwner {
  readonly tenantSlug: string;
  readonly storeId: number | null;
  readonly stationId: number | null;
  readonly profileId: number | null;
  readonly cashierId: number | null;
}

export interface PrintJobOwner extends PrintQueueOwner {
  /** New whenever the owner changes, and at every start of the app. */
  readonly sessionId: string;
}

export type PrintJobPayload = { readonly template?: PrintTemplateProvenance } & (
  | {
      readonly kind: 'escpos';
      readonly base64: string;
      readonly plainText?: string;
      /** The printers that have not printed the job yet. Old jobs have no list. */
      readonly retryTargets?: readonly ReceiptPrintRetryTarget[];
    }
  | { readonly kind: 'zpl'; readonly zpl: string }
  | { readonly kind: 'airprint_html'; readonly html: string }
);

interface PrintJobContent {
  /** Requests with the same key for the same printer are one print. */
  readonly idempotencyKey: string;
  readonly printerId: string;
  readonly printerName?: string;
  readonly payloadKind: PrintJobPayload['kind'];
  readonly payload: PrintJobPayload;
  readonly orderId?: number;
  /** The negative id of an order saved on the device. */
  readonly localOrderId?: number;
  readonly serverOrderId?: number;
  /** The receipt of the whole order, not of one check or refund. Whichever of an order's comes out, it has its receipt. */
  readonly isOrderReceipt?: boolean;
}

export interface PrintQueueRequest extends PrintJobContent {
  /** This long after it succeeded, the same key prints anew. Without it, a job that has printed never prints again. */
  readonly repeatAfterMs?: number;
}

export interface QueuedPrintJob extends PrintJobContent {
  readonly id: string;
  readonly owner: PrintJobOwner | null;
  readonly status: 'queued' | 'printing' | 'succeeded' | 'failed';
  /** Never attempted again: a person checks the printer and reprints from the saved order. */
  readonly requiresReview?: boolean;
  readonly attemptCount: number;
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly lastAttemptAt: number | null;
  readonly lastError: string | null;
}

export type PrintErrorCode =
  | 'NO_PERMISSION'
  | 'NO_DEVICE'
  | 'NO_PRINTER'
  | 'TIMEOUT'
  | 'UNSUPPORTED'
  | 'NATIVE_MODULE_MISSING'
  | 'TRANSPORT_ERROR'
  | 'UNKNOWN';

export interface PrintAttemptResult {
  readonly success: boolean;
  readonly message: string;
  readonly code?: PrintErrorCode;
  /** Places in the `retryTargets` of the job that the runner was given, not in the list with which it was queued. */
  readonly completedRetryTargetIndexes?: readonly number[];
  readonly queuedJobId?: string;
}

export type PrintRunner = (job: QueuedPrintJob) => Promise<PrintAttemptResult>;

export interface PrintRetrySummary {
  readonly processed: number;
  readonly failed: number;
  readonly blocked: number;
  readonly message?: string;
}
