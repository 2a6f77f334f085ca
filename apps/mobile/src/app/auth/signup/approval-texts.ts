import { tenantApprovalMessage, type TenantSignupStatus } from '@brivel/api';
import { defineTexts } from '@brivel/core';

const SPANISH_MESSAGES: Partial<Record<TenantSignupStatus, string>> = {
  READY: 'Su espacio de trabajo está listo. Ya puede iniciar sesión.',
  REJECTED: 'Su solicitud fue rechazada. Comuníquese con el soporte de Brivel.',
  FAILED: 'Su solicitud fue aprobada, pero Brivel debe revisar la preparación.',
  PROVISIONING: 'Su solicitud fue aprobada. Estamos preparando su espacio.',
  APPROVED: 'Su solicitud fue aprobada. La preparación empezará en breve.',
};

export const approvalTexts = defineTexts({
  en: {
    message: (status: TenantSignupStatus) => tenantApprovalMessage(status),
    ready: {
      title: 'Your workspace is ready',
      nextStep: 'Next step: sign in',
      explanation: 'Sign in to finish setting up your business.',
    },
    declined: {
      title: 'Workspace request declined',
      nextStep: 'Next step: review your email',
      explanation: 'Check your rejection email for details. Contact Brivel support if you need help.',
    },
    stuck: {
      title: 'Workspace request approved',
      nextStep: 'Next step: contact Brivel support',
      explanation:
        'Your request is approved, but workspace setup needs attention from Brivel. Contact support for help.',
    },
    preparing: {
      title: 'Workspace request approved',
      nextStep: 'Next step: wait for workspace setup',
      explanation:
        'Your request is approved. Brivel is preparing your workspace. This screen updates automatically; once it is ready, sign in to finish onboarding.',
    },
    waiting: {
      title: 'Waiting for workspace approval',
      nextStep: 'Next step: wait for an email',
      explanation:
        'Brivel will review your workspace request and email you when it is approved or rejected. You can close this screen while you wait.',
    },
    check: 'Check approval status',
    signIn: 'Sign in to your workspace',
    returnToSignIn: 'Return to sign in',
    differentEmail: 'Use a different email',
    contactSupport: 'Contact Brivel support',
  },
  es: {
    message: (status) => SPANISH_MESSAGES[status] ?? 'Su correo está verificado. Falta que Brivel apruebe su espacio.',
    ready: {
      title: 'Todo listo',
      nextStep: 'Siguiente paso: inicie sesión',
      explanation: 'Inicie sesión para terminar de configurar su negocio.',
    },
    declined: {
      title: 'Solicitud rechazada',
      nextStep: 'Siguiente paso: revise su correo',
      explanation: 'Los motivos están en el correo que le enviamos. Si necesita ayuda, escriba al soporte de Brivel.',
    },
    stuck: {
      title: 'Solicitud aprobada',
      nextStep: 'Siguiente paso: escriba al soporte de Brivel',
      explanation:
        'Su solicitud está aprobada, pero Brivel debe revisar la preparación de su espacio. Pida ayuda a soporte.',
    },
    preparing: {
      title: 'Solicitud aprobada',
      nextStep: 'Siguiente paso: espere a que esté listo',
      explanation:
        'Su solicitud está aprobada y Brivel está preparando su espacio. Esta pantalla se actualiza sola; cuando esté listo, inicie sesión para terminar.',
    },
    waiting: {
      title: 'Su solicitud espera aprobación',
      nextStep: 'Siguiente paso: espere nuestro correo',
      explanation:
        'Brivel revisará su solicitud y le avisará por correo si se aprueba o se rechaza. Puede cerrar esta pantalla mientras espera.',
    },
    check: 'Consultar el estado',
    signIn: 'Entrar en su espacio',
    returnToSignIn: 'Volver al acceso',
    differentEmail: 'Usar otro correo',
    contactSupport: 'Escribir al soporte de Brivel',
  },
});
