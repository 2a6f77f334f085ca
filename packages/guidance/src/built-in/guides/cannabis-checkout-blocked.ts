import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'A cannabis checkout is blocked', es: 'Un cobro de cannabis está bloqueado' };

export const cannabisCheckoutBlocked: GuideDefinition = {
  id: 'cannabis.checkout-blocked',
  version: '2026.10.1',
  category: 'cannabis',
  mode: 'TROUBLESHOOT',
  title,
  summary: {
    en: 'Find what stops the sale: the regulator connection, missing evidence or an uncertain result.',
    es: 'Encuentra qué detiene la venta: la conexión con el regulador, datos faltantes o un resultado incierto.',
  },
  keywords: title,
  entryStepId: 'provider',
  steps: [
    {
      id: 'provider',
      title: { en: 'Check the regulator connection', es: 'Revisa la conexión con el regulador' },
      body: {
        en: 'Check that this store is connected to the regulator in production. An owner or administrator has to correct a failed connection.',
        es: 'Comprueba que esta tienda está conectada con el regulador en producción. Un propietario o administrador debe corregir una conexión fallida.',
      },
      checkIds: ['compliance.production'],
      actionIds: ['open_compliance'],
      nextStepId: 'eligibility',
    },
    {
      id: 'eligibility',
      title: { en: 'Read what the checkout asks for', es: 'Lee lo que pide el cobro' },
      body: {
        en: "Check the customer's ID, patient details and purchase limit, and each product's state inventory. Correct what is missing; never change a weight or product type to get past a limit.",
        es: 'Revisa la identificación del cliente, los datos de paciente, el límite de compra y el inventario estatal de cada producto. Corrige lo que falte; nunca cambies un peso o tipo de producto para evitar un límite.',
      },
      checkIds: ['compliance.checkout', 'compliance.inventory'],
      actionIds: ['open_catalog', 'open_inventory'],
      nextStepId: 'uncertain',
    },
    {
      id: 'uncertain',
      title: { en: 'Check before you retry', es: 'Verifica antes de reintentar' },
      body: {
        en: 'If the result is uncertain, the sale may already be paid or reported. Open the existing order and read its status before doing anything else. Do not create a second sale.',
        es: 'Si el resultado es incierto, la venta puede estar ya pagada o reportada. Abre el pedido existente y lee su estado antes de hacer otra cosa. No crees una segunda venta.',
      },
      checkIds: ['orders.state', 'compliance.checkout'],
      actionIds: ['open_orders', 'refresh_checks'],
    },
  ],
  completionChecks: completedBy('compliance.checkout'),
  aiTools: ['get_tenant_context', 'get_order', 'list_order_payments'],
  businessTypes: ['cannabis'],
  requiresCapabilities: ['cannabisCompliance'],
};
