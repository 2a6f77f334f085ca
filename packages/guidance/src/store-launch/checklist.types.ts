/*
 * Describes what goes into the setup checklist and what comes out of it. The facts wrap a finished
 * launch readiness and add answers that it does not hold, such as the menu or the store hours. The
 * result offers the same tasks twice, once as a flat list and once grouped by phase, with totals
 * that count required tasks only.
 */
import type { Fact, StoreLaunchReadiness } from './launch-readiness';

export interface SetupChecklistFacts {
  readonly readiness: StoreLaunchReadiness;
  readonly businessType?: string | null;
  readonly storeId?: number | string | null;
  readonly storefrontPreviewUrl?: string | null;
  /**
   * When null or left out, the storeProfile step of the readiness decides instead.
   */
  readonly hasBusinessProfile?: Fact;
  readonly hasOwnerProfile?: Fact;
  /**
   * The menu task is ready only if this and `hasMenuProducts` are both true; a category without an
   * active product is not enough.
   */
  readonly hasMenu?: Fact;
  readonly hasMenuProducts?: Fact;
  readonly hasStoreHours?: Fact;
  readonly hasTax?: Fact;
  readonly hasOnlineStore?: Fact;
  readonly hasStorefrontUrl?: Fact;
  readonly hasTeam?: Fact;
  /**
   * Only false has an effect: it keeps the compliance task at 'needs_setup' even when the DAV2I
   * step is ready.
   */
  readonly hasCannabisLicense?: Fact;
}

/**
 * Only 'ready' closes a required task. One with 'needs_test' is still open and can be the next
 * task.
 */
export type SetupChecklistStatus = 'ready' | 'needs_test' | 'needs_setup' | 'optional';
export type SetupPhaseKey = 'account' | 'store' | 'money' | 'online' | 'compliance' | 'launch';

export interface SetupChecklistTask {
  readonly key: string;
  readonly phase: SetupPhaseKey;
  readonly title: string;
  readonly description: string;
  readonly actionLabel: string;
  /** A path of the web app. */
  readonly href: string;
  readonly status: SetupChecklistStatus;
  readonly required: boolean;
}

export interface SetupChecklistPhase {
  /**
   * Ties a phase to its tasks, which carry the same key in `phase`.
   */
  readonly key: SetupPhaseKey;
  readonly title: string;
  readonly description: string;
  readonly tasks: readonly SetupChecklistTask[];
}

export interface SetupChecklist {
  readonly businessType: string;
  readonly isCannabis: boolean;
  readonly isRestaurant: boolean;
  readonly phases: readonly SetupChecklistPhase[];
  readonly tasks: readonly SetupChecklistTask[];
  readonly requiredCount: number;
  /** Of the required tasks, as `percent` is. */
  readonly readyCount: number;
  readonly percent: number;
  readonly readyToOpen: boolean;
  /**
   * The first required task in list order that is not ready, or null once all of them are.
   */
  readonly nextTask: SetupChecklistTask | null;
  readonly storefrontPreviewUrl: string | null;
}
