/*
 * Walks a cannabis store from an unfinished regulator connection to one that can report sales. The
 * data is a chain of steps: status leads to secure-setup, then inventory, then production, and
 * each step pairs bilingual text with the checks and actions that belong to it. The production
 * check comes up in three of the four steps, while the inventory check belongs to the third, and
 * both ids are handed to completedBy at the end.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * The same object is used for title and keywords below, so rewording it changes both. DAV2I stands
 * in both languages, which keeps that term among the keywords.
 */
const title = { en: 'Connect to the state regulator (DAV2I)', es: 'Conéctate con el regulador estatal (DAV2I)' };

/**
 * A nextStepId must repeat the id of a step in this list, and entryStepId must too, so renaming a
 * step means changing every string that points to it. The production step has no nextStepId, which
 * ends the chain. Keep its warning about made-up sales in both languages, because such a sale
 * would reach the state. The guide is marked for the cannabis business type and also asks for the
 * cannabisCompliance capability.
 */
export const cannabisDav2iSetup: GuideDefinition = {
  id: 'cannabis.dav2i-setup',
  version: '2026.10.1',
  category: 'cannabis',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Take the regulator connection from secure setup to production.',
    es: 'Lleva la conexión con el regulador desde la configuración segura hasta producción.',
  },
  keywords: title,
  entryStepId: 'status',
  steps: [
    {
      id: 'status',
      title: { en: 'See where the connection stands', es: 'Mira el estado de la conexión' },
      body: {
        en: "Open the regulator setup and read this store's status. Saved credentials alone do not mean that sales can be reported.",
        es: 'Abre la configuración del regulador y lee el estado de esta tienda. Tener credenciales guardadas no significa que ya se puedan reportar ventas.',
      },
      checkIds: ['compliance.production'],
      actionIds: ['open_compliance'],
      nextStepId: 'secure-setup',
    },
    {
      id: 'secure-setup',
      title: { en: 'Complete the secure setup', es: 'Completa la configuración segura' },
      body: {
        en: 'Have an owner or administrator enter the credentials and licensed location in the regulator setup. Never type a token or password into this guide or the assistant.',
        es: 'Pide a un propietario o administrador que ingrese las credenciales y la ubicación autorizada en la configuración del regulador. Nunca escribas un token ni una contraseña en esta guía o en el asistente.',
      },
      checkIds: ['compliance.production'],
      actionIds: ['open_compliance'],
      nextStepId: 'inventory',
    },
    {
      id: 'inventory',
      title: { en: 'Match your inventory', es: 'Vincula tu inventario' },
      body: {
        en: 'Check that the state inventory belongs to this location and that every regulated product is linked to the right record and has a price.',
        es: 'Comprueba que el inventario estatal pertenece a esta ubicación y que cada producto regulado está vinculado al registro correcto y tiene precio.',
      },
      checkIds: ['compliance.inventory'],
      actionIds: ['open_inventory', 'open_catalog'],
      nextStepId: 'production',
    },
    {
      id: 'production',
      title: { en: 'Confirm production', es: 'Confirma el paso a producción' },
      body: {
        en: 'Refresh the checks and settle whatever still blocks production. Do not ring up a made-up sale as a test: it would be reported to the state.',
        es: 'Actualiza las verificaciones y resuelve lo que aún impida pasar a producción. No registres una venta ficticia como prueba: se reportaría al estado.',
      },
      checkIds: ['compliance.production'],
      actionIds: ['refresh_checks'],
    },
  ],
  completionChecks: completedBy('compliance.production', 'compliance.inventory'),
  aiTools: ['get_tenant_context'],
  businessTypes: ['cannabis'],
  requiresCapabilities: ['cannabisCompliance'],
};
