import type { CannabisClassifiable } from '@brivel/cannabis';
import { createExclusive } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import type { CartLineItem } from '@brivel/records';
import { applyProfileChanges, linesByPackage, profileChangeOf, type ProfileChange } from './profile-changes';

export interface CannabisCartProfileRefreshOptions {
  /** False from the moment that the ticket is saved or a payment begins. */
  readonly enabled: boolean;
  /** The cart's owner: tenant, ":" and store id. */
  readonly scopeKey: string;
  readonly lines: readonly CartLineItem[];
  readonly updateLines: (change: (lines: CartLineItem[]) => CartLineItem[]) => void;
  readonly fetchProduct: (productId: number) => Promise<CannabisClassifiable | null | undefined>;
  /** The listener is called each time the app returns to the foreground. */
  readonly subscribeResume: (listener: () => void) => Stop;
}

export interface CannabisCartProfileRefresh {
  /** Call it whenever an option may have changed. It costs nothing when none has. */
  readonly update: (options: CannabisCartProfileRefreshOptions) => void;
  /** A later `update` starts again. */
  readonly stop: () => void;
}

const REFRESH_INTERVAL_MS = 60_000;

async function readChanges({ lines, fetchProduct }: CannabisCartProfileRefreshOptions): Promise<ProfileChange[]> {
  const reads = [...linesByPackage(lines).values()].map(async (packageLines) => {
    const [{ productId }] = packageLines;
    // The lines keep what they have, and the service's quote has the last word.
    const product = await fetchProduct(productId).catch(() => null);
    if (!product || Number(product.id) !== productId) return [];
    return packageLines.flatMap((line) => profileChangeOf(line, product) ?? []);
  });
  return (await Promise.all(reads)).flat();
}

/** The refreshing of one set of products for one owner. */
function createCycle(key: string, first: CannabisCartProfileRefreshOptions) {
  const passing = createExclusive();
  let options = first;
  let ended = false;

  async function pass(): Promise<void> {
    // What arrives during a pass is dropped, not queued.
    const release = ended ? null : passing.take();
    if (!release) return;
    try {
      const changes = await readChanges(options);
      if (!ended && changes.length > 0) options.updateLines((lines) => applyProfileChanges(lines, changes));
    } finally {
      release();
    }
  }

  function refresh(): void {
    pass().catch((error: unknown) => device.log.warn('The cart’s cannabis profiles could not be refreshed.', error));
  }

  const stopResumes = first.subscribeResume(refresh);
  const timer = setInterval(refresh, REFRESH_INTERVAL_MS);
  return {
    key,
    refresh,
    follow(latest: CannabisCartProfileRefreshOptions): void {
      options = latest;
    },
    end(): void {
      ended = true;
      clearInterval(timer);
      stopResumes();
    },
  };
}

/** Keeps the cannabis facts on an open ticket's lines current, so that limits and quotes work from the newest. */
export function createCannabisCartProfileRefresh(): CannabisCartProfileRefresh {
  let cycle: ReturnType<typeof createCycle> | null = null;

  function stop(): void {
    cycle?.end();
    cycle = null;
  }

  function update(options: CannabisCartProfileRefreshOptions): void {
    const signature = options.enabled ? [...linesByPackage(options.lines).keys()].sort().join('|') : '';
    const key = JSON.stringify([options.scopeKey, signature]);
    if (cycle?.key === key) return cycle.follow(options);
    stop();
    if (!signature) return;
    cycle = createCycle(key, options);
    cycle.refresh();
  }

  return { update, stop };
}
