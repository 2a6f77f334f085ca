import { hasHttpStatus, type GuidanceChange, type GuidanceResourceIds } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import { failureMessage, withoutAbsent } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import type { GuidanceAction, GuidanceAnswers, GuidanceSession, GuideDefinition } from '@brivel/records';
import { isCatalogCompatible, needsObservation, needsRegister } from '../rules/availability';
import { safeGuidanceAnswers } from '../rules/steps';
import type { DeviceActionRunner, GuidedHelpParts, GuidedHelpState, PendingObservation } from './guided-help.types';
import { guidanceStorageKey } from './scope';
import { guidanceOperationId, isLocalSession, serviceSessions, type Wanted } from './service-sessions';
import {
  cleanEntry,
  laterEntries,
  sentEntry,
  storedProgress,
  withChanges,
  type GuidanceLocalEntry,
  type ProgressChanges,
} from './stored-progress';

const now = (): string => new Date(device.clock.now()).toISOString();
const failureText = (error: unknown): string => failureMessage(error, 'Guided help could not connect.');

/** The progress through the guides in one scope, either online or offline. A change of either takes a new one. */
export function createGuidedHelp({ api, storage, scope, online, bundledCatalog }: GuidedHelpParts) {
  const unloaded: GuidedHelpState = {
    catalog: bundledCatalog,
    context: null,
    progress: new Map(),
    session: null,
    loading: true,
    busy: false,
    error: null,
    notice: null,
    pendingObservation: null,
  };
  const { getState, setState, subscribe } = createStore(unloaded);
  const stored = storedProgress(storage, guidanceStorageKey(scope));
  const generation = createLatest();
  const { storeId, stationId, deviceId, runtime, channel } = scope;
  let hasReadProgress = false;

  /** Whatever the work does after the generation has moved on is dropped, its failure too. */
  async function guarded(work: (wanted: Wanted) => Promise<void>, atEnd: Partial<GuidedHelpState>): Promise<void> {
    const isCurrent = generation.hold();
    try {
      await work((waiting) =>
        waiting.finally(() => {
          if (!isCurrent()) throw new Overtaken();
        }),
      );
    } catch (error) {
      if (isCurrent()) setState({ error: failureText(error) });
    }
    if (isCurrent()) setState(atEnd);
  }

  /** One at a time: a second tap is dropped, not queued. */
  async function operate(work: (wanted: Wanted) => Promise<void>): Promise<void> {
    if (getState().busy) return;
    setState({ busy: true, error: null });
    await guarded(work, { busy: false });
  }

  const service = (wanted: Wanted) => serviceSessions(api, scope, wanted, () => setState({ notice: 'conflict' }));

  /** Null while all progress has to stay on the device. */
  function serviceContext() {
    const { catalog, context } = getState();
    return online && isCatalogCompatible(catalog, context) ? context : null;
  }

  function currentEntry(): GuidanceLocalEntry | undefined {
    const { session, progress } = getState();
    return session ? progress.get(session.guideId) : undefined;
  }

  /** After a failed write the change still holds in memory. */
  function change(changes: ProgressChanges, session: GuidanceSession | null): Promise<void> {
    const progress = withChanges(getState().progress, changes);
    setState({ progress, session });
    return stored.write(progress, changes);
  }

  const record = (entry: GuidanceLocalEntry) => change({ [entry.session.guideId]: entry }, entry.session);

  async function keepOnDevice(entry: GuidanceLocalEntry, failure: unknown): Promise<never> {
    if (failure instanceof Overtaken) throw failure;
    setState({ notice: 'local' });
    await record(entry);
    throw failure;
  }

  /**
   * If the request finds the connection gone, the screen loads again and nobody records the failure. So what it carries
   * is stored first. A storage failure shows when the outcome is recorded.
   */
  async function storeSent(entry: GuidanceLocalEntry, wanted: Wanted): Promise<GuidanceLocalEntry> {
    const sent = sentEntry(entry);
    await wanted(stored.write(getState().progress, { [entry.session.guideId]: sent }).catch(() => undefined));
    return sent;
  }

  async function readProgress(wanted: Wanted): Promise<void> {
    const read = await wanted(stored.read());
    hasReadProgress = true;
    setState({ progress: laterEntries(read, getState().progress) });
  }

  const isOfThisDesk = (session: GuidanceSession): boolean =>
    (session.storeId ?? null) === storeId &&
    (session.stationId ?? null) === stationId &&
    (!session.deviceId || session.deviceId === deviceId);

  async function load(wanted: Wanted): Promise<void> {
    await readProgress(wanted);
    if (!online) return setState({ notice: 'local' });

    // Without the service's catalog and its list of sessions, the device's own serve.
    const [catalog, context, sessions] = await wanted(
      Promise.allSettled([api.getCatalog(), api.context(scope), api.listSessions()]),
    );
    const progress = new Map(getState().progress);
    for (const session of sessions.status === 'fulfilled' ? sessions.value : []) {
      if (isOfThisDesk(session) && !progress.get(session.guideId)?.dirty)
        progress.set(session.guideId, cleanEntry(session));
    }
    setState({ progress, catalog: (catalog.status === 'fulfilled' && catalog.value) || bundledCatalog });
    if (context.status === 'fulfilled') setState({ context: context.value });
    // The local demo has no part in guided help: the guides serve there as they do offline.
    else if (!hasHttpStatus(context.reason, 501)) setState({ error: failureText(context.reason) });
  }

  function newLocalEntry(guide: GuideDefinition, answers: GuidanceAnswers): GuidanceLocalEntry {
    const session: GuidanceSession = {
      id: -device.clock.now(),
      guideId: guide.id,
      guideVersion: guide.version,
      storeId,
      stationId,
      deviceId,
      revision: 0,
      answers,
      currentStepId: guide.entryStepId,
      status: 'IN_PROGRESS',
      findings: [],
      observations: [],
      updatedAt: now(),
    };
    return { session, dirty: true, baseAnswers: {} };
  }

  async function start(guide: GuideDefinition, wanted: Wanted): Promise<void> {
    setState({ pendingObservation: null });
    if (!hasReadProgress) {
      // Taking an unread store for an empty one would start the guide afresh over its saved progress.
      await readProgress(wanted).catch((failure: unknown) => {
        if (failure instanceof Overtaken) throw failure;
        // The guide can still be read; nothing is written until the operator changes something.
        const unsaved = newLocalEntry(guide, {});
        setState({ progress: withChanges(getState().progress, { [guide.id]: unsaved }), session: unsaved.session });
        throw failure;
      });
    }

    let entry = getState().progress.get(guide.id) ?? newLocalEntry(guide, {});
    try {
      const old = entry.session;
      if (old.guideVersion !== guide.version) {
        entry = newLocalEntry(guide, safeGuidanceAnswers(guide, old.answers));
        const archived = cleanEntry({ ...old, status: 'UNRESOLVED' });
        setState({ notice: 'restart' });
        // The carried answers are written in the same stroke, so that leaving now loses none.
        await wanted(
          change({ [`archive:${guide.id}:${old.guideVersion}:${old.id}`]: archived, [guide.id]: entry }, null),
        );
      }

      if (serviceContext()?.guidanceEnabled === true) {
        const { create, resume } = service(wanted);
        if (entry.dirty && !isLocalSession(entry.session)) entry = await storeSent(entry, wanted);
        entry = cleanEntry(await (isLocalSession(entry.session) ? create(guide, entry.session) : resume(entry)));
      }
    } catch (failure) {
      return keepOnDevice(entry, failure);
    }
    await record(entry);
  }

  async function update(entry: GuidanceLocalEntry, asked: GuidanceChange, wanted: Wanted): Promise<void> {
    const { session } = entry;
    const answers = { ...session.answers, ...asked.answers };
    const next = { ...session, ...withoutAbsent(asked), answers, updatedAt: now() };
    if (!serviceContext() || isLocalSession(session)) {
      setState({ notice: 'local' });
      return record({ ...entry, session: next, dirty: true });
    }

    // Only the service can say that its session is resolved.
    const unconfirmed = { ...entry, session: { ...next, status: session.status }, dirty: true };
    const sent = await storeSent(unconfirmed, wanted);
    const accepted = await service(wanted)
      .update(entry, asked, next)
      .catch((failure: unknown) => keepOnDevice(sent, failure));
    await record(cleanEntry(accepted));
  }

  async function diagnose(entry: GuidanceLocalEntry, resourceIds: GuidanceResourceIds | undefined, wanted: Wanted) {
    const { session } = entry;
    const { guideId, currentStepId: stepId } = session;
    const sessionId = isLocalSession(session) ? undefined : session.id;
    const { context, findings } = await wanted(
      api.diagnose({ storeId, stationId, runtime, channel, guideId, sessionId, stepId, resourceIds }),
    );
    setState({ context });
    if (sessionId === undefined) return record({ ...entry, session: { ...session, findings }, dirty: true });
    await record(service(wanted).take(entry, await wanted(api.getSession(sessionId))));
  }

  async function report(
    entry: GuidanceLocalEntry,
    run: PendingObservation,
    physicallyConfirmed: boolean,
    wanted: Wanted,
  ) {
    const sent = api.submitDeviceResult(entry.session.id, {
      issueId: run.issue.issueId,
      actionId: run.action.id,
      operationId: guidanceOperationId(),
      deviceId,
      stationId,
      outcome: run.result.outcome,
      physicallyConfirmed,
      observedAt: run.observedAt,
    });
    await record(service(wanted).take(entry, await wanted(sent)));
  }

  return {
    getState,
    subscribe,

    /** Loads. Once stopped, the load and every unfinished operation drop their results. */
    open(): Stop {
      generation.cancel();
      hasReadProgress = false;
      setState(unloaded);
      void guarded(load, { loading: false });
      return generation.cancel;
    },

    /** Takes in what another screen has saved since the load. A service that didn't answer then is asked again. */
    async refresh(): Promise<void> {
      const { loading, context } = getState();
      if (loading) return;
      if (context || !online) return guarded(readProgress, {});
      setState({ error: null });
      await guarded(load, {});
    },

    start: (guide: GuideDefinition): Promise<void> => operate((wanted) => start(guide, wanted)),

    async update(asked: GuidanceChange): Promise<void> {
      const entry = currentEntry();
      if (entry) await operate((wanted) => update(entry, asked, wanted));
    },

    async diagnose(resourceIds?: GuidanceResourceIds): Promise<void> {
      const entry = currentEntry();
      if (entry && serviceContext()) await operate((wanted) => diagnose(entry, resourceIds, wanted));
    },

    async beginDeviceAction(action: GuidanceAction, runDeviceAction: DeviceActionRunner): Promise<void> {
      const entry = currentEntry();
      const context = serviceContext();
      if (!entry || isLocalSession(entry.session) || getState().pendingObservation) return;
      if (!context?.actionsEnabled || !context.allowedActionIds.includes(action.id)) return;
      if (stationId === null && needsRegister(action)) return;

      await operate(async (wanted) => {
        const request = { actionId: action.id, operationId: guidanceOperationId(), deviceId, stationId };
        const issue = await wanted(api.issueDeviceAction(entry.session.id, request));
        const result = await wanted(runDeviceAction(action));
        const run = { action, issue, result, observedAt: now() };
        if (needsObservation(action)) setState({ pendingObservation: run });
        else await report(entry, run, false, wanted);
      });
    },

    /** An answer that can't be sent is dropped: the test has to run again. */
    async confirmObservation(physicallyConfirmed: boolean): Promise<void> {
      const entry = currentEntry();
      const run = getState().pendingObservation;
      if (!entry || !run || !online) return;
      await operate(async (wanted) => {
        const isCurrent = generation.hold();
        try {
          await report(entry, run, physicallyConfirmed, wanted);
        } finally {
          if (isCurrent()) setState({ pendingObservation: null });
        }
      });
    },
  };
}

/** Ends work that nobody waits for any more. Never shown. */
class Overtaken extends Error {}
