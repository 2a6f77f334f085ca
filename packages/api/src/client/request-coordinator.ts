import { device } from '@brivel/device';
import { AnalyticsReadQueue } from './analytics-queue';
import { cacheRuleFor, getCacheTtlForDomain } from './cache-rules';
import type { ParsedResponse } from './client.types';
import { getInvalidationTagsForMutation, type InvalidationTag } from './mutation-invalidation';

export interface CacheEntry {
  readonly value: unknown;
  /** When it was stored, in milliseconds since the epoch. */
  readonly ts: number;
  readonly domain: string;
}

export type InvalidationListener = (tags: readonly InvalidationTag[]) => void;

type Flight = Promise<ParsedResponse>;

const MUTATING_METHODS = new Set(['POST', 'PUT', 'PATCH', 'DELETE']);

/**
 * What outlives a single call: kept replies, the calls in flight that others may join, and who may write a reply.
 * Every key begins with its session's partition, so sign-out needs to clear nothing.
 */
export class RequestCoordinator {
  readonly analyticsReads = new AnalyticsReadQueue();
  private readonly readsInFlight = new Map<string, Flight>();
  private readonly newerReads = new WeakMap<Flight, Flight>();
  private readonly mutationsInFlight = new Map<string, Flight>();
  private readonly cache = new Map<string, CacheEntry>();
  private readonly writeClaims = new Map<string, symbol>();
  private readonly listeners = new Map<InvalidationTag, Set<InvalidationListener>>();

  getCacheKey(path: string, partition: string): string {
    return `${partition}:${path}`;
  }

  /** The newest read of a key takes the claim over, so an older one that ends later can't overwrite its reply. */
  claimCacheWrite(key: string): symbol {
    const claim = Symbol('cache write');
    this.writeClaims.set(key, claim);
    return claim;
  }

  ownsCacheWrite(key: string, claim: symbol): boolean {
    return this.writeClaims.get(key) === claim;
  }

  releaseCacheWrite(key: string, claim: symbol): void {
    if (this.ownsCacheWrite(key, claim)) this.writeClaims.delete(key);
  }

  getInFlightPromise(key: string): Flight | undefined {
    return this.readsInFlight.get(key);
  }

  setInFlightPromise(key: string, flight: Flight): void {
    const earlier = this.readsInFlight.get(key);
    if (earlier) this.newerReads.set(earlier, flight);
    this.readsInFlight.set(key, flight);
  }

  /** The read that has since asked the same, and past every kept reply. Its answer serves this one too. */
  getNewerRead(flight: Flight): Flight | undefined {
    return this.newerReads.get(flight);
  }

  removeInFlightPromise(key: string): void {
    this.readsInFlight.delete(key);
  }

  getMutationKey(method: string, path: string, partition: string, idempotencyKey: string): string {
    return [partition, method, path, idempotencyKey].join(':');
  }

  getInFlightMutationPromise(key: string): Flight | undefined {
    return this.mutationsInFlight.get(key);
  }

  setInFlightMutationPromise(key: string, flight: Flight): void {
    this.mutationsInFlight.set(key, flight);
  }

  removeInFlightMutationPromise(key: string): void {
    this.mutationsInFlight.delete(key);
  }

  getCached(key: string, skip = false): CacheEntry | undefined {
    const entry = skip ? undefined : this.cache.get(key);
    if (!entry) return undefined;
    // A clock that was set back would make the entry younger, and keep it for as long.
    if (Math.abs(device.clock.now() - entry.ts) < getCacheTtlForDomain(entry.domain)) return entry;
    this.cache.delete(key);
    return undefined;
  }

  setCacheEntry(key: string, value: unknown, domain: string | undefined): void {
    const rule = cacheRuleFor(domain);
    if (!rule || rule.ttlMs <= 0) return;
    this.evictIfFull(rule.domain);
    this.cache.set(key, { value, ts: device.clock.now(), domain: rule.domain });
  }

  invalidateCacheForPath(path: string, partition: string): void {
    this.cache.delete(this.getCacheKey(path, partition));
  }

  /** A read that is on its way may bring the old state: nobody joins it and its reply isn't kept. */
  forgetRead(path: string, partition: string): void {
    const key = this.getCacheKey(path, partition);
    for (const kept of [this.cache, this.readsInFlight, this.writeClaims]) kept.delete(key);
  }

  invalidateCacheForDomain(domain: string): void {
    for (const [key, entry] of this.cache) if (entry.domain === domain) this.cache.delete(key);
  }

  invalidateAll(): void {
    this.cache.clear();
    this.writeClaims.clear();
    this.readsInFlight.clear();
  }

  invalidateForMutation(name: string): readonly InvalidationTag[] {
    const tags = getInvalidationTagsForMutation(name);
    for (const tag of tags) {
      if (tag === 'all') this.invalidateAll();
      else this.invalidateCacheForDomain(tag);
    }
    // A read that set out before the write may bring the old state: nobody joins it and its reply isn't kept.
    this.readsInFlight.clear();
    this.writeClaims.clear();
    this.notifyInvalidationListeners(tags);
    return tags;
  }

  shouldMutateInvalidate(method: string): boolean {
    return MUTATING_METHODS.has(method);
  }

  onInvalidation(tag: InvalidationTag, listener: InvalidationListener): () => void {
    const listeners = this.listeners.get(tag) ?? new Set();
    this.listeners.set(tag, listeners.add(listener));
    return () => void listeners.delete(listener);
  }

  /** A listener of several of the tags is called once. */
  notifyInvalidationListeners(tags: readonly InvalidationTag[]): void {
    const listeners = new Set(tags.flatMap((tag) => [...(this.listeners.get(tag) ?? [])]));
    for (const listener of listeners) listener(tags);
  }

  evictIfFull(domain: string): void {
    const rule = cacheRuleFor(domain);
    if (!rule) return;
    let count = 0;
    let oldest: { key: string; ts: number } | undefined;
    for (const [key, entry] of this.cache) {
      if (entry.domain !== domain) continue;
      count += 1;
      if (!oldest || entry.ts < oldest.ts) oldest = { key, ts: entry.ts };
    }
    if (oldest && count >= rule.maxEntries) this.cache.delete(oldest.key);
  }
}

export const sharedRequestCoordinator = new RequestCoordinator();
