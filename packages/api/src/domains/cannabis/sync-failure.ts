import { withoutAbsent } from '@brivel/core/values';

/** An error that names the step of a regulator sync at which it happened. */
export interface RldSyncError extends Error {
  rldSyncStage: string;
  requestMethod?: string;
  requestPath?: string;
}

/** Tags the error itself, so that it keeps its class and its status. */
export function withRldSyncFailureContext(error: unknown, stage: string, method?: string, path?: string): RldSyncError {
  const failure =
    error instanceof Error ? error : new Error(typeof error === 'string' ? error : 'RLD inventory sync failed.');
  // An earlier stage's request says nothing about this one.
  Reflect.deleteProperty(failure, 'requestMethod');
  Reflect.deleteProperty(failure, 'requestPath');
  return Object.assign(failure, withoutAbsent({ rldSyncStage: stage, requestMethod: method, requestPath: path }));
}
