import { defineTexts } from '@brivel/core';

export const policyTexts = defineTexts({
  en: {
    cannabisRequired: 'Cannabis compliance required',
    required: 'Policy acceptance required',
    title: 'Review Brivel legal terms',
    version: (businessType: string, version: string) => `${businessType} policy ${version}`.trim(),
    unavailable: 'Policy unavailable',
    notLoaded: 'The current policy bundle could not be loaded. Retry from Legal settings or reconnect the tablet.',
    consents: {
      privacy: 'I accept the Privacy Policy.',
      terms: 'I accept the Terms of Service.',
      disclosures: 'I accept the required compliance disclosures.',
    },
    accept: 'Accept and Continue',
    saveFailed: 'Could not save legal acceptance.',
  },
  es: {
    cannabisRequired: 'Se requiere el cumplimiento para cannabis',
    required: 'Se requiere aceptar las políticas',
    title: 'Revise los términos legales de Brivel',
    version: (businessType, version) => `Política ${businessType} ${version}`,
    unavailable: 'Política no disponible',
    notLoaded:
      'No se pudieron cargar las políticas vigentes. Inténtelo desde los ajustes legales o vuelva a conectar la tableta.',
    consents: {
      privacy: 'Acepto la Política de privacidad.',
      terms: 'Acepto los Términos del servicio.',
      disclosures: 'Acepto los avisos de cumplimiento requeridos.',
    },
    accept: 'Aceptar y continuar',
    saveFailed: 'No se pudo guardar la aceptación.',
  },
});
