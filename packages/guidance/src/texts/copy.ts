/*
 * Holds the fixed wording of guided help in English and Spanish and hands out one text at a time
 * by key. The list of allowed keys is derived from the table itself, so adding an entry is enough
 * to make it usable, and removing or renaming one makes the type checker reject calls that still
 * name it. The eligibility texts fall back on an entry here, so this table also serves codes that
 * have no wording of their own.
 */
import type { BilingualText } from '@brivel/records';

/**
 * `satisfies` checks every entry against the bilingual shape but keeps the exact keys; annotating
 * the table as a Record instead would widen them to string and let a misspelt key through. Some
 * keys look alike but differ in use: `unsupported` is a full sentence about an action, while
 * `unsupportedStatus` is a one-word status, and `notConfigured` speaks of AI, while `configured`
 * is a status. The texts keep 'configured' apart from 'verified', because a saved setting does not
 * prove that a device works; a new wording should not blur that. `yes` and `no` are worded as
 * answers to `observed`.
 */
const COPY = {
  offline: {
    en: 'Offline: instructions and answers are saved on this device. Server checks and AI need a connection.',
    es: 'Sin conexión: las instrucciones y respuestas se guardan en este dispositivo. Las verificaciones del servidor y la IA necesitan conexión.',
  },
  local: {
    en: 'Saved on this device. Reconnect to synchronize progress.',
    es: 'Guardado en este dispositivo. Reconéctate para sincronizar el progreso.',
  },
  conflict: {
    en: 'Progress changed elsewhere. Review the latest answers; conflicting answers must be entered again.',
    es: 'El progreso cambió en otro dispositivo. Revisa las últimas respuestas; debes volver a responder los conflictos.',
  },
  restart: {
    en: 'This guide was updated. Previous progress is retained; compatible answers were copied and checks must run again.',
    es: 'Esta guía se actualizó. Se conserva el progreso anterior; se copiaron las respuestas compatibles y debes repetir las verificaciones.',
  },
  mismatch: {
    en: 'Guide versions differ. Update the app before running server checks or corrective actions.',
    es: 'Las versiones de la guía son diferentes. Actualiza la aplicación antes de ejecutar verificaciones o acciones.',
  },
  disabled: {
    en: 'Guided help is not enabled for this account.',
    es: 'La ayuda guiada no está habilitada para esta cuenta.',
  },
  notFound: {
    en: 'This guide is unavailable for the current business or capabilities.',
    es: 'Esta guía no está disponible para el negocio o las funciones actuales.',
  },
  noResults: {
    en: 'No matching guides. Try another symptom or feature.',
    es: 'No hay guías que coincidan. Prueba otro problema o función.',
  },
  unsupported: {
    en: 'This action is unavailable here. Use the existing device settings to check it manually.',
    es: 'Esta acción no está disponible aquí. Usa la configuración del dispositivo para verificarla manualmente.',
  },
  aiFailure: {
    en: 'AI is unavailable. Continue with the standard guide.',
    es: 'La IA no está disponible. Continúa con la guía estándar.',
  },
  answerRequired: { en: 'Choose an answer to continue.', es: 'Elige una respuesta para continuar.' },
  chooseRegister: {
    en: 'Choose a store and register before running device checks.',
    es: 'Elige una tienda y una caja antes de ejecutar pruebas de dispositivos.',
  },
  notConfigured: {
    en: 'Standard guidance is available. AI needs a validated tenant or store provider and an authorized role.',
    es: 'La guía estándar está disponible. La IA necesita un proveedor validado de la cuenta o tienda y un rol autorizado.',
  },
  manual: {
    en: 'Manual observation; configuration alone does not prove the device works.',
    es: 'Observación manual; la configuración por sí sola no demuestra que el dispositivo funciona.',
  },
  setupReturn: {
    en: 'Return to the current setup step to edit this setting.',
    es: 'Vuelve al paso de configuración actual para editar esta opción.',
  },
  noFindings: {
    en: 'No current diagnostic evidence. Refresh checks when connected.',
    es: 'No hay evidencia de diagnóstico actual. Actualiza las verificaciones al conectarte.',
  },
  help: { en: 'Help Center', es: 'Centro de ayuda' },
  setup: { en: 'Guided setup', es: 'Configuración guiada' },
  troubleshoot: { en: 'Troubleshoot', es: 'Resolver problemas' },
  search: { en: 'Search by symptom, feature, or device', es: 'Busca por problema, función o dispositivo' },
  resume: { en: 'Resume', es: 'Continuar' },
  recent: { en: 'Recent outcomes', es: 'Resultados recientes' },
  store: { en: 'Store', es: 'Tienda' },
  register: { en: 'Register', es: 'Caja' },
  progress: { en: 'Progress', es: 'Progreso' },
  back: { en: 'Back', es: 'Atrás' },
  next: { en: 'Continue', es: 'Continuar' },
  save: { en: 'Save and close', es: 'Guardar y cerrar' },
  check: { en: 'Refresh checks', es: 'Actualizar verificaciones' },
  test: { en: 'Run test', es: 'Ejecutar prueba' },
  navigation: { en: 'Open settings', es: 'Abrir configuración' },
  done: { en: 'Verified: mark resolved', es: 'Verificado: marcar como resuelto' },
  completed: { en: 'Guide completed', es: 'Guía completada' },
  learningDone: { en: 'Finish learning tour', es: 'Terminar el recorrido' },
  learningCompleted: { en: 'Learning tour completed', es: 'Recorrido completado' },
  unresolved: { en: 'Still need help', es: 'Aún necesito ayuda' },
  resolved: { en: 'Resolved', es: 'Resuelto' },
  findings: { en: 'What Brivel checked', es: 'Qué verificó Brivel' },
  lastTested: { en: 'Last tested', es: 'Última prueba' },
  checkedAt: { en: 'Checked', es: 'Verificado' },
  source: { en: 'Evidence source', es: 'Origen de la evidencia' },
  unknown: { en: 'Unknown', es: 'Desconocido' },
  configured: { en: 'Configured', es: 'Configurado' },
  verified: { en: 'Verified', es: 'Verificado' },
  failed: { en: 'Failed', es: 'Falló' },
  unsupportedStatus: { en: 'Unsupported', es: 'No compatible' },
  observed: { en: 'Did it work on this device?', es: '¿Funcionó en este dispositivo?' },
  yes: { en: 'Yes, I observed it working', es: 'Sí, vi que funcionó' },
  no: { en: 'No, it did not work', es: 'No, no funcionó' },
  export: { en: 'Copy diagnostic summary', es: 'Copiar resumen de diagnóstico' },
  download: { en: 'Download diagnostic summary', es: 'Descargar resumen de diagnóstico' },
  share: { en: 'Share diagnostic summary', es: 'Compartir resumen de diagnóstico' },
  saved: { en: 'Progress saved', es: 'Progreso guardado' },
  ai: { en: 'Ask AI about this', es: 'Preguntar a la IA sobre esto' },
  aiPrompt: { en: 'Ask about the current step', es: 'Pregunta sobre el paso actual' },
  send: { en: 'Send', es: 'Enviar' },
  approve: { en: 'Approve action', es: 'Aprobar acción' },
  decline: { en: 'Decline', es: 'Rechazar' },
  busy: { en: 'Working…', es: 'Procesando…' },
} satisfies Record<string, BilingualText>;

/**
 * A union of the literal keys above. It guards calls at compile time only, so a key that arrives
 * as plain text from elsewhere has to be checked before it is passed in.
 */
export type GuidanceCopyKey = keyof typeof COPY;

/**
 * Has no fallback for the key, unlike the eligibility texts: a key that is not in the table would
 * fail on the second index instead of giving a default text. The language is a plain string, so
 * callers can pass a locale setting without narrowing it first.
 */
export function guidanceCopy(key: GuidanceCopyKey, language: string = 'en'): string {
  // The language must be exactly 'es' to give Spanish. 'ES', 'es-MX' and 'fr' all give English, so
  // regional codes have to be cut down to two letters before the call.
  return COPY[key][language === 'es' ? 'es' : 'en'];
}
