import { createChangeSignal } from '@brivel/core';
import { device } from '@brivel/device';
import { type HeldJob, runImport } from './import-run';
import { importKey } from './import-scope';
import type { RldImportInput, RldImportJob, RldProductImporterHooks } from './import.types';

export function isRldImportRunning(job: RldImportJob | null | undefined): boolean {
  return job?.phase === 'importing' || job?.phase === 'refreshing';
}

/** Turns regulator records into products, one job at a time, whichever screen is shown. */
export function createRldProductImporter(hooks: RldProductImporterHooks) {
  const changes = createChangeSignal();
  /** By import key: the inventory ids that any job has set up. */
  const imported = new Map<string, Set<number>>();
  let snapshot: RldImportJob | null = null;
  let job: HeldJob | null = null;
  let lastRun = Promise.resolve();

  function show(next: RldImportJob): RldImportJob {
    snapshot = next;
    changes.notify();
    return next;
  }

  function hold(input: RldImportInput, first: RldImportJob): HeldJob {
    const key = importKey(first);
    const everSetUp = imported.get(key) ?? new Set<number>();
    imported.set(key, everSetUp);
    const setUp = new Set<number>();
    return {
      input: { ...input, selections: input.selections.map((each) => ({ ...each, source: { ...each.source } })) },
      scope: first.scope,
      setUp,
      noteSetUp(inventoryId) {
        setUp.add(inventoryId);
        everSetUp.add(inventoryId);
      },
      publish: (change) => show({ ...(snapshot ?? first), ...change }),
    };
  }

  /** The run begins after the caller has seen the snapshot. It is noted first, for a listener that waits for it. */
  function begin(held: HeldJob, shown: RldImportJob): void {
    job = held;
    lastRun = Promise.resolve()
      .then(() => runImport(hooks, held))
      .catch((error: unknown) => device.log.warn('The outcome of an import could not be announced.', error));
    show(shown);
  }

  return {
    getSnapshot: (): RldImportJob | null => snapshot,
    subscribe: changes.subscribe,

    start(input: RldImportInput): boolean {
      const scope = hooks.getScope();
      const { storeId, menuId, selections } = input;
      if (isRldImportRunning(snapshot) || !scope || selections.length === 0) return false;
      const first: RldImportJob = {
        scope,
        storeId,
        menuId,
        phase: 'importing',
        total: selections.length,
        processed: 0,
        succeeded: 0,
        renamed: 0,
        failures: [],
        message: '',
        dismissed: false,
      };
      begin(hold(input, first), first);
      return true;
    },

    /** What is set up already is not sent again. */
    retry(): boolean {
      if (!job || snapshot?.phase !== 'error' || hooks.getScope() !== snapshot.scope) return false;
      begin(job, { ...snapshot, phase: 'importing', dismissed: false });
      return true;
    },

    dismiss(): void {
      if (snapshot && !isRldImportRunning(snapshot)) show({ ...snapshot, dismissed: true });
    },

    /** The record was imported in this session, or belongs to the job on show: a discovery must not offer it again. */
    ownsPending(storeId: number, menuId: number, inventoryId: number): boolean {
      const key = importKey({ scope: hooks.getScope(), storeId, menuId });
      if (imported.get(key)?.has(inventoryId)) return true;
      if (!job || !snapshot || snapshot.dismissed || importKey(snapshot) !== key) return false;
      return job.input.selections.some((selection) => selection.inventoryId === inventoryId);
    },

    /** Never fails. */
    whenIdle: (): Promise<void> => lastRun,
  };
}

export type RldProductImporter = ReturnType<typeof createRldProductImporter>;
