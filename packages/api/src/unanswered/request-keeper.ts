import { captureOfflineOwner, createWriteChain, offlineStorage, type OfflineRuntimeScope } from '@brivel/core';
import { asList, isRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { hasHttpStatus } from '../client';
import { wasExplained, wasRefused } from './refused';

/** A change that must be made once, however often it has to be sent. `Seen` is what a person sees of it before and after. */
export interface RequestKind<Asked, Seen> {
  /** Names what is stored. */
  readonly name: string;
  /** As in "the refund is not recorded yet". */
  readonly thing: string;
  /**
   * Money is kept in the owner's storage, so that a restart keeps its key. When that fails, cash that lies in the drawer
   * is recorded all the same; what can wait is not sent. Whatever holds a PIN stays in memory.
   */
  readonly keptIn: 'memory' | 'storage' | 'storage, or not sent';
  /** Reads it from the service, past every cache. */
  readonly look: (asked: Asked) => Promise<Seen>;
  readonly isDone: (asked: Asked, before: Seen, now: Seen) => boolean;
  /**
   * Whether both ask for the same thing, if in other words: a typo has been mended. The later one then waits until the
   * earlier one has its answer. By default only equal ones are the same.
   */
  readonly isSame?: (earlier: Asked, asked: Asked) => boolean;
  /**
   * How it would have been before `asked` if `done` had been carried out by then. Only for what adds up: one refund of a
   * payment must not pass for another that is still in doubt.
   */
  readonly beforeWith?: (before: Seen, asked: Asked, done: Asked) => Seen;
  /** A random one by default. */
  readonly newKey?: (asked: Asked) => string;
}

/** The service's own reply or, where that was lost, what the service shows instead. */
export type Confirmed<Reply, Seen> = { readonly reply: Reply } | { readonly seen: Seen };

/** With the earlier words, if it was those that were carried out. What has changed since is still to be sent. */
export type Sent<Asked, Reply, Seen> = Confirmed<Reply, Seen> & { readonly instead?: Asked };

/** The request may yet be carried out. Its message says what is known, and that it can be sent again. */
export class UnansweredRequestError extends Error {
  override readonly name = 'UnansweredRequestError';
}

/** Sent, and neither carried out nor refused as far as this device knows. */
interface Unanswered<Asked, Seen> {
  readonly key: string;
  readonly asked: Asked;
  /** How it was when it was first asked for. Only a change since then shows that it is done. */
  readonly before: Seen;
  /** Why the service says that it failed. It was not done by then. */
  readonly reason?: string;
}

/** One that still lacks an answer. With a reason it may be given up. */
export type OpenRequest<Asked> = Pick<Unanswered<Asked, unknown>, 'asked' | 'reason'>;

const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

const TRY_AGAIN = 'Try again; it will not be recorded twice.';

export function createRequestKeeper<Asked, Seen>(kind: RequestKind<Asked, Seen>) {
  type Entry = Unanswered<Asked, Seen>;
  const storageKey = `brivel:unanswered:v1:${kind.name}`;
  const isStored = kind.keptIn !== 'memory';
  const inTurn = createWriteChain();
  /** For each owner: this run's, and the stored ones as soon as they have been read. */
  const lists = new Map<string, readonly Entry[]>();
  const loaded = new Set<string>();
  /** The keys of those that wait for their answer right now. */
  const underWay = new Set<string>();

  // Only this keeper writes the list.
  const isEntry = (value: unknown): value is Entry => isRecord(value) && typeof value.key === 'string';
  const inMemory = (scope: OfflineRuntimeScope) => lists.get(scope.key) ?? [];

  async function read(scope: OfflineRuntimeScope): Promise<readonly Entry[]> {
    if (isStored && !loaded.has(scope.key)) {
      const stored = asList(await offlineStorage.getOrFail(storageKey, scope)).filter(isEntry);
      if (!loaded.has(scope.key)) lists.set(scope.key, [...stored, ...inMemory(scope)]);
      loaded.add(scope.key);
    }
    return inMemory(scope);
  }

  /** What is in memory changes in any case. A list that couldn't be read is not written: that would lose its entries. */
  const change = (scope: OfflineRuntimeScope, edit: (entries: readonly Entry[]) => readonly Entry[]) =>
    inTurn(async () => {
      const reading = await read(scope).then(
        () => null,
        (error: unknown) => ({ error }),
      );
      const entries = edit(inMemory(scope));
      lists.set(scope.key, entries);
      if (reading) throw reading.error;
      if (isStored) await offlineStorage.set(storageKey, entries, scope);
    });

  /** An entry that stays stored is settled by the next look at the service. */
  const warn = (error: unknown) => device.log.warn(`Unanswered requests (${kind.name}) could not be stored.`, error);
  const forget = (scope: OfflineRuntimeScope, { key }: Entry) =>
    change(scope, (entries) => entries.filter((entry) => entry.key !== key)).catch(warn);
  const explain = (scope: OfflineRuntimeScope, { key }: Entry, reason: string | undefined) =>
    change(scope, (entries) => entries.map((entry) => (entry.key === key ? { ...entry, reason } : entry))).catch(warn);
  const finish = (scope: OfflineRuntimeScope, done: Entry) =>
    change(scope, (entries) =>
      entries.flatMap((entry) => {
        if (entry.key === done.key) return [];
        const before = kind.beforeWith?.(entry.before, entry.asked, done.asked) ?? entry.before;
        return [{ ...entry, before }];
      }),
    ).catch(warn);

  function goOnInMemory(error: unknown): void {
    warn(error);
    if (kind.keptIn !== 'storage, or not sent') return;
    const text = `This device can't store ${kind.thing} now, so it was not sent. Free some space, then try again.`;
    throw new Error(text, { cause: error });
  }

  /** What the service shows. Null while it doesn't show the request as done. */
  async function lookFor({ asked, before }: Entry, cause?: unknown): Promise<{ seen: Seen } | null> {
    try {
      const seen = await kind.look(asked);
      return kind.isDone(asked, before, seen) ? { seen } : null;
    } catch {
      throw new UnansweredRequestError(`It is not known yet whether ${kind.thing} was recorded. ${TRY_AGAIN}`, {
        cause,
      });
    }
  }

  /** The earlier send of the same request, if it still lacks an answer. */
  async function findEarlier(scope: OfflineRuntimeScope, asked: Asked, shown: Seen): Promise<Entry | null> {
    await read(scope).catch(goOnInMemory);
    const entries = inMemory(scope);
    const earlier =
      entries.find((entry) => isEqual(entry.asked, asked)) ??
      entries.find((entry) => kind.isSame?.(entry.asked, asked));
    if (!earlier || !kind.isDone(earlier.asked, earlier.before, shown)) return earlier ?? null;
    await finish(scope, earlier);
    return null;
  }

  async function begin(scope: OfflineRuntimeScope, asked: Asked, before: Seen): Promise<Entry> {
    const entry = { key: kind.newKey?.(asked) ?? device.randomUUID(), asked, before };
    try {
      await change(scope, (entries) => [...entries, entry]).catch(goOnInMemory);
    } catch (error) {
      await forget(scope, entry);
      throw error;
    }
    return entry;
  }

  /**
   * Sends it under its one key until the service has said yes or no. `shown` is what the person who asks has before
   * them: if that has an earlier, unanswered request in it, this is a second one that is meant.
   */
  async function send<Reply>(
    asked: Asked,
    shown: Seen,
    post: (idempotencyKey: string, asked: Asked) => Promise<Reply>,
  ): Promise<Sent<Asked, Reply, Seen>> {
    const owner = captureOfflineOwner();
    const { scope } = owner;
    const earlier = await findEarlier(scope, asked, shown);
    // People have read why it failed, and ask for something else instead.
    if (earlier?.reason && !isEqual(earlier.asked, asked) && !(await lookFor(earlier))) {
      await forget(scope, earlier);
      return send(asked, shown, post);
    }
    const entry = earlier ?? (await begin(scope, asked, shown));
    const instead = isEqual(entry.asked, asked) ? undefined : entry.asked;
    async function settled<Outcome>(outcome: Outcome): Promise<Outcome & { readonly instead?: Asked }> {
      await finish(scope, entry);
      return { ...outcome, instead };
    }

    underWay.add(entry.key);
    try {
      const found = earlier && (await lookFor(earlier));
      if (found) return await settled(found);
      if (!owner.isCurrent()) {
        if (!earlier) await forget(scope, entry);
        owner.assertCurrent();
      }
      // This send may get lost, and be carried out.
      if (entry.reason) await explain(scope, entry, undefined);
      return await settled({ reply: await post(entry.key, entry.asked) });
    } catch (error) {
      if (wasRefused(error)) {
        // An expired session refuses this send, and tells nothing of an earlier one.
        if (earlier && hasHttpStatus(error, 401)) throw error;
        await forget(scope, entry);
        if (instead === undefined) throw error;
        return await send(asked, shown, post);
      }
      // Whoever stands there now didn't ask for it, and must not be told.
      if (error instanceof UnansweredRequestError || !owner.isCurrent()) throw error;
      const found = await lookFor(entry, error);
      if (found) return await settled(found);
      if (wasExplained(error)) {
        await explain(scope, entry, error.message);
        // As after a refusal, it is what was asked for now that counts.
        if (instead === undefined) throw error;
        return await send(asked, shown, post);
      }
      const text = `The service did not confirm ${kind.thing}, and does not show it yet. ${TRY_AGAIN}`;
      throw new UnansweredRequestError(text, { cause: error });
    } finally {
      underWay.delete(entry.key);
    }
  }

  return {
    send,

    /**
     * Whether an earlier, unanswered send has been carried out, for whoever checks other things before the next one.
     * Fails while that isn't known.
     */
    async isCarriedOut(asked: Asked, shown: Seen): Promise<boolean> {
      const { scope } = captureOfflineOwner();
      const earlier = await findEarlier(scope, asked, shown);
      if (!earlier || !(await lookFor(earlier))) return false;
      await finish(scope, earlier);
      return true;
    },

    /**
     * For whoever has just read what such requests change: those that it shows as done are forgotten, so that one which
     * is undone and asked for again counts as new. `seenBy` answers null for a request about something else. Answers
     * those that still lack an answer.
     */
    async settle(seenBy: (asked: Asked) => Seen | null): Promise<readonly OpenRequest<Asked>[]> {
      const { scope } = captureOfflineOwner();
      const open: OpenRequest<Asked>[] = [];
      for (const { key } of await read(scope)) {
        const entry = inMemory(scope).find((each) => each.key === key);
        const seen = !entry || underWay.has(key) ? null : seenBy(entry.asked);
        if (!entry || seen === null) continue;
        if (kind.isDone(entry.asked, entry.before, seen)) await finish(scope, entry);
        else open.push({ asked: entry.asked, reason: entry.reason });
      }
      return open;
    },

    /** For one that has a reason, and isn't wanted any more. */
    async giveUp(asked: Asked): Promise<void> {
      const { scope } = captureOfflineOwner();
      await read(scope);
      const entry = inMemory(scope).find((each) => each.reason && isEqual(each.asked, asked));
      if (entry && !underWay.has(entry.key)) await forget(scope, entry);
    },
  };
}
