import { device } from '@brivel/device';

/** Dismissing a question is a no. */
async function ask(
  title: string,
  message: string,
  no: string,
  yes: string,
  style: 'default' | 'destructive' = 'default',
) {
  const buttons = [
    { text: no, answer: 'no', style: 'cancel' },
    { text: yes, answer: 'yes', style },
  ] as const;
  return (await device.dialogs.show({ title, message, buttons, dismissAnswer: 'no' })) === 'yes';
}

export const askAboutOriginalPrint = () =>
  ask(
    'Inspect original test print',
    'Are all required fields, warnings, barcodes and original branding clear and within the stock?',
    'Not accepted',
    'Physical output accepted',
  );

export const askAboutTestPrint = () =>
  ask(
    'Inspect the physical test print',
    'Confirm that every required field, warning, barcode and logo prints clearly within the stock. A transport success alone does not approve output.',
    'Output not accepted',
    'Physical output accepted',
  );

export const askToRestore = () =>
  ask('Restore original?', 'New jobs will use this setup’s protected original.', 'Cancel', 'Restore');

export const askToDelete = () =>
  ask(
    'Delete template?',
    'Revision history is retained. Active templates must be replaced first.',
    'Cancel',
    'Delete',
    'destructive',
  );

export const askToDiscard = () =>
  ask(
    'Discard unsaved changes?',
    'Your active printing setup has not changed.',
    'Keep editing',
    'Discard',
    'destructive',
  );
