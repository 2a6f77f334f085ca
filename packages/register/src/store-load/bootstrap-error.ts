import { fileFailureReport } from '@brivel/api';
import { getActiveCashierSession, mobileFailureVersion } from '@brivel/core';
import { asRecord, isFiniteNumber } from '@brivel/core/values';
import { toError } from '@brivel/device';

/** Names the part of the store's load that broke. */
export class MobileWorkspaceBootstrapError extends Error {
  override readonly name = 'MobileWorkspaceBootstrapError';
  readonly stage: string;
  readonly status: number | null;
  readonly originalMessage: string;

  constructor(stage: string, cause: unknown) {
    const stated = asRecord(cause).status;
    const status = isFiniteNumber(stated) ? stated : null;
    const { message } = toError(cause);
    super(`${stage} failed${status === null ? '' : ` (HTTP ${status})`}: ${message}`, { cause });
    this.stage = stage;
    this.status = status;
    this.originalMessage = message;
  }
}

export async function loadWorkspaceStage<Result>(stage: string, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (cause) {
    throw new MobileWorkspaceBootstrapError(stage, cause);
  }
}

/** Returns at once and never fails. */
export function reportMobileWorkspaceBootstrapFailure(failure: unknown, storeId: number | null = null): void {
  const error = toError(failure);
  const staged = error instanceof MobileWorkspaceBootstrapError ? error : null;
  fileFailureReport({
    tenant: getActiveCashierSession().tenantName,
    source: 'mobile-workspace',
    reason: 'WORKSPACE_BOOTSTRAP_FAILED',
    message: error.message,
    storeId,
    ...mobileFailureVersion(),
    context: {
      stage: staged?.stage ?? 'pos bootstrap',
      httpStatus: staged?.status ?? null,
      originalMessage: staged?.originalMessage ?? error.message,
      stack: error.stack,
    },
  });
}
