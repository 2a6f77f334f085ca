/*
 * Recovers a missing receipt for an order that has already been paid, keeping the payment and the
 * printing apart. It confirms the payment first, then gets the printer working, and then reprints
 * from the same order. The order of the steps protects the customer: someone who starts with the
 * printer could take the missing paper for a failed payment and charge again.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * Serves as title and keywords together. The Spanish and English wording both name the paid order
 * and the receipt, the two things a person would notice.
 */
const title = { en: 'The order is paid but no receipt printed', es: 'El pedido está pagado pero el recibo no salió' };

/**
 * The category is orders although the id begins with printer, so don't derive one from the other.
 * The printer step offers both test_print and open_printers, because the direct test may be
 * unavailable and the settings then give another way to print it. In the reprint step,
 * confirm_receipt_reprint stands beside refresh_checks: the person compares the order number and
 * total on the paper before confirming.
 */
export const printerRecoverPaidOrder: GuideDefinition = {
  id: 'printer.recover-paid-order',
  version: '2026.10.1',
  category: 'orders',
  mode: 'TROUBLESHOOT',
  title,
  summary: {
    en: 'Get the receipt out of a silent printer without charging again.',
    es: 'Obtén el recibo de una impresora que no imprime sin volver a cobrar.',
  },
  keywords: title,
  entryStepId: 'payment',
  steps: [
    {
      id: 'payment',
      title: { en: 'Confirm the payment first', es: 'Confirma primero el pago' },
      body: {
        en: 'Find the order and check that it shows as paid. A printer problem does not undo a payment, so do not charge the customer again.',
        es: 'Busca el pedido y comprueba que aparece como pagado. Un problema de la impresora no anula el pago; no vuelvas a cobrar al cliente.',
      },
      checkIds: ['orders.state'],
      actionIds: ['open_orders'],
      nextStepId: 'printer',
    },
    {
      id: 'printer',
      title: { en: 'Get the printer working', es: 'Haz que la impresora funcione' },
      body: {
        en: 'Check the power, paper, cover and connection, then print a test receipt. If the test is unavailable here, open the printer settings and print it from there.',
        es: 'Revisa la corriente, el papel, la tapa y la conexión, e imprime un recibo de prueba. Si la prueba no está disponible aquí, abre la configuración de impresoras e imprímela desde allí.',
      },
      checkIds: ['printer.configuration'],
      actionIds: ['open_printers', 'test_print'],
      nextStepId: 'reprint',
    },
    {
      id: 'reprint',
      title: { en: 'Reprint the receipt', es: 'Reimprime el recibo' },
      body: {
        en: 'Open the paid order and reprint its receipt. Check the order number and total on the paper, then confirm here.',
        es: 'Abre el pedido pagado y reimprime su recibo. Comprueba el número de pedido y el total en el papel y confirma aquí.',
      },
      checkIds: ['receipt.output'],
      actionIds: ['open_orders', 'refresh_checks', 'confirm_receipt_reprint'],
    },
  ],
  completionChecks: completedBy('orders.state', 'printer.output', 'receipt.output'),
  aiTools: ['get_tenant_context', 'get_order', 'list_order_payments', 'probe_printers', 'test_print'],
};
