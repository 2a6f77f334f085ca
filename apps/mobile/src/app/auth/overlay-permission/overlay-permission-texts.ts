import { defineTexts } from '@brivel/core';

export const overlayPermissionTexts = defineTexts({
  en: {
    kicker: 'Recommended Android setting',
    question: {
      title: 'Keep POS alerts visible',
      text: 'Optional: show payment and order alerts while another app is open. You can enable this later in Android settings.',
    },
    granted: {
      title: 'POS prompts are enabled',
      text: 'Brivel can now keep register-critical prompts visible during service.',
    },
    denied: {
      title: 'You can enable this later',
      text: 'No problem. Brivel will keep working, and you can turn this on later from Android settings.',
    },
    opening: 'Open Brivel in phone settings, then allow display over other apps.',
    notNow: 'Not now',
    openSettings: 'Continue to settings',
    done: 'Done',
  },
  es: {
    kicker: 'Ajuste de Android recomendado',
    question: {
      title: 'Mantenga visibles las alertas de la caja',
      text: 'Opcional: vea las alertas de pagos y pedidos mientras usa otra aplicación. Puede activarlo después en los ajustes de Android.',
    },
    granted: {
      title: 'Los avisos de la caja están activados',
      text: 'Brivel ya puede mantener visibles los avisos importantes de la caja durante el servicio.',
    },
    denied: {
      title: 'Puede activarlo más tarde',
      text: 'No hay problema. Brivel seguirá funcionando y podrá activarlo después en los ajustes de Android.',
    },
    opening: 'Abra Brivel en los ajustes del teléfono y permita que se muestre sobre otras aplicaciones.',
    notNow: 'Ahora no',
    openSettings: 'Ir a los ajustes',
    done: 'Listo',
  },
});
