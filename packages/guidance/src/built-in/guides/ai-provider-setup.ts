import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Set up the AI provider', es: 'Configura el proveedor de IA' };

export const aiProviderSetup: GuideDefinition = {
  id: 'ai.provider-setup',
  version: '2026.10.1',
  category: 'ai',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Connect and validate the provider that AI help needs.',
    es: 'Conecta y valida el proveedor que necesita la ayuda con IA.',
  },
  keywords: title,
  entryStepId: 'eligibility',
  steps: [
    {
      id: 'eligibility',
      title: { en: 'Check who may set it up', es: 'Revisa quién puede configurarlo' },
      body: {
        en: 'AI help must be enabled for your account and set up by someone with permission. The standard guides work without it.',
        es: 'La ayuda con IA debe estar habilitada para tu cuenta y configurarla alguien con permiso. Las guías estándar funcionan sin ella.',
      },
      checkIds: ['ai.configuration'],
      actionIds: ['open_ai_provider'],
      nextStepId: 'secure-form',
    },
    {
      id: 'secure-form',
      title: { en: 'Enter the key securely', es: 'Ingresa la clave de forma segura' },
      body: {
        en: 'Choose your provider in the AI settings, enter its key in the secure form and validate it. Never type the key into this guide or a chat.',
        es: 'Elige tu proveedor en la configuración de IA, ingresa su clave en el formulario seguro y valídala. Nunca escribas la clave en esta guía ni en un chat.',
      },
      checkIds: ['ai.configuration'],
      actionIds: ['open_ai_provider'],
      nextStepId: 'verify',
    },
    {
      id: 'verify',
      title: { en: 'Confirm the provider', es: 'Confirma el proveedor' },
      body: {
        en: 'Refresh the checks. Once the provider is validated, owners, administrators and managers can ask AI from any guide.',
        es: 'Actualiza las verificaciones. Cuando el proveedor esté validado, los propietarios, administradores y gerentes podrán preguntar a la IA desde cualquier guía.',
      },
      checkIds: ['ai.configuration'],
      actionIds: ['refresh_checks'],
    },
  ],
  completionChecks: completedBy('ai.configuration'),
  aiTools: ['get_tenant_context'],
};
