import {
  type CardReaderInputs,
  createCardReaderFlow,
  createManualCardFlow,
  type ManualCardInputs,
} from '@brivel/payments';
import { pause } from './clock';
import { isAuthorized } from './running-app';

interface Cashier {
  readonly noteFailure: (failure: string | null | undefined) => void;
  readonly unlock: () => Promise<void>;
}

/** Shows the reader's sheet until it is closed. An approved card is recorded again until that has worked. */
export async function takeCard(inputs: CardReaderInputs, isOpen: () => boolean, cashier: Cashier): Promise<void> {
  const sheet = createCardReaderFlow(() => inputs);
  const close = sheet.start();
  await sheet.pay();
  cashier.noteFailure(sheet.getState().issue?.message);
  if (sheet.getState().phase !== 'success') sheet.cancel();
  while (sheet.getState().phase === 'success' && isOpen()) {
    await pause(1500);
    await (isAuthorized() ? sheet.finish(false) : cashier.unlock());
  }
  close();
}

export async function takeTypedCard(
  inputs: ManualCardInputs & { readonly onClose: () => void },
  isOpen: () => boolean,
  cashier: Cashier,
): Promise<void> {
  const sheet = createManualCardFlow(() => inputs);
  const close = sheet.start();
  await pause(500);
  await sheet.pay();
  cashier.noteFailure(sheet.getState().errorMessage);
  while (sheet.getState().approvedIntentId && isOpen()) {
    await pause(1500);
    await (isAuthorized() ? sheet.pay() : cashier.unlock());
  }
  if (isOpen()) inputs.onClose();
  close();
}
