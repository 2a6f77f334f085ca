/*
 * Carries out one run of an import job: it prepares, sets up the missing products, refreshes the
 * catalog and publishes progress and a final message. A failed product is noted and the others go
 * on, unless the failure concerns them all or the session has changed. What was set up is kept in
 * the held job, so a retry calls the same function and takes up only the rest.
 */
import { formatRldUnmappedProductDeactivationNotice } from '../inventory';
import { importSummary, rldImportError } from './import-words';
import type {
  RldImportFailure,
  RldImportInput,
  RldImportJob,
  RldImportSelection,
  RldProductImporterHooks,
} from './import.types';

const SETUPS_AT_ONCE = 3;

/** A job as the importer holds it from its start through all its retries. */
export interface HeldJob {
  readonly input: RldImportInput;
  readonly scope: string;
  /** Inventory ids. */
  readonly setUp: ReadonlySet<number>;
  /**
   * The id must show in `setUp` at once, because the run reads the set's size right after this
   * call.
   */
  readonly noteSetUp: (inventoryId: number) => void;
  /** Answers the new snapshot. */
  readonly publish: (change: Partial<RldImportJob>) => RldImportJob;
}

/**
 * Spaces around the regulator's name do not make a rename, and neither does filling in a blank
 * one.
 */
function isRenamed({ productName, source }: RldImportSelection): boolean {
  const regulatorName = source.productName.trim();
  return regulatorName !== '' && productName !== regulatorName;
}

/** Sets up what the job still lacks, then refreshes the catalog once. */
export async function runImport(hooks: RldProductImporterHooks, job: HeldJob): Promise<void> {
  const { input, scope, setUp, publish } = job;
  // With 3 of 5 products set up earlier, a retry queues 2 and starts its progress at 3.
  const queue = input.selections.filter(({ inventoryId }) => !setUp.has(inventoryId));
  const failures: RldImportFailure[] = [];
  let processed = setUp.size;
  let stopMessage: string | null = null;

  const isInScope = () => hooks.getScope() === scope;
  function assertScope(): void {
    if (!isInScope()) throw new Error('Import paused because the signed-in session changed.');
  }
  function noteFailure({ inventoryId, productName }: RldImportSelection, message: string): void {
    failures.push({ inventoryId, productName, message });
  }

  /** False when there is nothing more to start. */
  async function setUpNext(): Promise<boolean> {
    // Taking from the queue involves no wait, so two workers cannot get the same product.
    const selection = stopMessage === null ? queue.shift() : undefined;
    if (!selection) return false;
    try {
      assertScope();
      await hooks.importProduct(input, selection, assertScope);
      // A setup that ends after the session has changed is noted as a failure, not as set up.
      assertScope();
      job.noteSetUp(selection.inventoryId);
    } catch (error) {
      const { message, stop } = rldImportError(error);
      noteFailure(selection, message);
      if (stop || !isInScope()) stopMessage = message;
    }
    processed += 1;
    publish({ processed, succeeded: setUp.size, failures: [...failures] });
    return true;
  }

  async function work(): Promise<void> {
    while (await setUpNext());
  }

  async function importAndRefresh(): Promise<RldImportJob> {
    hooks.invalidate(input.storeId);
    // The first goes alone: a service that refuses imports altogether is then asked only once.
    if (setUp.size === 0) await setUpNext();
    // A failed setup is caught in `setUpNext` and does not reject here, so setups under way when a
    // stop comes are still awaited and counted.
    await Promise.all(Array.from({ length: SETUPS_AT_ONCE }, work));
    // Something is left in the queue only after a stop. Of six products with the second refused by
    // a 429, the last two are noted here with that same message.
    for (const unstarted of queue) noteFailure(unstarted, stopMessage ?? '');
    assertScope();

    // Includes what earlier runs set up, so a retry after a failed refresh still has products to
    // refresh.
    const selections = input.selections.filter(({ inventoryId }) => setUp.has(inventoryId));
    const counts = publish({ failures: [...failures], renamed: selections.filter(isRenamed).length });
    let notice = '';
    if (selections.length > 0) {
      publish({ phase: 'refreshing' });
      const { deactivatedCount } = await hooks.refresh({ ...input, selections }, assertScope);
      notice = formatRldUnmappedProductDeactivationNotice(deactivatedCount);
      assertScope();
    }
    hooks.invalidate(input.storeId);
    const message = importSummary(counts, stopMessage, notice);
    return publish({ phase: failures.length === 0 ? 'complete' : 'error', message });
  }

  let release: (() => void) | undefined;
  let outcome: RldImportJob;
  try {
    publish({ phase: 'importing', processed, failures: [], message: '', dismissed: false });
    assertScope();
    release = await hooks.prepare?.(input, assertScope);
    assertScope();
    outcome = await importAndRefresh();
  } catch (error) {
    // Reached when a step outside the single setups fails, such as the refresh. `succeeded` stays
    // as published.
    outcome = publish({ phase: 'error', failures: [...failures], message: rldImportError(error).message });
  } finally {
    release?.();
  }
  // The result belongs to the session that began the job, so a new one is not told.
  if (isInScope()) hooks.notify(outcome);
}
