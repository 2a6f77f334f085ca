/*
 * Teaches the cannabis operations workspace as a reading tour, without inspecting the store's
 * setup. Control starts at welcome and follows nextStepId in a single line through the topics,
 * from store and connection to inventory, changes, recovery, records and offline work, until it
 * reaches complete. The steps before that one have empty checkIds, so nothing in them is tied to a
 * check. The last step asks a question whose answer can lead back to the start, and it carries the
 * one check id that is also passed to completedBy.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * Here the title serves as the title alone, because this guide spells out its own keywords. Those
 * are space-separated words for topics that the title doesn't mention, such as manifest, harvest
 * and portal, with a separate list for Spanish. A topic added to the steps therefore needs its
 * words added to both lists by hand, and rewording the title leaves the keywords as they are.
 */
const title = { en: 'Tour of cannabis operations', es: 'Recorrido por las operaciones de cannabis' };

/**
 * The question id and the branch's answerKey must stay the same string, and the branch's equals
 * must match an option value. For example, answering review matches the branch and names welcome
 * as the next step, so the tour starts over. Answering understood matches no branch, and since
 * complete has no nextStepId either, no further step is named. The step order matters to the
 * reader: recovery follows writes, because its advice on uncertain results builds on the rule to
 * submit a change only once. No capability is required here, unlike in the regulator setup guide.
 */
