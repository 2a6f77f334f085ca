import { cashierApi } from '@brivel/api';
import { explainReceiptFailure, printCustomerReceipt } from '@brivel/printing';
import { bootstrapRepository } from '@brivel/register';
import { buildSavedOrderLabelLines } from '../load-and-save';
import type { ActionContext } from './action-context';

const SEE_PRINTER_HELP = 'Receipt couldn’t print. Tap Printer help for instructions.';

/** The printer's help, which gets the whole diagnostic, has no cure for what isn't the printer's doing. */
function printFailureText(failure: string): string {
  const { about, message } = explainReceiptFailure(failure);
  return about ? message : SEE_PRINTER_HELP;
}

export function paperActions(context: ActionContext) {
  const { orderId, getState, setState, say, refuse } = context;

  /** May run beside any other action. */
  async function handlePrint(): Promise<void> {
    if (getState().printing) return;
    setState({ printing: true });
    try {
      const { snapshot } = await bootstrapRepository.loadRestaurantBootstrap();
      const { success, message } = await printCustomerReceipt({
        orderId,
        snapshot,
        forceReprint: true,
        openDrawer: false,
      });
      setState({ printFailure: success ? null : message });
      if (success) say('Receipt sent to printer.');
      else refuse(printFailureText(message));
    } catch {
      setState({ printFailure: 'Receipt print failed.' });
      refuse(SEE_PRINTER_HELP);
    }
    setState({ printing: false });
  }

  function openPrintAllLabels(): void {
    const facts = context.facts();
    if (!facts) return;
    const labelLines = buildSavedOrderLabelLines(facts.order, facts.cannabis);
    if (labelLines.length > 0) setState({ labelLines });
    else refuse('No printable items were found on this order.');
  }

  async function handleSendReceipt(): Promise<void> {
    if (!getState().order) return;
    await context.run('Failed to send receipt.', async () => {
      await cashierApi.orderManagement.sendReceipt(orderId, {});
      say('Receipt sent.');
    });
  }

  return { handlePrint, openPrintAllLabels, handleSendReceipt, closeLabels: () => setState({ labelLines: null }) };
}
