import { hasHttpStatus, type GuidanceChange, type GuidanceDomain } from '@brivel/api';
import { device } from '@brivel/device';
import type { GuidanceAnswers, GuidanceSession, GuideDefinition } from '@brivel/records';
import { changedAnswers, mergeGuidanceAnswers } from './merge-answers';
import type { GuidanceScope } from './scope';
import { cleanEntry, type GuidanceLocalEntry } from './stored-progress';

export const guidanceOperationId = (): string => device.randomUUID();

export const isLocalSession = ({ id }: GuidanceSession): boolean => id < 0;

export const hasAnswers = (answers: GuidanceAnswers): boolean => Object.keys(answers).length > 0;

/** Waits for the work, and fails when the screen no longer wants its result. */
export type Wanted = <Result>(work: Promise<Result>) => Promise<Result>;

type Base = Pick<GuidanceLocalEntry, 'baseAnswers' | 'sentAnswers'>;

/** One operation's dealings with the service's copy of a session. */
export function serviceSessions(api: GuidanceDomain, scope: GuidanceScope, wanted: Wanted, onConflict: () => void) {
  const write = ({ id, revision }: GuidanceSession, change: GuidanceChange) =>
    wanted(api.updateSession(id, { ...change, baseRevision: revision, operationId: guidanceOperationId() }));

  function merge({ baseAnswers, sentAnswers = [] }: Base, local: GuidanceSession, remote: GuidanceSession) {
    // An answer that this device has sent is nobody else's, even if the service's reply never came.
    const own = Object.entries(remote.answers).filter(([key, value]) =>
      sentAnswers.some((sent) => sent[key] === value),
    );
    const base = { ...baseAnswers, ...Object.fromEntries(own) };
    const { answers, conflicts } = mergeGuidanceAnswers(base, local.answers, remote.answers);
    if (conflicts.length > 0) onConflict();
    return { answers, hasConflicts: conflicts.length > 0 };
  }

  async function writeMerged(base: Base, local: GuidanceSession): Promise<GuidanceSession> {
    const remote = await wanted(api.getSession(local.id));
    const { answers, hasConflicts } = merge(base, local, remote);
    return write(remote, { answers, currentStepId: (hasConflicts ? remote : local).currentStepId });
  }

  return {
    /** `begun` is what the device has gathered without the service. */
    async create(guide: GuideDefinition, begun: GuidanceSession): Promise<GuidanceSession> {
      const { storeId, stationId, runtime, channel, deviceId } = scope;
      const created = await wanted(
        api.createSession({
          storeId,
          stationId,
          runtime,
          channel,
          deviceId,
          guideId: guide.id,
          guideVersion: guide.version,
        }),
      );
      const { answers, currentStepId } = begun;
      return hasAnswers(answers) ? write(created, { answers, currentStepId }) : created;
    },

    resume: (entry: GuidanceLocalEntry): Promise<GuidanceSession> =>
      entry.dirty ? writeMerged(entry, entry.session) : wanted(api.getSession(entry.session.id)),

    /** Whatever an earlier update failed to deliver goes along. */
    async update(entry: GuidanceLocalEntry, change: GuidanceChange, next: GuidanceSession) {
      const { session, dirty, baseAnswers } = entry;
      const answers = { ...changedAnswers(baseAnswers, next.answers), ...change.answers };
      try {
        return await write(session, dirty ? { ...change, answers, currentStepId: next.currentStepId } : change);
      } catch (error) {
        if (!hasHttpStatus(error, 409)) throw error;
        // Someone else has changed the session, so a new status is not sent again: the operator looks first.
        return writeMerged(dirty ? entry : cleanEntry(session), next);
      }
    },

    /** The service's copy, with the undelivered answers and step laid over it. */
    take(entry: GuidanceLocalEntry, received: GuidanceSession): GuidanceLocalEntry {
      const { session, dirty } = entry;
      if (!dirty) return cleanEntry(received);
      const { answers } = merge(entry, session, received);
      const { currentStepId } = session;
      const isDelivered =
        currentStepId === received.currentStepId && !hasAnswers(changedAnswers(received.answers, answers));
      if (isDelivered) return cleanEntry(received);
      return { ...entry, session: { ...received, answers, currentStepId }, baseAnswers: received.answers };
    },
  };
}
