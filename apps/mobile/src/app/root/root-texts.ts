import { defineTexts } from '@brivel/core';

export const rootTexts = defineTexts({
  en: {
    demoUnavailable: 'Demo unavailable',
    demoSessionError: 'Demo session error',
    switchFailed: 'Unable to switch demo sessions.',
  },
  es: {
    demoUnavailable: 'Demostración no disponible',
    demoSessionError: 'Error en la sesión de demostración',
    switchFailed: 'No se pudo cambiar la sesión de demostración.',
  },
});
