/*
 * Turns a code about the availability of AI help into a sentence in English or Spanish. Codes with
 * the same remedy share one text, and a code without an entry gets the general text from the
 * guidance copy. The table is built once when the module loads and is only read afterwards.
 */
import type { BilingualText } from '@brivel/records';
import { guidanceCopy } from './copy';

/**
 * Shared by ROLE_REQUIRED and ROLE_DENIED, so both codes always show the same words.
 */
const ROLE_REQUIRED = {
  en: 'An owner, administrator, or manager is required for AI assistance.',
  es: 'La asistencia de IA requiere un propietario, administrador o gerente.',
};
/**
 * Stands for the codes NOT_CONFIGURED and CONFIGURATION_REQUIRED. It differs from the copy entry
 * `notConfigured`, which is what unknown codes get.
 */
const NOT_CONFIGURED = {
  en: 'Set up and validate an AI provider in the existing secure settings form.',
  es: 'Configura y valida un proveedor de IA en el formulario seguro de configuración existente.',
};

/**
 * A map finds only the codes listed here. Indexing a plain object with any string could also hit
 * an inherited name such as 'constructor' and return something that is no text.
 */
const REASONS = new Map<string, BilingualText>(
  Object.entries({
    FEATURE_DISABLED: {
      en: 'AI assistance has not been enabled for this account.',
      es: 'La asistencia de IA aún no está habilitada para esta cuenta.',
    },
    ROLE_REQUIRED,
    ROLE_DENIED: ROLE_REQUIRED,
    STORE_REQUIRED: {
      en: 'Select your assigned store before asking AI.',
      es: 'Selecciona tu tienda asignada antes de preguntar a la IA.',
    },
    NO_ASSIGNED_STORE: {
      en: 'Your account needs an assigned store before asking AI.',
      es: 'Tu cuenta necesita una tienda asignada antes de preguntar a la IA.',
    },
    STORE_CONTEXT_REQUIRED: {
      en: 'Select the store assigned to your assistant account before asking AI.',
      es: 'Selecciona la tienda asignada a tu cuenta del asistente antes de preguntar a la IA.',
    },
    VALIDATION_REQUIRED: {
      en: 'Validate the saved provider in AI settings before using guided AI.',
      es: 'Valida el proveedor guardado en la configuración de IA antes de usar IA guiada.',
    },
    KEY_UNREADABLE: {
      en: 'The saved provider credentials need to be entered again in AI settings.',
      es: 'Debes volver a ingresar las credenciales del proveedor en la configuración de IA.',
    },
    NOT_CONFIGURED,
    CONFIGURATION_REQUIRED: NOT_CONFIGURED,
    AVAILABLE: {
      en: 'AI assistance is available for this account and selected store.',
      es: 'La asistencia de IA está disponible para esta cuenta y tienda seleccionada.',
    },
  }),
);

/**
 * A null, missing or unknown code ends at the same fallback, so the result is always a sentence to
 * show. Codes are compared exactly, case included. Only 'es' selects Spanish; 'es-MX' gets
 * English, and the fallback follows the same rule.
 */
export function guidanceAiEligibilityText(code?: string | null, language: string = 'en'): string {
  return REASONS.get(code ?? '')?.[language === 'es' ? 'es' : 'en'] ?? guidanceCopy('notConfigured', language);
}
