/*
 * Guides staff back to an order that seems lost or failed, so that it is continued and not entered
 * or charged a second time. The path goes from the order's state to work that may still sit on a
 * device, and then back to the same order. The first and last steps share the orders.state check,
 * which is also the one passed to completedBy.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * Used for title and keywords alike. Words such as offline or payment occur in the steps alone, so
 * they are not keywords.
 */
const title = { en: 'Recover a saved order', es: 'Recupera un pedido guardado' };

/**
 * Looking up the state has to come before any retry, since an error on the screen may follow a
 * payment that went through. The connectivity step lists two checks, one for the connection and
 * one for the queue, because a connected device can still hold unsent work. If an order is partly
 * paid, the recover step has staff collect just the remainder: with 30 paid of 50, that is 20.
 */
export const ordersSavedOrderRecovery: GuideDefinition = {
  id: 'orders.saved-order-recovery',
  version: '2026.10.1',
  category: 'orders',
  mode: 'TROUBLESHOOT',
  title,
  summary: {
    en: "Look up an order's state before you try it again.",
    es: 'Consulta el estado de un pedido antes de volver a intentarlo.',
  },
  keywords: title,
  entryStepId: 'state',
  steps: [
    {
      id: 'state',
      title: { en: 'Look up the order', es: 'Consulta el pedido' },
      body: {
        en: 'Search the orders by number or time and check whether this one is open, partly paid or paid. An error on the screen does not always mean that the payment failed.',
        es: 'Busca el pedido por número u hora y comprueba si está abierto, pagado en parte o pagado. Un error en pantalla no siempre significa que el pago falló.',
      },
      checkIds: ['orders.state'],
      actionIds: ['open_orders'],
      nextStepId: 'connectivity',
    },
    {
      id: 'connectivity',
      title: { en: 'Look for work still on the device', es: 'Busca trabajo pendiente en el dispositivo' },
      body: {
        en: 'An order taken offline stays on the device that took it until it is sent. Check the connection and the pending work there.',
        es: 'Un pedido tomado sin conexión permanece en el dispositivo que lo tomó hasta que se envía. Revisa allí la conexión y el trabajo pendiente.',
      },
      checkIds: ['sync.connectivity', 'sync.queue'],
      actionIds: ['open_sync'],
      nextStepId: 'recover',
    },
    {
      id: 'recover',
      title: { en: 'Continue the same order', es: 'Continúa el mismo pedido' },
      body: {
        en: 'Reopen the existing order and collect only what is still due. If you cannot tell whether it was paid, ask a manager before charging again.',
        es: 'Vuelve a abrir el pedido existente y cobra solo lo que falte. Si no sabes si se pagó, consulta a un gerente antes de volver a cobrar.',
      },
      checkIds: ['orders.state'],
      actionIds: ['open_orders', 'refresh_checks'],
    },
  ],
  completionChecks: completedBy('orders.state'),
  aiTools: ['get_tenant_context', 'get_order', 'list_order_payments'],
};
