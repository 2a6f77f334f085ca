/*
 * Narrows down why a way to pay is absent at checkout, starting with the simplest cause. It asks
 * first whether the method is turned on for the store and the place of sale, then whether the
 * provider behind it is connected, and then sends the person back to the order. The availability
 * check opens and closes the path and goes to completedBy, while the provider check serves the
 * middle step.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * Title and keywords point to this one object. It says nothing of cards or providers, so those
 * words are not among the keywords.
 */
const title = { en: 'A payment method is missing', es: 'Falta un método de pago' };

/**
 * The provider check stays out of completedBy because not every method needs a provider: the text
 * ties that need to card methods. A method can be on for online sales and still be missing at the
 * register, so the channel step asks about both store and place. The last step offers open_orders
 * beside refresh_checks, so that an earlier payment attempt can be looked up before anyone charges
 * again.
 */
export const paymentsMethodUnavailable: GuideDefinition = {
  id: 'payments.method-unavailable',
  version: '2026.10.1',
  category: 'payments',
  mode: 'TROUBLESHOOT',
  title,
  summary: {
    en: 'Find out why a way to pay is not offered at checkout.',
    es: 'Averigua por qué no se ofrece una forma de pago al cobrar.',
  },
  keywords: title,
  entryStepId: 'channel',
  steps: [
    {
      id: 'channel',
      title: { en: 'Check where it is turned on', es: 'Revisa dónde está activado' },
      body: {
        en: 'Open the payment methods and check that the method is on for this store and for the place where you are selling. A method offered online is not always offered at the register.',
        es: 'Abre los métodos de pago y comprueba que el método está activo para esta tienda y para el canal donde vendes. Un método disponible en línea no siempre lo está en la caja.',
      },
      checkIds: ['payments.available'],
      actionIds: ['open_payment_methods'],
      nextStepId: 'provider',
    },
    {
      id: 'provider',
      title: { en: 'Check the provider', es: 'Revisa el proveedor' },
      body: {
        en: 'Card methods need a connected provider and a working connection. Some types of business may not use every provider.',
        es: 'Los pagos con tarjeta necesitan un proveedor conectado y una conexión que funcione. Algunos tipos de negocio no pueden usar todos los proveedores.',
      },
      checkIds: ['payments.provider'],
      actionIds: ['open_payment_methods'],
      nextStepId: 'recheck',
    },
    {
      id: 'recheck',
      title: { en: 'Try the checkout again', es: 'Vuelve a intentar el cobro' },
      body: {
        en: 'Refresh the checks and return to the order. If a payment was already attempted, look at the order first so that the customer is not charged twice.',
        es: 'Actualiza las verificaciones y vuelve al pedido. Si ya se intentó un pago, revisa primero el pedido para no cobrar dos veces al cliente.',
      },
      checkIds: ['payments.available'],
      actionIds: ['open_orders', 'refresh_checks'],
    },
  ],
  completionChecks: completedBy('payments.available'),
  aiTools: ['get_tenant_context', 'get_payment_setup_status'],
};
