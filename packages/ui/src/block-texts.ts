/*
 * Keeps the short texts that the shared blocks show by themselves, in English and Spanish, and
 * gives them out through a hook. Both languages carry the same keys, so a new text has to be added
 * to each of them.
 */
import { defineTexts, useTexts } from '@brivel/core';

const texts = defineTexts({
  en: {
    back: 'Back',
    close: 'Close',
    loading: 'Loading…',
    tryAgain: 'Try again',
    showPassword: 'Show password',
    hidePassword: 'Hide password',
    backspace: 'Delete last digit',
    // The numbers are put in as given, so the caller must count steps from 1: step(2, 5) reads
    // "Step 2 of 5".
    step: (step: number, count: number) => `Step ${step} of ${count}`,
    scrollDown: 'Scroll down for more',
    scrollUp: 'Scroll back up',
    loadingApp: 'Loading Brivel',
    slowStart: 'Taking longer than usual. Check your connection and try again.',
    retryStart: 'Retry loading Brivel',
    showDetails: 'Show details',
    showStartDetails: 'Show startup details',
    crashTitle: 'Something went wrong',
    crashAdvice: 'The error was logged for review. Restart this screen to continue.',
  },
  es: {
    back: 'Atrás',
    close: 'Cerrar',
    loading: 'Cargando…',
    tryAgain: 'Reintentar',
    showPassword: 'Mostrar contraseña',
    hidePassword: 'Ocultar contraseña',
    backspace: 'Borrar el último dígito',
    // The parameters must keep the English order, step before count, because callers pass them by
    // position whatever the language.
    step: (step, count) => `Paso ${step} de ${count}`,
    scrollDown: 'Bajar para ver más',
    scrollUp: 'Volver arriba',
    loadingApp: 'Cargando Brivel',
    slowStart: 'Está tardando más de lo normal. Revise su conexión e inténtelo de nuevo.',
    retryStart: 'Reintentar la carga de Brivel',
    showDetails: 'Ver detalles',
    showStartDetails: 'Ver detalles del inicio',
    crashTitle: 'Algo salió mal',
    crashAdvice: 'El error se registró para su revisión. Reinicie esta pantalla para continuar.',
  },
});

/** The few words that the blocks say by themselves. */
export function useBlockTexts() {
  // Being a hook, it can be called only while a component or another hook renders.
  return useTexts(texts);
}
