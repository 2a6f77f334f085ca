/**
 * How long an answer is waited for, by what it is for. Payments and other changes keep the longest: cut off, nobody
 * knows their outcome.
 */
export const WAIT_MS = {
  /** What has a substitute: a setting read before, a picture, a question that may be left out. It is not asked twice. */
  optional: 3000,
  /** What staff stand and wait for. Then they need a way on. Every read has this unless its caller chose another. */
  staff: 20_000,
  /** What is long in the making: a report, a whole catalog, a day's orders, a file. And what no sale goes on without. */
  work: 60_000,
  /** The regulator connects a store and hands out its whole inventory slowly. */
  regulator: 300_000,
  /** While the service counts as lost, the further sends of a sale must not take minutes. */
  whileLost: 10_000,
} as const;
