import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Set up the store and register', es: 'Configura la tienda y la caja' };

export const storeRegisterBasics: GuideDefinition = {
  id: 'store.register-basics',
  version: '2026.10.1',
  category: 'getting-started',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Complete a missing store, register, drawer record, order type or tax.',
    es: 'Completa la tienda, la caja, el registro de cajón, el tipo de pedido o el impuesto que falte.',
  },
  keywords: title,
  entryStepId: 'register',
  steps: [
    {
      id: 'register',
      title: { en: 'Store and register', es: 'Tienda y caja' },
      body: {
        en: "Check the store's details and that it has a register for this counter. Use an existing register before you add one, so that sales are not split between duplicates.",
        es: 'Revisa los datos de la tienda y que tenga una caja para este mostrador. Usa una caja existente antes de añadir otra, para no repartir las ventas entre duplicados.',
      },
      checkIds: ['store.profile', 'register.station'],
      actionIds: ['open_stores', 'open_stations'],
      nextStepId: 'drawer',
    },
    {
      id: 'drawer',
      title: { en: 'Drawer record', es: 'Registro de cajón' },
      body: {
        en: 'Give the register a drawer record. It keeps track of cash counts and is needed even when no physical drawer is connected.',
        es: 'Asigna un registro de cajón a la caja. Lleva los conteos de efectivo y es necesario aunque no haya un cajón físico conectado.',
      },
      checkIds: ['register.drawerRecord'],
      actionIds: ['open_drawers'],
      nextStepId: 'orders',
    },
    {
      id: 'orders',
      title: { en: 'Order types and taxes', es: 'Tipos de pedido e impuestos' },
      body: {
        en: 'Turn on the order types that you use and review the tax rates for this store. Then refresh the checks.',
        es: 'Activa los tipos de pedido que usas y revisa los impuestos de esta tienda. Después actualiza las verificaciones.',
      },
      checkIds: ['orders.defaults'],
      actionIds: ['open_order_types', 'open_taxes', 'refresh_checks'],
    },
  ],
  completionChecks: completedBy('store.profile', 'register.station', 'register.drawerRecord', 'orders.defaults'),
  aiTools: ['get_tenant_context', 'create_station', 'create_drawer', 'list_order_types', 'create_order_type'],
};
