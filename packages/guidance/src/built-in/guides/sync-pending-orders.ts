import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Orders are waiting to sync', es: 'Hay pedidos pendientes de sincronizar' };

export const syncPendingOrders: GuideDefinition = {
  id: 'sync.pending-orders',
  version: '2026.10.1',
  category: 'connectivity',
  mode: 'TROUBLESHOOT',
  title,
  summary: {
    en: 'Tell a lost connection from pending work, and recover without clearing anything.',
    es: 'Distingue una falla de conexión del trabajo pendiente y recupéralo sin borrar nada.',
  },
  keywords: title,
  entryStepId: 'connection',
  steps: [
    {
      id: 'connection',
      title: { en: 'Check the connection', es: 'Revisa la conexión' },
      body: {
        en: 'Check that this device is on your network and can reach Brivel. Wi-Fi can be connected while the internet is down.',
        es: 'Comprueba que este dispositivo está en tu red y puede comunicarse con Brivel. El Wi-Fi puede estar conectado aunque no haya internet.',
      },
      checkIds: ['sync.connectivity'],
      actionIds: ['open_sync'],
      nextStepId: 'queue',
    },
    {
      id: 'queue',
      title: { en: 'See what is waiting', es: 'Mira qué está pendiente' },
      body: {
        en: "Count the work that this device has not sent yet; counting changes nothing. Do not clear the app's data or reinstall it, because unsent sales exist only here.",
        es: 'Cuenta el trabajo que este dispositivo aún no ha enviado; contarlo no cambia nada. No borres los datos de la aplicación ni la reinstales, porque las ventas sin enviar solo existen aquí.',
      },
      checkIds: ['sync.queue'],
      actionIds: ['open_sync', 'open_orders', 'inspect_sync_queue'],
      nextStepId: 'recovery',
    },
    {
      id: 'recovery',
      title: { en: 'Let it finish', es: 'Deja que termine' },
      body: {
        en: 'Keep the app open and connected, then count again. Review failed or uncertain orders one by one, and never ring up a waiting sale a second time.',
        es: 'Mantén la aplicación abierta y conectada y vuelve a contar. Revisa uno por uno los pedidos fallidos o inciertos y nunca registres de nuevo una venta pendiente.',
      },
      checkIds: ['sync.queue'],
      actionIds: ['refresh_checks', 'open_orders', 'inspect_sync_queue'],
    },
  ],
  completionChecks: completedBy('sync.connectivity', 'sync.queue'),
  aiTools: ['get_tenant_context'],
};
