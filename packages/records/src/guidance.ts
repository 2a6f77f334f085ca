/** Plain sentences. Neither language stands in for the other. */
export interface BilingualText {
  readonly en: string;
  readonly es: string;
}

export interface GuidanceAction {
  readonly id: string;
  readonly label: BilingualText;
  readonly kind: 'NAVIGATE' | 'DEVICE' | 'DIAGNOSE';
  /** The place that a "NAVIGATE" action opens. */
  readonly target?: string;
  /** The test that a "DEVICE" action runs. The assistant asks for it by this name. */
  readonly deviceTool?: string;
  /** The check that the test gives evidence for. */
  readonly observationCheckId?: string;
  readonly requiredPermission?: string;
  /** Absent means every runtime; an empty list, none. */
  readonly runtimes?: readonly string[];
}

export interface GuideAnswerOption {
  readonly value: string;
  readonly label: BilingualText;
}

export interface GuideQuestion {
  readonly id: string;
  readonly prompt: BilingualText;
  readonly options: readonly GuideAnswerOption[];
}

export interface GuideBranch {
  readonly answerKey: string;
  readonly equals: string;
  readonly stepId: string;
}

export interface GuideStep {
  readonly id: string;
  readonly title: BilingualText;
  readonly body: BilingualText;
  readonly checkIds: readonly string[];
  readonly actionIds: readonly string[];
  readonly question?: GuideQuestion;
  /** Tried in order, before `nextStepId`. */
  readonly branches?: readonly GuideBranch[];
  readonly nextStepId?: string;
}

export type GuidanceFindingStatus = 'UNKNOWN' | 'CONFIGURED' | 'VERIFIED' | 'FAILED' | 'UNSUPPORTED';
export type GuidanceFindingSource = 'SERVER' | 'DEVICE' | 'OPERATOR';

export interface GuideCompletionCheck {
  readonly checkId: string;
  readonly acceptedStatuses: readonly GuidanceFindingStatus[];
  /** Absent means any source; an empty list, none. */
  readonly sources?: readonly GuidanceFindingSource[];
}

export interface GuideDefinition {
  readonly id: string;
  /** A session of another version is archived. */
  readonly version: string;
  readonly category: string;
  readonly mode: 'SETUP' | 'TROUBLESHOOT';
  readonly title: BilingualText;
  readonly summary: BilingualText;
  readonly keywords: BilingualText;
  readonly entryStepId: string;
  /** Progress counts the positions in this list, also where the path jumps. */
  readonly steps: readonly GuideStep[];
  readonly completionChecks: readonly GuideCompletionCheck[];
  readonly aiTools: readonly string[];
  /** Empty or absent means every type. */
  readonly businessTypes?: readonly string[];
  readonly excludedBusinessTypes?: readonly string[];
  readonly requiresCapabilities?: readonly string[];
}

export interface GuidanceCatalog {
  readonly schemaVersion: number;
  readonly version: string;
  readonly actions: readonly GuidanceAction[];
  readonly guides: readonly GuideDefinition[];
  readonly contentHash?: string;
}

/** One piece of evidence about one check. */
export interface GuidanceFinding {
  readonly checkId: string;
  readonly source: GuidanceFindingSource;
  readonly status: GuidanceFindingStatus;
  /** Not true where the check does not apply to this store or register. */
  readonly applicable?: boolean;
  readonly checkedAt: string;
  readonly summary: BilingualText;
}

/** What the service allows this person at this register. */
export interface GuidanceContext {
  readonly businessType: string;
  readonly capabilities: readonly string[];
  readonly allowedActionIds: readonly string[];
  readonly permissions: readonly string[];
  readonly runtime: string;
  readonly actionsEnabled?: boolean;
  readonly guidanceEnabled?: boolean;
  readonly catalogVersion: string;
  readonly catalogHash?: string | null;
  readonly ai?: { readonly eligible?: boolean; readonly reason?: string | null } | null;
}

/** The chosen option's value by the question's id. */
export type GuidanceAnswers = Readonly<Record<string, string>>;

/** One person's way through one guide. */
export interface GuidanceSession {
  /** Negative while only the device knows the session. */
  readonly id: number;
  readonly guideId: string;
  readonly guideVersion: string;
  readonly storeId?: number | null;
  readonly stationId?: number | null;
  /** Empty for a session that was begun elsewhere. */
  readonly deviceId?: string | null;
  readonly revision: number;
  readonly answers: GuidanceAnswers;
  readonly currentStepId: string;
  readonly status: 'IN_PROGRESS' | 'RESOLVED' | 'UNRESOLVED';
  readonly findings: readonly GuidanceFinding[];
  readonly observations: readonly GuidanceFinding[];
  readonly updatedAt: string;
  readonly assistantSessionId?: number | null;
}

export interface GuidanceDeviceResult {
  /** "MANUAL": the operator has to look. "UNSUPPORTED": it can't be run or judged here. */
  readonly outcome: 'SUCCESS' | 'FAILED' | 'MANUAL' | 'UNSUPPORTED';
  readonly message: string;
}
