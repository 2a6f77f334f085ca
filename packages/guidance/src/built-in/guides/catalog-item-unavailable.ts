/*
 * Helps staff find the cause when an item can't be sold, before they touch its stock or price. It
 * moves from finding the existing item, through the conditions that can block it, to a fresh check
 * at the register. The availability check runs through the three steps and is also the one given
 * to completedBy, so the guide opens and closes on the same question.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * Shared by title and keywords, so the keywords hold just these words. Terms such as stock or
 * price appear in the summary but not here.
 */
const title = { en: "An item can't be sold", es: 'No se puede vender un artículo' };

/**
 * The eligibility step also lists compliance.inventory, since a regulated item needs matching
 * state inventory. That id is left out of completedBy: the guide has no businessTypes limit, so it
 * also covers shops whose items have no state record. Searching comes first because a wrong store,
 * menu or filter can hide an item that exists, and creating another would leave a duplicate.
 */
export const catalogItemUnavailable: GuideDefinition = {
  id: 'catalog.item-unavailable',
  version: '2026.10.1',
  category: 'catalog',
  mode: 'TROUBLESHOOT',
  title,
  summary: {
    en: 'Find out why an item is unavailable before you change its stock or price.',
    es: 'Averigua por qué un artículo no está disponible antes de cambiar sus existencias o su precio.',
  },
  keywords: title,
  entryStepId: 'selection',
  steps: [
    {
      id: 'selection',
      title: { en: 'Find the item', es: 'Busca el artículo' },
      body: {
        en: 'Check that you are in the right store and menu, and clear any search or category filter. Look for the existing item before you create another.',
        es: 'Comprueba que estás en la tienda y el menú correctos y quita cualquier búsqueda o filtro de categoría. Busca el artículo existente antes de crear otro.',
      },
      checkIds: ['catalog.availability'],
      actionIds: ['open_catalog'],
      nextStepId: 'eligibility',
    },
    {
      id: 'eligibility',
      title: { en: 'Check why it is blocked', es: 'Revisa por qué está bloqueado' },
      body: {
        en: 'The item must be active, have a price and, where stock is tracked, be in stock. A regulated item also needs matching state inventory. Never change a count just to get past a block.',
        es: 'El artículo debe estar activo, tener precio y, si se controlan las existencias, estar en stock. Un artículo regulado también necesita inventario estatal correspondiente. Nunca cambies un conteo solo para evitar un bloqueo.',
      },
      checkIds: ['catalog.availability', 'compliance.inventory'],
      actionIds: ['open_catalog', 'open_inventory'],
      nextStepId: 'refresh',
    },
    {
      id: 'refresh',
      title: { en: 'Check again', es: 'Vuelve a verificar' },
      body: {
        en: 'After correcting the cause, refresh the checks and look for the item at the register. Changes reach this device only while it is connected.',
        es: 'Tras corregir la causa, actualiza las verificaciones y busca el artículo en la caja. Los cambios solo llegan a este dispositivo mientras está conectado.',
      },
      checkIds: ['catalog.availability'],
      actionIds: ['refresh_checks'],
    },
  ],
  completionChecks: completedBy('catalog.availability'),
  aiTools: ['get_tenant_context', 'search_menu_products', 'get_product_availability'],
};
