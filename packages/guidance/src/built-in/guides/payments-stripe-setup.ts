/*
 * Leads an owner or administrator through connecting card payments. The order is whether the
 * business may take cards, then the provider's own form, then confirmation that the provider
 * accepted the details. The payments.provider check covers the last two steps and is the one given
 * to completedBy, so filling in the form is not treated as the end of the work.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * Both title and keywords come from this object. The provider's name is not in it; it appears in
 * the guide's id, the form's action and the required capability.
 */
const title = { en: 'Set up card payments', es: 'Configura los pagos con tarjeta' };

/**
 * Eligibility comes before the form so that nobody enters bank details for a business that may not
 * take cards. The verify step has no nextStepId and may stay open for a while, because the
 * provider can still be reviewing the details; its text tells the person to save and return. Keep
 * the warning against typing bank details, card numbers or keys here in both languages.
 */
export const paymentsStripeSetup: GuideDefinition = {
  id: 'payments.stripe-setup',
  version: '2026.10.1',
  category: 'payments',
  mode: 'SETUP',
  title,
  summary: {
    en: "Connect card payments through the provider's secure form.",
    es: 'Conecta los pagos con tarjeta mediante el formulario seguro del proveedor.',
  },
  keywords: title,
  entryStepId: 'eligibility',
  steps: [
    {
      id: 'eligibility',
      title: { en: 'Check that cards are permitted', es: 'Comprueba que se permiten tarjetas' },
      body: {
        en: 'Open the payment methods to see whether this business may take cards. An owner or administrator has to complete the setup.',
        es: 'Abre los métodos de pago para ver si este negocio puede aceptar tarjetas. Un propietario o administrador debe completar la configuración.',
      },
      checkIds: ['payments.available'],
      actionIds: ['open_payment_methods'],
      nextStepId: 'secure-form',
    },
    {
      id: 'secure-form',
      title: { en: 'Complete the secure form', es: 'Completa el formulario seguro' },
      body: {
        en: "Enter your business and bank details in the provider's secure form only. Never type bank details, card numbers or keys into this guide or the assistant.",
        es: 'Ingresa los datos del negocio y del banco solo en el formulario seguro del proveedor. Nunca escribas datos bancarios, números de tarjeta ni claves en esta guía o en el asistente.',
      },
      checkIds: ['payments.provider'],
      actionIds: ['open_stripe'],
      nextStepId: 'verify',
    },
    {
      id: 'verify',
      title: { en: 'Confirm the connection', es: 'Confirma la conexión' },
      body: {
        en: 'Refresh the checks. If the provider is still reviewing your details, save this guide and come back when the review has ended.',
        es: 'Actualiza las verificaciones. Si el proveedor aún revisa tus datos, guarda esta guía y vuelve cuando termine la revisión.',
      },
      checkIds: ['payments.provider'],
      actionIds: ['refresh_checks'],
    },
  ],
  completionChecks: completedBy('payments.provider'),
  aiTools: ['get_tenant_context', 'get_payment_setup_status'],
  excludedBusinessTypes: ['cannabis'],
  requiresCapabilities: ['stripe'],
};
