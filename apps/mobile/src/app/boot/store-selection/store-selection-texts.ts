import { defineTexts } from '@brivel/core';

export const storeSelectionTexts = defineTexts({
  en: {
    title: 'Select store',
    intro: 'Choose the active store for this Android register.',
    noStores: 'No stores are available for this workspace.',
    unnamed: (id: number) => `Store ${id}`,
    noAddress: 'No address',
    failed: 'Could not select that store.',
  },
  es: {
    title: 'Seleccione la tienda',
    intro: 'Elija la tienda activa de esta caja Android.',
    noStores: 'No hay tiendas disponibles en este espacio de trabajo.',
    unnamed: (id) => `Tienda ${id}`,
    noAddress: 'Sin dirección',
    failed: 'No se pudo seleccionar esa tienda.',
  },
});
