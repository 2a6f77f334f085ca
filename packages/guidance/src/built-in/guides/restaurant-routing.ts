import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Send orders to the kitchen', es: 'Envía los pedidos a la cocina' };

export const restaurantRouting: GuideDefinition = {
  id: 'restaurant.routing',
  version: '2026.10.1',
  category: 'restaurant',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Check order types and kitchen routing, and confirm a test ticket.',
    es: 'Revisa los tipos de pedido y los destinos de cocina y confirma un ticket de prueba.',
  },
  keywords: title,
  entryStepId: 'types',
  steps: [
    {
      id: 'types',
      title: { en: 'Check the order types', es: 'Revisa los tipos de pedido' },
      body: {
        en: 'Turn on the order types that you serve, such as dine-in, takeout or delivery.',
        es: 'Activa los tipos de pedido que atiendes, como para comer aquí, para llevar o a domicilio.',
      },
      checkIds: ['orders.defaults'],
      actionIds: ['open_order_types'],
      nextStepId: 'route',
    },
    {
      id: 'route',
      title: { en: 'Choose where tickets go', es: 'Elige adónde van los tickets' },
      body: {
        en: 'Set up a printer for the kitchen and check that the items that the cooks need are not excluded from its tickets.',
        es: 'Configura una impresora para la cocina y comprueba que los artículos que necesitan los cocineros no estén excluidos de sus tickets.',
      },
      checkIds: ['restaurant.routing'],
      actionIds: ['open_kitchen', 'open_printers'],
      nextStepId: 'verify',
    },
    {
      id: 'verify',
      title: { en: 'Send a test ticket', es: 'Envía un ticket de prueba' },
      body: {
        en: 'Tell the kitchen that a test is coming and send a ticket the usual way. Check that it arrived at the right place, then confirm here.',
        es: 'Avisa a la cocina de la prueba y envía un ticket de la forma habitual. Comprueba que llegó al lugar correcto y confirma aquí.',
      },
      checkIds: ['restaurant.routing', 'restaurant.routeOutput'],
      actionIds: ['refresh_checks', 'confirm_kitchen_route'],
    },
  ],
  completionChecks: completedBy('restaurant.routing', 'restaurant.routeOutput'),
  aiTools: ['get_tenant_context', 'list_order_types', 'list_kitchen_printers', 'get_orders_kds_manager_snapshot'],
  businessTypes: ['restaurant'],
};
