import type {
  GuidanceAnswers,
  GuidanceCatalog,
  GuidanceContext,
  GuidanceDeviceResult,
  GuidanceFinding,
  GuidanceSession,
} from '@brivel/records';
import type { ApiClient } from '../client';
import { encoded, type Id, path, withQuery } from '../paths';
import { askAtMost, NO_CACHE, operations, type ServiceCalls, serviceCalls } from './support';

export interface GuidanceContextRequest {
  readonly storeId?: Id | null;
  readonly stationId?: Id | null;
  readonly runtime?: string | null;
  readonly channel?: string | null;
}

/** The things that the help is about, such as `{ orderId }`. */
export type GuidanceResourceIds = Readonly<Record<string, Id>>;

export interface GuidanceChange {
  /** Laid over the session's answers. */
  readonly answers?: GuidanceAnswers;
  readonly currentStepId?: string;
  readonly status?: 'RESOLVED' | 'UNRESOLVED';
}

export interface GuidanceDeviceIssue {
  readonly issueId: Id;
}

interface NewSession extends GuidanceContextRequest {
  readonly deviceId: string;
  readonly guideId: string;
  readonly guideVersion: string;
}

interface SessionUpdate extends GuidanceChange {
  /** A 409 answers one that is not the session's newest. */
  readonly baseRevision: number;
  readonly operationId: string;
}

interface DiagnosisRequest extends GuidanceContextRequest {
  readonly guideId: string;
  readonly sessionId?: number;
  readonly stepId: string;
  readonly resourceIds?: GuidanceResourceIds;
}

interface Diagnosis {
  readonly context: GuidanceContext;
  readonly findings: readonly GuidanceFinding[];
}

interface DeviceActionRequest {
  readonly actionId: string;
  readonly operationId: string;
  readonly deviceId: string;
  readonly stationId: number | null;
}

interface DeviceResultReport extends DeviceActionRequest, GuidanceDeviceIssue {
  readonly outcome: GuidanceDeviceResult['outcome'];
  readonly physicallyConfirmed: boolean;
  readonly observedAt: string;
}

const UNREADABLE = 'Guided help got an answer that it could not read.';

/** Every guide is on the device too, and can be followed without the service. */
const LONGEST_WAIT_MS = 10_000;

function callsInTime(calls: ServiceCalls) {
  const inTime = <Reply>(ask: (signal: AbortSignal) => Promise<Reply>) => askAtMost(LONGEST_WAIT_MS, ask);
  return {
    get: <Reply>(url: string) => inTime((signal) => calls.get<Reply>(url, { signal })),
    post: <Reply>(url: string, body: object) => inTime((signal) => calls.post<Reply>(url, body, { signal })),
    patch: <Reply>(url: string, body: object) => inTime((signal) => calls.patch<Reply>(url, body, { signal })),
  };
}

const NO_SUMMARY = { en: '', es: '' };

// The service may leave out what is empty. What is read here is also stored, so a gap would fail the guide for good.

function readFindings(reply: readonly GuidanceFinding[] | null | undefined): GuidanceFinding[] {
  return (reply ?? []).map((finding) => ({ ...finding, summary: finding.summary ?? NO_SUMMARY }));
}

const isSession = (reply: GuidanceSession | null): reply is GuidanceSession => reply?.id != null && !!reply.guideId;

function readSession(reply: GuidanceSession | null): GuidanceSession {
  if (!isSession(reply)) throw new Error(UNREADABLE);
  const { answers, findings, observations } = reply;
  return {
    ...reply,
    answers: answers ?? {},
    findings: readFindings(findings),
    observations: readFindings(observations),
  };
}

/** A test whose result couldn't be reported isn't run at all. */
function readIssue(reply: GuidanceDeviceIssue | null): GuidanceDeviceIssue {
  if (reply?.issueId == null) throw new Error(UNREADABLE);
  return reply;
}

function readContext(reply: GuidanceContext | null | undefined): GuidanceContext {
  if (!reply) throw new Error(UNREADABLE);
  return {
    ...reply,
    businessType: reply.businessType ?? 'unknown',
    capabilities: reply.capabilities ?? [],
    allowedActionIds: reply.allowedActionIds ?? [],
    permissions: reply.permissions ?? [],
  };
}

/** Null for a format that this app doesn't know. */
function readCatalog(reply: GuidanceCatalog | null): GuidanceCatalog | null {
  return reply?.schemaVersion === 1 && Array.isArray(reply.actions) && Array.isArray(reply.guides) ? reply : null;
}

/** The service's side of guided help. */
export function createGuidanceDomain(client: ApiClient) {
  const api = callsInTime(serviceCalls(client, { domain: 'settings', ...NO_CACHE }));
  return operations({
    getCatalog: async (locale: string = 'en') =>
      readCatalog(await api.get<GuidanceCatalog | null>(path`guidance/catalog?locale=${encoded(locale)}`)),
    context: async ({ storeId, stationId, runtime, channel }: GuidanceContextRequest = {}) =>
      readContext(
        await api.get<GuidanceContext | null>(withQuery('guidance/context', { storeId, stationId, runtime, channel })),
      ),
    async diagnose(body: DiagnosisRequest): Promise<Diagnosis> {
      const reply = await api.post<Partial<Diagnosis> | null>('guidance/diagnose', body);
      return { context: readContext(reply?.context), findings: readFindings(reply?.findings) };
    },
    listSessions: async () =>
      (await api.get<GuidanceSession[]>('guidance/sessions')).filter(isSession).map(readSession),
    getSession: async (sessionId: Id) =>
      readSession(await api.get<GuidanceSession>(path`guidance/sessions/${sessionId}`)),
    createSession: async (body: NewSession) => readSession(await api.post<GuidanceSession>('guidance/sessions', body)),
    updateSession: async (sessionId: Id, body: SessionUpdate) =>
      readSession(await api.patch<GuidanceSession>(path`guidance/sessions/${sessionId}`, body)),
    issueDeviceAction: async (sessionId: Id, body: DeviceActionRequest) =>
      readIssue(await api.post<GuidanceDeviceIssue>(path`guidance/sessions/${sessionId}/device-actions`, body)),
    submitDeviceResult: async (sessionId: Id, body: DeviceResultReport) =>
      readSession(await api.post<GuidanceSession>(path`guidance/sessions/${sessionId}/device-results`, body)),
  });
}

export type GuidanceDomain = ReturnType<typeof createGuidanceDomain>;
