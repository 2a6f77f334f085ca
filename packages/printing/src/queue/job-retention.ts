import type { PrintJobPayload, QueuedPrintJob } from './queue.types';

const KEEP_MS = 7 * 24 * 60 * 60 * 1000;
const MAX_CHARACTERS = 1_000_000;
/** Failures never push out this much of what has printed: that record is what stops a second receipt. */
const RESERVED_FOR_PRINTED = 250_000;

const hasPrinted = (job: QueuedPrintJob) => job.status === 'succeeded';
const isUnresolved = (job: QueuedPrintJob) => !hasPrinted(job) && (job.status === 'failed' || job.requiresReview);
const isWaiting = (job: QueuedPrintJob) => !hasPrinted(job) && !isUnresolved(job);
const sizeOf = (jobs: readonly QueuedPrintJob[]) => JSON.stringify(jobs).length;

function emptied(payload: PrintJobPayload): PrintJobPayload {
  const { kind, template } = payload;
  if (kind === 'escpos') return { kind, base64: '', plainText: '', retryTargets: [], template };
  return kind === 'zpl' ? { kind, zpl: '', template } : { kind, html: '', template };
}

/** A job too large for the room even by itself is passed over, rather than taking all older ones with it. */
function newestWithin(room: number, jobs: readonly QueuedPrintJob[]): QueuedPrintJob[] {
  const kept: QueuedPrintJob[] = [];
  let used = 0;
  for (const job of [...jobs].reverse()) {
    const size = sizeOf([job]);
    if (size > room) continue;
    used += size;
    if (used > room) break;
    kept.push(job);
  }
  return kept;
}

/**
 * The list as it is stored. The device's store refuses a value that is too large, or can't read it back, and then
 * every job is lost; so ended jobs go after a week, and sooner when the list is large. A waiting job always stays.
 */
export function storedJobsText(jobs: readonly QueuedPrintJob[], now: number): string {
  const kept = jobs.filter((job) => isWaiting(job) || now - job.updatedAt <= KEEP_MS);
  // What has printed is only remembered. A day of whole receipts would slow down every further print, and the next start.
  const slim = kept.map((job) => (hasPrinted(job) ? { ...job, payload: emptied(job.payload) } : job));
  const whole = JSON.stringify(slim);
  if (whole.length <= MAX_CHARACTERS) return whole;

  const others = [
    ...slim.filter(isWaiting),
    ...newestWithin(MAX_CHARACTERS - RESERVED_FOR_PRINTED, slim.filter(isUnresolved)),
  ];
  const roomForPrinted = Math.max(RESERVED_FOR_PRINTED, MAX_CHARACTERS - sizeOf(others));
  const fitting = new Set([...others, ...newestWithin(roomForPrinted, slim.filter(hasPrinted))]);
  return JSON.stringify(slim.filter((job) => fitting.has(job)));
}
