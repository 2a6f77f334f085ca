import { textOf } from '@brivel/core/values';
import type { LabelJob, LabelSize, LabelStockProfile } from '../label.types';

/** Every layout counts in dots of this size; only the finished text is scaled for a finer printer. */
export const DOTS_PER_INCH = 203;
export const FOUR_INCHES = 812;

export interface LabelStock {
  /** Across the print head. */
  readonly across: number;
  /** Along the feed. */
  readonly along: number;
}

export const LABEL_STOCKS: Readonly<Record<LabelSize, LabelStock>> = {
  '2x1': { across: 406, along: 203 },
  '2x3': { across: 406, along: 609 },
  '2.25x4': { across: 457, along: FOUR_INCHES },
  '2.5x4': { across: 508, along: FOUR_INCHES },
};

export const isLabelSize = (value: unknown): value is LabelSize =>
  typeof value === 'string' && Object.keys(LABEL_STOCKS).includes(value);

/** White space in the size is ignored. */
export function labelStockOf(labelSize: string | undefined): LabelStock | undefined {
  const size = textOf(labelSize).replace(/\s/g, '');
  return isLabelSize(size) ? LABEL_STOCKS[size] : undefined;
}

export function fourInchStockWidthDots(labelSize: string | undefined): number | undefined {
  const stock = labelStockOf(labelSize);
  return stock?.along === FOUR_INCHES ? stock.across : undefined;
}

export const labelSizeOf = (job: LabelJob): string | undefined => job.labelSize || job.content.labelSize;

type Profile = LabelStockProfile | null | undefined;

/** The strip that preprinted artwork takes up. */
export function clearanceDots(profile: Profile, round = Math.round): number {
  return profile?.enabled ? round(profile.clearanceInches * DOTS_PER_INCH) : 0;
}

/** On a label that stands upright, the strip lies above or below the text. */
export function uprightClearance(profile: Profile, round = Math.round): { top: number; bottom: number } {
  const dots = clearanceDots(profile, round);
  return profile?.corner.startsWith('top') ? { top: dots, bottom: 0 } : { top: 0, bottom: dots };
}

/** A frame that will be turned onto the head is laid out mirrored: its left end comes out as the reader's right. */
export function isStripAtFrameLeft(profile: Profile, turned: boolean): boolean {
  return Boolean(profile?.enabled) && profile?.corner.endsWith('left') !== turned;
}

/** What margins and strip leave of a 4-inch label that lies on its long side. */
export function landscapeReservedArea(profile: Profile, margin: number, turned: boolean) {
  const strip = clearanceDots(profile);
  return { x: margin + (isStripAtFrameLeft(profile, turned) ? strip : 0), bodyWidth: FOUR_INCHES - 2 * margin - strip };
}
