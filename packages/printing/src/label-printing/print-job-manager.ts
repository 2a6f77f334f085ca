// No caller in the app.
import { pause } from '@brivel/core';
import { asRecord, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { LabelJob } from '../labels/label.types';
import { buildZplFromJob } from '../labels/zpl-by-size';
import { zplWithCopies } from '../labels/zpl/fields';
import { REPEAT_PRINT_AFTER_MS } from '../queue/job-keys';
import { refused, type LabelPrintResult } from './label-result';

export type RawZplSender = (request: { readonly zpl: string; readonly copies: number }) => Promise<LabelPrintResult>;

const RETRY_PAUSE_MS = 400;

/** For a caller that holds a sender of its own. The app has none: its labels go through the print queue. */
export class PrintJobManager {
  private readonly sendRawZpl: RawZplSender;
  private readonly dedupeWindowMs: number;
  private readonly dedupeKeys = new Map<string, number>();

  constructor(sendRawZpl: RawZplSender, { dedupeWindowMs = REPEAT_PRINT_AFTER_MS } = {}) {
    this.sendRawZpl = sendRawZpl;
    this.dedupeWindowMs = dedupeWindowMs;
  }

  dedupeKey(job: LabelJob, discriminator: string): string {
    const { businessType, name, itemName, employeeName } = asRecord(job.content);
    return [businessType, name ?? itemName, employeeName, job.labelSize, discriminator].map(textOf).join(':');
  }

  /** The window runs from the print that was let through, not from the last repeat. */
  shouldPrint(job: LabelJob, discriminator: string): boolean {
    const key = this.dedupeKey(job, discriminator);
    const now = device.clock.now();
    const accepted = this.dedupeKeys.get(key);
    if (accepted !== undefined && now - accepted < this.dedupeWindowMs) return false;
    this.dedupeKeys.set(key, now);
    return true;
  }

  /** Doesn't ask `shouldPrint`. */
  async submitPrint(job: LabelJob, copies: number, maxAttempts = 3): Promise<LabelPrintResult> {
    const zpl = zplWithCopies(buildZplFromJob(job), copies);
    let lastError: string | undefined;
    for (let attempt = 1; attempt <= maxAttempts; attempt++) {
      if (attempt > 1) await pause(RETRY_PAUSE_MS * (attempt - 1));
      const reply = await this.sendRawZpl({ zpl, copies: 1 });
      if (reply.ok) return reply;
      lastError = reply.error;
    }
    return refused(lastError || 'Print failed');
  }
}
