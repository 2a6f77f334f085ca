/*
 * Shapes that createGuidedHelp works with: the parts it is built from, the state its store
 * publishes, and the test result held between beginDeviceAction and confirmObservation.
 */
import type { GuidanceDeviceIssue, GuidanceDomain } from '@brivel/api';
import type {
  GuidanceAction,
  GuidanceCatalog,
  GuidanceContext,
  GuidanceDeviceResult,
  GuidanceSession,
} from '@brivel/records';
import type { GuidanceScope } from './scope';
import type { GuidanceStorage, Progress } from './stored-progress';

export type DeviceActionRunner = (action: GuidanceAction) => Promise<GuidanceDeviceResult>;

export interface GuidedHelpParts {
  readonly api: GuidanceDomain;
  readonly storage: GuidanceStorage;
  readonly scope: GuidanceScope;
  readonly online: boolean;
  readonly bundledCatalog: GuidanceCatalog;
}

/** A test has run, and the operator has yet to say whether it worked. */
export interface PendingObservation {
  readonly action: GuidanceAction;
  readonly issue: GuidanceDeviceIssue;
  readonly result: GuidanceDeviceResult;
  /**
   * Taken when the test ends, not when the operator answers.
   */
  readonly observedAt: string;
}

export interface GuidedHelpState {
  readonly catalog: GuidanceCatalog;
  /**
   * Null until the service has answered; while it is, progress stays on the device.
   */
  readonly context: GuidanceContext | null;
  readonly progress: Progress;
  readonly session: GuidanceSession | null;
  readonly loading: boolean;
  /**
   * While true, a further operation is dropped.
   */
  readonly busy: boolean;
  readonly error: string | null;
  /** The last one stands until the next load. */
  readonly notice: 'local' | 'restart' | 'conflict' | null;
  /**
   * While set, no other device action begins; starting a guide clears it.
   */
  readonly pendingObservation: PendingObservation | null;
}
