/*
 * Troubleshoots a card reader in two stages, since a reader can be registered correctly and still
 * be unreachable. The assignment step deals with location and use at another register, the
 * connection step with power, distance and network, and the verify step repeats the connection
 * check after a refresh. Both check ids are passed to completedBy.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * Rewording this changes the keywords too, as both fields refer to it. Keep the term for a card
 * reader in each language, since no other keywords are given.
 */
const title = { en: "The card reader won't connect", es: 'El lector de tarjetas no se conecta' };

/**
 * The assignment is looked at first because charging or moving a reader doesn't help when it
 * belongs to another location. The validate_card_reader id appears both as an action of the
 * connection step and among aiTools, so a rename must cover both lists. Cannabis businesses are
 * excluded and the cardReader capability is required, which are two separate conditions. The
 * verify text tells staff not to charge a card as a test.
 */
export const paymentsReaderConnect: GuideDefinition = {
  id: 'payments.reader-connect',
  version: '2026.10.1',
  category: 'payments',
  mode: 'TROUBLESHOOT',
  title,
  summary: {
    en: "Check the card reader's assignment and its connection.",
    es: 'Revisa la asignación del lector de tarjetas y su conexión.',
  },
  keywords: title,
  entryStepId: 'assignment',
  steps: [
    {
      id: 'assignment',
      title: { en: "Check the reader's assignment", es: 'Revisa la asignación del lector' },
      body: {
        en: "Make sure that the reader is registered to this store's location and is not in use at another register.",
        es: 'Asegúrate de que el lector está registrado en la ubicación de esta tienda y de que no lo usa otra caja.',
      },
      checkIds: ['reader.assignment'],
      actionIds: ['open_reader'],
      nextStepId: 'connection',
    },
    {
      id: 'connection',
      title: { en: 'Check the connection', es: 'Revisa la conexión' },
      body: {
        en: 'Charge the reader, turn it on and keep it close to this device or on the same network. Look at its status in the card reader settings, then confirm what you see. Do not disconnect it during a payment.',
        es: 'Carga el lector, enciéndelo y mantenlo cerca de este dispositivo o en la misma red. Mira su estado en la configuración del lector y confirma lo que ves. No lo desconectes durante un pago.',
      },
      checkIds: ['reader.connection'],
      actionIds: ['validate_card_reader', 'open_reader'],
      nextStepId: 'verify',
    },
    {
      id: 'verify',
      title: { en: 'Confirm that it is ready', es: 'Confirma que está listo' },
      body: {
        en: 'Refresh the checks once the reader shows as connected. There is no need to charge a card as a test.',
        es: 'Actualiza las verificaciones cuando el lector aparezca conectado. No hace falta cobrar una tarjeta como prueba.',
      },
      checkIds: ['reader.connection'],
      actionIds: ['refresh_checks'],
    },
  ],
  completionChecks: completedBy('reader.assignment', 'reader.connection'),
  aiTools: ['get_tenant_context', 'diagnose_card_reader', 'list_reader_locations', 'validate_card_reader'],
  excludedBusinessTypes: ['cannabis'],
  requiresCapabilities: ['cardReader'],
};