export const cannabisOperationsTour: GuideDefinition = {
  id: 'cannabis.operations-tour',
  version: '2026.10.8.2',
  category: 'cannabis',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Learn your way around the cannabis operations workspace.',
    es: 'Aprende a usar el espacio de operaciones de cannabis.',
  },
  keywords: {
    en: 'cannabis operations tour training regulator DAV2I inventory stock plants harvest transfer manifest recovery fulfillment records portal offline',
    es: 'cannabis operaciones recorrido capacitación regulador DAV2I inventario existencias plantas cosecha transferencia manifiesto recuperación entrega registros portal conexión',
  },
  entryStepId: 'welcome',
  steps: [
    {
      id: 'welcome',
      title: { en: 'Welcome', es: 'Bienvenida' },
      body: {
        en: 'This tour explains the workspace where you work with your state records. It changes nothing and does not check your setup. You can leave at any step and resume later.',
        es: 'Este recorrido explica el espacio donde trabajas con tus registros estatales. No cambia nada ni verifica tu configuración. Puedes salir en cualquier paso y continuar después.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'connection',
    },
    {
      id: 'connection',
      title: { en: 'Store and connection', es: 'Tienda y conexión' },
      body: {
        en: 'Always start by checking the store, its licensed location and the regulator connection. What you can see and do depends on the license and on your role.',
        es: 'Empieza siempre revisando la tienda, su ubicación autorizada y la conexión con el regulador. Lo que puedes ver y hacer depende de la licencia y de tu rol.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'inventory',
    },
    {
      id: 'inventory',
      title: { en: 'State inventory', es: 'Inventario estatal' },
      body: {
        en: 'State inventory is what the regulator has on record for your location. Refresh it, and compare the identifier, room, quantity and unit with the package before you act.',
        es: 'El inventario estatal es lo que el regulador tiene registrado para tu ubicación. Actualízalo y compara el identificador, la sala, la cantidad y la unidad con el paquete antes de actuar.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'brivel-stock',
    },
    {
      id: 'brivel-stock',
      title: { en: 'Stock in Brivel', es: 'Existencias en Brivel' },
      body: {
        en: "The catalog holds the names, prices and stock that your register uses. Editing a product there does not correct the regulator's record, so find the cause of any difference first.",
        es: 'El catálogo contiene los nombres, precios y existencias que usa tu caja. Editar allí un producto no corrige el registro del regulador; busca primero la causa de cualquier diferencia.',
      },
      checkIds: [],
      actionIds: ['open_catalog'],
      nextStepId: 'plants',
    },
    {
      id: 'plants',
      title: { en: 'Plants and harvests', es: 'Plantas y cosechas' },
      body: {
        en: 'If your license covers cultivation, record what actually happened to each plant, with its tag, room and measured weight.',
        es: 'Si tu licencia incluye cultivo, registra lo que realmente ocurrió con cada planta, con su etiqueta, sala y peso medido.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'writes',
    },
    {
      id: 'writes',
      title: { en: 'Sending a change', es: 'Enviar un cambio' },
      body: {
        en: 'A submitted change alters an official record and may not be reversible. Review the location, items, quantities and reason, and submit only once.',
        es: 'Un cambio enviado modifica un registro oficial y puede ser irreversible. Revisa la ubicación, los artículos, las cantidades y el motivo, y envíalo una sola vez.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'recovery',
    },
    {
      id: 'recovery',
      title: { en: 'When the result is uncertain', es: 'Cuando el resultado es incierto' },
      body: {
        en: 'A timeout does not mean that the regulator refused the change. Check the original operation and the state record before you send anything again.',
        es: 'Un tiempo de espera agotado no significa que el regulador rechazó el cambio. Revisa la operación original y el registro estatal antes de volver a enviar algo.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'fulfillment',
    },
    {
      id: 'fulfillment',
      title: { en: 'Transfers and deliveries', es: 'Transferencias y entregas' },
      body: {
        en: 'Compare the manifest with the packages, the destination and the driver. Record goods as sent or received only when that has really happened.',
        es: 'Compara el manifiesto con los paquetes, el destino y el conductor. Registra la mercancía como enviada o recibida solo cuando haya ocurrido de verdad.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'records',
    },
    {
      id: 'records',
      title: { en: 'Records and history', es: 'Registros e historial' },
      body: {
        en: 'Use the history to see what was submitted and how it ended. Keep the reference of an operation when you ask for help, and leave out credentials and patient details.',
        es: 'Usa el historial para ver qué se envió y cómo terminó. Conserva la referencia de la operación al pedir ayuda y omite credenciales y datos de pacientes.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'portal',
    },
    {
      id: 'portal',
      title: { en: "The regulator's portal", es: 'El portal del regulador' },
      body: {
        en: "Some tasks can be done only in the regulator's own portal. After working there, refresh Brivel instead of entering the same change again.",
        es: 'Algunas tareas solo pueden hacerse en el portal del regulador. Después de trabajar allí, actualiza Brivel en lugar de ingresar el mismo cambio otra vez.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'offline',
    },
    {
      id: 'offline',
      title: { en: 'Without a connection', es: 'Sin conexión' },
      body: {
        en: 'What you see offline may be out of date, and work saved on a device has not reached the regulator yet. Reconnect and check its result.',
        es: 'Lo que ves sin conexión puede estar desactualizado, y el trabajo guardado en un dispositivo aún no ha llegado al regulador. Reconéctate y comprueba su resultado.',
      },
      checkIds: [],
      actionIds: ['open_cannabis_operations'],
      nextStepId: 'complete',
    },
    {
      id: 'complete',
      title: { en: 'Finish the tour', es: 'Termina el recorrido' },
      body: {
        en: 'Finishing records only that you took the tour. It does not certify your setup or your compliance.',
        es: 'Terminar solo registra que hiciste el recorrido. No certifica tu configuración ni tu cumplimiento.',
      },
      checkIds: ['cannabis.operations-learning'],
      actionIds: ['open_cannabis_operations'],
      question: {
        id: 'cannabisOperationsLearning',
        prompt: {
          en: 'Do you know where to work and what to check before a change?',
          es: '¿Sabes dónde trabajar y qué revisar antes de un cambio?',
        },
        options: [
          { value: 'understood', label: { en: 'Yes, I understand', es: 'Sí, lo entiendo' } },
          { value: 'review', label: { en: 'I want to go through it again', es: 'Quiero repasarlo' } },
        ],
      },
      branches: [{ answerKey: 'cannabisOperationsLearning', equals: 'review', stepId: 'welcome' }],
    },
  ],
  completionChecks: completedBy('cannabis.operations-learning'),
  aiTools: [],
  businessTypes: ['cannabis'],
};
