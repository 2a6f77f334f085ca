import { isLocalDemoActive } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { renderLabelaryPreviewDataUrl, type LabelPreviewKind, type StoredPrinter } from '@brivel/printing';

export type LabelPreview =
  | { readonly status: 'loading' }
  /** `isTurned`: its text runs up the picture. */
  | { readonly status: 'drawn'; readonly uri: string; readonly isTurned: boolean }
  | { readonly status: 'failed'; readonly error: string };

export const LOADING: LabelPreview = { status: 'loading' };

export const failedPreview = (error: string): LabelPreview => ({ status: 'failed', error });
export const unbuiltPreview = (error: unknown): LabelPreview =>
  failedPreview(errorMessage(error, 'The label could not be rendered.'));

/** A printer turns a label that lies down, and the demo can't draw turned text. */
export const printerForPreview = (printer: StoredPrinter | null): StoredPrinter | null =>
  isLocalDemoActive() ? null : printer;

export async function drawPreview(zpl: string, labelSize: string, kind: LabelPreviewKind): Promise<LabelPreview> {
  try {
    const uri = await renderLabelaryPreviewDataUrl(zpl, labelSize, kind);
    return { status: 'drawn', uri, isTurned: zpl.includes('^A0B') };
  } catch (error) {
    return failedPreview(`Could not render the label preview. ${errorMessage(error, '')}`.trimEnd());
  }
}
