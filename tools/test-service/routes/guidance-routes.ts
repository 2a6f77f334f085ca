import { randomUUID } from 'node:crypto';
import { asRecord, positiveIdOf, textOf } from '@brivel/core/values';
import { route } from '@brivel/demo';
import {
  bundledGuidanceCatalog as catalog,
  findStep,
  needsObservation,
  safeGuidanceAnswers,
} from '@brivel/guidance/guides';
import type { GuidanceAction, GuidanceContext, GuidanceFinding, GuidanceSession } from '@brivel/records';
import type { StaffMember } from '../business';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { checkSetting, tourEvidence } from '../guidance-checks';
import { CONFLICT, Refusal } from '../refusal';

function guideOf(guideId: unknown) {
  const guide = catalog.guides.find(({ id }) => id === guideId);
  if (!guide) throw new Error('There is no such guide.');
  return guide;
}

/** Everyone may do everything, and no assistant is set up. */
function contextOf({ state }: StaffRequest): GuidanceContext {
  return {
    businessType: state.businessType,
    capabilities: state.businessType === 'cannabis' ? ['cannabisCompliance'] : ['stripe', 'cardReader'],
    allowedActionIds: catalog.actions.map(({ id }) => id),
    permissions: [...new Set(catalog.actions.flatMap(({ requiredPermission }) => requiredPermission ?? []))],
    runtime: 'android',
    actionsEnabled: true,
    guidanceEnabled: true,
    catalogVersion: catalog.version,
    catalogHash: catalog.contentHash,
    ai: { eligible: false, reason: 'NOT_CONFIGURED' },
  };
}

/** New evidence takes the place of the old about the same check from the same source. */
function renewed(old: readonly GuidanceFinding[], fresh: readonly GuidanceFinding[]): GuidanceFinding[] {
  const isReplaced = (finding: GuidanceFinding) =>
    fresh.some(({ checkId, source }) => checkId === finding.checkId && source === finding.source);
  return [...old.filter((finding) => !isReplaced(finding)), ...fresh];
}

export function createGuidanceRoutes(): StaffRoute[] {
  const sessions = new Map<number, { readonly user: StaffMember; session: GuidanceSession }>();
  const issues = new Map<string, GuidanceAction>();

  function held({ user }: StaffRequest, id: unknown) {
    const found = sessions.get(Number(id));
    if (found?.user !== user) throw new Error('There is no such help session.');
    return found;
  }

  function revise(request: StaffRequest, id: unknown, change: (session: GuidanceSession) => Partial<GuidanceSession>) {
    const found = held(request, id);
    const { session } = found;
    found.session = {
      ...session,
      ...change(session),
      revision: session.revision + 1,
      updatedAt: new Date().toISOString(),
    };
    return found.session;
  }

  function create({ user, body }: StaffRequest): GuidanceSession {
    const guide = guideOf(body.guideId);
    const session: GuidanceSession = {
      id: sessions.size + 1,
      guideId: guide.id,
      guideVersion: guide.version,
      storeId: positiveIdOf(body.storeId),
      stationId: positiveIdOf(body.stationId),
      deviceId: textOf(body.deviceId),
      revision: 1,
      answers: {},
      currentStepId: guide.entryStepId,
      status: 'IN_PROGRESS',
      findings: [],
      observations: [],
      updatedAt: new Date().toISOString(),
    };
    sessions.set(session.id, { user, session });
    return session;
  }

  function update(request: StaffRequest, id: string) {
    const { baseRevision, answers, currentStepId, status } = request.body;
    const given = Object.entries(asRecord(answers)).map(([key, value]) => [key, textOf(value)] as const);
    return revise(request, id, (session) => {
      if (baseRevision !== session.revision) throw new Refusal(409, 'The help session has changed.', CONFLICT);
      return {
        observations: renewed(session.observations, tourEvidence(asRecord(answers))),
        answers: safeGuidanceAnswers(guideOf(session.guideId), { ...session.answers, ...Object.fromEntries(given) }),
        currentStepId: textOf(currentStepId) || session.currentStepId,
        status: status === 'RESOLVED' || status === 'UNRESOLVED' ? status : session.status,
      };
    });
  }

  function diagnose(request: StaffRequest) {
    const { guideId, stepId, sessionId } = request.body;
    const checkIds = findStep(guideOf(guideId), textOf(stepId))?.checkIds ?? [];
    const findings = checkIds.flatMap((checkId) => checkSetting(checkId, request));
    if (sessionId != null) revise(request, sessionId, (session) => ({ findings: renewed(session.findings, findings) }));
    return { context: contextOf(request), findings };
  }

  function issue(request: StaffRequest, id: string) {
    held(request, id);
    const action = catalog.actions.find((known) => known.kind === 'DEVICE' && known.id === request.body.actionId);
    if (!action) throw new Error('There is no such device test.');
    const issueId = randomUUID();
    issues.set(issueId, action);
    return { issueId };
  }

  function takeResult(request: StaffRequest, id: string) {
    const { issueId, outcome, physicallyConfirmed, observedAt } = request.body;
    const action = issues.get(textOf(issueId));
    if (!action) throw new Error('This device test was not issued, or has its result already.');
    issues.delete(textOf(issueId));

    const isObserved = needsObservation(action);
    const worked = isObserved ? physicallyConfirmed === true : outcome === 'SUCCESS';
    const finding: GuidanceFinding = {
      checkId: action.observationCheckId ?? action.id,
      source: isObserved ? 'OPERATOR' : 'DEVICE',
      status: worked ? 'VERIFIED' : outcome === 'UNSUPPORTED' ? 'UNSUPPORTED' : 'FAILED',
      applicable: true,
      checkedAt: textOf(observedAt),
      summary: worked
        ? { en: 'The test worked.', es: 'La prueba funcionó.' }
        : { en: 'The test was not confirmed.', es: 'La prueba no se confirmó.' },
    };
    const list = isObserved ? 'observations' : 'findings';
    return revise(request, id, (session) => ({ [list]: renewed(session[list], [finding]) }));
  }

  return [
    route('GET', 'guidance/catalog', () => catalog),
    route('GET', 'guidance/context', contextOf),
    route('POST', 'guidance/diagnose', diagnose),
    route('GET', 'guidance/sessions', ({ user }) =>
      [...sessions.values()].filter((one) => one.user === user).map(({ session }) => session),
    ),
    route('POST', 'guidance/sessions', create),
    route('GET', 'guidance/sessions/({n})', (request, id) => held(request, id).session),
    route('PATCH', 'guidance/sessions/({n})', update),
    route('POST', 'guidance/sessions/({n})/device-actions', issue),
    route('POST', 'guidance/sessions/({n})/device-results', takeResult),
  ];
}
