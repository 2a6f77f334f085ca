/*
 * Builds ZPL for upright, wide and sticker cannabis labels from layouts computed elsewhere, with
 * one caption font and one limit on shrinking for them all.
 */
import { fittedCannabisLayout } from '../cannabis/fitted-cannabis';
import { stickerLayouts } from '../cannabis/sticker-set';
import type { CannabisLabelJob } from '../label.types';
import { beforeEnd } from '../zpl/fields';
import { createFittedLabelLayout as fitLabel, type FittedLabelLayoutInput } from '../zpl/fitted-layout';

type LayoutInput = Pick<
  FittedLabelLayoutInput,
  'width' | 'length' | 'x' | 'y' | 'bodyWidth' | 'bottomMargin' | 'sections' | 'barcode'
>;

export function createFittedLabelLayout(input: LayoutInput): string {
  // These two come after the spread, so they win over the input.
  return fitLabel({ ...input, captionFont: 12, shrinkSteps: 40 });
}

export function createFittedCannabisZpl(job: CannabisLabelJob, width: number, length: number, barcodeKind = false) {
  const { layout, logo } = fittedCannabisLayout(job, width, length, barcodeKind);
  return beforeEnd(createFittedLabelLayout(layout), logo);
}

/**
 * Each sticker layout becomes a label of its own, so one job can print several.
 */
export function createSmallCannabisLabelSet({ content }: CannabisLabelJob, width: number, length: number): string {
  return stickerLayouts(content, width, length).map(createFittedLabelLayout).join('\n');
}
