import { defineTexts, type DemoBusinessType } from '@brivel/core';
import { DEMO_BANNER_TEXTS, demoBadges, demoPinHint, GUIDED_STEPS } from '@brivel/demo';

type Control = keyof typeof DEMO_BANNER_TEXTS;

interface DemoBannerTexts {
  /**
   * Control names and their fields follow the English constant, so a control added there doesn't
   * compile until Spanish has it. `reset`, for one, needs `busyText` beside `text` and `label`.
   * Values are widened to string, as literal types would admit the English words alone.
   */
  readonly controls: { readonly [Name in Control]: Record<keyof (typeof DEMO_BANNER_TEXTS)[Name], string> };
  readonly badges: (session: { readonly businessType: DemoBusinessType }) => string[];
  readonly pinHint: (ownerPin: string, staffPin: string) => string;
  /**
   * Spanish has to match the constant's own shape, with its steps listed by business type.
   */
  readonly steps: typeof GUIDED_STEPS;
}

export const demoBannerTexts = defineTexts<DemoBannerTexts>({
  en: { controls: DEMO_BANNER_TEXTS, badges: demoBadges, pinHint: demoPinHint, steps: GUIDED_STEPS },
  es: {
    controls: {
      signup: { text: 'Crear su cuenta', label: 'Crear su cuenta' },
      business: { text: 'Negocio', label: 'Cambiar el negocio de la demostración' },
      reset: { text: 'Reiniciar', busyText: 'Reiniciando…', label: 'Reiniciar la demostración' },
      exit: { text: 'Salir', busyText: 'Saliendo…', label: 'Salir de la demostración y volver a la sesión anterior' },
      guide: { text: 'Demostración guiada', label: 'Demostración guiada' },
      previousStep: { text: 'Atrás', label: 'Paso anterior de la demostración' },
      nextStep: { text: 'Siguiente', label: 'Siguiente paso de la demostración' },
      closeGuide: { text: 'Cerrar', label: 'Cerrar la demostración guiada' },
    },
    // Only a cannabis demo gets the second badge.
    badges: ({ businessType }) => (businessType === 'cannabis' ? ['MODO DEMO', 'RLD SIMULADO'] : ['MODO DEMO']),
    // Both PINs are plain strings, so swapped arguments would compile and show each PIN under the
    // other role.
    pinHint: (ownerPin, staffPin) => `PIN de la demo: Propietario ${ownerPin} · Cajero ${staffPin}`,
    steps: {
      cannabis: [
        'Deje que la sincronización automática con el RLD detecte cinco productos nuevos.',
        'Revise los cinco productos pendientes e impórtelos al catálogo de Brivel Cannabis.',
        'Abra un producto recién importado en Detalles del producto y agregue el precio y la información que faltan.',
        'Vuelva a la caja, agregue el producto al carrito y complete la información de cumplimiento solicitada.',
        'Seleccione o cree un cliente y complete la venta simulada.',
        'Abra las herramientas del RLD para ver los intercambios de inventario, validación, dispensación y anulación.',
      ],
      restaurant: [
        'Elija una categoría del menú de Brivel Restaurant y abra un producto.',
        'Complete los modificadores obligatorios y agregue los ingredientes opcionales que desee.',
        'Edite el carrito, agregue notas y elija el tipo de pedido habitual.',
        'Cobre en efectivo o con una tarjeta simulada y abra el recibo.',
      ],
    },
  },
});
