/*
 * Words the yes-or-no questions that are asked before a print is approved, an original restored, a
 * template deleted or a draft dropped. Each returns the promise of the dialog's answer, which the
 * caller must await before it acts.
 */
import { askToConfirm } from '@brivel/core';

export const askAboutOriginalPrint = () =>
  askToConfirm({
    title: 'Inspect original test print',
    message: 'Are all required fields, warnings, barcodes and original branding clear and within the stock?',
    confirm: 'Physical output accepted',
    cancel: 'Not accepted',
  });

/**
 * The answer must come from someone looking at the paper: that the printer took the job says
 * nothing about whether it is legible.
 */
export const askAboutTestPrint = () =>
  askToConfirm({
    title: 'Inspect the physical test print',
    message:
      'Confirm that every required field, warning, barcode and logo prints clearly within the stock. A transport success alone does not approve output.',
    confirm: 'Physical output accepted',
    cancel: 'Output not accepted',
  });

export const askToRestore = () =>
  askToConfirm({
    title: 'Restore original?',
    message: 'New jobs will use this setup’s protected original.',
    confirm: 'Restore',
  });

export const askToDelete = () =>
  askToConfirm({
    title: 'Delete template?',
    message: 'Revision history is retained. Active templates must be replaced first.',
    confirm: 'Delete',
    destructive: true,
  });

/**
 * Only the draft is at stake here, so a refusal simply keeps the editor open.
 */
export const askToDiscard = () =>
  askToConfirm({
    title: 'Discard unsaved changes?',
    message: 'Your active printing setup has not changed.',
    confirm: 'Discard',
    cancel: 'Keep editing',
    destructive: true,
  });
