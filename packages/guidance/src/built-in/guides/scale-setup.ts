import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Set up a scale', es: 'Configura una báscula' };

export const scaleSetup: GuideDefinition = {
  id: 'scale.setup',
  version: '2026.10.1',
  category: 'hardware',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Connect a network scale and prove it with a stable reading.',
    es: 'Conecta una báscula de red y compruébala con una lectura estable.',
  },
  keywords: title,
  entryStepId: 'connection',
  steps: [
    {
      id: 'connection',
      title: { en: 'Start at the scale', es: 'Empieza por la báscula' },
      body: {
        en: 'Stand the scale on a firm, level surface, turn it on and look at its cable.',
        es: 'Coloca la báscula en una superficie firme y nivelada, enciéndela y mira su cable.',
      },
      checkIds: [],
      actionIds: [],
      question: {
        id: 'scaleConnection',
        prompt: { en: 'How is the scale connected?', es: '¿Cómo está conectada la báscula?' },
        options: [
          { value: 'network', label: { en: 'Network cable', es: 'Cable de red' } },
          { value: 'usb', label: { en: 'USB cable', es: 'Cable USB' } },
        ],
      },
      branches: [
        { answerKey: 'scaleConnection', equals: 'network', stepId: 'network' },
        { answerKey: 'scaleConnection', equals: 'usb', stepId: 'unsupported' },
      ],
      nextStepId: 'network',
    },
    {
      id: 'network',
      title: { en: "Enter the scale's address", es: 'Ingresa la dirección de la báscula' },
      body: {
        en: 'Put the scale and this device on the same network. In the scale settings, choose its model and save its IP address and port for this register.',
        es: 'Conecta la báscula y este dispositivo a la misma red. En la configuración de la báscula, elige su modelo y guarda su dirección IP y puerto para esta caja.',
      },
      checkIds: ['scale.configuration'],
      actionIds: ['open_scales'],
      nextStepId: 'test',
    },
    {
      id: 'unsupported',
      title: { en: 'USB scales are not supported', es: 'Las básculas USB no son compatibles' },
      body: {
        en: "The register reads scales over the network only. Fit the scale's network adapter or use a supported network scale, then continue and choose the network connection.",
        es: 'La caja solo lee básculas por la red. Instala el adaptador de red de la báscula o usa una báscula de red compatible; después continúa y elige la conexión de red.',
      },
      checkIds: [],
      actionIds: ['open_scales'],
      nextStepId: 'connection',
    },
    {
      id: 'test',
      title: { en: 'Take a stable reading', es: 'Toma una lectura estable' },
      body: {
        en: 'Set the scale to grams, zero it and put a known weight on it. Wait until the display settles, then run the test.',
        es: 'Ajusta la báscula a gramos, ponla en cero y coloca un peso conocido. Espera a que la pantalla se estabilice y ejecuta la prueba.',
      },
      checkIds: ['scale.stable'],
      actionIds: ['test_scale', 'open_scales'],
    },
  ],
  completionChecks: completedBy('scale.stable'),
  aiTools: ['get_tenant_context'],
};
