import { createWriteChain, type WriteChain } from '@brivel/core';
import { asList, asRecord, isRecord, parseJson } from '@brivel/core/values';
import type { GuidanceAnswers, GuidanceSession } from '@brivel/records';
import { timeOf } from '../rules/resolution';

export interface GuidanceLocalEntry {
  readonly session: GuidanceSession;
  /** It holds changes that the service has not accepted. */
  readonly dirty: boolean;
  /** The answers that the service confirmed last. */
  readonly baseAnswers: GuidanceAnswers;
  /** The answers as each write since then carried them. The service may hold any of them, its reply having been lost. */
  readonly sentAnswers?: readonly GuidanceAnswers[];
}

/** By guide id, or by an archive key for a session of an earlier version. */
export type Progress = ReadonlyMap<string, GuidanceLocalEntry>;

/** Null removes the entry. */
export type ProgressChanges = Readonly<Record<string, GuidanceLocalEntry | null>>;

export interface GuidanceStorage {
  readonly get: (key: string) => Promise<string | null | undefined>;
  readonly set: (key: string, text: string) => Promise<void>;
}

export const cleanEntry = (session: GuidanceSession): GuidanceLocalEntry => ({
  session,
  dirty: false,
  baseAnswers: session.answers,
});

/** On its way to the service. */
export const sentEntry = (entry: GuidanceLocalEntry): GuidanceLocalEntry => ({
  ...entry,
  sentAnswers: [...(entry.sentAnswers ?? []), entry.session.answers],
});

function isEntry(value: unknown): value is GuidanceLocalEntry {
  const { session, baseAnswers, sentAnswers } = asRecord(value);
  const { id, answers, findings, observations } = asRecord(session);
  return (
    typeof id === 'number' &&
    [findings, observations, sentAnswers ?? []].every(Array.isArray) &&
    [answers, baseAnswers, ...asList(sentAnswers)].every(isRecord)
  );
}

export function withChanges(progress: Progress, changes: ProgressChanges): Progress {
  const changed = new Map(progress);
  for (const [key, entry] of Object.entries(changes)) {
    if (entry) changed.set(key, entry);
    else changed.delete(key);
  }
  return changed;
}

/** Each guide's later entry; the stored one when they are of the same age. */
export function laterEntries(stored: Progress, held: Progress): Progress {
  const later = new Map(stored);
  for (const [key, entry] of held) {
    const rival = stored.get(key);
    if (!rival || timeOf(entry.session.updatedAt) > timeOf(rival.session.updatedAt)) later.set(key, entry);
  }
  return later;
}

// Several screens may be open on one key, and each write is a read followed by a write.
const chains = new Map<string, WriteChain>();

export function storedProgress(storage: GuidanceStorage, key: string) {
  const inTurn = chains.get(key) ?? createWriteChain();
  chains.set(key, inTurn);

  async function read(): Promise<Progress> {
    const stored = Object.entries(asRecord(parseJson(await storage.get(key))));
    return new Map(stored.flatMap(([name, entry]) => (isEntry(entry) ? [[name, entry] as const] : [])));
  }

  return {
    read: () => inTurn(read),
    /** Fails without writing when the stored progress can't be read: that of other guides would be wiped. */
    write: (held: Progress, changes: ProgressChanges) =>
      inTurn(async () => {
        const progress = withChanges(laterEntries(await read(), held), changes);
        await storage.set(key, JSON.stringify(Object.fromEntries(progress)));
      }),
  };
}
