import { defineTexts } from '@brivel/core';

export const hubTexts = defineTexts({
  en: {
    title: 'Device settings',
    intro:
      'Keep the on-device register ready. Business settings, reports, catalog editing and marketing are available in the main app after you save or complete this register’s work.',
    pages: {
      Account: { label: 'Device session', description: 'Review identity, sign out and account-deletion information' },
    },
    movedTitle: 'Design and delivery setup',
    moved:
      'Receipt layout, kitchen exclusions, kitchen colors, and delivery driver setup are now in the main app under Settings.',
    movedAdvice:
      'Save or complete this register’s work, then use Return to main app when connected. Your printer connections, current print settings, and recovery tools stay available on this device.',
    appearance: 'Appearance',
    light: 'Light',
    dark: 'Dark',
    appearanceNotSaved: 'The appearance could not be saved. It lasts until the app is closed.',
    language: 'Language',
  },
  es: {
    title: 'Ajustes del dispositivo',
    intro:
      'Mantenga lista la caja de este dispositivo. Los ajustes del negocio, los informes, la edición del catálogo y el marketing están en la aplicación principal, después de guardar o terminar el trabajo de esta caja.',
    pages: {
      Account: {
        label: 'Sesión del dispositivo',
        description: 'Revise su identidad, cierre sesión o vea cómo eliminar la cuenta',
      },
    },
    movedTitle: 'Diseño y entregas',
    moved:
      'El diseño del recibo, las exclusiones y los colores de cocina y la configuración de repartidores están ahora en los Ajustes de la aplicación principal.',
    movedAdvice:
      'Guarde o termine el trabajo de esta caja y, cuando haya conexión, use Volver a la aplicación principal. Sus impresoras, los ajustes de impresión y las herramientas de recuperación siguen disponibles en este dispositivo.',
    appearance: 'Apariencia',
    light: 'Claro',
    dark: 'Oscuro',
    appearanceNotSaved: 'No se pudo guardar la apariencia. Se mantendrá hasta que cierre la aplicación.',
    language: 'Idioma',
  },
});

export const accountTexts = defineTexts({
  en: {
    title: 'Device session',
    operator: 'Signed-in operator',
    workspace: 'Workspace',
    note: 'These controls manage only this device’s session.',
    signOut: 'Sign out',
    confirmTitle: 'Sign out of this device?',
    confirmMessage:
      'Save the current ticket first. Pending uploads remain on this device and require the same workspace to reconnect. Do not uninstall or clear app data.',
    stay: 'Stay signed in',
    deletionLink: 'Account deletion information',
    deletionTitle: 'Account deletion',
    deletionAdvice: 'Contact Brivel support to request account deletion.',
    ok: 'OK',
  },
  es: {
    title: 'Sesión del dispositivo',
    operator: 'Operador con sesión iniciada',
    workspace: 'Espacio de trabajo',
    note: 'Estos controles solo afectan a la sesión de este dispositivo.',
    signOut: 'Cerrar sesión',
    confirmTitle: '¿Cerrar sesión en este dispositivo?',
    confirmMessage:
      'Guarde primero el ticket actual. Los envíos pendientes permanecen en este dispositivo y requieren volver a conectar el mismo espacio de trabajo. No desinstale la aplicación ni borre sus datos.',
    stay: 'Mantener la sesión',
    deletionLink: 'Información para eliminar la cuenta',
    deletionTitle: 'Eliminación de la cuenta',
    deletionAdvice: 'Comuníquese con el soporte de Brivel para solicitar la eliminación de la cuenta.',
    ok: 'Aceptar',
  },
});
