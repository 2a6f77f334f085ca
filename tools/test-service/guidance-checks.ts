import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { settingsOf } from '@brivel/demo';
import type { GuidanceFinding } from '@brivel/records';
import type { StaffRequest } from './demo-bridge';

/** Whether each setting exists, with its name in both languages. */
const SETTINGS: Readonly<Record<string, readonly [(request: StaffRequest) => boolean, string, string]>> = {
  'store.profile': [({ business }) => business.stores.length > 0, 'Store', 'Tienda'],
  'register.station': [
    ({ business, body }) => business.stations.some(({ id }) => id === body.stationId),
    'Register',
    'Caja',
  ],
  'register.drawerRecord': [({ business }) => business.drawers.length > 0, 'Drawer record', 'Registro de cajón'],
  'printer.configuration': [
    ({ state }) => settingsOf(state).printers.length > 0,
    'Saved printer',
    'Impresora guardada',
  ],
  'catalog.availability': [({ state }) => state.products.length > 0, 'Products', 'Productos'],
  'orders.state': [
    ({ state, body }) => state.orders.some(({ id }) => id === Number(asRecord(body.resourceIds).orderId)),
    'Order',
    'Pedido',
  ],
};

/** Nothing for a check that the test service can't make. */
export function checkSetting(checkId: string, request: StaffRequest): GuidanceFinding[] {
  const setting = SETTINGS[checkId];
  if (!setting) return [];
  const [exists, en, es] = setting;
  const found = exists(request);
  return [
    {
      checkId,
      source: 'SERVER',
      status: found ? 'CONFIGURED' : 'FAILED',
      applicable: true,
      checkedAt: new Date().toISOString(),
      summary: found
        ? { en: `${en}: on record.`, es: `${es}: consta.` }
        : { en: `${en}: not on record.`, es: `${es}: no consta.` },
    },
  ];
}

/** The learning tour has no test: the answer to its last question is the evidence. */
export function tourEvidence({ cannabisOperationsLearning: answer }: UnknownRecord): GuidanceFinding[] {
  if (!answer) return [];
  return [
    {
      checkId: 'cannabis.operations-learning',
      source: 'OPERATOR',
      status: answer === 'understood' ? 'VERIFIED' : 'UNKNOWN',
      applicable: true,
      checkedAt: new Date().toISOString(),
      summary: { en: 'Your answer was recorded.', es: 'Se registró tu respuesta.' },
    },
  ];
}
