import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Prepare a fast retail checkout', es: 'Prepara un cobro rápido en tienda' };

export const retailFastCheckout: GuideDefinition = {
  id: 'retail.fast-checkout',
  version: '2026.10.1',
  category: 'retail',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Get products, barcodes, the register and payment methods ready.',
    es: 'Prepara los productos, los códigos de barras, la caja y los métodos de pago.',
  },
  keywords: title,
  entryStepId: 'catalog',
  steps: [
    {
      id: 'catalog',
      title: { en: 'Products and barcodes', es: 'Productos y códigos de barras' },
      body: {
        en: 'Give each product a price and a barcode of its own, then scan a few labels to check that they find the right product.',
        es: 'Asigna a cada producto un precio y un código de barras propio y escanea algunas etiquetas para comprobar que encuentran el producto correcto.',
      },
      checkIds: ['catalog.availability'],
      actionIds: ['open_catalog', 'open_scanners'],
      nextStepId: 'register',
    },
    {
      id: 'register',
      title: { en: 'Register and order types', es: 'Caja y tipos de pedido' },
      body: {
        en: 'Check that this device uses the right register and that there is an order type for counter sales.',
        es: 'Comprueba que este dispositivo usa la caja correcta y que hay un tipo de pedido para las ventas de mostrador.',
      },
      checkIds: ['register.station', 'orders.defaults'],
      actionIds: ['open_stations', 'open_order_types'],
      nextStepId: 'payment',
    },
    {
      id: 'payment',
      title: { en: 'Ways to pay', es: 'Formas de pago' },
      body: {
        en: 'Turn on the payment methods that this store accepts and is permitted to use, then refresh the checks.',
        es: 'Activa los métodos de pago que esta tienda acepta y tiene permitido usar y actualiza las verificaciones.',
      },
      checkIds: ['retail.checkout', 'payments.available'],
      actionIds: ['open_payment_methods', 'refresh_checks'],
    },
  ],
  completionChecks: completedBy('catalog.availability', 'register.station', 'orders.defaults', 'payments.available'),
  aiTools: ['get_tenant_context', 'search_menu_products', 'get_payment_setup_status'],
  businessTypes: ['retail'],
};
