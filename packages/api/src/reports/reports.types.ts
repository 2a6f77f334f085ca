import type { AppVersionMetadata } from '@brivel/core';
import type { UnknownRecord } from '@brivel/core/values';

/** A failure as the service is told of it. Beyond the first four fields and the versions, each source fills its own. */
export interface FailureReport extends AppVersionMetadata {
  readonly tenant: string | null;
  readonly source: string;
  /** A code in upper snake case. */
  readonly reason: string;
  readonly message: string;
  readonly orderId?: number | null;
  readonly storeId?: number | null;
  readonly stationId?: number | null;
  /** The payment flow that met the failure. */
  readonly trigger?: string;
  /** The printer's transport, or the card reader's channel. */
  readonly transport?: string | null;
  readonly host?: string | null;
  readonly port?: number | null;
  readonly online?: boolean;
  readonly isTestPrint?: boolean;
  readonly printLog?: object | null;
  /** The service shares this record with the desktop shell; here it is always false. */
  readonly deskshell?: boolean;
  readonly context?: object;
}

/** An entry for Kovra, the service's own bug tracker. */
export interface KovraBugRecord {
  readonly featureArea: string;
  readonly title: string;
  readonly description: string;
  readonly stepsToReproduce: string;
  readonly expectedVsActual: string;
  readonly severity: string;
  readonly status: string;
  readonly rootCause?: string;
  readonly affectedComponents: readonly string[];
  readonly linkedActiveFeature: string;
  readonly resolutionPlan: string;
  readonly estimatedEffort: string;
  readonly assignedAgentRole: string;
  readonly note: string;
  readonly runtimeError: boolean;
  readonly stackTrace: string | null;
  /** Its `scope`, `kind` and `paymentIntentId` tell one bug from another. */
  readonly runtimeContext?: object;
  readonly reportedBy: string;
  readonly createdBy: string;
}

/** Gets the sanitised record. Resolves when the service has accepted it and rejects otherwise. */
export type ReportSender = (payload: UnknownRecord) => Promise<unknown>;

export type ReportDelivery = 'sent' | 'queued' | 'dropped';

export interface QueueFlushResult {
  /** The entries that this flush took up. */
  readonly queued: number;
  readonly sent: number;
  readonly failed: number;
}
