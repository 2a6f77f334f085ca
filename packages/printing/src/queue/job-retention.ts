import { mayBeSentAgain } from './job-states';
import type { PrintJobPayload, QueuedPrintJob } from './queue.types';

const KEEP_MS = 7 * 24 * 60 * 60 * 1000;
const MAX_CHARACTERS = 500_000;
/** What has printed only answers a repeat, which comes within minutes. Every print rewrites the list several times. */
const MAX_PRINTED = 300;

const isWaiting = ({ status, requiresReview }: QueuedPrintJob) =>
  !requiresReview && (status === 'queued' || status === 'printing');

function emptied({ kind, template }: PrintJobPayload): PrintJobPayload {
  if (kind === 'escpos') return { kind, base64: '', plainText: '', retryTargets: [], template };
  return kind === 'zpl' ? { kind, zpl: '', template } : { kind, html: '', template };
}

/**
 * The jobs that stay, and their list as it is stored, without what they print. The device's store refuses a value that is
 * too large, or can't read it back, and then every job is lost; so ended jobs go after a week, and the oldest sooner when
 * there are many. A waiting job always stays.
 */
export function retainJobs(jobs: readonly QueuedPrintJob[], now: number) {
  let room = MAX_CHARACTERS;
  let printed = 0;
  const kept: { readonly job: QueuedPrintJob; readonly text: string }[] = [];
  for (const job of [...jobs].reverse()) {
    if (job.status === 'succeeded' && ++printed > MAX_PRINTED) continue;
    const paperless = { ...job, payload: emptied(job.payload) };
    const text = JSON.stringify(paperless);
    if (!isWaiting(job)) {
      // One that is too large by itself is passed over, rather than taking all older ones with it.
      if (now - job.updatedAt > KEEP_MS || text.length > room) continue;
      room -= text.length;
    }
    kept.push({ job: mayBeSentAgain(job) ? job : paperless, text });
  }
  kept.reverse();
  return { jobs: kept.map(({ job }) => job), text: `[${kept.map(({ text }) => text).join(',')}]` };
}
