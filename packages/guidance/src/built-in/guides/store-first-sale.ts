import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Get ready for your first sale', es: 'Prepárate para tu primera venta' };

export const storeFirstSale: GuideDefinition = {
  id: 'store.first-sale',
  version: '2026.10.1',
  category: 'getting-started',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Check what this store and register need before the first customer pays.',
    es: 'Revisa lo que necesitan esta tienda y esta caja antes de cobrar al primer cliente.',
  },
  keywords: title,
  entryStepId: 'scope',
  steps: [
    {
      id: 'scope',
      title: { en: 'Confirm the store and register', es: 'Confirma la tienda y la caja' },
      body: {
        en: "Make sure that this device is working for the right store and register. The store's name and address appear on receipts, so correct them now if they are wrong.",
        es: 'Asegúrate de que este dispositivo usa la tienda y la caja correctas. El nombre y la dirección de la tienda aparecen en los recibos; corrígelos ahora si están mal.',
      },
      checkIds: ['store.profile', 'register.station'],
      actionIds: ['open_stores', 'open_stations'],
      nextStepId: 'configuration',
    },
    {
      id: 'configuration',
      title: { en: 'Check what you sell and how', es: 'Revisa qué vendes y cómo' },
      body: {
        en: 'You need at least one product with a price, an order type, your tax rates and a drawer record for this register. Open whatever is missing and complete it.',
        es: 'Necesitas al menos un producto con precio, un tipo de pedido, tus impuestos y un registro de cajón para esta caja. Abre lo que falte y complétalo.',
      },
      checkIds: ['orders.defaults', 'catalog.availability', 'register.drawerRecord'],
      actionIds: ['open_catalog', 'open_order_types', 'open_taxes', 'open_drawers'],
      nextStepId: 'payments',
    },
    {
      id: 'payments',
      title: { en: 'Choose how customers pay', es: 'Elige cómo pagan los clientes' },
      body: {
        en: 'Turn on the payment methods that this store accepts. Only the methods permitted for your type of business are offered at checkout.',
        es: 'Activa los métodos de pago que acepta esta tienda. Al cobrar solo se ofrecen los métodos permitidos para tu tipo de negocio.',
      },
      checkIds: ['payments.available'],
      actionIds: ['open_payment_methods'],
      nextStepId: 'verification',
    },
    {
      id: 'verification',
      title: { en: 'Try the equipment', es: 'Prueba los equipos' },
      body: {
        en: 'Test the printer, cash drawer and card reader that this register uses, then refresh the checks. A saved setting does not prove that a device works, and none of these tests needs a real sale.',
        es: 'Prueba la impresora, el cajón y el lector de tarjetas de esta caja y actualiza las verificaciones. Una configuración guardada no demuestra que el equipo funciona, y ninguna prueba requiere una venta real.',
      },
      checkIds: [
        'printer.configuration',
        'printer.output',
        'drawer.open',
        'reader.connection',
        'compliance.production',
      ],
      actionIds: ['open_printers', 'refresh_checks'],
    },
  ],
  completionChecks: completedBy(
    'store.profile',
    'register.station',
    'orders.defaults',
    'catalog.availability',
    'payments.available',
    'compliance.production',
    'printer.output',
    'drawer.open',
    'reader.connection',
  ),
  aiTools: ['get_tenant_context', 'get_payment_setup_status', 'list_order_types', 'list_kitchen_printers'],
};
